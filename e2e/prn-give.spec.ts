import { expect, type Page } from '@playwright/test';
import { choose, expectAccessible, fieldOf, fill, modalOf, open, phone, test } from './app.ts';

const answer = (page: Page, button: string) =>
  page.getByRole('alertdialog').getByRole('button', { name: button, exact: true }).click();

test('as-needed doses: one is given, the next comes too soon, and nothing goes to somebody else', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/medications/prn' });
  const form = modalOf(page, 'Give PRN');
  const submit = form.getByRole('button', { name: 'Submit' });
  const begin = async (resident: string, medication: string) => {
    await page.getByRole('button', { name: 'Give PRN' }).click();
    await choose(page, 'Resident', new RegExp(resident));
    await choose(page, 'PRN Medication', new RegExp(medication));
  };

  await begin('Harold Lindqvist', 'Acetaminophen');
  await expect(form.getByText('May be given now')).toBeVisible();
  await expectAccessible(page);
  await fill(page, { Quantity: '2', Reason: 'Sore knee' });
  await submit.click();
  await expect(form).toHaveCount(0);
  await expect(page.getByRole('listitem').filter({ hasText: 'Sore knee' }).last()).toBeVisible();

  await begin('Harold Lindqvist', 'Acetaminophen');
  await expect(form.getByRole('alert')).toContainText('It has not yet been 6 hours');
  await expect(submit).toBeDisabled();
  await form.getByRole('button', { name: /Last Given/ }).click();
  await expect(form.getByText('Amounts Given')).toBeVisible();
  await expectAccessible(page);

  // what was measured for one dose stays with it
  await choose(page, 'Resident', /Mae Okonkwo/);
  await choose(page, 'PRN Medication', /Atenolol/);
  await expect(submit).toBeDisabled();
  await form.getByRole('button', { name: 'Record Log' }).click();
  const log = modalOf(page, 'Record Blood Pressure');
  await fill(page, { Systolic: '170', Diastolic: '95', Pulse: '80' });
  await log.getByRole('button', { name: 'Record' }).click();
  await expect(log).toHaveCount(0);
  await expect(submit).toBeEnabled();
  await expectAccessible(page);

  const logged = async () => (await manager.find('blood-pressure-logs', { systolic: 170 })).total;
  expect(await logged()).toBe(1);
  await choose(page, 'Resident', /Harold Lindqvist/);
  await answer(page, 'No');
  await expect(fieldOf(page, 'PRN Medication')).toContainText('Atenolol');
  await expect(submit).toBeEnabled();
  await choose(page, 'Resident', /Harold Lindqvist/);
  await answer(page, 'Yes');
  await expect(fieldOf(page, 'PRN Medication')).not.toContainText('Atenolol');
  await expect(form.getByRole('heading', { name: 'Atenolol' })).toHaveCount(0);
  expect(await logged()).toBe(0);
});
