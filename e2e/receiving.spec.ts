import { expect, type Locator, type Page } from '@playwright/test';
import { button, desktop, modalOf, open, phone, test } from './app.ts';

const press = (where: Page | Locator, name: string | RegExp) =>
  where.getByRole('button', { name, exact: typeof name === 'string' }).click();

/** A line that is so slow that nothing gets through, either way, until `line.isOpen` resolves. */
async function slowLine(page: Page) {
  const line = { isOpen: Promise.resolve() };
  await page.routeWebSocket(/socket/, (socket) => {
    const server = socket.connectToServer();
    socket.onMessage((message) => void line.isOpen.then(() => server.send(message)));
    server.onMessage((message) => void line.isOpen.then(() => socket.send(message)));
  });
  return line;
}

test('two people review all messages at once, one on a slow line, and everything exists once', async ({
  browser,
  manager,
}) => {
  const [{ id, batchId }] = (await manager.find('medications', { genericName: 'Atorvastatin', active: true })).data;
  await manager.patch('medications', id, { needsOrdering: true });
  const $medicationOrderItems = [{ medicationBatchId: batchId }];
  const [order] = await manager.create('medication-orders', {}, { $medicationOrderItems });
  const fast = await open(browser, { as: 'admin', viewport: desktop });
  const slow = await open(browser, { as: 'admin', viewport: phone });
  const line = await slowLine(slow);
  for (const page of [fast, slow]) {
    await page.goto('/dashboard/medications/review');
    for (const name of [/^Harold Lindqvist/, /^Wilhelmina/, /^OKONKWO/, /^Alma Trevisani/]) {
      await press(page, name);
      // its content moves the next one away from a tap
      await expect(page.getByRole('button', { name, expanded: true })).toBeVisible();
    }
  }

  /** Both do the same. The slow one taps first, comes too late, and reads who was faster. */
  const both = async (tap: (page: Page) => Promise<unknown>, isDone: () => Promise<unknown>, told: string) => {
    const { promise, resolve } = Promise.withResolvers<void>();
    line.isOpen = promise;
    await tap(slow);
    await tap(fast);
    await isDone();
    resolve();
    await expect(slow.getByText(`Robin Vega ${told} at`)).toBeVisible();
    await press(slow, 'Ok');
  };
  const bothSave = async (
    opener: (page: Page) => Promise<unknown>,
    [title, submit]: [title: string, submit: 'Create' | 'Update'],
    told: string,
    answer?: (page: Page) => Promise<unknown>,
  ) => {
    for (const page of [fast, slow]) {
      await opener(page);
      await expect(button(modalOf(page, title), submit)).toBeVisible();
    }
    const submits = (page: Page) => press(modalOf(page, title), submit);
    // before they are asked, the server has told them what else is prescribed
    for (const page of answer ? [fast, slow] : []) {
      await submits(page);
      await expect(page.getByRole('alertdialog')).toBeVisible();
    }
    await both(answer ?? submits, () => expect(modalOf(fast, title)).toHaveCount(0), told);
    await press(modalOf(slow, title), 'Cancel');
    const discard = slow.locator('ion-popover').getByRole('button', { name: 'Yes' });
    await expect(discard.or(slow.getByRole('table').first())).toBeVisible();
    if (await discard.isVisible()) await discard.click();
    await expect(modalOf(slow, title)).toHaveCount(0);
  };
  const ofResident = (name: string, choice: string) => async (page: Page) => {
    await press(page, `Resident options for ${name}`);
    await page.getByRole('menuitem', { name: choice }).click();
  };
  const rowOf = (page: Page, medication: string) => page.getByRole('row').filter({ hasText: medication });
  const inRow = (medication: string, proposal: string) => (page: Page) => press(rowOf(page, medication), proposal);

  const alma = ofResident('Alma Trevisani', 'Create Resident');
  await bothSave(alma, ['Create New Resident', 'Create'], 'created Alma Trevisani');
  const menon = inRow('LOSARTAN', 'Create Ravi Menon');
  await bothSave(menon, ['New Medical Professional', 'Create'], 'created Ravi Menon');
  const losartan = inRow('LOSARTAN', 'Create Losartan');
  const withoutSchedules = (page: Page) => press(page.locator('ion-popover'), 'Yes');
  await bothSave(losartan, ['Create New Medication', 'Create'], 'created Losartan', withoutSchedules);
  const wilhelmina = ofResident('Wilhelmina Prentice-Okafor', 'Update Resident');
  await bothSave(wilhelmina, ['Edit Resident', 'Update'], 'accepted these changes');
  const sertraline = async (page: Page) => {
    await inRow('SERTRALINE', 'Review Update')(page);
    const form = modalOf(page, 'Update Medication');
    await press(form, 'Remove Schedule 1');
    await expect(form.getByLabel('Start Date')).toHaveCount(1);
    await form.getByLabel('Start Date').fill(new Date(Date.now() + 2 * 864e5).toISOString().slice(0, 10));
  };
  await bothSave(sertraline, ['Update Medication', 'Update'], 'accepted these changes');

  for (const page of [fast, slow]) {
    await expect(rowOf(page, 'AMLODIPINE').getByText('Nothing was delivered')).toBeVisible();
    for (const name of [/ATORVASTATIN/, /SERTRALINE/, /LOSARTAN/]) {
      await expect(page.getByRole('button', { name, exact: false }).and(page.getByText('Accept'))).toBeEnabled();
      await page.getByRole('checkbox', { name }).check();
    }
  }
  const isAccepted = () => expect(fast.getByText('Inventory items created successfully!')).toBeVisible();
  await both((page) => press(page, 'Accept All'), isAccepted, 'accepted ATORVASTATIN 20 MG TABLET');

  const stored = async (path: string, query: object): Promise<any[]> => (await manager.find(path, query)).data;
  const residents = await stored('residents', { lastName: 'Trevisani' });
  const professionals = await stored('medical-professionals', { lastName: 'Menon' });
  const medications = await stored('medications', { residentId: residents[0].id });
  expect([residents, professionals, medications].map(({ length }) => length)).toEqual([1, 1, 1]);
  const pharmacies = await stored('pharmacies', { id: medications[0].pharmacyId });
  expect(pharmacies.map(({ isPrimary }) => isPrimary)).toEqual([true]);
  const versions = await stored('medications', { genericName: 'Sertraline' });
  expect(versions.map(({ strength }) => strength).sort()).toEqual(['100', '50']);
  const packages = await stored('medication-inventory-items', { rxNumber: { $gt: '7000170' } });
  const delivered = packages.map(({ rxNumber, strength }) => `${rxNumber}: ${strength}`);
  expect(delivered.sort()).toEqual(['7000171: 20 mg', '7000172: 50 mg', '7000174: 100 mg']);
  const orders = await stored('medication-order-items', { medicationBatchId: batchId });
  expect(orders.map(({ medicationOrderId, status }) => [medicationOrderId, status])).toEqual([[order.id, 'received']]);
});

test('a prescription that the resident already has is not created again unasked', async ({ browser, manager }) => {
  const [{ residentId }] = (await manager.find('medications', { genericName: 'Losartan' })).data;
  const [{ id: medicalProfessionalId }] = (await manager.find('medical-professionals')).data;
  const messages = (await manager.find('pharmacy-api-messages', { status: 'pending' })).data;
  const { id } = messages.find(({ payload }: any) => payload.DrugName.startsWith('LOSARTAN'));
  await manager.patch('pharmacy-api-messages', id, { residentId, medicalProfessionalId });
  const page = await open(browser, { as: 'admin', viewport: phone, path: '/dashboard/medications/review' });
  await page.locator('vrm-receiving-group').last().getByRole('button').first().click();
  const row = page.getByRole('row').filter({ hasText: 'LOSARTAN' });
  await press(row, 'Create Losartan');
  await expect(page.getByText('already has a prescription for Losartan 50 mg.')).toBeVisible();
  await press(page.locator('ion-popover'), 'Go Back');
  await row.getByLabel('Medication', { exact: true }).click();
  await page.getByRole('option', { name: 'Losartan 50 mg' }).click();
  await press(row, /^Accept/);
  await expect(page.getByText('Inventory item created successfully!')).toBeVisible();
  expect((await manager.find('medications', { genericName: 'Losartan' })).total).toBe(1);
});

test('whoever unpacks what the office has accepted is asked before it is stored twice', async ({
  browser,
  manager,
}) => {
  const office = await open(browser, { as: 'admin', path: '/dashboard/medications/review' });
  await press(office, /^Harold Lindqvist/);
  const row = office.getByRole('row').filter({ hasText: 'ATORVASTATIN' });
  await row.getByLabel('Amount', { exact: true }).fill('20');
  await press(row, /^Accept/);
  await expect(row.getByText('Accepted')).toBeVisible();
  await expect(row.getByText('Pharmacy: 30')).toBeVisible();

  const [{ residentId, batchId }] = (await manager.find('medications', { genericName: 'Atorvastatin' })).data;
  const path = `/residents/${residentId}/medications/${batchId}/inventory`;
  const page = await open(browser, { as: 'medications', viewport: phone, path });
  await press(page, 'Add inventory item');
  const form = modalOf(page, 'Add New Inventory Item');
  await form.getByLabel('Rx Number').fill('7000171');
  const today = await office.evaluate(() =>
    new Date().toLocaleDateString('en-CA', { timeZone: 'America/Los_Angeles' }),
  );
  await form.getByLabel('Fill Date').fill(today);
  const packages = async () => (await manager.find('medication-inventory-items', { rxNumber: '7000171' })).total;
  for (const [answer, stored] of [
    ['Go Back', 1],
    ['Record', 2],
  ] as const) {
    await press(form, 'Create');
    await expect(page.getByText(/^Robin Vega added package #\d at .* same Rx number and fill date\.$/)).toBeVisible();
    await press(page.getByRole('alertdialog'), answer);
    await expect.poll(packages).toBe(stored);
  }
});
