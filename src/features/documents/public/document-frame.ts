import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { hasScreenForm } from '../../../core/documents/digital-forms';
import { RouterUtilityService } from '../../../core/helpers/router-utility.service';
import type { DocumentVM } from '../../../store/documents/document-views';
import { VrmPage } from '../../../ui/components/page';
import { Segment, VrmSegmentLinks } from '../../../ui/components/segments';
import { VrmFeatureFlagDirective } from '../../../ui/directives/permission';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { DocumentAction, DocumentActions, DocumentsUrl } from '../document-actions';

/** Where the pages of single documents stand, and the list that they were opened from. */
export interface DocumentPlace {
  url: DocumentsUrl;
  list: string;
}

/** The same pages serve the overview, the library and every person: where they stand follows from the URL. */
export function documentPlace(): DocumentPlace {
  const path = inject(RouterUtilityService).getPath().split('/');
  // ends with the id of the document and the name of its tab
  const url = path.slice(0, -2).join('/');
  return { url: [url], list: path[1] === 'documents' ? path.slice(0, -3).join('/') : url };
}

export type Scope = 'residents' | 'staff' | 'facility';
export const scopeOf = ({ residentId, facilityUserId }: Pick<DocumentVM, 'residentId' | 'facilityUserId'>): Scope =>
  facilityUserId ? 'staff' : residentId ? 'residents' : 'facility';

/** The overview has a tab for each scope. */
export const listOf = ({ list }: DocumentPlace, document: DocumentVM | undefined) =>
  document && list === '/documents/overview' ? `${list}?scope=${scopeOf(document)}` : list;

/** What all tabs of a document share: whose it is, its menu, and the way to the other tabs. */
@Component({
  selector: 'vrm-document-frame',
  imports: [PersonNamePipe, VrmFeatureFlagDirective, VrmMenuButtonComponent, VrmPage, VrmSegmentLinks],
  template: `
    @let shown = document();
    <vrm-page
      subtitle="Document Details"
      [back]="list()"
      [residentId]="shown?.residentId ?? undefined"
      isName
      [title]="(shown?.subject?.person | personName) || shown?.subject?.name || ''"
    >
      @if (shown) {
        <vrm-menu-button
          page-action
          [label]="'More options for ' + shown.displayName"
          [options]="options()"
          (optionSelected)="choose($event)"
        />
      }
      <vrm-segment-links
        *vrmFeatureFlag="'documents-forms'"
        page-bar
        label="Document"
        [current]="current()"
        [segments]="tabs()"
      />
      <div [class]="fill() ? 'fill' : 'column'"><ng-content /></div>
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
    .fill {
      height: 100%;
    }
  `,
})
export class VrmDocumentFrame {
  readonly document = input<DocumentVM>();
  readonly place = input.required<DocumentPlace>();
  /** The label of the open tab. */
  readonly current = input.required<'Details' | 'Form'>();
  /** The content takes the whole page and scrolls by itself. */
  readonly fill = input(false, { transform: booleanAttribute });

  private readonly actions = inject(DocumentActions);
  private readonly router = inject(Router);
  protected readonly options = computed(() => this.actions.menuFor(this.document()!, ['viewDetails']));
  protected readonly list = computed(() => listOf(this.place(), this.document()));
  /** A tab without a link can't be opened: the document has no form. */
  protected readonly tabs = computed((): readonly Segment[] => [
    { label: 'Details', link: '../info' },
    { label: 'Form', ...(hasScreenForm(this.document()?.formConfig) && { link: '../form' }) },
  ]);

  protected choose(action: DocumentAction) {
    const list = this.list();
    const back = () => this.router.navigateByUrl(list, { replaceUrl: true });
    return this.actions.choose(action, this.document()!, this.place().url, back);
  }
}
