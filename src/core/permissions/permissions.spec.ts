/*
 * Holds the permission table to its size, its exceptions, the terms of a state and the search for
 * lacking areas. `list` flattens groups and areas into plain permissions, hidden ones included,
 * and `find` picks one by id.
 */
import { stateConfigOf } from '../states/state-configs';
import { areasToView, getPermissionGroups, PermissionId } from './permissions';

const list = (state?: string) =>
  getPermissionGroups(state ? { stateConfig: stateConfigOf(state) } : undefined)
    .flatMap(({ subGroups }) => subGroups)
    .flatMap(({ permissions }) => permissions);
const find = (id: PermissionId, state?: string) => list(state).find((permission) => permission.id === id)!;

describe('permissions', () => {
  // The set counts distinct ids and the length counts entries, so an area that landed in two
  // groups would fail only the second.
  it('are complete, and each is there once', () => {
    expect(new Set(list().map(({ id }) => id)).size).toBe(123);
    expect(list()).toHaveLength(123);
  });

  it('open the services of their area, with the exceptions of each', () => {
    expect(find('resident.groups.view').services).toEqual({
      'resident-group-members': ['find'],
      'resident-groups': ['find'],
    });
    expect(find('medication.tasks.update').services).toEqual({ 'medication-mars': ['update'] });
    expect(find('notebook.logs.update').services).toMatchObject({
      'seizure-logs': ['update'],
      'seizure-log-symptoms': ['create', 'delete', 'update'],
    });
    // `flag` is none of the four usual actions and names no services, so it opens none.
    expect(find('medication.orders.flag').services).toEqual({});
  });

  it('speak the words of the state', () => {
    expect(find('medication.tasks.view').label).toBe('View MAR Records');
    expect(find('medication.tasks.update', 'US-FL').label).toBe('Update MOR Records');
    // Hidden groups are returned too, so medication comes fourth.
    const [, , , medication] = getPermissionGroups({ stateConfig: stateConfigOf('US-FL') });
    expect(medication!.subGroups[0]!.label).toBe('Medication Observation Records (MOR)');
  });

  it('name the areas that a role lacks for some services', () => {
    const services = ['bm-logs', 'residents', 'allergies', 'diagnoses'];
    // In the order of the services; the last two share an area, which appears once.
    expect(areasToView(services, {})).toEqual(['Logs', 'Resident Information', 'Medical Information']);
    expect(areasToView(services, { 'notebook.logs.view': true })).not.toContain('Logs');
  });
});
