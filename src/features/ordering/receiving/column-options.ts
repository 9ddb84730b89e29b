/*
 * Turns the store's records into the choices of the select columns. The lists are computed signals
 * in one shared service, so they are built again when their records change, not for each control
 * that asks. `of` picks the list of a column and checks the permission before it hands out
 * contacts. Discontinued medications and archived prescribers stay in their lists, marked
 * `unlisted`, so that a message linked to one can still be matched to a name.
 */
import { computed, inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { isFinished } from '../../../core/doses/prescribed';
import { nameAndStrength, nameWithUse } from '../../../core/doses/texts';
import { lookups } from '../../../core/lookups/lookups';
import type { Medication } from '../../../data/entities/records';
import { MedicalProfessionalsSelectors } from '../../../store/contacts/medical-professionals';
import { PharmaciesSelectors } from '../../../store/contacts/pharmacies';
import { PrescriptionsSelectors } from '../../../store/medications/prescriptions';
import { PermissionService } from '../../../store/session/permission.service';
import { groupBy } from '../../../store/shared/selector-helpers';
import { withheldNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { pharmacyOptions, professionalNames } from '../../contacts/public/contact-names';
import type { ColumnId } from './columns';

/** Whoever doesn't find a medication that is on hold would create it once more. */
const STOPPED: Readonly<Record<Medication['statusId'], string>> = {
  active: '',
  hold: ' (on hold)',
  dc: ' (discontinued)',
};

type Prescribed = ReturnType<typeof PrescriptionsSelectors.selectAll>[number];

/** What can be chosen in the columns. Medications are those of one resident. */
@Injectable({ providedIn: 'root' })
export class ColumnOptions {
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly allPharmacies = this.store.selectSignal(PharmaciesSelectors.selectCurrentFacilityPharmacies);
  private readonly professionals = this.store.selectSignal(MedicalProfessionalsSelectors.selectAll);
  private readonly prescriptions = this.store.selectSignal(PrescriptionsSelectors.selectAll);

  private readonly medicationsByResident = computed(() => {
    const nameOf = ({ version }: Prescribed) => nameAndStrength(version, 'Medication');
    // The resident is part of the key, so the same drug given to two residents doesn't make twins
    // of them.
    const known = groupBy(this.prescriptions(), (one) => `${one.version.residentId} ${nameOf(one)}`);
    const options = this.prescriptions().map((prescribed) => {
      const { id, residentId, statusId } = prescribed.version;
      // The status goes first: a medication on hold that has also ended reads " (on hold)". The ''
      // of an active one is what lets `isFinished` be asked.
      const state = STOPPED[statusId] || (isFinished(prescribed) ? ' (ended)' : '');
      // one drug can be prescribed twice, for two reasons
      const hasTwin = known[`${residentId} ${nameOf(prescribed)}`]!.length > 1;
      // Both twins get the longer name, not just the second. Discontinued prescriptions count as
      // twins too, since `known` is built from the same full list.
      const name = hasTwin ? nameWithUse(prescribed.version) : nameOf(prescribed);
      return { residentId, id, name: name + state, isName: true, unlisted: statusId === 'dc' };
    });
    return groupBy(options, ({ residentId }) => residentId);
  });
  private readonly pharmacies = computed(() => pharmacyOptions(this.allPharmacies()));
  private readonly prescribers = computed(() => {
    const nameOf = professionalNames(this.professionals());
    return this.professionals().map((one) => ({
      id: one.id,
      name: nameOf(one),
      isName: true,
      unlisted: !!one.archivedAt,
    }));
  });

  of(column: ColumnId, residentId: string | null, chosen: string | null): readonly Option<string>[] {
    if (column === 'amountTypeId') return lookups.amountTypes;
    const isContact = column === 'pharmacyId' || column === 'medicalProfessionalId';
    // Has to come before the two contact lists are returned. It is also the one case that needs
    // `chosen`.
    if (isContact && !this.permissions.hasPermission('facility.contacts.view')) return withheldNote(chosen);
    if (column === 'pharmacyId') return this.pharmacies();
    if (column === 'medicalProfessionalId') return this.prescribers();
    // Whatever column is left gets medications. A resident without any has no group, hence the
    // empty list, and a missing resident is looked up as ''.
    return this.medicationsByResident()[residentId ?? ''] ?? [];
  }
}
