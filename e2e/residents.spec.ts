/*
 * Takes residents through moving in, dying, being discharged and moving to another facility, as
 * users do it in the browser. `openResidents` brings each page to the loaded list first, and
 * `dialog` and `row` find things there by their accessible names. Where a change deletes or must
 * keep records, `manager` counts or reads them on the server before and after, since the page
 * alone would not show it. Several tests stop halfway on purpose, to check that a declined
 * question, a refused date or a lost connection leaves everything as it was.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import {
  button,
  choose,
  dayIn,
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  goOffline,
  goOnline,
  goTo,
  open,
  overview,
  phone,
  test,
} from './app.ts';

const dialog = (page: Page, name: string) => page.getByRole('dialog', { name });
const row = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });

/**
 * Waiting for a known resident makes sure that the list has arrived, so a test that goes on from
 * here does not act on an empty one.
 */
async function openResidents(browser: Browser, who: string, viewport = desktop) {
  const page = await open(browser, { as: who, viewport });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  await expect(row(page, 'Harold Lindqvist')).toBeVisible();
  return page;
}

test('somebody moves in, and others find them at once: by name, by group, under the corrected name', async ({
  browser,
}) => {
  const page = await openResidents(browser, 'admin', phone);
  const other = await openResidents(browser, 'caregiver');
  for (const one of [page, other]) await expectAccessible(one);

  await button(page, 'Add resident').click();
  await expect(dialog(page, 'Create New Resident')).toBeVisible();
  // The form is submitted empty first: the focus has to go to the first required field, and the
  // reason has to be readable by a screen reader.
  await button(page, 'Create').click();
  await expect(fieldOf(page, 'First Name')).toBeFocused();
  await expect(fieldOf(page, 'First Name')).toHaveAccessibleDescription('Required');
  await expectAccessible(page);
  await fill(page, { 'First Name': 'Odessa', 'Last Name': 'Marchbank', 'Date of Birth': '1940-02-29' });
  await button(page, 'Female').click();
  await choose(page, 'DNR/POLST?', 'POLST');
  // full
  await page.getByRole('combobox', { name: 'Room' }).click();
  await expect(page.getByRole('option', { name: 'Room 101 (2/2)' })).toBeDisabled();
  await page.getByRole('option', { name: 'Room 109 (0/2)' }).click();
  await button(page, 'Create').click();
  await expect(dialog(page, 'Create New Resident')).toBeHidden();
  // The other page is neither reloaded nor touched in between, so the new resident has to reach it
  // by itself.
  await expect(row(other, 'Odessa Marchbank')).toContainText('Room 109');
  await expect(row(other, 'Odessa Marchbank')).toContainText('POLST');

  await page.getByRole('link', { name: 'Groups' }).click();
  await button(page, 'Add group').click();
  await fill(page, { 'Group Name': 'Early risers' });
  await button(page, 'Create').click();
  await button(page, 'Early risers').click();
  await button(page, 'Manage members').click();
  await expectAccessible(page);
  const member = page.getByRole('switch', { name: 'Odessa Marchbank' });
  // what counts is where it stands in the end
  for (let press = 0; press < 3; press++) await member.click();
  await page.locator('ion-modal').last().getByRole('button', { name: 'Close', exact: true }).last().click(); // not a toast's
  await expect(page.getByRole('listitem').filter({ hasText: 'Odessa' })).toBeVisible();
  await button(page, 'Cancel').click();
  await expect(row(page, 'Early risers')).toContainText('1 member');

  await button(other, 'Filter').click();
  await expect(other.getByRole('radio', { name: 'Discharged' })).toHaveCount(0);
  await other.getByRole('radio', { name: 'Early risers' }).check();
  await button(other, 'FILTER').click();
  await expect(other.getByText('1 active resident', { exact: true })).toBeVisible();
  await expect(other.getByRole('listitem')).toHaveCount(1);

  await page.getByRole('link', { name: 'List' }).click();
  // The search goes across first and last name. 'odessa m' still fits after the last name is
  // changed below, so the list that Back returns to keeps both its text and its match.
  await page.getByRole('searchbox', { name: 'Search residents' }).fill('odessa m');
  await expect(page.getByRole('listitem')).toHaveCount(1);
  await page.getByRole('link', { name: 'Odessa Marchbank' }).click();
  await button(page, 'Edit Basic Information').click();
  await fill(page, { 'Last Name': 'Marchbanks-Featherstonehaugh' });
  await button(page, 'Update').click();
  await expect(other.getByRole('link', { name: 'Odessa Marchbanks-Featherstonehaugh' })).toBeVisible();
  await page.getByRole('link', { name: 'Back' }).click();
  await expect(page.getByRole('searchbox', { name: 'Search residents' })).toHaveValue('odessa m');
});

test('a resident who has died keeps what was, and nothing is planned for after', async ({ browser, manager }) => {
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Okonkwo' })).data;
  const deceasedAt = new Date(Date.now() - 36 * 3_600_000);
  // The form takes hours and minutes only, so seconds are cleared to let the stored time equal
  // this one exactly. If it is 14:40 UTC now, 36 hours ago was 02:40, which becomes 02:15. Los
  // Angeles is whole hours away from UTC, so the minutes are 15 there too.
  deceasedAt.setUTCMinutes(15, 0, 0);
  const kinds = { 'medication-tasks': 'scheduledFor', 'care-tasks': 'scheduledFor', 'bm-logs': 'recordAt' };
  const count = () =>
    Promise.all(
      Object.entries(kinds).map(async ([path, field]) => {
        // Without pagination the answer is the plain array, not an object with `data`. A record at
        // the very moment of death counts as before, since only greater times are later.
        const records = (await manager.find(path, { residentId, $paginate: false })) as Record<string, string>[];
        const later = records.filter((record) => Date.parse(record[field]!) > +deceasedAt);
        return { before: records.length - later.length, later: later.length };
      }),
    );
  const was = await count();
  // Tasks must exist on both sides of the death, or the final comparison would prove nothing. The
  // third kind is counted but may be empty.
  for (const { before, later } of was.slice(0, 2)) expect(Math.min(before, later)).toBeGreaterThan(0);

  const page = await openResidents(browser, 'admin');
  await page.getByRole('link', { name: 'Mae Okonkwo' }).click();
  await button(page, 'More options for Facility Information').click();
  await page.getByRole('menuitem', { name: 'Edit Resident Facility Info' }).click();
  await choose(page, 'Status', 'Deceased');
  // on the facility's clock; the browser stands in Berlin
  const part = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat('sv', { timeZone: 'America/Los_Angeles', ...options }).format(deceasedAt);
  const time = part({ hour: '2-digit', minute: '2-digit' });
  await fill(page, { 'Death Date': part({ dateStyle: 'short' }), 'Death Time': time });
  await button(page, 'Update').click();
  const question = page.getByRole('alertdialog', { name: 'Deactivate resident?' });
  await expect(question).toContainText(`:15 ${Number(time.slice(0, 2)) < 12 ? 'AM' : 'PM'}`);
  // Declining must leave the resident active. The form stays open with its values, so the second
  // attempt just submits it again.
  await button(page, 'No').click();
  expect((await manager.get('residents', residentId)).statusId).toBe('active');

  await button(page, 'Update').click();
  await fieldOf(page, 'Keyword').fill('DELETE RECORDS');
  await button(page, 'Yes').click();
  await expect(page.getByText('Resident updated successfully')).toBeVisible();
  expect(await manager.get('residents', residentId)).toMatchObject({
    statusId: 'deceased',
    deceasedAt: deceasedAt.toISOString(),
  });
  // What was recorded up to the death is still there in the same number, and everything after it
  // is gone.
  expect(await count()).toEqual(was.map(({ before }) => ({ before, later: 0 })));
});

test('a discharge in the year 27, or before the admission, gets no further than the form', async ({
  browser,
  manager,
}) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Okonkwo' })).data;
  // 08:00 UTC is midnight in Los Angeles at this time of year, so the admission falls on 2 March
  // there, and 1 March is just one day too early.
  await manager.patch('residents', id, { admissionDate: '2026-03-02T08:00:00.000Z' });
  const page = await openResidents(browser, 'admin', phone);
  await page.getByRole('link', { name: 'Mae Okonkwo' }).click();
  await button(page, 'More options for Facility Information').click();
  await page.getByRole('menuitem', { name: 'Edit Resident Facility Info' }).click();
  await choose(page, 'Status', 'Discharged');
  const date = fieldOf(page, 'Discharge Date');
  for (const [typed, refusal] of [
    ['0027-01-01', 'Enter the year with four digits'],
    ['2026-03-01', "The discharge can't be before the admission"],
  ] as const) {
    // `fill` replaces the whole value, so the second refusal has to take the place of the first in
    // the same field.
    await date.fill(typed);
    await button(page, 'Update').click();
    await expect(date).toHaveAccessibleDescription(refusal);
  }
  expect((await manager.get('residents', id)).statusId).toBe('active');
});

test('by keyboard alone, and without a line, nothing typed is lost', async ({ browser }) => {
  const page = await openResidents(browser, 'admin');
  await button(page, 'Add resident').focus();
  await page.keyboard.press('Enter');
  await expect(fieldOf(page, 'First Name')).toBeVisible();
  await fieldOf(page, 'First Name').focus();
  await page.keyboard.type('Fern');
  // Two tabs lead past the field between the first and the last name. That 'Ashdown' landed in the
  // right one is checked further down.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.type('Ashdown');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  await goOffline(page);
  await fieldOf(page, 'Last Name').focus();
  await page.keyboard.press('Enter');
  const failure = page.getByRole('alertdialog');
  await expect(failure).toContainText('connection');
  await expect(page.locator('ion-loading')).toHaveCount(0);
  // Escape may close only the message about the connection. The form beneath it has to stay with
  // what was typed, so that Enter can send it again once the line is back.
  await page.keyboard.press('Escape');
  await expect(failure).toBeHidden();
  await expect(fieldOf(page, 'Last Name')).toHaveValue('Ashdown');
  await goOnline(page);
  await fieldOf(page, 'Last Name').focus();
  await page.keyboard.press('Enter');
  await expect(row(page, 'Fern Ashdown')).toBeVisible();
});

test('a resident moves to another facility, and what colleagues record until then stays', async ({
  browser,
  manager,
}) => {
  const page = await openResidents(browser, 'admin', phone);
  await page.getByRole('link', { name: 'Arthur Nakagawa' }).click();
  await button(page, 'More options for Facility Information').click();
  await page.getByRole('menuitem', { name: 'Move To Different Facility' }).click();
  await expect(button(page, 'Next').first()).toBeDisabled();
  await page.getByRole('radio', { name: 'Alder Cottage' }).check();
  await button(page, 'Next').click();
  await expectAccessible(page);
  await button(page, 'Next').click();
  await expect(button(page, 'Submit')).toBeDisabled();
  await page
    .getByRole('checkbox', { name: 'Yes, I would like to move Arthur Nakagawa from Alder House to Alder Cottage' })
    .check();
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Nakagawa' })).data;
  // Recorded by a colleague after the move was confirmed but before it is submitted. It is looked
  // up again afterwards, to show that the move did not delete it.
  const { id } = await manager.create('weight-logs', { residentId, weight: 150 });
  await button(page, 'Submit').click();
  await expect(page.getByText('Resident was moved successfully!')).toBeVisible();
  await expect(page.getByText('Discharged', { exact: true })).toBeVisible();
  expect((await manager.find('weight-logs', { id })).total).toBe(1);
  const { data } = await manager.find('facilities', { name: 'Alder Cottage' });
  // Until here `manager` reads the old facility, where the weight has to be found. After the
  // change, the same name has to give an active resident in the new one.
  await manager.changeTo(data[0].id);
  expect((await manager.find('residents', { lastName: 'Nakagawa' })).data[0]).toMatchObject({ statusId: 'active' });
});

test('an earlier move is confirmed anew, because it deletes more', async ({ browser }) => {
  const page = await openResidents(browser, 'admin');
  await page.getByRole('link', { name: 'Arthur Nakagawa' }).click();
  await button(page, 'More options for Facility Information').click();
  await page.getByRole('menuitem', { name: 'Move To Different Facility' }).click();
  await page.getByRole('radio', { name: 'Alder Cottage' }).check();
  await button(page, 'Next').click();
  await expect(fieldOf(page, 'Date')).toBeVisible();
  await button(page, 'Next').last().click();
  const confirmation = page.getByRole('checkbox', { name: /^Yes, I would like to move/ });
  await confirmation.check();
  await expect(button(page, 'Submit')).toBeEnabled();
  // Goes back to the step with the date after the confirmation was given. That confirmation was
  // for another date, and an earlier one deletes the doses recorded since then, so Submit has to
  // be locked at once, and the box has to be unticked when the last step comes up again.
  await page.getByText('Choose the date the resident moved').click();
  await fieldOf(page, 'Date').fill(dayIn(-3));
  await expect(button(page, 'Submit')).toBeDisabled();
  await button(page, 'Next').last().click();
  await expect(page.getByText(/recorded doses since then will be deleted/)).toBeVisible();
  await expect(confirmation).not.toBeChecked();
});
