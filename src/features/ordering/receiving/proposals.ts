/*
 * Decides whether a cell of a pharmacy's message carries a proposal, and with which label,
 * permission and explanation. The exported proposalOf is the gate: it checks the status of the
 * message and of the change, and only then calls the builder for prescribers or for medications.
 * The builders therefore take the change for granted and must not be called without that check.
 * Nothing is stored here; each result is derived from the message alone.
 */
import { shownName } from '../../../core/doses/texts';
import type { PermissionId } from '../../../core/permissions/permissions';
import type { Resident } from '../../../data/entities/records';
import type { PharmacyApiMessageVM } from '../../../store/ordering/receiving';
import { fullName } from '../../../core/helpers/person-names';
import type { ColumnId } from './columns';

/** A new record, or a change of one, that a pharmacy proposes along with a package. */
export interface Proposal {
  /** "Create Ravi Menon" */
  label: string;
  /**
   * Also true for an update whose medication isn't linked, so it can differ from the action that
   * the pharmacy sent.
   */
  isNew: boolean;
  permission: PermissionId;
  about: string;
  /** Other decisions come first. */
  isLocked: boolean;
}

/**
 * Ends with a space, because a sentence on what to do is appended.
 */
const DIFFERS =
  'Proposed Update. Some information provided by the sending pharmacy’s system does not match what is in Verimo. ';
/**
 * Stops in the middle of a sentence; each use goes on with the kind of record.
 */
const UNKNOWN =
  'Proposed Create. Given the information provided by the sending pharmacy’s system, Verimo could not link this Rx ' +
  'order to an existing ';

/** Whether somebody still has to decide about it. */
export const isOpen = (change: { status: string } | undefined) => change?.status === 'pending';

/** They have died, or moved out, maybe to another facility. */
export const isFormerResident = (person: { statusId?: Resident['statusId'] } | undefined) =>
  !!person?.statusId && person.statusId !== 'active';

/**
 * Never locked: a prescriber can be decided whatever else is open.
 */
function prescriberOf({ medicalProfessionalChange: change }: PharmacyApiMessageVM): Proposal {
  const isNew = change!.action === 'create';
  return {
    label: isNew ? `Create ${fullName(change!.changes)}` : 'Review Update',
    isNew,
    permission: isNew ? 'facility.contacts.create' : 'facility.contacts.update',
    about: isNew
      ? `${UNKNOWN}medical professional within your facility. You can either click this button to create the proposed ` +
        'medical professional or use the dropdown to select an existing medical professional.'
      : `${DIFFERS}Tap on this warning to review, make changes to, accept, or reject the proposed changes.`,
    isLocked: false,
  };
}

function medicationOf(message: PharmacyApiMessageVM): Proposal {
  const { medicationChange: change, residentId, residentChange, pharmacyId, pharmacyChange } = message;
  // An "update" without a linked medication has nothing to update, so it counts as new.
  const isNew = change!.action === 'create' || !message.medication;
  // Pharmacy and resident have to be known, and neither may have an open change.
  const hasOthers = !pharmacyId || isOpen(pharmacyChange) || !residentId || isOpen(residentChange);
  const hasPrescriber = !!message.medicalProfessionalId && !isOpen(message.medicalProfessionalChange);
  // A former resident locks updates too; the other conditions lock new medications only. With a
  // resident change still pending, a "create" is locked, but an update of a linked medication
  // isn't.
  const isLocked = isFormerResident(message.resident) || (isNew && (hasOthers || !hasPrescriber));
  const next = isLocked
    ? 'Before you can resolve this, however, you need to resolve the other issues first.'
    : 'Click on the dropdown to select an existing medication or create a new one.';
  return {
    label: isNew ? `Create ${shownName(change!.changes, 'Medication')}` : 'Review Update',
    isNew,
    permission: isNew ? 'medication.medications.create' : 'medication.medications.update',
    about: isNew
      ? `${UNKNOWN}medication for this resident. ${next}`
      : `${DIFFERS}You can tap on this warning to see the changes.`,
    isLocked,
  };
}

/** The proposal that has to be decided in a column, if there is one. */
export function proposalOf(message: PharmacyApiMessageVM, column: ColumnId): Proposal | undefined {
  // Once the message is finished, its changes are no longer offered, even if one is still pending.
  if (message.status !== 'pending') return undefined;
  if (column === 'medicalProfessionalId' && isOpen(message.medicalProfessionalChange)) return prescriberOf(message);
  return column === 'medicationId' && isOpen(message.medicationChange) ? medicationOf(message) : undefined;
}
