import { entities } from '../entities/entities';
import { EntityNormalizer, toList } from '../entities/normaliser';
import type { Slices } from '../entities/query-test';
import type { PageEvent, Request } from './requests';

/**
 * Adds to each change of a record what its user saw of it, so that the server can refuse a change that was made on an
 * outdated screen. `seen` in the table of records names the fields that matter.
 */
export class SeenRecords {
  /** By record, the user's own changes on their way. Whoever taps on has seen what comes of them. */
  private readonly saving = new Map<string, Promise<unknown>>();

  /** Call it when the user acts: what the screen shows later is no longer what they saw. */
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
      /** `undefined` where it does not matter. Otherwise it waits for the user's earlier changes of the same records. */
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
