/*
 * Builds the type texts of the store's actions for all types of records. Regular texts follow from
 * the key of a type, and entries in the legacy table replace them. The outcomes of requests are
 * added last, so they follow whatever text their verb ended up with.
 */
import { EntityKey, forEveryEntity } from './entities';
import { EventActionTypes, verbs } from './events';
import { singular, titleOf } from './names';
import { legacyActionTypes } from './legacy-action-types';

function actionTypesOf(key: EntityKey): EventActionTypes {
  const many = titleOf(key);
  const single = titleOf(singular(key));
  // Three of these go into the brackets as the source of an action; `live` is the noun in the
  // texts of single live events.
  const sources = { api: `${many} API`, ws: `${many} WS`, general: `${many} General`, live: many };
  // A legacy entry can replace one of the four sources, which changes all texts built from it, or
  // give a whole text, which ends up in `written`.
  const { api, ws, general, live, ...written } = { ...sources, ...legacyActionTypes[key] };
  const regular: Partial<EventActionTypes> = {
    load: `[${api}] Load ${many}`,
    get: `[${api}] Get ${many}`,
    fetch: `[${api}] Fetch ${single}`,
    create: `[${api}] Create ${single}`,
    update: `[${api}] Update ${single}`,
    delete: `[${api}] Delete ${single}`,
    created: `[${ws}] ${live} Created`,
    patched: `[${ws}] ${live} Patched`,
    removed: `[${ws}] ${live} Removed`,
    batchCreated: `[${ws}] ${many} Batch Created`,
    batchPatched: `[${ws}] ${many} Batch Patched`,
    batchRemoved: `[${ws}] ${many} Batch Removed`,
    add: `[${general}] Add ${many}`,
    clear: `[${general}] Clear ${many}`,
    // "Added" and "Removed" keep these three out of the analytics, which skip texts with such a word
    missingRemoved: `[${api}] Missing ${many} Removed`,
    requestAdded: `[${api}] Request Added`,
    requestRemoved: `[${api}] Request Removed`,
  };
  // Spread last, so that a text written out in the legacy table wins over the regular one.
  const texts = { ...regular, ...written };
  for (const verb of verbs) {
    // Fills in only what is missing, so a legacy text for an outcome stays. Otherwise "[Rooms API]
    // Load Rooms" gives "[Rooms API] Load Rooms Success".
    texts[`${verb}Success`] ??= `${texts[verb]} Success`;
    texts[`${verb}Fail`] ??= `${texts[verb]} Fail`;
  }
  return texts as EventActionTypes;
}

/** The types of all actions: `actionTypes.rooms.loadSuccess` is "[Rooms API] Load Rooms Success". */
export const actionTypes = forEveryEntity(actionTypesOf);
