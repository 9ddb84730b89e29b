import { inject, linkedSignal } from '@angular/core';
import { Store } from '@ngrx/store';
import { pageParam } from '../../data/loading/current-page';
import { DocumentVM, DocumentVMSelectors } from '../../store/documents/document-views';

/**
 * The document in the URL of the calling page. If a colleague deletes it, it stays on the screen, with what was typed there.
 */
export function keptDocument() {
  const id = pageParam('documentId');
  const all = inject(Store).selectSignal(DocumentVMSelectors.selectDocumentVMs);
  return linkedSignal<DocumentVM | undefined, DocumentVM | undefined>({
    source: () => all().find((document) => document.id === id()),
    computation: (stored, before) => stored ?? before?.value,
  }).asReadonly();
}
