/*
 * Checks how narcotics are counted by two people, and what becomes of a tablet that is missing.
 * openCounts takes a user to the narcotics list; tests that call it twice, for a caregiver and an
 * admin, expect what one records to appear on the other's page. Meanwhile the manager client gives
 * doses, alters settings and changes prescriptions on the server. A count goes from Count through
 * Witness to completed, and a difference stays open until somebody resolves it. The expected
 * number depends on doses already given, so it is read from the page or matched by a pattern.
 */
import { expect, type Browser } from '@playwright/test';
import { button, desktop, expectAccessible, fieldOf, goTo, open, phone, test, testSwitch } from './app.ts';

/**
 * The locators are looked up anew at each use, so card and modal stay valid after the page has
 * moved on. Waiting for the card means that a caller fails here if no Oxycodone is listed, even
 * when its test is about another package.
 */
async function openCounts(browser: Browser, who: string, viewport = phone) {
  const page = await open(browser, { as: who, viewport, path: '/dashboard/medications' });
  await page.getByRole('link', { name: 'Narcotics' }).click();
  const card = page.locator('vrm-narcotic-item', { has: page.getByRole('button', { name: /Oxycodone/ }) });
  await expect(card).toBeVisible();
  return { page, card, modal: page.locator('ion-modal') };
}

test('one counts, somebody else witnesses, and what is given and taken back is reckoned with', async ({
  browser,
  manager,
}) => {
  // otherwise nobody may count again before the next shift
  const [setting] = (await manager.find('facility-settings', { code: 'general.medication.inventoryCount' })).data;
  await manager.patch('facility-settings', setting.id, { jsonValue: { ...setting.jsonValue, timeBetween: 0 } });

  const one = await openCounts(browser, 'caregiver');
  const other = await openCounts(browser, 'admin', desktop);
  await expectAccessible(one.page);
  await expectAccessible(other.page);

  // the caregiver has counted this one before
  await expect(button(one.page, 'Witness Oxycodone #1 of Eleanor Voss, Room 101')).toBeDisabled();
  await button(other.page, 'Witness Oxycodone #1 of Eleanor Voss, Room 101').click();
  // doses may have been prepared since the count
  const proposed = fieldOf(other.page, 'Count Qty');
  // Waits for a number that doesn't start with 0, because inputValue would return whatever the
  // field holds at that moment. left is the base of the numbers below: with 20 proposed, the
  // expected quantity runs 20, 19, 19.5 and 20 again.
  await expect(proposed).toHaveValue(/^[1-9]/);
  const left = Number(await proposed.inputValue());
  await button(other.page, 'Submit').click();
  await expect(one.card).toContainText(new RegExp(`Completed: .*\\(qty:\\s${left}\\)`));

  await button(one.page, 'Count Oxycodone #1 of Eleanor Voss, Room 101').click();
  // The modal stays open from here to the Submit below, so the paragraph has to follow the doses
  // as they change on the server, without a reload.
  const expected = one.modal.getByRole('paragraph').filter({ hasText: 'Expected Quantity' });
  await expect(expected).toContainText(`${left}\u00a0tablets`);
  const { data: tasks } = await manager.find('medication-tasks', {
    currentState: 'created',
    $eager: { medication: { batchInventoryItems: true } },
    $limit: 500,
  });
  const task = tasks.find(({ medication }: any) => medication.genericName === 'Oxycodone');
  const [{ id: medicationInventoryItemId, strength }] = task.medication.batchInventoryItems;
  const amounts = [{ medicationInventoryItemId, amountTypeId: 'qty', amount: '1', strength }];
  await manager.patch('medication-tasks', task.id, { currentState: 'pass', amounts });
  await expect(expected).toContainText(`${left - 1}\u00a0tablets`);
  const half = [{ ...amounts[0], amount: '0.5' }];
  const omission = { reasonId: 'refused', amounts: half, shouldDestroy: false };
  await manager.patch('medication-tasks', task.id, { currentState: 'omit', omission });
  // The omitted half takes the place of the whole tablet given before, rather than being added to
  // it: with 20 left this is 19.5, not 18.5.
  await expect(expected).toContainText(`${left - 0.5}\u00a0tablets`);
  await manager.patch('medication-tasks', task.id, { currentState: 'pop' });
  await manager.patch('medication-tasks', task.id, { currentState: 'created', amounts: [] });
  await expect(expected).toContainText(`${left}\u00a0tablets`);
  await button(one.page, 'Submit').click();

  await expect(other.card).toContainText(new RegExp(`Counted: .*\\(qty:\\s${left}\\)`));
  await button(other.page, 'Witness Oxycodone #1 of Eleanor Voss, Room 101').click();
  await button(other.page, 'One less: Count Qty').click();
  await button(other.page, 'Submit').click();
  await expect(other.page.getByText(`You counted ${left - 1}, 1 fewer than expected. Is that right?`)).toBeVisible();
  // who taps the filled button before reading records nothing
  await button(other.page, 'Count Again').click();
  await button(other.page, 'Submit').click();
  await button(other.page, `Record ${left - 1}`).click();
  await expect(one.card).toContainText(new RegExp(`Witnessed: .*\\(qty:\\s${left - 1}\\)`));
  await expect(one.card).toContainText('1 fewer than expected');

  // an open discrepancy can be resolved, however long the facility waits between counts
  await manager.patch('facility-settings', setting.id, { jsonValue: { ...setting.jsonValue, timeBetween: 480 } });
  await expect(button(other.page, 'Resolve Oxycodone #1 of Eleanor Voss, Room 101')).toBeEnabled();
  // Back to 0, as the last steps expect that a new count may begin straight away.
  await manager.patch('facility-settings', setting.id, { jsonValue: { ...setting.jsonValue, timeBetween: 0 } });
  const more = button(other.page, 'More options for Oxycodone #1 of Eleanor Voss, Room 101');
  await more.click();
  await other.page.getByRole('menuitem', { name: 'Mark Inventory Empty' }).click();
  // The question names left and not left - 1: an unresolved difference doesn't lower what should
  // be in the package. Go Back then leaves the package as it was.
  await expect(other.page.getByText(`${left} tablets should be left in this package.`)).toBeVisible();
  await button(other.page, 'Go Back').click();

  await more.click();
  await other.page.getByRole('menuitem', { name: 'Discard Pending Count' }).click();
  await button(other.page, 'Yes').click();
  await expect(button(one.page, 'Count Oxycodone #1 of Eleanor Voss, Room 101')).toBeEnabled();
  await expect(one.card).toContainText(`Completed:`);
});

test('a tablet that two people miss is asked about until somebody explains it', async ({ browser, manager }) => {
  const [setting] = (await manager.find('facility-settings', { code: 'general.medication.inventoryCount' })).data;
  await manager.patch('facility-settings', setting.id, { jsonValue: { ...setting.jsonValue, timeBetween: 0 } });
  const one = await openCounts(browser, 'caregiver');
  const other = await openCounts(browser, 'admin', desktop);
  const name = 'Oxycodone #1 of Eleanor Voss, Room 101';
  // The demo data holds a count still waiting for its witness. It is completed first, with the
  // number proposed, so that a new count can begin.
  await button(other.page, `Witness ${name}`).click();
  await button(other.page, 'Submit').click();
  // Counting has to come before witnessing. Both fields start from the expected number, so with 20
  // expected both people record 19: a difference they agree on. The pattern on the Record button
  // spares the test from knowing the number.
  for (const [{ page }, step] of [
    [one, 'Count'],
    [other, 'Witness'],
  ] as const) {
    await button(page, `${step} ${name}`).click();
    await button(page, 'One less: Count Qty').click();
    await button(page, 'Submit').click();
    await page.getByRole('button', { name: /^Record \d+$/ }).click();
  }
  // the next count begins, and agrees with the last one
  await button(one.page, `Count ${name}`).click();
  // No Record step follows, since the lower number is now the expected one. That this count
  // completes must not settle the tablet missing from the one before.
  await button(one.page, 'Submit').click();
  await button(other.page, `Witness ${name}`).click();
  await button(other.page, 'Submit').click();
  await expect(one.card).toContainText('Completed');

  const discrepancies = other.page.locator('vrm-count-metric-card', { hasText: 'Count Discrepancy' });
  await goTo(other.page, 'Dashboard');
  await expect(discrepancies).toContainText('2'); // one of them is the demo's own
  // a correction of the prescription doesn't end its counts unseen
  const [{ residentId, batchId }] = (await manager.find('medications', { genericName: 'Oxycodone', active: true }))
    .data;
  await other.page.goto(`/residents/${residentId}/medications/${batchId}/info`);
  await button(other.page, 'Update').click();
  await button(other.page, 'Correcting a mistake').click();
  await other.page.getByLabel('Narcotic').uncheck();
  await button(other.page, 'Save').click();
  await expect(other.page.getByText(/unresolved discrepancy\. Only narcotics are counted\./)).toBeVisible();
  await button(other.page, 'Not a Narcotic').click();
  await expect(button(other.page, 'Save')).toHaveCount(0);
  await goTo(other.page, 'Dashboard');
  await discrepancies.getByRole('link').click();
  // The medication has been saved as no narcotic, yet its card must stay in the list as long as
  // its difference is open. Once that is resolved, the card disappears below.
  await expect(other.card).toContainText('1 fewer than expected');
  await other.page.getByRole('button', { name: /^Resolve .*1 fewer than expected: Oxycodone/ }).click();
  await expect(other.modal).toContainText(/Two people counted \d+\stablets, 1 fewer than expected/);
  await fieldOf(other.page, 'Notes').fill('Fell into the sink');
  await button(other.page, 'Submit').click();
  await expect(other.card).toBeHidden();
  await goTo(other.page, 'Dashboard');
  await expect(discrepancies).toContainText('1');
});

test('what should be left in an emptied package is asked about until somebody else has seen it', async ({
  browser,
}) => {
  const [one, other] = [await openCounts(browser, 'caregiver'), await openCounts(browser, 'admin', desktop)];
  const name = 'Hydrocodone and Acetaminophen #1 of Rosalind Achterberg, Room 112';
  await button(other.page, `More options for ${name}`).click();
  await other.page.getByRole('menuitem', { name: 'Mark Inventory Empty' }).click();
  await button(other.page, 'Mark as Empty').click();
  await button(other.page, 'Submit').click();
  // Whoever has emptied the package can't also witness it. The difference already counts on the
  // dashboard below, before anybody else has looked.
  await expect(button(other.page, `Witness ${name}`)).toBeDisabled();
  const discrepancies = other.page.locator('vrm-count-metric-card', { hasText: 'Count Discrepancy' });
  await goTo(other.page, 'Dashboard');
  await expect(discrepancies).toContainText('2'); // one of them is the demo's own

  await button(one.page, `Witness ${name}`).click();
  await fieldOf(one.page, 'Count Qty').fill('0');
  await button(one.page, 'Submit').click();
  // 0 has to be confirmed, being fewer than expected. Two people agreeing on an empty package
  // still leaves the difference to be explained in the notes.
  await button(one.page, 'Record 0').click();
  await discrepancies.getByRole('link').click();
  await other.page.getByRole('button', { name: /^Resolve .*Hydrocodone/ }).click();
  await fieldOf(other.page, 'Notes').fill('Returned to the pharmacy');
  await button(other.page, 'Submit').click();
  await expect(button(other.page, `More options for ${name}`)).toHaveCount(0);
  await goTo(other.page, 'Dashboard');
  await expect(discrepancies).toContainText('1');
});

test('a package is not called uncounted and full because only its doses could not be loaded', async ({
  browser,
  manager,
}) => {
  const [{ residentId }] = (await manager.find('medications', { genericName: 'Oxycodone', active: true })).data;
  const page = await open(browser, {
    as: 'medications',
    path: `/dashboard/medications/resident-tasks?residentId=${residentId}`,
  });
  // this page needs the packages, but not what was taken from them
  await expect(page.getByText('Oxycodone').first()).toBeVisible();
  // The event name contains brackets and spaces, hence the encoding. Calling the switch without an
  // event, further down, lets the request through again.
  await testSwitch(page, `refuse?event=${encodeURIComponent('[Narcotic Count List Page] Get Medications')}`);
  await goTo(page, 'Dashboard');
  // Reached by links, so that the app can keep the packages loaded on the page before; opening the
  // address would start it afresh without them.
  await page.getByRole('link', { name: 'Meds' }).click();
  await page.getByRole('link', { name: 'Narcotics' }).click();
  await expect(page.getByText('The narcotics could not be loaded')).toBeVisible();
  // Checked after the message has appeared, as a list that is still loading has no items either.
  await expect(page.locator('vrm-narcotic-item')).toHaveCount(0);
  await testSwitch(page, 'refuse');
  await button(page, 'Try Again').click();
  await expect(button(page, 'Witness Oxycodone #1 of Eleanor Voss, Room 101')).toBeVisible();
});

test('the version in force says what is a narcotic: not a planned one, nor the one for which the package was bought', async ({
  browser,
  manager,
}) => {
  const later = new Date(Date.now() + 3 * 86_400_000).toISOString();
  // Patches the active version with a new isNarcotic and moves the start of its schedules to
  // dtstart. Returns the first package not yet emptied, as loaded before the patch, or undefined
  // if there is none.
  const change = async (genericName: string, isNarcotic: boolean, dtstart: string) => {
    const $eager = { schedules: true, batchInventoryItems: true };
    const [medication] = (await manager.find('medications', { genericName, active: true, isPrn: false, $eager })).data;
    const schedules = medication.schedules.map((schedule: object) => ({ ...schedule, dtstart }));
    const $actions = [{ updateMedication: true }];
    await manager.patch('medications', medication.id, { isNarcotic, schedules }, { $actions });
    return medication.batchInventoryItems.find(({ emptyOn }: any) => !emptyOn);
  };
  // Starting in three days, this change is merely planned: Oxycodone must still be listed as a
  // narcotic now.
  await change('Oxycodone', false, later);
  // In force at once, while the package dates from when Lisinopril was no narcotic. The expiry
  // three days ahead then brings that package into the list of expiring items.
  const { id } = await change('Lisinopril', true, new Date().toISOString());
  await manager.patch('medication-inventory-items', id, { expireDate: later });

  const page = await open(browser, { as: 'admin', path: '/dashboard/overview/expiring-inventory-items' });
  await page.getByRole('button', { name: /^Harold Lindqvist/ }).click();
  await button(page, 'More options for Lisinopril').click();
  await page.getByRole('menuitem', { name: 'Mark as empty' }).click();
  await expect(page.getByText(/tablets should be left in this package/)).toBeVisible();
  await button(page, 'Go Back').click();
  await page.goto('/dashboard/medications');
  await page.getByRole('link', { name: 'Narcotics' }).click();
  for (const name of ['Oxycodone', 'Lisinopril'])
    await expect(page.locator('vrm-narcotic-item', { has: page.getByRole('button', { name }) })).toBeVisible();
});
