/*
 * Takes everyday tasks from start to end with the keys alone. Each step begins where the one
 * before has left the focus, so the steps can't change places. Keyboard counts the stops on the
 * way to a target and fails when there are too many, or when nothing visible has the focus after a
 * step. The tests add where exactly the focus has to be.
 */
import { expect } from '@playwright/test';
import { button, fieldOf, open, overview, phone, test } from './app.ts';
import { Keyboard } from './keyboard.ts';

test('a medication round: two residents, doses given and omitted, and back to the next one', async ({ browser }) => {
  const page = await open(browser, { as: 'caregiver' });
  // The first Tab needs a page that is there; before that, the stops would be counted on one that
  // still changes.
  await expect(overview(page)).toBeVisible();
  const keys = new Keyboard(page);
  await keys.use(page.getByRole('link', { name: 'Meds', exact: true }));
  const heading = (name: string) => page.getByRole('heading', { level: 1, name });
  await expect(heading('Medication Tasks')).toBeFocused();
  await keys.use(page.getByRole('button', { name: /^8:00 PM/ }));

  await keys.use(page.getByRole('link', { name: 'Eleanor Voss' }));
  await expect(heading('Eleanor Voss')).toBeFocused();
  const dose = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Donepezil' }) });
  await keys.use(button(page, 'Prep Donepezil'));
  await expect(dose).toContainText('Prepared');
  // A low limit shows that the focus stayed near the dose. Had it gone back to the top of the
  // page, two stops wouldn't be enough.
  await keys.use(button(page, 'Give Donepezil'), { most: 2 });
  await expect(dose).toContainText('Given');
  // taken back, because she spat it out
  await keys.use(button(page, 'Give Donepezil'), { most: 1 });
  // Taking a dose back has to be confirmed, and leads one step back to Prepared, from where it can
  // still be omitted.
  await keys.use(button(page, 'Yes'));
  await expect(dose).toContainText('Prepared');
  await keys.use(button(page, 'Omit Donepezil'), { most: 3 });
  const form = page.locator('ion-modal');
  await keys.reach(form.getByRole('combobox', { name: 'Reason' }));
  await page.keyboard.press('Enter');
  const refused = page.getByRole('option', { name: 'Refused' });
  await expect(refused).toBeVisible();
  await page.keyboard.type('Refused');
  // Typing moves the mark in the list to the matching option. Enter takes the marked one, so it
  // has to wait for the mark.
  await expect(refused).toHaveClass(/active/);
  await page.keyboard.press('Enter');
  await keys.use(button(page, 'Submit'));
  await expect(dose).toContainText('Refused');
  await expect(form).toHaveCount(0);
  // The modal is gone, and the focus is back on the button that opened it.
  await expect(button(page, 'Omit Donepezil')).toBeFocused();

  await keys.use(page.getByRole('link', { name: 'Back' }), { back: true });
  await expect(page.getByRole('link', { name: 'Eleanor Voss' })).toBeFocused();
  // Eight stops are enough only because the list gives the focus back to the resident just
  // visited, not to its start.
  await keys.use(page.getByRole('link', { name: 'Harold Lindqvist' }), { most: 8 });
  await expect(heading('Harold Lindqvist')).toBeFocused();
});

test('a log is recorded, and deleted', async ({ browser, manager }) => {
  const { residentId } = (await manager.find('water-logs')).data[0];
  const page = await open(browser, { as: 'admin', path: `/residents/${residentId}/notebook/water` });
  const keys = new Keyboard(page);
  await keys.use(button(page, 'Record Water'));
  await keys.write(fieldOf(page, 'Notes'), 'By keyboard');
  await keys.use(button(page, 'Record'));
  // Notes alone are not accepted, so the first try ends in a message. Only with the box for a
  // refusal ticked does the second one close the form.
  await expect(button(page, 'Ok')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(button(page, 'Ok')).toHaveCount(0);
  // The box comes before the place where the message leaves the focus, so the way there is
  // backwards.
  await keys.reach(page.getByLabel('Refused Water'), { back: true });
  await page.keyboard.press('Space');
  await keys.use(button(page, 'Record'));
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(button(page, 'Record Water')).toBeFocused();
  const log = page.getByRole('listitem').filter({ hasText: 'By keyboard' });
  await keys.use(log.getByRole('button', { name: /^More options/ }));
  await keys.choose('Delete');
  await keys.use(button(page, 'Yes'));
  await expect(log).toHaveCount(0);
  // The row is gone together with the button that opened its menu, so the focus must have found
  // another place.
  await keys.expectFocus();
});

test('an order is sent', async ({ browser }) => {
  const page = await open(browser, { as: 'medications', path: '/dashboard/ordering' });
  const keys = new Keyboard(page);
  await keys.use(button(page, 'Order Furosemide'));
  await keys.use(page.getByRole('button', { name: /^ORDER/ }));
  await expect(page.getByText('Order sent!')).toBeVisible();
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
});

test('a state form is saved', async ({ browser, manager }) => {
  const [{ id }] = (await manager.find('documents', { code: 'LIC 625', status: 'data' })).data;
  const page = await open(browser, { as: 'admin', path: `/documents/overview/doc-details/${id}/form` });
  const keys = new Keyboard(page);
  await keys.write(fieldOf(page, 'Background Information'), 'By keyboard');
  // Every field of the form is a stop on the way to the button, far more than the usual limit of
  // 40 allows for.
  await keys.use(button(page, 'Save'), { most: 400 });
  const footer = page.locator('vrm-form-sheet footer');
  await expect(footer).toContainText('Saved');
  // there is nothing to save any more, so the button is disabled
  await expect(footer).toBeFocused();
});

test('a row that moves keeps the focus in view, and a report that fills the window takes it', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin', path: '/residents/reports' });
  const keys = new Keyboard(page);
  await keys.use(button(page, 'Monthly record for the physician'));
  const move = button(page, 'Move MAR Report');
  // Down and then up, so the report ends where it began, and both directions are tried.
  for (const way of ['Move Down', 'Move Up']) {
    await keys.use(move);
    await keys.choose(way);
    await expect(move).toBeFocused();
    await expect(move).toBeInViewport();
  }
  // Any active medication will do; it leads to a resident who has something to report on.
  const [{ residentId }] = (await manager.find('medications', { active: true, $limit: 1 })).data;
  await page.goto(`/residents/${residentId}/medications`);
  await keys.use(button(page, 'Reports'));
  await keys.choose('Centrally Stored Report');
  await keys.use(button(page, 'View'));
  await expect(page.getByRole('heading', { level: 1, name: 'Centrally Stored' })).toBeFocused();
});

test('the focus is never under the round button of a phone, and a search says how many it found', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'admin', path: '/residents/list', viewport: phone });
  const add = button(page, 'Add resident');
  await new Keyboard(page).write(page.getByRole('searchbox'), 'a');
  await expect(page.getByRole('status').filter({ hasText: /^\d+ found$/ })).toHaveCount(1);
  const { y: top } = (await add.boundingBox())!;
  // Walks on until the round button itself has the focus, which is the one element that may be
  // there.
  while (!(await add.evaluate((one) => one === document.activeElement))) {
    const { y, height } = (await page.locator(':focus').boundingBox())!;
    // The lower edge of what has the focus must not pass the upper edge of the button. With the
    // button at 700, an element at 640 may be 60 high, but not 61.
    expect(y + height).toBeLessThanOrEqual(top);
    await page.keyboard.press('Tab');
  }
});
