import { createSelector, Selector } from '@ngrx/store';
import { RouterSelectors } from '../../data/session/router.state';

/** An id in the URL. Only emits when it changes, not for every page. */
export const selectParam = (name: string) => createSelector(RouterSelectors.selectParams, (params) => params[name]);

/** The record whose id is in the URL. */
export const selectByParam = <T>(records: Selector<object, Readonly<Partial<Record<string, T>>>>, param: string) =>
  createSelector(records, selectParam(param), (all, id) => all[id ?? '']);

/** The records that belong to the record in the URL. An empty list if there is none. */
export const selectAllByParam = <T, Field extends keyof T & string>(
  records: Selector<object, readonly T[]>,
  field: Field,
  param: string = field,
) => createSelector(records, selectParam(param), (all, id) => (id ? all.filter((record) => record[field] === id) : []));
