/*
 * Checks which permissions the role page offers in two states, with real state configurations but
 * without a store.
 */
import { stateConfigOf } from '../../../core/states/state-configs';
import { selectPermissionGroups } from './permission-groups';

it.each([
  ['US-CA', ['Documents', 'Incident Reports', 'Document Settings']],
  ['US-TX', ['Documents', 'Document Settings']],
] as const)('a role in %s is offered what is done there, and nothing hidden', (state, labels) => {
  // `projector` runs only the combining function. The facility needs just its `state`, and `as
  // never` spares the test a complete record.
  const groups = selectPermissionGroups.projector(stateConfigOf(state), { state } as never);
  const documents = groups.find(({ label }) => label === 'Document Permissions')!;
  expect(documents.subGroups.map(({ label }) => label)).toEqual(labels);
  const ids = groups.flatMap(({ subGroups }) => subGroups.flatMap((part) => part.permissions.map(({ id }) => id)));
  expect(ids).toHaveLength(state === 'US-CA' ? 100 : 96);
  expect(ids.filter((id) => /^verimo|facility\.roles\.view/.test(id))).toEqual([]);
});
