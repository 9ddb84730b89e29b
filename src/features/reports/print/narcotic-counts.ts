/*
 * Prints one table for each narcotic package that was counted in the date range. The counts pick
 * the packages, and these decide which prescriptions, doses and stock movements are loaded, all at
 * once. For each package countsOf merges what was taken, set aside or corrected into one list of
 * movements, measures every count against it and puts remarks below the row concerned. Counts from
 * before the range take part in the calculation and are cut off only for printing.
 */
import { takenFrom } from '../../../core/doses/amount-rows';
import {
  countStatus,
  differenceText,
  findingsOf,
  givenBetween,
  movedBetween,
  movementsOf,
  type Movement,
  total,
} from '../../../core/doses/package-ledger';
import { utcTexts } from '../../../core/time/date-range-filter';
import type {
  MedicationDestructionItem,
  MedicationInventoryItem,
  MedicationInventoryItemCount,
  MedicationInventoryMovement,
  MedicationMar,
  MedicationTaskAmount,
  Prn,
  PrnAmount,
} from '../../../data/entities/records';
import { Block, Column, none, note, table } from './blocks';
import {
  amountContext,
  boughtFor,
  loadPrescriptions,
  packageStrength,
  PrescriptionDetails,
  titleOf,
} from './medication-details';
import { ifPermitted, NOT_PERMITTED, Report, ReportContext, reportHead } from './report-context';

type Count = MedicationInventoryItemCount;
/**
 * The nested task brings its administration entries along because the time of the omission is read
 * from them.
 */
type SetAside = MedicationDestructionItem & {
  omittedMedication?: { task?: { mars?: readonly MedicationMar[] } | null } | null;
};
/**
 * Loaded for all packages together, then narrowed to one package in the same shape before countsOf
 * gets it.
 */
interface Taken {
  tasks: readonly (MedicationTaskAmount & { medicationTask?: { mars?: readonly MedicationMar[] } | null })[];
  prns: readonly (PrnAmount & { prn?: Prn | null })[];
  /** Unknown to those who may not view them. */
  setAside: readonly SetAside[] | undefined;
  kept: readonly MedicationInventoryMovement[] | undefined;
}

/** Each package's counts, with what was given since the count before. */
export const narcoticCounts: Report = async (context, config) => {
  // Both ends are texts and are compared as texts below. That gives the order of time only while
  // countedAt has the same UTC format.
  const [start, end] = utcTexts(config.dateRange!);
  // the count before the range says from when on the first one's doses are counted
  const until = await context.own<Count>('medicationInventoryItemCounts', {
    countedAt: { $lte: end },
    $sort: { countedAt: 1 },
  });
  const shown = until.filter(({ countedAt }) => countedAt >= start);
  const itemIds = [...new Set(shown.map((count) => count.medicationInventoryItemId))];
  const head = reportHead(context, 'NARCOTIC COUNT', config);
  // Returning here also keeps the queries below from running with empty id lists.
  if (!itemIds.length) return [...head, none('No narcotic counts')];

  const ofItems = { medicationInventoryItemId: { $in: itemIds } };
  const batches = [...new Set(shown.map(({ medicationBatchId }) => medicationBatchId))];
  // Only the last two queries may be refused without harm to the report: they then give undefined,
  // and a note says so. A failure in one of the first three rejects the whole report.
  const [prescriptions, tasks, prns, setAside, kept] = await Promise.all([
    loadPrescriptions(context, { batchId: { $in: batches } }),
    context.find<Taken['tasks'][number]>('medicationTaskAmounts', {
      ...ofItems,
      $eager: { medicationTask: { mars: { omittedMedication: { amounts: true } } } },
    }),
    context.find<Taken['prns'][number]>('prnAmounts', { ...ofItems, $eager: { prn: true } }),
    ifPermitted(
      context.find<SetAside>('medicationDestructionItems', {
        ...ofItems,
        $eager: { omittedMedication: { task: { mars: true } } },
      }),
    ),
    ifPermitted(context.find<MedicationInventoryMovement>('medicationInventoryMovements', ofItems)),
  ]);
  return [
    ...head,
    ...(setAside && kept ? [] : [note(`Amounts set aside for destruction: ${NOT_PERMITTED}`)]),
    ...prescriptions.flatMap((prescription) =>
      prescription.version.packages
        .filter(({ id }) => itemIds.includes(id))
        .toSorted((a, b) => a.itemNumber - b.itemNumber)
        .map((item) => {
          const isOfItem = (one: { medicationInventoryItemId: string | null }) =>
            one.medicationInventoryItemId === item.id;
          // The optional calls keep undefined, for not permitted, apart from an empty list, for
          // nothing moved. countsOf needs that distinction to decide whether it may state a
          // difference.
          const taken = {
            tasks: tasks.filter(isOfItem),
            prns: prns.filter(isOfItem),
            setAside: setAside?.filter(isOfItem),
            kept: kept?.filter(isOfItem),
          };
          return countsOf(context, prescription, item, until.filter(isOfItem), taken, start);
        }),
    ),
  ];
};

interface Row extends Count {
  given: ReturnType<typeof givenBetween>;
  /** What else explains the number, or that nothing does. */
  remarks: readonly string[];
}

/** Tells a tablet that was dropped from one that is lost, as the screen does. */
function remarksOn(movements: readonly Movement[], since: string, until: string) {
  // The beginning of a movement's key tells its kind, so these patterns must stay in step with the
  // keys that movementsOf gives.
  const movedAs = (kind: RegExp) =>
    movedBetween(
      movements.filter(({ key }) => kind.test(key)),
      since,
      until,
    );
  // What leaves the package is negative, so the sign is turned for print: -2 reads "Set Aside for
  // Destruction: 2". Zero prints nothing.
  const setAside = movedAs(/^set aside/);
  // Matches whatever is left over, by excluding the other beginnings; a new kind of key would land
  // here too. A sum of 1 reads "Put Back: 1", and -1 reads as 1 given but recorded for an earlier
  // time. Both come from one number, so at most one is printed.
  const corrected = movedAs(/^(?!taken|omitted|given|set aside)/);
  return [
    ...(setAside ? [`Set Aside for Destruction: ${-setAside}`] : []),
    ...(corrected > 0 ? [`Put Back: ${corrected}`] : []),
    ...(corrected < 0 ? [`Given, but Recorded for an Earlier Time: ${-corrected}`] : []),
  ];
}

function countsOf(
  { at, staffName, signed }: ReportContext,
  prescription: PrescriptionDetails,
  item: MedicationInventoryItem,
  counts: readonly Count[],
  { tasks, prns, setAside, kept }: Taken,
  start: string,
): Block {
  // Amounts are worked out with the version the package was bought for, which may differ from the
  // version in force today.
  const context = amountContext(boughtFor(item, prescription));
  // The check of id keeps a missing id from matching an entry that has none either. Without a
  // match the time stays undefined.
  const omittedAt = ({ omittedMedicationId: id, omittedMedication }: SetAside) =>
    omittedMedication?.task?.mars?.find((entry) => id && entry.omittedMedicationId === id)?.performedAt;
  const movements = movementsOf({
    // An amount that takenFrom can't express in units of this package counts as 0, so it doesn't
    // lower the expected number.
    quantityOf: (amount) => takenFrom(item, amount, context) ?? 0,
    forTasks: tasks.map((amount) => ({ ...amount, entries: amount.medicationTask?.mars ?? [] })),
    forPrns: prns.map((amount) => ({ ...amount, givenAt: amount.prn?.givenAt })),
    setAside: (setAside ?? []).map((one) => ({ ...one, omittedAt: omittedAt(one) })),
    kept: kept ?? [],
  });
  // Findings are read by index below, so they must stay in the order of counts, which the query
  // sorted by countedAt.
  const findings = findingsOf(item.amount, counts, movements);
  // after the count before, and up to this one: a dose belongs to one count only
  const rows = counts.map((count, index): Row => {
    // Only the package's very first count has none before it. The first count in the range usually
    // finds its predecessor, as the list reaches back further.
    const since = counts[index - 1]?.countedAt ?? '';
    const { quantity, expected } = findings[index]!;
    // With either list withheld, the expected number would lack those movements and show a
    // difference that may not exist, so none is stated.
    const difference = setAside && kept && differenceText(quantity, expected);
    return {
      ...count,
      given: givenBetween(movements, since, count.countedAt),
      remarks: [...remarksOn(movements, since, count.countedAt), ...(difference ? [difference] : [])],
    };
  });
  const columns: Column<Row>[] = [
    ['Counted At', ({ countedAt }) => at(countedAt), 95],
    ['Given Routine', ({ given }) => given.quantityFromTasks],
    ['Given PRN', ({ given }) => given.quantityFromPrns],
    ['Given Total', ({ given }) => total([given.quantityFromTasks, given.quantityFromPrns])],
    ['Counted By', ({ countedBy }) => staffName(countedBy), 80],
    ['Witnessed By', ({ witnessedBy, witnessedAt }) => signed(witnessedBy, witnessedAt), 95],
    ['Count', ({ countedQuantity }) => countedQuantity],
    ['Witnessed Cnt.', ({ witnessedQuantity }) => witnessedQuantity],
  ];
  const label = [
    `${titleOf(prescription.version)}  ${packageStrength(item, prescription)}`,
    `#${item.itemNumber}   Rx#: ${item.isOTC ? 'OTC' : (item.rxNumber ?? '-')}   R: ${item.refills ?? '-'}   Delivered Qty: ${item.amount ?? '-'}`,
  ];
  // Cut only after the rows are worked out. With counts on Jan 30, Feb 2 and Feb 5 and a range
  // from Feb 1, two rows print, and the one of Feb 2 covers the doses since Jan 30.
  const printed = rows.filter(({ countedAt }) => countedAt >= start);
  const block = table(label.join('\n'), columns, printed);
  // what else there is to say stands right below its count
  const body = block.table.body.flatMap((cells: Block[], index: number) => {
    // Table rows include the header, so the index is shifted: with one header row, body row 2 is
    // printed[1]. Header rows reach a negative index and get undefined, which is why count is
    // checked before each use.
    const count = printed[index - block.table.headerRows];
    const remarks = [
      ...(count?.remarks ?? []),
      ...(count && isDisputed(count) ? [discrepancy(count, signed)] : []),
      ...(count?.editedBy ? [`Edited By: ${staffName(count.editedBy)}`] : []),
    ];
    return [cells, ...remarks.map((text) => across(text, columns.length))];
  });
  return { ...block, table: { ...block.table, body } };
}

/**
 * A resolved discrepancy keeps its lines, so that who settled it and the new number stay on paper.
 */
const isDisputed = (count: Count) => ['discrepancy', 'resolved'].includes(countStatus(count));

/**
 * pdfmake expects a cell for every column even below a colSpan, so a width of 8 takes the text and
 * 7 empty cells.
 */
const across = (text: string, width: number): Block[] => [
  { text, bold: true, fillColor: '#ffe2dd', colSpan: width },
  ...Array.from({ length: width - 1 }, () => ''),
];

function discrepancy(count: Count, signed: ReportContext['signed']) {
  const { resolvedBy, resolvedAt, resolvedQuantity, notes } = count;
  // Only the first line break in the signature becomes a comma, to hold name and time on one line.
  // While no new quantity is recorded, the next line ends after its label.
  return [
    `Discrepancy Resolved By: ${signed(resolvedBy, resolvedAt).replace('\n', ', ')}`,
    `New Count: ${resolvedQuantity ?? ''}`,
    ...(notes ? [`Notes: ${notes}`] : []),
  ].join('\n');
}
