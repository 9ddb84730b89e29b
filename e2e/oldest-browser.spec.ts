/*
 * One pass through the features most likely to differ in an old browser: choosing from lists,
 * filling in a date and drawing a PDF. The launch options replace the usual browser for this file,
 * and `manager` supplies the id of the resident for the last page.
 */
import { expect } from '@playwright/test';
import { oldestBrowserOptions } from './browser.ts';
import { dayIn, fieldOf, fill, modalOf, open, overview, signIn, test } from './app.ts';

test.skip(process.platform !== 'linux', 'The packages have the oldest browser for Linux only');
test.use({ launchOptions: async ({}, use) => use(oldestBrowserOptions()) });

test('the oldest supported browser gives a dose, takes a date and opens a PDF', async ({ browser, manager }) => {
  // Without this check, launch options that had no effect would let the test pass in a newer
  // browser.
  expect(browser.version()).toMatch(/^109\./);
  const page = await open(browser);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();

  await page.goto('/dashboard/medications/prn');
  await page.getByRole('button', { name: 'Give PRN' }).click();
  // The resident is chosen before the medication, as the entries keep the order in which they are
  // written.
  for (const [field, option] of Object.entries({ Resident: 'Harold Lindqvist', 'PRN Medication': 'Acetaminophen' })) {
    await fieldOf(page, field).click();
    await page.getByRole('option', { name: option }).click();
  }
  await fill(page, { Quantity: '2', Reason: 'Sore knee' });
  await modalOf(page, 'Give PRN').getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Sore knee' }).last()).toBeVisible();

  const [{ id }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  await page.goto(`/residents/${id}/notebook/blood-pressure`);
  await page.getByRole('button', { name: 'Print logs' }).click();
  await page.getByText('Custom Range').click();
  await fill(page, { 'Start Date': dayIn(-30) });
  await page.getByRole('button', { name: 'View' }).click();
  // the layer above a page is ready once the page is drawn
  await expect(page.locator('.pdf-layer[data-main-rotation]').first()).toBeAttached();
});
