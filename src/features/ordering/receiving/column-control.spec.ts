/*
 * Types one text after another into the date control and checks what it reports: '' for the year
 * 28, a full timestamp for a date it takes, and null once the field is empty.
 */
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { VrmColumnControl } from './column-control';
import { columnOf, ColumnValue } from './columns';

afterEach(() => document.body.replaceChildren());

it('tells a mistyped date from one that was emptied', async () => {
  startForms();
  const value = '2028-01-02T08:00:00.000Z';
  const screen = await FormScreen.open(VrmColumnControl, { column: columnOf('expireDate'), value });
  const told: ColumnValue[] = [];
  screen.fixture.componentInstance.changed.subscribe((changed) => told.push(changed));
  for (const typed of ['0028-01-02', '2029-01-02', '']) await screen.type('Expiration', typed);
  expect(told).toEqual(['', '2029-01-02T08:00:00.000Z', null]);
});
