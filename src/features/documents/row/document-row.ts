/*
 * Shows one document as a list item with its version, marks for a form and a file, and pills for
 * its status. The inputs feed computed signals: the document determines the menu, and together
 * with the look-ahead and the current day it determines the group from which statusTags makes the
 * pills. Taps, long presses and menu choices all go to the shared DocumentActions, with the url
 * input as the base for links. With the url ['/staff', 'u1', 'documents'] and no file, document
 * 'd1' links to /staff/u1/documents/d1.
 */
import { hasScreenForm } from '../../../core/documents/digital-forms';
import { Component, computed, inject, input } from '@angular/core';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { getDocumentStatusGroup } from '../../../store/documents/document-groups';
import type { DocumentVM } from '../../../store/documents/document-views';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmLongPress } from '../../../ui/lists/long-press';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { VrmPillComponent } from '../../../ui/states/pill';
import { DocumentAction, DocumentActions, DocumentsUrl } from '../document-actions';
import { lookAhead } from '../public/look-ahead';
import { statusTags } from './status-tags';

/**
 * A document in any list. A tap opens its file, or the document where there is none; a long press always opens the
 * document.
 */
@Component({
  selector: 'vrm-document-row',
  imports: [VrmAvatarComponent, VrmGeneralListItemComponent, VrmIcon, VrmLongPress, VrmPillComponent],
  template: `
    @let shown = document();
    <vrm-general-list-item
      [isName]="bySubject()"
      [icon]="bySubject() ? undefined : 'file-document-outline'"
      [link]="shown.fileId ? undefined : [...url(), shown.id]"
      [menuOptions]="options()"
      [title]="bySubject() ? shown.subject.name : shown.displayName"
      (itemClick)="actions.viewFile(shown)"
      (menuOptionSelected)="choose($event)"
      (vrmLongPress)="actions.open(shown, url())"
    >
      @if (bySubject()) {
        <vrm-avatar row-start [of]="shown.subject.person" [type]="shown.subject.type ?? 'employee'" />
      }
      <small row-title-end>
        v{{ shown.version }}
        @if (hasForm(shown.formConfig)) {
          <span title="This document has a digital form that can be filled out">
            <vrm-icon name="file-sign" /><span class="unseen">Digital form</span>
          </span>
        }
        @if (shown.fileId) {
          <span title="A file is attached to this document">
            <vrm-icon name="paperclip" /><span class="unseen">File</span>
          </span>
        }
      </small>
      @for (tag of tags(); track tag.text) {
        <vrm-pill [color]="tag.color" [format]="false" [icon]="tag.icon" [text]="tag.text" />
      }
    </vrm-general-list-item>
  `,
  styles: `
    :host {
      display: block;
    }
    small {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      white-space: nowrap;
    }
    small vrm-icon {
      width: 18px;
      height: 18px;
      margin-left: 2px;
      vertical-align: text-bottom;
    }
  `,
})
export class VrmDocumentRow {
  /**
   * Angular templates reach only members of the class, so the imported function is passed on as a
   * field.
   */
  protected readonly hasForm = hasScreenForm;
  readonly document = input.required<DocumentVM>();
  /**
   * The path in front of the document's id, in segments. The template appends the id for the link,
   * and the actions get it unchanged.
   */
  readonly url = input.required<DocumentsUrl>();
  /** Says whose it is instead of what it is, where all are of one kind. */
  readonly bySubject = input(false);

  private readonly ft = inject(FacilityTimeService);
  private readonly weeks = lookAhead();
  /**
   * Protected rather than private because the template calls viewFile and open on it directly.
   */
  protected readonly actions = inject(DocumentActions);
  protected readonly options = computed(() => this.actions.menuFor(this.document()));
  /**
   * Recomputed when the document, the look-ahead or the day changes. The group has to come from
   * the same document as the tags, since statusTags relies on it to know which dates are set. The
   * template tracks the pills by their text, so two tags of one row need different texts.
   */
  protected readonly tags = computed(() => {
    this.ft.today(); // dates that have passed are told of from the next day on
    const document = this.document();
    return statusTags(document, getDocumentStatusGroup(document, this.weeks()), this.ft);
  });

  /**
   * Passes no way back, unlike the frame around a single document: the list stays where it is
   * after the action.
   */
  protected choose(action: DocumentAction) {
    return this.actions.choose(action, this.document(), this.url());
  }
}
