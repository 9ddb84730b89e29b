import { entities } from '../entities/entities';
import { EntityNormalizer, toList } from '../entities/normaliser';
import type { Slices } from '../entities/query-test';
import type { PageEvent, Request } from './requests';

/**
 * Adds to each change what its user saw of the record, so that the server can refuse changes made on an outdated
 * screen. The fields are the `seen` ones in `entities.ts`.
 */
export class SeenRecords {
  /** The user's own unfinished changes, by record. Their next change takes the results of these into account. */
  private readonly saving = new Map<string, Promise<unknown>>();

  /** Call it as soon as the user acts, because the screen may change after that. */
  begin({ entity, verb }: Request, { id, changes, params }: PageEvent, held: Slices) {
    const { seen: fields } = entities[entity];
    const changesAny = !!fields && (verb === 'update' || verb === 'delete');
    const ids = !changesAny ? [] : id ? [id] : toList(changes).flatMap((change) => change.id ?? []);
    const records = ids.map((id) => ({
      id,
      shown: { ...held[entity]?.entities[id], ...params?.seen?.find((record) => record.id === id) },
      earlier: this.saving.get(id),
    }));
    let end: (reply: unknown) => void;
    const answer = new Promise<unknown>((resolve) => (end = resolve));
    for (const id of ids) this.saving.set(id, answer);

    return {
      /** Waits for the user's earlier changes to the same records. `undefined` if the type has no `seen` fields. */
      query: !ids.length
        ? undefined
        : async () => {
            const seen: Record<string, object> = {};
            for (const { id, shown, earlier } of records) {
              const saved =
                earlier && new EntityNormalizer(entity, await earlier).records.find((record) => record.id === id);
              const last: Record<string, unknown> = { ...shown, ...saved };
              seen[id] = Object.fromEntries(fields!.map((name) => [name, last[name]]));
            }
            return { $seen: seen };
          },
      ended: (reply?: unknown) => {
        end(reply);
        for (const id of ids) if (this.saving.get(id) === answer) this.saving.delete(id);
      },
    };
  }
}
