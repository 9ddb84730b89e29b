import { expect, type Page } from '@playwright/test';
import { button, open, phone, press, test } from './app.ts';

const row = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });
const notes = (page: Page) => page.getByRole('textbox', { name: 'Notes' });

async function openPerson(page: Page, name: string) {
  await page.getByRole('link', { name, exact: false }).first().click();
  await expect(page.getByRole('heading', { name })).toBeVisible();
}

test('a note that was begun for one resident stands nowhere else, and is there again', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'caregiver', path: '/dashboard/notebook/residents' });
  const openNotes = async (name: string) => {
    await row(page, name.split(' ')[1]!).getByRole('link', { name: 'Shift Note' }).click();
    await expect(page.getByRole('heading', { name })).toBeVisible();
  };
  await openNotes('Harold Lindqvist');
  await notes(page).fill('Slept badly');
  await page.getByRole('link', { name: 'Back' }).click();
  await openNotes('Mae Okonkwo');
  await expect(notes(page)).toHaveValue('');
  await notes(page).fill('Ate well');
  await press(page, 'Save note');
  await expect(page.getByText('Ate well')).toBeVisible();
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('link', { name: 'General' }).click();
  await expect(notes(page)).toHaveValue('');
  await page.goBack();
  await openNotes('Harold Lindqvist');
  await expect(notes(page)).toHaveValue('Slept badly');
  const [{ residentId }] = (await manager.find('shift-notes', { notes: 'Ate well' })).data;
  expect((await manager.get('residents', residentId)).firstName).toBe('Mae');
});

test('a form that opens late opens only for whom it was asked', async ({ browser }) => {
  const page = await open(browser, { as: 'admin', path: '/residents/list' });
  await openPerson(page, 'Harold Lindqvist');
  await expect(button(page, 'Edit Basic Information')).toBeVisible();
  // the code of the form comes late
  let release!: () => void;
  const released = new Promise<void>((resolve) => (release = resolve));
  await page.route(/\.js$/, (route) => released.then(() => route.continue()));
  await press(page, 'Edit Basic Information');
  await expect(page.getByText('Loading...')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Loading...')).toBeHidden();
  await openPerson(page, 'Mae Okonkwo');
  release();
  await press(page, 'Edit Basic Information');
  await expect(page.locator('ion-modal')).toContainText('Mae Okonkwo, Room');
});

test('finished care tasks stay in place until the user has stopped tapping', async ({ browser }) => {
  const page = await open(browser, { as: 'admin', path: '/dashboard/overview/missed-care-tasks', viewport: phone });
  await press(page, 'Expand all');
  const tasks = page.locator('vrm-care-task-row');
  const before = await tasks.allInnerTexts();
  await tasks
    .first()
    .getByRole('button', { name: /^Complete/ })
    .click();
  await expect(tasks.first()).toContainText('Completed');
  expect(await tasks.count()).toBe(before.length);
  await expect(tasks).toHaveCount(before.length - 1, { timeout: 10_000 });
});
