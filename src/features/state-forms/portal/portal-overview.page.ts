/*
 * Lists the documents of a visitor in groups, by the person or facility that they are about, and
 * lets the visitor open, upload or download them. The loader asks for the visitor and the
 * documents, `groups` arranges what is in the store, and `found` narrows that down by the search
 * text. A menu choice goes through `choose`. An upload may ask before it replaces a file, then
 * takes a new one and sends it for review; a download fetches the record again first. The token of
 * the link goes along with these requests.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { logger } from '../../../core/logging/logger';
import { textFinder } from '../../../core/matcher/contains-text';
import { nowText } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { DocumentRecord } from '../../../data/entities/records';
import { FileService } from '../../../data/files/file.service';
import { ServiceClient } from '../../../data/server/service';
import { DocumentsPortalOverviewPageActions } from '../../../store/documents/documents';
import { groupDocumentsBySubject } from '../../../store/documents/document-groups';
import { DocumentVM, DocumentVMSelectors } from '../../../store/documents/document-views';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { sender } from '../../../ui/forms/send';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { VrmSearch } from '../../../ui/lists/search';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { replaceFile } from '../../documents/public/replace-file';
import { awaitsUser, hasUserSigned } from '../own-part';
import { VrmLinkExpired } from './link-expired';
import { portalLoader } from './portal-loader';
import { accepted, closedReason, mayReplace, uploadQuery } from './upload';

type Choice = 'upload' | 'download';

/** All documents that wait for a visitor, by the person or facility that they are about. */
@Component({
  selector: 'vrm-documents-portal-overview',
  imports: [
    FacilityDateTimePipe,
    LookupPipe,
    VrmAvatarComponent,
    VrmExpander,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmLinkExpired,
    VrmLoadState,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSearch,
  ],
  host: { class: 'ion-page' },
  templateUrl: './portal-overview.page.html',
  styleUrl: './portal-overview.page.css',
})
export default class PortalOverviewPage {
  private readonly client = inject(ServiceClient);
  private readonly files = inject(FileService);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly router = inject(Router);
  private readonly send = sender();
  /** When each file was first chosen. Whoever chooses it again after a lost response sends the same request. */
  private readonly chosenAt = new Map<string, string>();
  private readonly all = inject(Store).selectSignal(DocumentVMSelectors.selectDocumentVMs);
  protected readonly search = signal('');

  protected readonly portal = portalLoader('documents', (params) =>
    DocumentsPortalOverviewPageActions.loadDocuments({ params }),
  );

  protected readonly groups = computed(() =>
    groupDocumentsBySubject(this.all()).map(({ id, name, subject, items }) => {
      // The cast relies on each group having at least one document. The facility of the first one
      // stands for the whole group.
      const [{ facility }] = items as [DocumentVM];
      // With `||` an empty display name gives way to the plain name, too.
      const place = facility?.displayName || facility?.name;
      const completedCount = items.filter(({ status }) => status === 'complete').length;
      // A subject without a type gets no place: `place` is then that falsy type itself.
      return { id, name, subject, place: subject.type && place, documents: items, completedCount };
    }),
  );
  protected readonly found = computed(() => {
    // The matcher is built once per search text and then used for each group. It looks at the name
    // of the group, so a group that matches keeps all its documents, whatever they are called.
    const isNamed = textFinder(this.search());
    return this.groups().filter(({ name }) => isNamed(name));
  });

  /**
   * Uploading is hidden as soon as there is a reason why the document is closed, and downloading
   * while it has no file.
   */
  protected optionsOf(document: DocumentVM): MenuOption<Choice>[] {
    return [
      { id: 'upload', label: 'Upload File', icon: 'file-upload-outline', hide: !!closedReason(document) },
      { id: 'download', label: 'Download File', icon: 'download', hide: !document.fileId },
    ];
  }

  protected readonly closedReason = closedReason;
  protected readonly awaitsUser = awaitsUser;
  protected readonly hasUserSigned = hasUserSigned;

  /** Until when the visitor may sign. */
  protected deadlineOf({ participants }: DocumentVM) {
    // The first participant marked as the user counts. Without a date there is no deadline, so the
    // result is undefined.
    const date = participants.find(({ isUser }) => isUser)?.signingTokenExpirationDate;
    // Both times come from the facility's clock, so the visitor's own time zone does not matter.
    // The comparison is strict: a deadline of 10:00 is not past at 10:00 sharp, but is at 10:01.
    return date ? { date, isPast: this.ft.convertDateTime(date) < this.ft.createDateTime() } : undefined;
  }

  protected open({ id }: DocumentVM) {
    // The query holds the token. Without it the guard of the form route would send the visitor to
    // the page for forms that were not found.
    return this.router.navigate(['/documents-portal/forms', id], { queryParamsHandling: 'preserve' });
  }

  protected choose(choice: Choice, document: DocumentVM) {
    return choice === 'upload' ? this.upload(document) : this.download(document);
  }

  private async upload(document: DocumentVM) {
    // Asked before the dialog opens, so nobody picks a file in vain.
    if (!(await mayReplace(document, this.overlay))) return;
    const load = () => import('../../../ui/files/file-dropbox.modal');
    const inputs = { accept: accepted, hideDropboxOnDrop: true };
    // A dialog closed without a result gives no list; the empty one in its place leaves `file`
    // undefined. Of several files the first is taken.
    const [file] = (await this.overlay.showModal<readonly File[]>(load, inputs)) ?? [];
    if (!file) return;
    const { id } = document;
    // Identifies a file by document, name, size and time of change, as in 'd1,plan.pdf,2048,5000'.
    // An edited file has another size or time, so it counts as a new choice.
    const choice = [id, file.name, file.size, file.lastModified].join();
    // A repeated choice takes the time of the first attempt. A fresh time would make the changes
    // differ from those sent before.
    const statusChangedAt = this.chosenAt.get(choice) ?? nowText();
    this.chosenAt.set(choice, statusChangedAt);
    const changes: Partial<DocumentRecord> = { status: 'review', statusChangedAt };
    // Reads the whole file into a data URL, which travels in the query together with the token.
    const query = await uploadQuery(this.portal.token(), document, file);
    const isDone = await replaceFile(document, this.overlay, (more) =>
      this.send((params) => DocumentsPortalOverviewPageActions.uploadDocumentFile({ id, changes, params }), {
        ...more,
        query: { ...more.query, ...query },
        loading: 'Uploading file...',
        toast: 'File uploaded successfully!',
      }),
    );
    // After success the time is dropped, so choosing the same file again later is an upload with a
    // time of its own. After a failure it stays for the next attempt.
    if (isDone) this.chosenAt.delete(choice);
  }

  private async download({ id }: DocumentVM) {
    try {
      // its address may have expired since the list was loaded
      const params = { query: { accessToken: this.portal.token() }, userAction: 'download document' };
      // The file comes from this fresh record, not from the one in the list.
      const { file } = (await this.client.service('forms').get(id, params)) as DocumentVM;
      await this.files.download(file);
      await this.overlay.showToast('info', 'File download. Check your downloads folder.');
    } catch (error) {
      // A failed request and a failed download both end here: logged, then shown to the visitor.
      logger.error('Download from the portal failed', { error });
      await this.overlay.showErrorMessage(error, { title: 'The file could not be downloaded' });
    }
  }
}
