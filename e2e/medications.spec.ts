/*
 * Drives the medication pages in a browser, from the list through holding, ordering, deleting and
 * refilling to the counting of a package. A page signed in as some user does the clicking, while
 * the manager client reads and patches the same records on the server, to set up a case or to
 * check what was really stored. Records are looked up by name among the active ones, and their
 * residentId and batchId build the addresses. Checks on the page tend to come before reads from
 * the server, because Playwright's expectations wait and a plain find does not.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import { dayIn, desktop, expectAccessible, open, phone, press, test } from './app.ts';

const modal = (page: Page): Locator => page.locator('ion-modal');

/** The present version of a demonstration medication. */
async function medicationOf(manager: Client, genericName: string) {
  // Takes the first match without sorting, so it suits names with one active record. With no match
  // it yields undefined, and callers that destructure the result throw.
  const { data } = await manager.find('medications', { genericName, active: true });
  return data[0];
}

for (const [size, viewport] of Object.entries({ phone, desktop })) {
  test(`on a ${size}: from the list to a package, on hold and back`, async ({ browser, manager }) => {
    const { residentId } = await medicationOf(manager, 'Gabapentin');
    const page = await open(browser, { as: 'medications', viewport, path: `/residents/${residentId}/medications` });

    // strengths stay whole, whatever the width
    const name = page.getByRole('link', { name: /Gabapentin\s*300\smg/ });
    await expect(name).toBeVisible();
    await expectAccessible(page);
    await name.click();

    await press(page, 'Hold');
    await press(modal(page), 'Submit');
    await press(page.locator('ion-popover'), 'Ok');
    await expect(modal(page).getByText('Required')).toBeVisible();
    await modal(page).getByLabel('Hold Reason').fill('Too drousy');
    await press(modal(page), 'Submit');
    // doses of today may be recorded already: then the server says so, and the user confirms
    const keyword = page.getByPlaceholder('Type the keyword here');
    // Either outcome ends the wait. isVisible below answers at once, so asking it before one of
    // the two has appeared would skip the confirmation. first() is needed because both may be on
    // the page together, and a strict locator fails on two matches.
    await expect(page.getByRole('button', { name: 'Resume' }).or(keyword).first()).toBeVisible();
    if (await keyword.isVisible()) {
      await keyword.fill('CONFIRM');
      await press(page, 'Yes');
    }
    await expect(page.getByText('Too drousy')).toBeVisible();
    await press(page, 'Change Hold');
    await expect(modal(page).getByLabel('Hold Reason')).toHaveValue('Too drousy');
    await modal(page).getByLabel('Hold Reason').fill('Too drowsy');
    await press(modal(page), 'Submit');
    await expect(page.getByText('Too drowsy')).toBeVisible();
    const held = await medicationOf(manager, 'Gabapentin');
    expect(held.statusId).toBe('hold');
    // whoever flags it for ordering has changed nothing in it
    await manager.patch('medications', held.id, { needsOrdering: !held.needsOrdering });
    for (const label of ['Held By', 'Last Updated By'])
      await expect(page.getByText(label, { exact: true }).locator('..')).toContainText('Amara Okafor');
    await expectAccessible(page);

    await press(page, 'Resume');
    await press(modal(page), 'Submit');
    // Without exact, the name would be matched as a substring, and 'Change Hold' would satisfy the
    // check while the medication is still on hold.
    await expect(page.getByRole('button', { name: 'Hold', exact: true })).toBeVisible();
    const { statusId, heldAt, changeReason } = await medicationOf(manager, 'Gabapentin');
    expect({ statusId, heldAt, changeReason }).toEqual({ statusId: 'active', heldAt: null, changeReason: null });

    await page.getByRole('link', { name: 'Inventory', exact: true }).click();
    await page.getByRole('link', { name: '#2' }).click();
    await expect(page.getByText('Inventory Item # 2')).toBeVisible();
    await expectAccessible(page);
  });
}

test('a medication that was going to end goes on', async ({ browser, manager }) => {
  const { residentId, batchId, id } = await medicationOf(manager, 'Gabapentin');
  // Five days ahead, 5 × 24 × 3 600 000 = 432 000 000 ms, on whatever weekday that falls. It has
  // to lie in the future for the end to be merely planned.
  const thursday = new Date(Date.now() + 5 * 24 * 3_600_000).toISOString();
  const end = { statusId: 'dc', discontinuedAt: thursday, changeReason: 'Cured' };
  await manager.patch('medications', id, end, { $actions: [{ updateMedication: true }] });
  const path = `/residents/${residentId}/medications/${batchId}/info`;
  const page = await open(browser, { as: 'medications', viewport: phone, path });
  await expect(page.getByText('Ends On')).toBeVisible();
  await press(page, 'Resume');
  await expect(page.getByRole('alertdialog')).toContainText('planned to end on');
  await press(page.getByRole('alertdialog'), 'Yes');
  await expect(page.getByText('Ends On')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Hold', exact: true })).toBeVisible();
  expect(await medicationOf(manager, 'Gabapentin')).toMatchObject({ statusId: 'active', discontinuedAt: null });
});

test('several are flagged for ordering, one gets its script, and is deleted with its keyword', async ({
  browser,
  manager,
}) => {
  const { residentId, batchId } = await medicationOf(manager, 'Gabapentin');
  const flagged = async () =>
    (await manager.find('medications', { residentId, active: true, needsOrdering: true })).data.map(
      ({ genericName }: { genericName: string }) => genericName,
    );
  const page = await open(browser, {
    as: 'medications',
    viewport: phone,
    path: `/residents/${residentId}/medications`,
  });
  const names = page.getByRole('link', { name: /\smg/ });
  // Holding the press for 700 ms starts the selection; the plain click on the next name then adds
  // to it instead of opening it.
  await names.filter({ hasText: 'Gabapentin' }).click({ delay: 700 });
  await names.filter({ hasText: 'Ibuprofen' }).click();
  await expect(page.getByText('2/3 Selected')).toBeVisible();
  await expectAccessible(page);
  await press(page, 'Flag to Order');
  // Has to be gone before the next click on a name: while a selection is under way a click
  // selects, and the medication below would not open.
  await expect(page.getByText('Selected')).toHaveCount(0);
  // Two were selected but three are expected: Omeprazole must be flagged in the data beforehand,
  // and flagging the others must leave it so.
  await expect.poll(async () => (await flagged()).sort()).toEqual(['Gabapentin', 'Ibuprofen', 'Omeprazole']);

  await names.filter({ hasText: 'Gabapentin' }).click();
  const file = { name: 'script.png', mimeType: 'image/png', buffer: await page.screenshot() };
  await page.locator('vrm-script-image input[type=file]').setInputFiles(file);
  await expect(page.getByRole('button', { name: 'Remove Script Image' })).toBeVisible();
  await expect.poll(async () => (await medicationOf(manager, 'Gabapentin')).scriptImageFileId).toBeTruthy();
  await expect(page.getByRole('img', { name: 'Medication Script' })).toBeVisible();

  await press(page, 'Medication details menu');
  await page.getByRole('menuitem', { name: 'Delete Medication' }).click();
  const question = page.locator('ion-popover');
  await question.getByPlaceholder('Type the keyword here').fill('delete');
  // as long as a finger takes: the field's message may not push the button away from under it
  await question.getByRole('button', { name: 'Yes' }).click({ delay: 200 });
  await press(page, 'Ok');
  await question.getByPlaceholder('Type the keyword here').fill('DELETE MEDICATION');
  await press(question, 'Yes');
  await expect(page).toHaveURL(`/residents/${residentId}/medications`);
  await expect(names.filter({ hasText: 'Gabapentin' })).toHaveCount(0);
  // Asks by batch and not for active records, so an older version left behind would be counted as
  // well. The path goes along as the message, to tell which query failed.
  for (const [path, query] of Object.entries({
    medications: { batchId },
    'medication-inventory-items': { medicationBatchId: batchId },
  }))
    expect((await manager.find(path, query)).total, path).toBe(0);
});

test('a refill starts from the package before it, and keeps what is typed', async ({ browser, manager }) => {
  const { residentId, batchId } = await medicationOf(manager, 'Gabapentin');
  // The highest item number comes first and the limit keeps that one. Run again after the form is
  // sent, the same query gives the new package.
  const last = { medicationBatchId: batchId, $sort: { itemNumber: -1 }, $limit: 1 };
  const before = (await manager.find('medication-inventory-items', last)).data[0];
  const page = await open(browser, {
    as: 'medications',
    viewport: phone,
    path: `/residents/${residentId}/medications/${batchId}/inventory`,
  });
  await press(page, 'Add inventory item');
  const form = modal(page);
  await expect(form.getByLabel('Quantity')).toHaveValue(before.amount);
  await form.getByLabel('Quantity').fill('90');
  await form.getByLabel('Rx Number').fill('7712345');
  await form.getByLabel('Refills').fill('2');
  const filled = DateTime.fromISO(dayIn(-1));
  await form.getByLabel('Fill Date').fill(filled.toISODate()!);
  // Nothing is typed here: the form derives the date from the fill date, one year on. Luxon clamps
  // a leap day to the last day of February.
  await expect(form.getByLabel('Expiration Date')).toHaveValue(filled.plus({ years: 1 }).toISODate()!);
  await expectAccessible(page);
  await press(form, 'Create');
  await expect(page.getByRole('link', { name: `#${before.itemNumber + 1}` })).toBeVisible();
  const { amount, rxNumber, refills, strength } = (await manager.find('medication-inventory-items', last)).data[0];
  // Refills were typed as text and come back as a number, whereas amount stays a string. The
  // strength was never typed, so it must come from the package before.
  expect({ amount, rxNumber, refills, strength }).toEqual({
    amount: '90',
    rxNumber: '7712345',
    refills: 2,
    strength: before.strength,
  });
});

test('one counts 27, another witnesses 26, it is resolved at 26: after one more tablet, 25 are expected', async ({
  browser,
  manager,
}) => {
  const medication = await medicationOf(manager, 'Oxycodone');
  const { id: medicationId, batchId: medicationBatchId, residentId } = medication;
  const [old] = (await manager.find('medication-inventory-items', { medicationBatchId, isCurrent: true })).data;
  // A new package of 28, from which nothing has been taken, makes the numbers below predictable.
  // Strength and measurement are copied from the package in use until now.
  const item = await manager.create('medication-inventory-items', {
    medicationId,
    medicationBatchId,
    isCurrent: true,
    amountTypeId: 'qty',
    amount: '28',
    strength: old.strength,
    amountMeasurementId: old.amountMeasurementId,
    isOTC: false,
    refills: 0,
  });
  const path = `/residents/${residentId}/medications/${medicationBatchId}/inventory-items/${item.id}`;
  // otherwise nobody may count again before the next shift
  const [setting] = (await manager.find('facility-settings', { code: 'general.medication.inventoryCount' })).data;
  // The other settings in jsonValue are spread into a new object, so they survive the patch.
  // setting itself stays unaltered, which lets the last line put the old value back.
  await manager.patch('facility-settings', setting.id, { jsonValue: { ...setting.jsonValue, timeBetween: 0 } });

  const first = await open(browser, { as: 'medications', viewport: phone, path: path });
  const second = await open(browser, { as: 'admin', path: path });
  // Asking for a textbox leaves out the button 'One less: Count Qty', whose name holds the same
  // words.
  const quantity = (page: Page) => modal(page).getByRole('textbox', { name: 'Count Qty', exact: true });

  await press(first, 'Count');
  await expect(quantity(first)).toHaveValue('28');
  await press(modal(first), 'One less: Count Qty');
  await expectAccessible(first);
  await press(modal(first), 'Submit');
  await press(first, 'Record 27');
  // who has counted is not asked to witness it
  await expect(first.getByRole('button', { name: 'Witness', exact: true })).toBeDisabled();

  await press(second, 'Witness');
  await quantity(second).fill('26');
  await press(modal(second), 'Submit');
  await press(second, 'Record 26');
  await expect(second.getByText('Discrepancy')).toBeVisible();

  await press(first, 'Resolve');
  await quantity(first).fill('26');
  await press(modal(first), 'Submit');
  await expect(modal(first).getByText('Required')).toBeVisible();
  await press(first, 'Ok');
  await modal(first).getByLabel('Notes').fill('Counted again together');
  await press(modal(first), 'Submit');
  await press(first, 'Record 26');
  await expect(second.getByText('Resolved')).toBeVisible();
  // The difference is taken from the 28 expected, 28 - 26 = 2, not from the 27 of the first count.
  // The second page shows it without being reloaded.
  await expect(second.getByText('2 fewer than expected')).toBeVisible();

  const [task] = (await manager.find('medication-tasks', { medicationBatchId, currentState: 'created', $limit: 1 }))
    .data;
  const amount = { medicationInventoryItemId: item.id, amountTypeId: 'qty', amount: '1', strength: old.strength };
  await manager.patch('medication-tasks', task.id, { currentState: 'pass', amounts: [amount] });

  await press(second, 'Count');
  // The resolved count is the new starting point: 26 - 1 = 25. Reckoning from the package's 28
  // would propose 27.
  await expect(quantity(second)).toHaveValue('25');
  await expect(modal(second).getByText('1\u00a0tablet given')).toBeVisible();
  await manager.patch('facility-settings', setting.id, { jsonValue: setting.jsonValue });
});
