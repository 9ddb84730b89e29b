/*
 * Backs the operator's page with organizations, their facilities and the feature flags, and
 * exports staff as a CSV file. The loader runs the events of OperatorLists, whose facilities are
 * grouped by organization once and then looked up for each one. Forms and details open as modals
 * whose code is imported on demand. The export takes its own path: request, decode the reply,
 * share the file.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { counted } from '../../../core/helpers/plural';
import { lookups } from '../../../core/lookups/lookups';
import { FileService } from '../../../data/files/file.service';
import { loader } from '../../../data/loading/loader';
import { AdminPageActions, OperatorLists, Organization } from '../../../store/facility/operator';
import { groupBy } from '../../../store/shared/selector-helpers';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSegment } from '../../../ui/components/segments';
import { sender } from '../../../ui/forms/send';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmMissedTasks } from './missed-tasks';

const CSV = { name: 'active-facility-users.csv', contentType: 'text/csv' };

/** The operator's view of all organizations. */
@Component({
  selector: 'vrm-admin-page',
  imports: [
    VrmAddButton,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmItem,
    VrmList,
    VrmMissedTasks,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSegment,
  ],
  host: { class: 'ion-page' },
  templateUrl: './admin.page.html',
  styleUrl: './admin.page.css',
})
export default class VrmAdminPage {
  private readonly files = inject(FileService);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  protected readonly lists = inject(OperatorLists);
  protected readonly counted = counted;
  protected readonly flags = lookups.featureFlags;
  /**
   * The constant tuple also supplies the type of part below, so a new entry here becomes a valid
   * value there.
   */
  protected readonly parts = ['ORGANIZATIONS', 'MISSED MED TASKS', 'FEATURE FLAGS'] as const;
  protected readonly part = signal<(typeof this.parts)[number]>('ORGANIZATIONS');

  protected readonly loader = loader('organizations', () => this.lists.events());
  /**
   * Groups all facilities once per change of the list, so that facilitiesOf is a mere lookup
   * instead of a search through every facility.
   */
  private readonly byOrganization = computed(() => groupBy(this.lists.facilities(), ({ orgId }) => orgId));
  /**
   * An organization without facilities has no entry in the groups, hence the empty array. For the
   * same reason hasSetupUser is false for it, as some() finds nothing in an empty array.
   */
  protected readonly facilitiesOf = ({ id }: Organization) => this.byOrganization()[id] ?? [];
  protected readonly hasSetupUser = (organization: Organization) =>
    this.facilitiesOf(organization).some((facility) => facility.hasSetupUser);

  protected add() {
    const load = () => import('./organization.form');
    return this.overlay.showModal(load, {}, { size: 'sm' });
  }

  protected open(organization: Organization) {
    const load = () => import('./organization.modal');
    return this.overlay.showModal(load, { organization });
  }

  protected openFlag(flag: (typeof this.flags)[number]) {
    const load = () => import('./flag-facilities.modal');
    return this.overlay.showModal(load, { flag });
  }

  protected async exportStaff() {
    // The result is falsy if the request brought no answer, and then no file is shared. The shape
    // of the reply is asserted, not checked.
    const answer = await this.send((params) => AdminPageActions.generateFacilityUserCSV({}, params), {
      loading: 'Preparing the file...',
    });
    if (!answer) return;
    const { base64CSV } = answer.reply as { base64CSV: string };
    // atob gives a string with one character per byte, each with a code from 0 to 255, which
    // becomes one array element: 'QSxC' decodes to 'A,B' and then to 65, 44, 66. Passing the
    // string itself to the Blob would encode it as UTF-8 again and garble letters outside ASCII.
    const bytes = Uint8Array.from(atob(base64CSV), (letter) => letter.charCodeAt(0));
    // The file's name serves as its id and its path alike, so each export uses the same ones.
    await this.files.share(
      { id: CSV.name, path: CSV.name, contentType: CSV.contentType },
      new Blob([bytes], { type: CSV.contentType }),
    );
  }
}
