/*
 * Supplies the choices for the destruction item form and loads the data behind them. The form
 * writes the selected ids to chosen, which makes the loaders fetch the medications of the resident
 * and then the packages of the medication's batch. The list methods read the store's signals, so
 * their options grow as data arrives, and each ends with a note from its loader. An instance has
 * to be created where Angular can inject, such as in a field of a component.
 */
import { computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { nameAndStrength, nameWithUse } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { lookupValue } from '../../../core/lookups/lookups';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { MedicationDestructionItemFormActions as events } from '../../../store/medication-administration/destructions';
import { inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { PermissionService } from '../../../store/session/permission.service';
import { loadNote, withheldNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { textFormatters } from '../../../ui/pipes/formatters';

/** The residents, medications and packages that something for destruction can come from. Each choice loads the next. */
export class DestructionOptions {
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly allResidents = this.store.selectSignal(entitySelectors('residents').selectAll);
  private readonly prescriptions = this.store.selectSignal(PrescriptionsSelectors.selectAll);
  private readonly versions = this.store.selectSignal(PrescriptionsSelectors.selectVersions);
  private readonly medicationsById = this.store.selectSignal(MedicationsSelectors.selectEntities);
  private readonly allPackages = this.store.selectSignal(inventoryItemVMSelectors.selectViewModels);
  private readonly rooms = this.store.selectSignal(entitySelectors('rooms').selectEntities);
  private readonly birthday = new UtcDatePipe();

  private readonly mayViewResidents = () => this.permissions.hasPermission('resident.residents.view');

  /**
   * The form must set this whenever its draft changes either id. Nulls mean that neither
   * medications nor packages are requested.
   */
  readonly chosen = signal<{ residentId: string | null; medicationId: string | null }>({
    residentId: null,
    medicationId: null,
  });
  /**
   * Packages belong to a batch, which the versions of a prescription share, so an earlier version
   * leads to the same packages. It stays undefined until the medication is in the store; for an
   * item to edit, the packages are thus requested after the medications.
   */
  private readonly batchId = computed(() => this.medicationsById()[this.chosen().medicationId ?? '']?.batchId);

  private readonly residentsLoader = loader('residents', () =>
    // what was found can be entered by those who may not view residents, too
    this.mayViewResidents()
      ? events.loadResidents({ params: { query: { $sort: { firstName: 1, lastName: 1 } } } })
      : [],
  );
  /**
   * Depends on the resident alone in its query. The schedules and the pharmacy come along with the
   * medications.
   */
  private readonly medicationsLoader = loader('medications', () => {
    const { residentId } = this.chosen();
    return residentId
      ? events.loadMedications({ params: { query: { residentId, $eager: { ...WITH_SCHEDULES, pharmacy: true } } } })
      : [];
  });
  /**
   * The ledger is loaded with each package, as the form compares amounts with the quantity
   * expected in it.
   */
  private readonly packagesLoader = loader('inventory items', () => {
    const medicationBatchId = this.batchId();
    const $eager = { ...ledgerOfPackage, pharmacy: true };
    return medicationBatchId ? events.loadInventoryItems({ params: { query: { medicationBatchId, $eager } } }) : [];
  });

  /** Includes former residents, because their medications are left over. */
  residents(chosen: string | null): Option<string>[] {
    // Stops before the list is built, so that residents who happen to be in the store aren't shown
    // without the permission.
    if (!this.mayViewResidents()) return withheldNote(chosen);
    const rooms = this.rooms();
    // No status is filtered out; it only decides the group. The middle name is passed as a keyword
    // beside the displayed name.
    const options = this.allResidents().map((resident) => ({
      id: resident.id,
      name: textFormatters.fullName(resident),
      isName: true,
      keywords: resident.middleName ?? '',
      description: `${this.birthday.transform(resident.birthDate)} · Room ${rooms[resident.roomId ?? '']?.identifier ?? 'unassigned'}`,
      group: lookupValue('residentStatuses', resident.statusId),
    }));
    return [...options, ...loadNote(this.residentsLoader)];
  }

  /**
   * The prescriptions of a resident, with each strength that they have had or will have: what is left of an earlier one is
   * destroyed after a change. Of several versions with the same strength, the chosen one or the one of today stands for all.
   */
  medications({ residentId, medicationId }: { residentId: string | null; medicationId: string | null }) {
    // Grouped by batch id, with all versions of a prescription under one key.
    const versions = this.versions();
    const options = this.prescriptions()
      .filter(({ version }) => version.residentId === residentId)
      .flatMap(({ version: today }) => {
        // Newest first, so that the latest of several earlier versions stands for its strength.
        // toSorted copies the array, which belongs to the store.
        const all = versions[today.batchId]!.toSorted((a, b) => b.version - a.version);
        const byStrength = new Map<string, Option<string>>();
        // The first version with a strength wins, so the order is the priority: chosen, today's,
        // then the others. If versions 3 and 1 are 10 mg and version 2 is 5 mg, with 3 applying
        // today, the options are 3 and 2. With 1 chosen, they are 1 and 2, and the selection of an
        // existing item remains in the list.
        for (const one of [...all.filter(({ id }) => id === medicationId), today, ...all]) {
          const strength = nameAndStrength(one);
          // Uses today's status for earlier versions, too, so that one prescription isn't spread
          // over several groups.
          const group = lookupValue('medicationStatuses', today.statusId);
          if (!byStrength.has(strength))
            byStrength.set(strength, { id: one.id, name: nameWithUse(one), isName: true, group });
        }
        return [...byStrength.values()];
      });
    return [...options, ...loadNote(this.medicationsLoader)];
  }

  /** The packages of the chosen medication that are not empty, and those that the item already names. */
  packages(named: readonly string[]) {
    // A package that the item itself names stays in the list even when it is empty, or a
    // correction would lose its selection. Filtering has already made a copy, so sorting leaves
    // the store's array alone. A label reads like "#1 · Rx 701".
    const options: Option<string>[] = this.allPackages()
      .filter(({ medicationBatchId }) => medicationBatchId === this.batchId())
      .filter(({ id, emptyOn }) => !emptyOn || named.includes(id))
      .sort((a, b) => a.itemNumber - b.itemNumber)
      .map(({ id, itemNumber, rxNumber }) => ({ id, name: dotted([`#${itemNumber}`, rxNumber && `Rx ${rxNumber}`]) }));
    return [...options, ...loadNote(this.packagesLoader)];
  }
}
