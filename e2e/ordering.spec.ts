/*
 * Medications are followed from the list of what needs ordering, through orders that fail, are
 * resent or arrive, to the review of pharmacy messages that become inventory. The pages act as
 * staff with different rights, while the client `manager` plays the colleague who changes records
 * in the meantime and then reads the result from the server. Several tests count on the demo data
 * they start from, such as order 3, which has failed. Pages are mostly left open during changes,
 * because they have to follow without a reload.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import { dayIn, desktop, expectAccessible, fieldOf, keepTapping, modalOf, open, phone, test } from './app.ts';

/**
 * A text has to match the whole name, so 'Create' does not also find 'Create Losartan'. A pattern
 * is for buttons whose name goes on with details.
 */
const press = (where: Page | Locator, name: string | RegExp) =>
  where.getByRole('button', { name, exact: typeof name === 'string' }).click();
/**
 * The question is looked up in the popover, so a "Yes" elsewhere on the page cannot be hit.
 */
const answerYes = (page: Page) => press(page.locator('ion-popover'), 'Yes');

/**
 * Only active medications count. Sorting makes the comparison independent of the order in which
 * the server lists them.
 */
const needed = async (manager: Client) =>
  (await manager.find('medications', { needsOrdering: true, active: true })).data
    .map((one: any) => one.genericName)
    .sort();

test('two people order from one list: nothing twice, and what is prescribed now', async ({ browser, manager }) => {
  const list = { as: 'medications', path: '/dashboard/ordering' };
  const [first, second] = [await open(browser, { ...list, viewport: phone }), await open(browser, list)];
  // This is the state the rest builds on: four need ordering, and the two collected below are
  // among them.
  expect(await needed(manager)).toEqual(['Furosemide', 'Levothyroxine', 'Lisinopril', 'Omeprazole']);
  await expect(first.getByText('Last Order Failed')).toHaveCount(2);
  await expectAccessible(first);
  // Both people collect the same two medications, and nothing is sent yet. That is how the
  // conflict arises.
  for (const name of ['Furosemide', 'Lisinopril']) {
    await press(first, `Order ${name}`);
    await press(second, `Order ${name}`);
  }

  // while they collect, one prescription changes
  const [lisinopril] = (await manager.find('medications', { genericName: 'Lisinopril', needsOrdering: true })).data;
  const update = { $actions: [{ updateMedication: true }] };
  await manager.patch('medications', lisinopril.id, { strength: '40', schedules: [] }, update);
  // The change has to reach the open page before the order is sent. In the pattern \s also matches
  // a no-break space between number and unit.
  await expect(second.getByRole('link', { name: /Lisinopril\s*40\smg/ })).toBeVisible();

  await press(second, /^ORDER/);
  await expect(second.getByText('Order sent!')).toBeVisible();
  // The first person still has both collected, but the second has just ordered them. The page has
  // to name what is no longer needed and then empty the collection, so the order button goes away.
  await press(first, /^ORDER/);
  const told = first.locator('ion-popover');
  await expect(told).toContainText(/Furosemide 40\smg for Arthur Nakagawa: No longer needs ordering/);
  await press(told, 'Ok');
  await expect(first.getByRole('button', { name: /^ORDER/ })).toHaveCount(0);
  // Numbers up to 3 were there before, so this finds just the orders placed in the test.
  const { data } = await manager.find('medication-orders', {
    orderNumber: { $gt: 3 },
    $eager: { medicationOrderItems: { medication: true } },
  });
  const ordered = data.flatMap((order: any) => order.medicationOrderItems.map((item: any) => item.medication));
  // Each medication appears once although two people sent it, and Lisinopril has the strength that
  // was set after it had been collected.
  expect(ordered.map((one: any) => `${one.genericName} ${one.strength}`).sort()).toEqual([
    'Furosemide 40',
    'Lisinopril 40',
  ]);
});

test('before a planned change begins, a dose is flagged for ordering, and somebody orders the next strength', async ({
  browser,
  manager,
}) => {
  const query = { genericName: 'Atorvastatin', $eager: { schedules: true } };
  const { id, batchId, residentId, schedules } = (await manager.find('medications', query)).data[0];
  // The planned schedule repeats the times and units of the present one, so that only dose and
  // strength differ.
  const { times, frequencyTypeId, doseTypeId, doseMeasurementId } = schedules[0];
  // Six days ahead, 518,400,000 milliseconds, the change is planned but has not begun. The present
  // dose still applies and can be flagged.
  const dtstart = new Date(Date.now() + 6 * 86_400_000).toISOString();
  const planned = { dtstart, times, frequencyTypeId, doseTypeId, doseMeasurementId, dose: { value: '40' } };
  const update = { $actions: [{ updateMedication: true }] };
  await manager.patch('medications', id, { strength: '40', schedules: [planned] }, update);

  const list = await open(browser, { as: 'medications', path: '/dashboard/ordering' });
  // The list must be fully drawn before the flag is set, to show that the medication arrives on a
  // page already open.
  await expect(list.getByText('Last Order Failed')).toHaveCount(2);
  const path = `/dashboard/medications/resident-tasks?residentId=${residentId}`;
  const page = await open(browser, { as: 'medications', viewport: phone, path });
  const dose = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Atorvastatin' }) });
  await press(dose, 'More options for Atorvastatin');
  await page.getByRole('menuitem', { name: 'Flag for Ordering' }).click();
  await expect(dose.getByText('Needs Ordering')).toBeVisible();

  // the list was open before
  const toOrder = list.getByRole('listitem').filter({ hasText: 'Atorvastatin' });
  // The s flag lets the dots run across line breaks. The row has to show both periods in order: 20
  // mg until a date, then 40 mg from a date.
  await expect(toOrder).toContainText(/Atorvastatin\s*20\smg.*20\smg daily.* until .*from .*: 40\smg daily/s);
  await press(toOrder, 'Order Atorvastatin');
  const strengths = toOrder.getByRole('group', { name: 'Strength to order' }).getByRole('button');
  await expect(strengths).toHaveText([/20\smg/, /40\smg/]);
  // The present strength is selected at first, so ordering the next one takes a deliberate tap.
  await expect(strengths.first()).toHaveAttribute('aria-pressed', 'true');
  await strengths.last().click();
  await expectAccessible(list);
  await press(list, /^ORDER/);
  await expect(toOrder).toHaveCount(0);
  // The order also clears the flag on the other page, where the dose is given.
  await expect(dose.getByText('Needs Ordering')).toHaveCount(0);
  // The search goes by batch and not by the id of the medication, since the item ordered may
  // belong to another record than the one flagged.
  const items = { medicationBatchId: batchId, $eager: { medication: true } };
  const { data } = await manager.find('medication-order-items', items);
  // Exactly one item, of 40 mg: the strength shown as selected at first was not ordered along with
  // it.
  expect(data.map((one: any) => one.medication.strength)).toEqual(['40']);
});

test('a failed order is sent again, arrives in part, and is canceled for the rest', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'medications', path: '/dashboard/ordering/orders?statuses=failed' });
  await expect(page.getByRole('link', { name: /^Order#/ })).toHaveText(['Order# 3']);
  await expectAccessible(page);
  await press(page, 'More options for order 3');
  await page.getByRole('menuitem', { name: 'Resend order' }).click();
  await answerYes(page);
  await expect(page.getByText('Medication order was resent')).toBeVisible();
  // Furosemide and Lisinopril were in the failed order. Once it is resent they no longer need
  // ordering, which leaves two of the four.
  expect(await needed(manager)).toEqual(['Levothyroxine', 'Omeprazole']);

  // the filter stands in the address, and comes back with the list
  await expect(page.getByText('There are no medication orders')).toBeVisible();
  await page.goto('/dashboard/ordering/orders?statuses=ordered');
  await page.getByRole('link', { name: 'Order# 3' }).click();
  const item = page.getByRole('listitem').filter({ hasText: 'Lisinopril' });
  await expectAccessible(page);
  // a colleague receives the wrong line, and deletes that package
  const waiting = { 'medication.genericName': 'Lisinopril', status: 'pending' };
  const [{ id: medicationOrderItemId, medicationId }] = (await manager.find('medication-order-items', waiting)).data;
  // A package tied to the line of the order is enough to mark that line as received.
  const wrong = await manager.create('medication-inventory-items', { medicationId, medicationOrderItemId });
  await expect(item.getByText('Received')).toBeVisible();
  // With the package gone the line is open again, so the button RECEIVE must come back for the
  // real delivery.
  await manager.remove('medication-inventory-items', wrong.id);
  await press(item, 'RECEIVE');
  const form = modalOf(page, 'Add New Inventory Item');
  // The quantity is filled in beforehand, so the user adds only what the label of the package
  // tells.
  await expect(fieldOf(page, 'Quantity')).toHaveValue('120');
  await fieldOf(page, 'Rx Number').fill('7712345');
  await fieldOf(page, 'Refills').fill('2');
  await fieldOf(page, 'Fill Date').fill(dayIn(-1));
  await press(form, 'Create');
  await expect(item.getByText('Received')).toBeVisible();

  await press(page, 'More options for this order');
  await page.getByRole('menuitem', { name: 'Mark order cancelled' }).click();
  await answerYes(page);
  // Canceling touches only what has not arrived: Furosemide is marked, while the package of
  // Lisinopril stays in the inventory.
  await expect(page.getByRole('listitem').filter({ hasText: 'Furosemide' }).getByText('Cancelled')).toBeVisible();
  // What was canceled needs ordering again. Lisinopril stays off the list because it was received.
  expect(await needed(manager)).toEqual(['Furosemide', 'Levothyroxine', 'Omeprazole']);
  const received = { rxNumber: '7712345', $eager: { medication: true } };
  const { data } = await manager.find('medication-inventory-items', received);
  expect(data.map((one: any) => one.medication.genericName)).toEqual(['Lisinopril']);

  // what was ordered for somebody who has left still arrives
  const { residentId } = data[0].medication;
  const dischargedAt = new Date().toISOString();
  // The discharge comes while the order is open on the page, which has to show it without a
  // reload.
  await manager.patch('residents', residentId, { statusId: 'discharged', dischargedAt });
  await expect(page.getByText('Discharged')).toBeVisible();
  await page.getByRole('link', { name: /Lisinopril/ }).click();
  // The filter travels along in the address of the medication. Going back twice, over the order to
  // the list, can only restore it if no step on the way drops it.
  await expect(page).toHaveURL(/\/info\?statuses=ordered$/);
  await page.getByRole('link', { name: 'Back', exact: true }).last().click();
  await page.getByRole('link', { name: 'Back', exact: true }).last().click();
  await expect(page).toHaveURL(/\/orders\?statuses=ordered$/);
  // Order 3 is closed by now, so the restored filter leaves it out and shows the other one.
  await expect(page.getByRole('link', { name: /^Order#/ })).toHaveText(['Order# 2']);
});

test('who may not order sees no button for it', async ({ browser, manager }) => {
  const [{ id: roleId }] = (await manager.find('roles', { name: 'Caregiver' })).data;
  const { data } = await manager.find('role-permissions', {
    roleId,
    permissionId: {
      $in: [
        'medication.orders.create',
        'medication.orders.update',
        'medication.orders.delete',
        'medication.inventory.update',
      ],
    },
  });
  // The rights to order, change, cancel and receive are taken from the role before the page opens,
  // so it starts without them.
  for (const { id } of data) await manager.remove('role-permissions', id);
  // The right to view is added only if the role lacks it. Without it the page could be empty, and
  // missing buttons would prove nothing.
  if (!(await manager.find('role-permissions', { roleId, permissionId: 'medication.orders.view' })).total)
    await manager.create('role-permissions', { roleId, permissionId: 'medication.orders.view' });
  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/ordering' });
  // A medication has to be listed before the absence of buttons means anything.
  await expect(page.getByRole('link', { name: /Lisinopril/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /ADD ALL|^Order / })).toHaveCount(0);
  await page.goto('/dashboard/ordering/orders');
  await press(page, 'More options for order 3');
  // The text of all entries is compared, so any further entry would fail the test, not only the
  // ones for resending or canceling.
  await expect(page.getByRole('menuitem')).toHaveText(['View order PDF']);
  await page.goto('/dashboard/medications/review');
  await press(page, /^Harold Lindqvist/);
  await expect(page.getByText('ATORVASTATIN 20 MG TABLET')).toBeVisible();
  await expect(page.getByRole('button', { name: /Accept|options for/ })).toHaveCount(0);
});

// The same steps run once for each size, and the size in the title keeps the two tests apart.
for (const [size, viewport] of Object.entries({ phone, desktop }))
  test(`on a ${size}: a refill and a prescription for an unknown person go into the inventory`, async ({
    browser,
    manager,
  }) => {
    const page = await open(browser, { as: 'admin', viewport, path: '/dashboard/medications/review' });
    await press(page, /^Harold Lindqvist/);
    await press(page, /^Alma Trevisani/);
    const rowOf = (name: string) => page.getByRole('row').filter({ hasText: name });
    const refill = rowOf('ATORVASTATIN');
    // The amount is typed but not sent. It must outlast the update that follows and then end up in
    // the inventory.
    await refill.getByLabel('Amount', { exact: true }).fill('28');
    await expectAccessible(page);

    // what was typed stays while other messages change
    const { data: pending } = await manager.find('pharmacy-api-messages', { status: 'pending' });
    // The name is looked up in the messages fetched once above, so the result is a snapshot: later
    // changes do not show in it.
    const messageOf = (patient: RegExp) =>
      pending.find(({ payload }: any) => patient.test(payload.Patient.PatientName));
    const [{ id: medicalProfessionalId }] = (await manager.find('medical-professionals', {})).data;
    // The change concerns a third patient. It makes the open page update while the refill is only
    // half filled in.
    await manager.patch('pharmacy-api-messages', messageOf(/OKONKWO/).id, { medicalProfessionalId });
    await expect(refill.getByLabel('Amount', { exact: true })).toHaveValue('28');
    await press(refill, /^Accept/);
    await expect(refill).toHaveCount(0);

    // who she is, who prescribed it, what it is: each answer unlocks the next one
    const row = rowOf('LOSARTAN');
    const accept = row.getByRole('button', { name: /^Accept/ });
    await expect(row.getByText('Review the resident first')).toBeVisible();
    await press(page, 'Resident options for Alma Trevisani');
    await page.getByRole('menuitem', { name: 'Create Resident' }).click();
    await press(modalOf(page, 'Create New Resident'), 'Create');
    await expect(row.getByText('Review the prescriber first')).toBeVisible();
    await press(row, 'Create Ravi Menon');
    await press(modalOf(page, 'New Medical Professional'), 'Create');
    await expect(row.getByText('Review the medication first')).toBeVisible();
    await press(row, 'Create Losartan');
    await press(modalOf(page, 'Create New Medication'), 'Create');
    await press(page.getByRole('alertdialog'), 'Continue'); // without schedules
    // With resident, prescriber and medication settled, the button that was held back has to
    // become usable.
    await expect(accept).toBeEnabled();
    await accept.click();
    await expect(row).toHaveCount(0);

    const $eager = { medication: { resident: true }, prescriber: true };
    // The creation time of a message that was already waiting serves as the lower limit. It keeps
    // older packages out of the result, so the test needs no ids.
    const { data } = await manager.find('medication-inventory-items', {
      createdAt: { $gt: messageOf(/OKO/).createdAt },
      $eager,
    });
    const received = data.map(({ amount, medication, prescriber }: any) =>
      [amount, medication.genericName, medication.resident.lastName, prescriber.lastName].join(' '),
    );
    // Amount, medication, resident and prescriber are joined into one text, so a package given to
    // the wrong person fails as clearly as a wrong amount. The 28 is what was typed.
    expect(received.sort()).toEqual(['28 Atorvastatin Lindqvist Marsh', '30 Losartan Trevisani Menon']);
  });

test('a message for a known person gets its resident, and the right medication', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'admin', viewport: phone, path: '/dashboard/medications/review' });
  await press(page, 'Resident options for Harold Lindqvist');
  await page.getByRole('menuitem', { name: 'Change Resident' }).click();
  await page.locator('ion-modal').getByText('Eleanor Voss').click();
  await page
    .locator('ion-modal')
    .getByRole('button', { name: /Select|Submit/ })
    .last()
    .click();
  // The messages now stand under the other resident, so that group has to be opened to find the
  // row.
  await press(page, /^Eleanor Voss/);
  const row = page.getByRole('row').filter({ hasText: 'ATORVASTATIN' });
  await expect(row.getByText('Choose the medication first')).toBeVisible();
  await row.getByLabel('Medication', { exact: true }).click();
  // The new resident has no such medication to choose, and the old choice must not be offered from
  // the previous one.
  await expect(page.getByRole('option', { name: /Atorvastatin/ })).toHaveCount(0);
  await page.getByRole('option', { name: /Donepezil/ }).click();
  const question = page.getByRole('alertdialog');
  // The first answer goes back and must leave the row as it was, so that the same button brings
  // the same question again. Only the second answer adds the package.
  for (const answer of ['Go Back', 'Save']) {
    await press(row, /^Accept/);
    await expect(question).toContainText(/sent ATORVASTATIN 20 MG TABLET\. Add it to Donepezil 5\smg\?/);
    await press(question, answer);
  }
  await expect(page.getByText('Inventory item created successfully!')).toBeVisible();
  // The prescription number finds the package wherever it was put, so the name below really tests
  // to whom it belongs.
  const query = { rxNumber: '7000171', $eager: { medication: { resident: true } } };
  const { data } = await manager.find('medication-inventory-items', query);
  expect(data.map((one: any) => one.medication.resident.lastName)).toEqual(['Voss']);
});

test('several messages get one fill date, and those that are ready are accepted together', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin', viewport: phone, path: '/dashboard/medications/review' });
  await press(page, /^Harold Lindqvist/);
  await press(page, /^Alma Trevisani/);
  await page.getByRole('checkbox', { name: /ATORVASTATIN/ }).check();
  await page.getByRole('checkbox', { name: /LOSARTAN/ }).check();
  // One date is set for both checked messages, although only one of them can be accepted yet.
  await press(page, 'Set Fill Date');
  await page.locator('ion-popover').getByLabel('Fill Date').fill(dayIn(-1));
  await press(page, 'Submit');
  // The message that is ready goes through. The other is not accepted but named together with what
  // it lacks, and it does not hold up the first.
  await press(page, 'Accept All');
  await expect(page.locator('ion-popover')).toContainText(
    'LOSARTAN 50 MG TABLET for Alma Trevisani: Review the resident',
  );
  await press(page, 'Ok');

  // A date stands for midnight at the facility, stored in UTC: 2024-05-06 in Los Angeles is
  // 2024-05-06T07:00:00.000Z. A conversion in the zone of the test machine could miss the package.
  const fillDate = DateTime.fromISO(dayIn(-1), { zone: 'America/Los_Angeles' }).toUTC().toISO();
  const query = { fillDate, $eager: { medication: true } };
  const { data } = await manager.find('medication-inventory-items', query);
  expect(data.map((one: any) => one.medication.genericName)).toEqual(['Atorvastatin']);
  // the other one keeps its date until it is ready
  await page.reload();
  await press(page, /^Alma Trevisani/);
  await expect(page.getByRole('row').getByLabel('Fill Date')).toHaveValue(dayIn(-1));
});

for (const [size, viewport] of Object.entries({ phone, desktop }))
  test(`on a ${size}: packages that a colleague has finished stay in place until the user has stopped tapping`, async ({
    browser,
    manager,
  }) => {
    const page = await open(browser, { as: 'admin', viewport, path: '/dashboard/medications/review' });
    const groups = page.locator('vrm-receiving-group');
    await expect(groups.first()).toBeVisible();
    // The names are read before anything changes. They tell which group is finished later, and
    // their number is the base for the count at the end.
    const names = await groups.locator('b').allInnerTexts();
    await press(page, new RegExp(`^${names[0]}`));
    await press(page, new RegExp(`^${names[1]}`));
    const next = groups.nth(1).locator('vrm-message-row');
    // The position is taken with both groups open, so it can reveal any shift caused by the group
    // above.
    const before = await next.boundingBox();
    // The tapping goes on in the background until the returned function is called, so the
    // colleague's changes fall in the middle of it.
    const stopTapping = await keepTapping(page);
    const all = (await manager.find('pharmacy-api-messages', { status: 'pending', $eager: { resident: true } })).data;
    // Messages without a known resident are skipped, as they have no name to compare. The others
    // are matched by the name in the heading of the first group.
    const finished = all.filter(
      ({ resident }: any) => resident && names[0] === `${resident.firstName} ${resident.lastName}`,
    );
    for (const { id } of finished) await manager.patch('pharmacy-api-messages', id, { status: 'rejected' });
    // The page does learn of the change at once: it marks the packages but leaves them standing.
    await expect(groups.first()).toContainText('Rejected');
    // Place and size must be equal. If the finished group vanished now, the next row would move up
    // under the finger, and a tap could hit the wrong package.
    expect(await next.boundingBox()).toEqual(before);
    await stopTapping();
    // Once the tapping has stopped, exactly the finished group goes.
    await expect(groups).toHaveCount(names.length - 1);
  });
