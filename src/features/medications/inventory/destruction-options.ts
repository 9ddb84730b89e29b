import { computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName, medicationStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { lookupValue } from '../../../core/lookups/lookups';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { MedicationDestructionItemFormActions as events } from '../../../store/medication-administration/destructions';
import { inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { PermissionService } from '../../../store/session/permission.service';
import { loadNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { textFormatters } from '../../../ui/pipes/formatters';

/** The residents, medications and packages that something for destruction can come from. Each choice loads the next. */
export class DestructionOptions {
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly allResidents = this.store.selectSignal(entitySelectors('residents').selectAll);
  private readonly allMedications = this.store.selectSignal(MedicationsSelectors.selectAll);
  private readonly medicationsById = this.store.selectSignal(MedicationsSelectors.selectEntities);
  private readonly allPackages = this.store.selectSignal(inventoryItemVMSelectors.selectViewModels);
  private readonly rooms = this.store.selectSignal(entitySelectors('rooms').selectEntities);
  private readonly birthday = new UtcDatePipe();

  readonly chosen = signal<{ residentId: string | null; medicationId: string | null }>({
    residentId: null,
    medicationId: null,
  });
  private readonly batchId = computed(() => this.medicationsById()[this.chosen().medicationId ?? '']?.batchId);

  private readonly residentsLoader = loader('residents', () =>
    // what was found can be entered by those who may not view residents, too
    this.permissions.hasPermission('resident.residents.view')
      ? events.loadResidents({ params: { query: { $sort: { firstName: 1, lastName: 1 } } } })
      : [],
  );
  private readonly medicationsLoader = loader('medications', () => {
    const { residentId } = this.chosen();
    return residentId ? events.loadMedications({ params: { query: { residentId, $eager: { pharmacy: true } } } }) : [];
  });
  private readonly packagesLoader = loader('inventory items', () => {
    const medicationBatchId = this.batchId();
    const $eager = { ...ledgerOfPackage, pharmacy: true };
    return medicationBatchId ? events.loadInventoryItems({ params: { query: { medicationBatchId, $eager } } }) : [];
  });

  /** Includes former residents, because their medications are left over. */
  residents(): Option<string>[] {
    const rooms = this.rooms();
    const options = this.allResidents().map((resident) => ({
      id: resident.id,
      name: textFormatters.fullName(resident),
      description: `${this.birthday.transform(resident.birthDate)} · Room ${rooms[resident.roomId ?? '']?.identifier ?? 'unassigned'}`,
      group: lookupValue('residentStatuses', resident.statusId),
    }));
    return [...options, ...loadNote(this.residentsLoader)];
  }

  /** The current version of each prescription, or the version that the item was created with. */
  medications({ residentId, medicationId }: { residentId: string | null; medicationId: string | null }) {
    const options: Option<string>[] = this.allMedications()
      .filter((medication) => medication.residentId === residentId)
      .filter(({ id, active }) => active || id === medicationId)
      .map((medication) => ({
        id: medication.id,
        name: `${shownName(medication)} ${medicationStrength(medication)}`,
        group: lookupValue('medicationStatuses', medication.statusId),
      }));
    return [...options, ...loadNote(this.medicationsLoader)];
  }

  /** The packages of the chosen medication that are not empty, and those that the item already names. */
  packages(named: readonly string[]) {
    const options: Option<string>[] = this.allPackages()
      .filter(({ medicationBatchId }) => medicationBatchId === this.batchId())
      .filter(({ id, emptyOn }) => !emptyOn || named.includes(id))
      .sort((a, b) => a.itemNumber - b.itemNumber)
      .map(({ id, itemNumber, rxNumber }) => ({ id, name: dotted([`#${itemNumber}`, rxNumber && `Rx ${rxNumber}`]) }));
    return [...options, ...loadNote(this.packagesLoader)];
  }
}
