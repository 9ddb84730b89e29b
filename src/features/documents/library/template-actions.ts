/*
 * Opens the form for a template, deletes a template, or moves its documents to another one.
 * Deleting requires a template without documents, so moving them is the step that comes before it.
 * The candidates for a move are taken from the templates in the store at that moment, and the form
 * behind each is found through its library template. Each change is dispatched as an event only
 * after the user has confirmed or chosen.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { getDigitalFormConfig } from '../../../core/documents/digital-forms';
import { documentName } from '../../../core/documents/document-name';
import type { DocumentTemplate } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import {
  DocumentTemplateDetailsPageActions,
  DocumentTemplatesSelectors,
  FacilityLibraryPageActions,
  LibraryDocumentTemplatesSelectors,
} from '../../../store/documents/document-templates';
import type { DocumentScope } from '../../../store/documents/document-views';
import { html } from '../../../ui/components/html';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/**
 * The caller passes the event of its own page. Both are given the same payload, an id and request
 * parameters.
 */
type Deletion =
  | typeof FacilityLibraryPageActions.deleteDocumentTemplate
  | typeof DocumentTemplateDetailsPageActions.deleteDocumentTemplate;

/** What can be done with a template, in the library and on its own page. */
@Injectable({ providedIn: 'root' })
export class TemplateActions {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly templates = this.store.selectSignal(DocumentTemplatesSelectors.selectAll);
  private readonly library = this.store.selectSignal(LibraryDocumentTemplatesSelectors.selectEntities);

  /**
   * With a template the form updates it; without one it creates a template that starts with the
   * given scope.
   */
  edit(inputs: { template?: DocumentTemplate; scope: DocumentScope }) {
    return this.overlay.showModal(() => import('./template.form'), inputs);
  }

  async delete({ id }: DocumentTemplate, event: Deletion, params: RequestParams = {}) {
    const message =
      'The template will be deleted permanently. This is only possible while it has no documents: move them to another ' +
      'template first.';
    // The caller's parameters are spread last, so they can add a toast and also replace the
    // loading text.
    if (await this.overlay.confirm(message, { title: 'Delete Document Template?', danger: true }))
      this.store.dispatch(event({ id, params: { loading: 'Deleting document template...', ...params } }));
  }

  /** Moves all documents of a template, so that it can be deleted. A form only moves to a template with the same one. */
  async moveDocuments(template: DocumentTemplate) {
    const form = this.formOf(template);
    // A template without a form may move to any other of its scope, even to one that has a form.
    // Forms are compared by reference, which relies on the same form id giving the same
    // configuration object.
    const targets = this.templates().filter(
      (other) => other.id !== template.id && other.scope === template.scope && (!form || this.formOf(other) === form),
    );
    const title = 'Move Documents';
    if (!targets.length) {
      const reason = form ? 'There is no other template with the same form.' : 'There is no other template.';
      return this.overlay.showAlert(reason, { title });
    }
    const message = html`<p>
      All documents linked to <b>${documentName(template)}</b> will be moved and renamed to the template you select
      below.
    </p>`;
    // Numeric comparison puts 'LIC 9' before 'LIC 10'; plain text order would reverse them.
    const options = targets
      .map((target) => ({ value: target.id, label: documentName(target) }))
      .sort((a, b) => a.label.localeCompare(b.label, 'en', { numeric: true }));
    const config = { type: 'radio', options } as const;
    const toTemplateId = await this.overlay.prompt<string>({ title, message, config, size: 'sm-tall' });
    // A cancelled prompt gives an id that matches no target, so nothing is sent.
    const target = targets.find(({ id }) => id === toTemplateId);
    if (!target) return;
    // Sent along with the target's id because the moved documents take over these texts.
    const { name, code, description } = target;
    const params = {
      query: { $actions: [{ moveDocuments: { toTemplateId, name, code, description } }] },
      loading: 'Moving documents to another template...',
      toast: 'Documents moved successfully',
    };
    // The id is that of the template being emptied. Its own fields stay as they are, hence no
    // changes: the action in the query does the work.
    this.store.dispatch(FacilityLibraryPageActions.moveDocumentsToTemplate({ id: template.id, changes: {}, params }));
  }

  /**
   * The facility's template doesn't know its form itself. The library template it was installed
   * from does, and that has to be in the store for the form to be found.
   */
  private formOf({ libraryDocumentTemplateId }: DocumentTemplate) {
    return getDigitalFormConfig(this.library()[libraryDocumentTemplateId ?? '']?.digitalFormId);
  }
}
