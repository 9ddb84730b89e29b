import { createSelector, Selector } from '@ngrx/store';
import { RouterSelectors } from '../../data/session/router.state';

/** An id in the address. Only another id is news, not another page. */
export const selectParam = (name: string) => createSelector(RouterSelectors.selectParams, (params) => params[name]);

/** The record that the address names. */
export const selectByParam = <T>(records: Selector<object, Readonly<Partial<Record<string, T>>>>, param: string) =>
  createSelector(records, selectParam(param), (all, id) => all[id ?? '']);

/** The records that belong to what the address names; none where it names nothing. */
export const selectAllByParam = <T, Field extends keyof T & string>(
  records: Selector<object, readonly T[]>,
  field: Field,
  param: string = field,
) => createSelector(records, selectParam(param), (all, id) => (id ? all.filter((record) => record[field] === id) : []));
