import { inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ofType } from '@ngrx/effects';
import type { EntityKey } from '../entities/entities';
import { ENTITY_SCHEMAS, EntityNormalizer, toList } from '../entities/normaliser';
import { toTree } from '../entities/removed-records';
import { resetActions } from '../session/reset-actions';

/** Types of nested records that were asked for, and whether they came. */
export type Nested = ReadonlyMap<EntityKey, boolean>;

/**
 * Compares what was asked for with what came. Without permission to view some records, the server leaves out the relation
 * itself: a resident without allergies has an empty list, one whose allergies are withheld has no list at all.
 */
export function nestedIn(key: EntityKey, $eager: unknown, reply: unknown): Nested {
  const nested = new Map<EntityKey, boolean>();
  const visit = (owner: EntityKey, relations: unknown, records: readonly Readonly<Record<string, unknown>>[]) => {
    // nobody can tell what records would hold of which there are none
    if (!records.length) return;
    for (const [name, inner] of Object.entries(toTree(relations))) {
      const type = ENTITY_SCHEMAS[owner].get(name);
      if (!type) continue;
      const came = records.some((record) => name in record);
      nested.set(type, came && nested.get(type) !== false);
      if (came && typeof inner === 'object')
        visit(
          type,
          inner,
          records.flatMap((record) => toList(record[name])),
        );
    }
  };
  if ($eager) visit(key, $eager, new EntityNormalizer(key, reply).records);
  return nested;
}

/** What a question is about: the type that it asks for, and those in its conditions. Without one of them it is refused. */
export const typesIn = (key: EntityKey, conditions: unknown): EntityKey[] => [
  key,
  ...Object.entries(toTree(conditions)).flatMap(([name, inner]) => {
    const type = ENTITY_SCHEMAS[key].get(name);
    return type ? typesIn(type, inner) : [];
  }),
];

/**
 * The types of records that the server has withheld from this user, for components that have no loader of their own.
 * Pages ask their loader instead.
 */
@Injectable({ providedIn: 'root' })
export class WithheldRecords {
  private readonly types = signal<ReadonlySet<EntityKey>>(new Set());

  constructor() {
    inject(Actions)
      .pipe(ofType(...resetActions), takeUntilDestroyed())
      .subscribe(() => this.types.set(new Set()));
  }

  /** Whether any of these is withheld. */
  has(...types: readonly EntityKey[]) {
    return types.some((type) => this.types().has(type));
  }

  /** In place of a related record: "No permission to view" if there is one, by its id, but the user may not view it. */
  noteFor(type: EntityKey, id: string | null | undefined) {
    return id && this.has(type) ? 'No permission to view' : '';
  }

  /** Roles change while their members work, so the newest reply counts. */
  learn(nested: Nested) {
    const before = this.types();
    const isNews = [...nested].some(([type, came]) => came === before.has(type));
    if (!isNews) return;
    const after = new Set(before);
    for (const [type, came] of nested)
      if (came) after.delete(type);
      else after.add(type);
    this.types.set(after);
  }
}
