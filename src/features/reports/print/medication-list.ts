/*
 * Prints a resident's active prescriptions in up to three tables, with those on hold left to a
 * note at the end. The split rests on isTaken and planned from loadPrescriptions, so it follows
 * the moment of printing.
 */
import { medicationStrength } from '../../../core/doses/texts';
import { heldNote } from '../../medications/public/medication-lists';
import { Column, note, table } from './blocks';
import { loadPrescriptions, PrescriptionDetails, titleOf } from './medication-details';
import { Report, reportHead } from './report-context';

/**
 * Dose is the one column drawn from all versions of a prescription, with planned changes below
 * today's lines. The others read the single version that loadPrescriptions chose.
 */
const columns: Column<PrescriptionDetails>[] = [
  ['Medication Name', ({ version }) => ({ text: titleOf(version), bold: true }), 110],
  ['Strength', ({ version }) => medicationStrength(version), 60],
  ['Dose', ({ doses }) => ({ text: doses, bold: true }), 150],
  ['Instructions', ({ version }) => version.instructions],
  ['Prescriber', ({ version }) => version.prescriberName, 80],
];

/** What the resident takes, and apart from that what begins later. */
export const medicationList: Report = async (context, config) => {
  const listed = await loadPrescriptions(context, { statusId: { $in: ['active', 'hold'] } });
  const held = heldNote(listed.map(({ version }) => version));
  const all = listed.filter(({ version }) => version.statusId !== 'hold');
  const taken = all.filter(({ isTaken }) => isTaken);
  // A prescription that is neither taken nor has a planned version appears in no table.
  const later = all.filter(({ isTaken, planned }) => !isTaken && planned.length);
  // A PRN medication needs an active schedule to count as routine; any other counts even without
  // schedules.
  const isScheduled = ({ version: { isPrn, schedules } }: PrescriptionDetails) =>
    !isPrn || schedules.some(({ isActive }) => isActive);
  return [
    ...reportHead(context, 'MEDICATION LIST', config),
    // one that is also given at fixed times stands in both lists, as on the screen
    table('Routine Medications', columns, taken.filter(isScheduled)),
    table(
      'PRN Medications',
      columns,
      taken.filter(({ version }) => version.isPrn),
    ),
    ...(later.length ? [table('Beginning Later', columns, later)] : []),
    ...(held ? [note(held)] : []),
  ];
};
