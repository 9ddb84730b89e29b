import { expect } from '@playwright/test';
import { button, fill, goTo, modalOf, open, overview, phone, signIn, test } from './app.ts';

test('a new record whose response was lost is saved once, with what was typed afterwards', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin', viewport: phone });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  await page.getByRole('link', { name: 'Ines Calloway' }).click();
  await button(page, 'MEDICAL').click();
  await button(page, 'Add to Allergies').click();
  await fill(page, { Name: 'Walnuts' });
  await page.request.post('/test/delay?ms=2000&path=allergies');
  await button(page, 'Create').click();
  await manager.hears('allergies created');
  await page.context().setOffline(true);
  await page.request.post('/test/cut');
  await expect(page.getByText('Your change may have been saved.')).toBeVisible();
  await page.context().setOffline(false);
  await page.request.post('/test/delay?ms=0');
  await button(page, 'Ok').click();

  await fill(page, { Name: 'Walnuts and pecans' });
  await button(page, 'Create').click();
  await expect(page.getByText(/^This was already saved at .+, without your latest changes\.$/)).toBeVisible();
  await button(page, 'Ok').click();
  await button(page, 'Save').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await manager.signIn('admin'); // the cut was for everybody
  const allergies = (await manager.find('allergies', { name: { $in: ['Walnuts', 'Walnuts and pecans'] } })).data;
  expect(allergies.map(({ name }: { name: string }) => name)).toEqual(['Walnuts and pecans']);
});

test('a prescription whose change was saved without a response is finished by the next attempt', async ({
  browser,
  manager,
}) => {
  const [{ residentId, batchId }] = (await manager.find('medications', { genericName: 'Lisinopril', active: true }))
    .data;
  const versions = async () => (await manager.find('medications', { batchId })).total;
  const before = await versions();
  const page = await open(browser, { as: 'admin', path: `/residents/${residentId}/medications/${batchId}/info` });
  await button(page, 'Update').click();
  await button(page, 'Prescription Changed').click();
  const form = modalOf(page, 'Update Medication');
  const start = new Date(Date.now() - 3 * 864e5).toISOString().slice(0, 10);
  await fill(page, { Instructions: 'With a glass of water.' });
  await form.getByLabel('Start Date').first().fill(start);
  await button(page, 'Update').last().click();
  await page.getByRole('textbox', { name: 'Keyword' }).fill('CONFIRM');
  await page.request.post('/test/delay?ms=3000&path=medications');
  await button(page, 'Yes').click();
  await manager.hears('medications created');
  await page.request.post('/test/cut');
  await page.request.post('/test/delay?ms=0');
  await expect(page.getByText('Your change may have been saved.')).toBeVisible();
  await button(page, 'Ok').click();

  // the user has confirmed it before
  await button(page, 'Update').last().click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await manager.signIn('admin'); // the cut was for everybody
  expect(await versions()).toBe(before + 1);
});

test('on a phone that is eight days ahead, its user stays signed in, and a dose has its time', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { viewport: phone });
  await page.clock.install({ time: Date.now() + 8 * 24 * 3_600_000 });
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${residentId}&time=8:00%20PM`);
  await button(page, 'Prep Atorvastatin').click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Atorvastatin' })).toContainText('Prepared');
  const query = { residentId, state: 'pop', $sort: { createdAt: -1 } };
  const [{ performedAt }] = (await manager.find('medication-mars', query)).data;
  expect(Math.abs(Date.parse(performedAt) - Date.now())).toBeLessThan(60_000);
  const today = new Date().toLocaleDateString('en-US', {
    timeZone: 'America/Los_Angeles',
    month: 'short',
    day: 'numeric',
  });
  const pass = page.locator('vrm-resident-medication-tasks-page');
  await expect(pass).toContainText(today);
  // the phone corrects its clock
  await page.clock.setSystemTime(Date.now());
  await page.clock.runFor(60_000);
  await expect(pass).toContainText(today);
  await expect(pass).not.toContainText('is over');
});
