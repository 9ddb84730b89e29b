import { BadRequest } from '@feathersjs/errors';
import { readings, type Limits } from '../../src/core/logs/readings.ts';
import type { Area, Special } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { labelOf } from '../records/names.ts';
import { isChanged, type Entry, type Fields } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';

function checkNumber(field: string, value: unknown, { min, max, integer, required }: Limits) {
  if (value === null && !required) return;
  const isNumber = typeof value === 'number' && value >= min && value <= max;
  if (!isNumber || (integer && !Number.isInteger(value)))
    throw new BadRequest(`${labelOf(field)} has to be a${integer ? ' whole' : ''} number from ${min} to ${max}`);
}

/** Notes say what a note is about, or why somebody has refused to eat or drink. */
const needsNotes = (key: Key, { refused }: Fields) => !!refused || key === 'shiftNotes';

/** Refuses what no form would accept. What was recorded under earlier rules can still be linked, or get another author. */
const likeItsForm = (key: Key): Special => ({
  rule({ session }: Call, before: Entry | null, after: Entry) {
    const numbers: Record<string, Limits> = Object.hasOwn(readings, key) ? readings[key as keyof typeof readings] : {};
    const said = [...Object.keys(numbers), 'refused', 'notes'];
    if (session.isServer || !isChanged<Fields>(before, after, ...said)) return;
    for (const [field, limits] of Object.entries(numbers)) checkNumber(field, after[field], limits);
    if (needsNotes(key, after) && !after.notes?.trim()) throw new BadRequest('Enter notes');
  },
});

const keys = [...Object.keys(readings), 'shiftNotes'] as Key[];
export default {
  records: Object.fromEntries(keys.map((key) => [key, likeItsForm(key)])),
} satisfies Area;
