import { MedicationInventoryItemCount } from '../../../data/entities/records';
import {
  textarea,
  FieldsOf,
  fields,
  hidden,
  dateTime,
  number,
  custom,
  staffMember,
  slot,
  section,
} from '../../../ui/forms/fields';
import { isEmpty } from '../../../ui/forms/values';
import { CountInputs, SAME_PERSON } from '../public/count-steps';
import { nowText } from '../../../core/time/clock';

type Count = MedicationInventoryItemCount;
type Step = Exclude<CountInputs['action'], 'update'>;

const quantity = custom<Count>('Count Qty', {
  required: true,
  rule: (value: number) => value < 0 && 'Minimum is 0',
});

/**
 * The field for one step of a count. Who took it is recorded automatically, and the server records when: the expected
 * quantity is that of the moment.
 */
export function stepFields(step: Step, me: string) {
  const steps: Record<Step, FieldsOf<Count>> = {
    count: {
      countedBy: hidden(me),
      countedQuantity: quantity,
    },
    witness: {
      witnessedBy: hidden(me),
      witnessedQuantity: quantity,
    },
    resolve: {
      resolvedBy: hidden(me),
      resolvedQuantity: { ...quantity, defaultValue: null },
      notes: textarea('Notes', { required: true, defaultValue: null }),
    },
  };
  return fields<Count>(slot('about'), slot('summary'), steps[step]);
}

type Key = keyof Count & string;
const groups: readonly (readonly Key[])[] = [
  ['witnessedBy', 'witnessedAt', 'witnessedQuantity'],
  ['resolvedBy', 'resolvedAt', 'resolvedQuantity', 'notes'],
];

/**
 * The fields to correct a count, as far as it has come. If one field of a step is filled in, the others are required, too.
 * Who has witnessed it stays: a witness confirms that personally.
 */
export function correctionFields(stored: Count, may: { nameOthers: boolean; resolve: boolean }) {
  const neededWith = (key: Key) => (record: Count) =>
    groups
      .find((group) => group.includes(key))!
      .some((other) => other !== key && !isEmpty(record[other]) && record[other] !== stored[other]);
  const someone = (label: string, key: 'countedBy' | 'resolvedBy', more: object = {}) =>
    staffMember(label, {
      fixedValue: () => (may.nameOthers ? undefined : stored[key]) as string | undefined,
      ...more,
    });
  const isWitnessed = { visibleWhen: () => !!stored.witnessedAt };
  const isSame = (_: string, { countedBy, witnessedBy }: Count) => countedBy === witnessedBy && SAME_PERSON;
  return fields<Count>(
    slot('about'),
    section('Count Information'),
    {
      countedAt: dateTime('Counted', { required: true, latest: nowText }),
      countedBy: someone('Counted By', 'countedBy', { required: true, rule: isSame }),
      countedQuantity: number('Qty', { required: true, min: 0 }),
    },
    section('Witness Information', isWitnessed),
    {
      witnessedAt: dateTime('Witnessed', { required: neededWith('witnessedAt'), latest: nowText }),
      witnessedBy: staffMember('Witnessed By', { fixedValue: () => stored.witnessedBy }),
      witnessedQuantity: number('Qty', { required: neededWith('witnessedQuantity'), min: 0 }),
    },
    section('Resolution Information', { visibleWhen: () => !!stored.witnessedAt && may.resolve }),
    {
      resolvedAt: dateTime('Resolved', {
        required: neededWith('resolvedAt'),
        latest: nowText,
        autoSetTime: 'currentTime',
      }),
      resolvedBy: someone('Resolved By', 'resolvedBy', { required: neededWith('resolvedBy') }),
      resolvedQuantity: number('Qty', { required: neededWith('resolvedQuantity'), min: 0 }),
      notes: textarea('Notes', { defaultValue: null, required: neededWith('notes') }),
    },
  );
}
