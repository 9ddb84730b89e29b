import { isAgreed, isUnexplained, total } from '../../../core/doses/package-ledger';
import { MedicationInventoryItemCount } from '../../../data/entities/records';
import { emptied } from '../../../ui/forms/emptied';
import {
  textarea,
  FieldsOf,
  fields,
  hidden,
  number,
  custom,
  staffMember,
  slot,
  section,
} from '../../../ui/forms/fields';
import { CountInputs, isPending, SAME_PERSON } from '../public/count-steps';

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
export function stepFields(step: Step, me: string, count?: Count) {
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
      // what two people have found stays: somebody only explains it
      resolvedQuantity:
        count && isUnexplained(count) ? hidden(count.witnessedQuantity) : { ...quantity, defaultValue: null },
      notes: textarea('Notes', { required: true, defaultValue: null }),
    },
  };
  return fields<Count>(slot('about'), slot('summary'), steps[step]);
}

const ONLY_OWN = 'Only the person named here can change it until the count is complete';

/**
 * The fields to correct a count, as far as it has come. Its times stay, and so does who witnessed it: a witness confirms that
 * personally.
 */
export function correctionFields(stored: Count, me: string, mayNameOthers: boolean) {
  const isMine = (by: 'countedBy' | 'witnessedBy') => !isPending(stored) || stored[by] === me;
  const someone = (label: string, key: 'countedBy' | 'resolvedBy', isOpen: boolean, more: object = {}) =>
    staffMember<Count>(label, {
      required: true,
      fixedValue: () => (mayNameOthers && isOpen ? undefined : stored[key]) as string | undefined,
      ...more,
    });
  const isSame = (_: string, { countedBy, witnessedBy }: Count) => countedBy === witnessedBy && SAME_PERSON;
  const { countedQuantity: counted, expectedQuantity: expected } = stored;
  /** Whether two people have found the same, which is only explained. What was taken between them stays the same. */
  const isExplained = (count: Count) =>
    stored.resolvedQuantity !== null &&
    isAgreed({ ...count, expectedQuantity: total([count.countedQuantity, expected ?? counted, -counted]) });
  const numberOf = (by: 'countedBy' | 'witnessedBy') =>
    number<Count>('Qty', {
      required: true,
      min: 0,
      onChange: (now, before) => {
        const [was, is] = [isExplained(before), isExplained(now)];
        const earlier = was === is ? {} : emptied(before, [was, is], { resolvedQuantity: before.resolvedQuantity });
        return is ? { ...earlier, resolvedQuantity: now.witnessedQuantity } : earlier;
      },
      ...(!isMine(by) && { disabledWhen: () => true, hint: ONLY_OWN }),
    });
  return fields<Count>(
    slot('about'),
    section('Count Information'),
    {
      countedBy: someone('Counted By', 'countedBy', isMine('countedBy'), { rule: isSame }),
      countedQuantity: numberOf('countedBy'),
    },
    section('Witness Information', { visibleWhen: () => stored.witnessedQuantity !== null }),
    {
      witnessedBy: staffMember('Witnessed By', { fixedValue: () => stored.witnessedBy }),
      witnessedQuantity: numberOf('witnessedBy'),
    },
    section('Resolution Information', { visibleWhen: () => stored.resolvedQuantity !== null }),
    {
      resolvedBy: someone('Resolved By', 'resolvedBy', true),
      resolvedQuantity: number('Qty', {
        required: true,
        min: 0,
        disabledWhen: isExplained,
      }),
      notes: textarea('Notes', { defaultValue: null, required: true }),
    },
  );
}
