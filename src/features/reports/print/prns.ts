/*
 * Loads a resident's as-needed doses given within the configured date range, then the medications
 * of their batches, and returns the report head followed by a table with a row per dose, earliest
 * first. The second request has to wait for the first, which supplies the batch ids. The columns
 * find a dose's medication again by its id.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { Prn, PrnAmount } from '../../../data/entities/records';
import { Column, table } from './blocks';
import { amountContext, amountText, loadMedications, titleOf } from './medication-details';
import { Report, reportHead } from './report-context';

type Given = Prn & { amounts: readonly PrnAmount[] };

/** Doses given as needed, and how the resident responded. */
export const prns: Report = async (context, config) => {
  const found = await context.own<Given>('prns', {
    givenAt: { $between: utcTexts(config.dateRange!) },
    $eager: { amounts: true },
    $sort: { givenAt: 1 },
  });
  const batchIds = [...new Set(found.map(({ medicationBatchId }) => medicationBatchId))];
  // Without doses there are no batches to ask for, so the request is skipped.
  const medications = batchIds.length ? await loadMedications(context, { batchId: { $in: batchIds } }) : [];
  // The request goes by batch, so the dose's own medication is picked by id. If none matches, the
  // amount is undefined.
  const medicationOf = ({ medicationId }: Given) => medications.find(({ id }) => id === medicationId);
  const columns: Column<Given>[] = [
    ['Medication', (prn) => ({ text: titleOf(medicationOf(prn) ?? ({} as never)), bold: true }), 95],
    [
      'Amount',
      (prn) => {
        const medication = medicationOf(prn);
        return medication && amountText(prn.amounts, amountContext(medication));
      },
      55,
    ],
    ['Given By', ({ givenBy, givenAt, editedBy }) => context.signed(givenBy, givenAt, editedBy), 98],
    ['Reason', ({ reason }) => reason],
    ['Response', ({ response }) => lookupValue('prnResponses', response), 52],
    ['Response By', ({ responseBy, responseAt }) => context.signed(responseBy, responseAt), 98],
    ['Response Notes', ({ responseNotes }) => responseNotes],
  ];
  return [...reportHead(context, 'PRN REPORT', config), table('PRN Medications Given', columns, found)];
};
