import { MedicationInventoryItemCount } from '../../../data/entities/records';
import { area, FieldsOf, fields, kept, moment, number, own, person, place, section } from '../../../ui/forms/fields';
import { isEmpty } from '../../../ui/forms/values';
import { CountInputs } from '../public/open-inventory';
import { SAME_PERSON } from '../public/count-steps';

type Count = MedicationInventoryItemCount;
type Step = Exclude<CountInputs['action'], 'update'>;

const now = () => new Date().toISOString();
const quantity = own<Count>('Count Qty', {
  needed: true,
  rule: (value: number) => value < 0 && 'Minimum is 0',
});

interface Beginning {
  me: string;
  at: string;
  expected: number;
  count?: Partial<Count>;
}

/** One step of a count is a number; who took it and when follows from who is signed in. */
export function stepFields(step: Step, { me, at, expected, count = {} }: Beginning) {
  const steps: Record<Step, FieldsOf<Count>> = {
    count: {
      countedAt: kept(at),
      countedBy: kept(me),
      countedQuantity: { ...quantity, start: expected },
    },
    witness: {
      witnessedAt: kept(count.witnessedAt ?? at),
      witnessedBy: kept(me),
      witnessedQuantity: { ...quantity, start: count.witnessedQuantity || expected },
    },
    resolve: {
      resolvedAt: kept(count.resolvedAt ?? at),
      resolvedBy: kept(me),
      resolvedQuantity: { ...quantity, start: count.resolvedQuantity ?? null },
      notes: area('Notes', { needed: true, start: count.notes ?? null }),
    },
  };
  return fields<Count>(place('about'), place('summary'), steps[step]);
}

type Key = keyof Count & string;
const groups: readonly (readonly Key[])[] = [
  ['witnessedBy', 'witnessedAt', 'witnessedQuantity'],
  ['resolvedBy', 'resolvedAt', 'resolvedQuantity', 'notes'],
];

/** A correction of any of it. Who gives a part of a step a new answer has to give the others, too. */
export function correctionFields(stored: Count, mayNameOthers: boolean) {
  const neededWith = (key: Key) => (record: Count) =>
      groups
        .find((group) => group.includes(key))!
        .some((other) => other !== key && !isEmpty(record[other]) && record[other] !== stored[other]),
    someone = (label: string, key: 'countedBy' | 'witnessedBy' | 'resolvedBy', more: object = {}) =>
      person(label, { fixed: () => (mayNameOthers ? undefined : stored[key]) as string | undefined, ...more }),
    isSame = (_: string, { countedBy, witnessedBy }: Count) => countedBy === witnessedBy && SAME_PERSON;
  return fields<Count>(
    place('about'),
    section('Count Information'),
    {
      countedAt: moment('Counted', { needed: true, latest: now }),
      countedBy: someone('Counted By', 'countedBy', { needed: true, rule: isSame }),
      countedQuantity: number('Qty', { needed: true, min: 0 }),
    },
    section('Witness Information'),
    {
      witnessedAt: moment('Witnessed', { needed: neededWith('witnessedAt'), latest: now }),
      witnessedBy: someone('Witnessed By', 'witnessedBy', { needed: neededWith('witnessedBy'), rule: isSame }),
      witnessedQuantity: number('Qty', { needed: neededWith('witnessedQuantity'), min: 0 }),
    },
    section('Resolution Information'),
    {
      resolvedAt: moment('Resolved', {
        needed: neededWith('resolvedAt'),
        latest: now,
        autoSetTime: 'currentTime',
      }),
      resolvedBy: someone('Resolved By', 'resolvedBy', { needed: neededWith('resolvedBy') }),
      resolvedQuantity: number('Qty', { needed: neededWith('resolvedQuantity'), min: 0 }),
      notes: area('Notes', { start: null, needed: neededWith('notes') }),
    },
  );
}
