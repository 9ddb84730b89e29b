import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';

/** Only compiled: the compiler has to report each of these mistakes. */
export const mistakes = (call: Call, id: string) => {
  const reason = { reasn: 'Pain' };
  return [
    // @ts-expect-error a field
    call.get('prns', id).givnBy,
    // @ts-expect-error a field of a nested record
    call.get('prns', id, { $eager: { medication: true } }).medication?.brandNme,
    // @ts-expect-error a relation
    call.get('prns', id, { $eager: { medicaton: true } }),
    // @ts-expect-error a relation that the query does not nest
    call.get('prns', id).medication,
    // @ts-expect-error a condition
    call.list('prns', { medicatonId: id }),
    // @ts-expect-error a condition on a nested record
    call.list('prns', { 'medication.brandNme': 'Tylenol' }),
    // @ts-expect-error a relation in a condition
    call.list('prns', { 'medicaton.brandName': 'Tylenol' }),
    // @ts-expect-error a condition inside another
    call.list('prns', { $or: [{ response: null }, { responce: 'worse' }] }),
    // @ts-expect-error a value
    call.list('prns', { response: 'wors' }),
    // @ts-expect-error a field that came with a spread
    call.create('prns', { medicationId: id, ...reason }),
    // @ts-expect-error a value in a change
    call.patch('prns', id, { response: 'wors' }),
    // @ts-expect-error a permission
    call.may('medication.task.update'),
  ];
};

export const area = {
  records: {
    prns: {
      // @ts-expect-error a default
      defaults: { reasn: '' },
      rule(call, before, after, changes) {
        // @ts-expect-error a field of the record
        after.givnBy ??= call.author;
        // @ts-expect-error a field of the body
        if (before) after.reason = changes.reasn;
      },
      // @ts-expect-error a field that makes a record unique
      unique: ['residntId'],
    },
  },
} satisfies Area;
