/*
 * Lets the user pick collections of templates, from either those shared with everyone or those of
 * the own organization. The loader requests the collections and the installed ones, and the view
 * selects them from the store, not from the responses. The chosen origin only filters what is
 * listed, while the picked ids are gathered in a separate signal. Nothing is installed here: the
 * opener gets the ids and dispatches the installation.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { documentName } from '../../../core/documents/document-name';
import { counted } from '../../../core/helpers/plural';
import { lookupValue } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { UserSelectors } from '../../../data/session/user.state';
import { selectDocumentCollections } from '../../../store/documents/collection-views';
import { CommunityLibraryModalActions } from '../../../store/documents/document-templates';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmFeatureFlagDirective } from '../../../ui/directives/permission';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmPillComponent } from '../../../ui/states/pill';

const events = CommunityLibraryModalActions;

/** The library's collections of templates. Closes with the ids of those to install. */
@Component({
  selector: 'vrm-community-library-modal',
  imports: [
    VrmExpander,
    VrmFeatureFlagDirective,
    VrmLoadState,
    VrmModalFrame,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSegment,
  ],
  templateUrl: './collections.modal.html',
  styleUrl: './collections.modal.css',
})
export default class CommunityLibraryModal {
  private readonly store = inject(Store);
  private readonly orgId = this.store.selectSignal(UserSelectors.selectOrgId);
  private readonly facilityId = this.store.selectSignal(UserSelectors.selectFacilityId);
  private readonly all = this.store.selectSignal(selectDocumentCollections);
  protected readonly frame = inject<VerimoModal<readonly string[]>>(VerimoModal);
  protected readonly documentName = documentName;
  protected readonly counted = counted;
  protected readonly scopeOf = (scope: any) => lookupValue('documentScopes', scope);

  protected readonly origins = ['Community', 'Organization'] as const;
  protected readonly origin = signal<(typeof this.origins)[number]>('Community');
  protected readonly chosen = signal<readonly string[]>([]);
  /**
   * A collection without an orgId belongs to Community, one with an orgId to Organization. The
   * double negation makes a boolean of the id, so that one comparison serves both origins.
   */
  protected readonly collections = computed(() =>
    this.all().filter(({ orgId }) => !!orgId === (this.origin() === 'Organization')),
  );

  protected readonly loader = loader('collections', () => {
    // Matches records that belong to nobody in particular or to the given owner. For 'orgId' and
    // 'o1' the condition reads: orgId is null, or orgId is 'o1'.
    const forAll = (field: string, own: string | null | undefined) => ({
      $or: [{ [field]: { $null: true } }, { [field]: own }],
    });
    // Brings the templates and packets of a collection along in the same request, and for
    // templates also their links to packets.
    const $eager = {
      collectionDocumentTemplatePackets: { documentTemplatePacket: true },
      collectionDocumentTemplates: { documentTemplate: { packetTemplates: true } },
    };
    // The two requests are limited differently: collections by organization, installed ones by
    // facility. Only the first needs the nested records.
    return [
      events.loadLibraryCollections({ params: { query: { ...forAll('orgId', this.orgId()), $eager } } }),
      events.loadInstalledLibraryCollections({ params: { query: forAll('facilityId', this.facilityId()) } }),
    ];
  });

  protected choose(id: string, isChosen: boolean) {
    // Makes a new array each time, because a signal reports no change when the same array is put
    // back. Adding doesn't look for the id first, so it should be called with true only for an id
    // that is not chosen yet.
    this.chosen.update((chosen) => (isChosen ? [...chosen, id] : chosen.filter((other) => other !== id)));
  }
}
