/*
 * Refuses a change that puts the later of two paired fields before the earlier one. When the
 * module loads, it goes through the record keys once, picks the pairs that each record has and
 * builds one rule from them.
 */
import { BadRequest } from '@feathersjs/errors';
import { fieldBefore, orderedFields, orderError } from '../../src/core/helpers/ordered-fields.ts';
import type { Area, Special } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged, type Entry, type Fields, fieldsOf } from '../records/relations.ts';
import { keys } from '../records/table.ts';
import { mayKeepAll } from '../session/session.ts';

/** An end can't be before its start. What was saved under earlier rules can still be changed elsewhere. */
const inOrder = (fields: readonly string[]): Special => ({
  rule(call: Call, before: Entry | null, after: Entry) {
    if (mayKeepAll(call.session)) return;
    for (const field of fields) {
      // Comparing both fields catches a start that is moved past its end, too.
      const error =
        isChanged<Fields>(before, after, field, fieldBefore(field)!) && orderError(field, after, call.now().zone);
      if (error) throw new BadRequest(error, { key: field });
    }
  },
});

const ordered = (key: (typeof keys)[number]) =>
  orderedFields.filter((field) => [field, fieldBefore(field)!].every((one) => fieldsOf(key).has(one)));

export default {
  records: Object.fromEntries(
    keys.flatMap((key) => {
      const fields = ordered(key);
      // `flatMap` drops the empty array, so records without such a pair get no rule.
      return fields.length ? [[key, inOrder(fields)]] : [];
    }),
  ),
} satisfies Area;
