import { entityKeys } from './entities';
import { ENTITY_SCHEMAS } from './normaliser';
import type { AnyRecord, Slices } from './query-test';
import { ownerField } from './removed-records';

/** The record with this id, of whatever type, with the named lists of its parts: a contact with its `phones`. */
export function storedRecord(slices: Slices, id: string | undefined, lists: readonly string[]): AnyRecord | undefined {
  if (!id) return undefined;
  const key = entityKeys.find((one) => slices[one]?.entities[id]);
  if (!key) return undefined;
  const parts = lists.flatMap((name) => {
    const type = ENTITY_SCHEMAS[key].get(name);
    const owner = type && ownerField(key, type, name);
    return owner ? [[name, Object.values(slices[type].entities).filter((one) => one?.[owner] === id)]] : [];
  });
  return { ...slices[key].entities[id]!, ...Object.fromEntries(parts) };
}
