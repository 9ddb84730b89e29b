/*
 * Checks the dashboard overview against the records behind it: a card's number has to agree with
 * its list, follow changes made elsewhere, and give way to a message when counting fails. The
 * tests read a count, change records through the manager client or the page itself, and compare.
 * enter waits for a card before it returns, because numberOf reads once without retrying.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { desktop, expectAccessible, modalOf, open, overview, phone, test, tryAgain } from './app.ts';

const OVERVIEW = '/dashboard/overview';
const card = (page: Page, label: string) => page.locator('vrm-count-metric-card', { hasText: label }).first();
const numberOf = async (page: Page, label: string) => Number(await card(page, label).locator('strong').innerText());

async function enter(browser: Browser, as: string, viewport = desktop) {
  const page = await open(browser, { as, viewport });
  await expect(card(page, 'Missed Med Tasks')).toBeVisible();
  return page;
}

/** Each list with what it calls one of its records. */
const LISTS = {
  'Missed Med Tasks': 'vrm-record-row',
  'Missed Care Tasks': 'vrm-care-task-row',
  'Open Incident Reports': 'vrm-general-list-item',
  'Residents Without BM': 'vrm-general-list-item',
  'Expiring Medications': 'vrm-general-list-item',
  'Expired Medications': 'vrm-general-list-item',
};

test('each card leads to as many records as it counts', async ({ browser, manager }) => {
  // came from the hospital, and had no bowel movement since
  const admissionDate = new Date(Date.now() - 10 * 86_400_000).toISOString();
  // Ten days (10 times 86,400,000 ms) without a recorded movement put this resident on the list,
  // which has to show the number 10 further down.
  await manager.create('residents', { firstName: 'Nora', lastName: 'Silent', admissionDate });
  const page = await enter(browser, 'admin', phone);
  await expectAccessible(page);
  for (const [label, row] of Object.entries(LISTS)) {
    const count = await numberOf(page, label);
    await page.getByRole('link', { name: label, exact: true }).click();
    // Ionic keeps the page that was left in the document and hides it, so the list is looked up in
    // the last page that is not hidden.
    const list = page.locator('.ion-page:not(.ion-page-hidden) vrm-page').last();
    await expect(list.locator('vrm-list-frame [role=list], vrm-list-frame vrm-expander').first()).toBeVisible();
    await expect(list.getByRole('status', { name: /^Loading/ })).toHaveCount(0);
    const closed = list.locator('vrm-expander h3').getByRole('button', { expanded: false });
    // The locator is evaluated anew at each use, so an opened group drops out and the first match
    // is the next closed one. With 3 closed groups, the loop expects 2, 1 and then 0 to be left.
    for (let left = await closed.count(); left; left--) {
      await closed.first().press('Enter');
      await expect(closed).toHaveCount(left - 1);
    }
    // long lists draw only what is in sight
    if (count < 12) await expect(list.locator(row), label).toHaveCount(count);
    else await expect(list.locator('.total')).toContainText(String(count));
    await expectAccessible(page);
    if (label === 'Residents Without BM')
      await expect(list.locator(row, { hasText: 'Nora Silent' })).toContainText(
        /No movement was ever recorded\s*10\s*Days/,
      );
    await list.getByRole('link', { name: 'Back' }).click();
    await expect(overview(page)).toBeVisible();
  }
});

test('a missed dose is omitted from the list, which lowers the count everywhere', async ({ browser, manager }) => {
  const [page, other] = [await enter(browser, 'caregiver', phone), await enter(browser, 'admin')];
  const before = await numberOf(page, 'Missed Med Tasks');
  // A limit of 0 asks for the total without any records.
  const omissions = async () => (await manager.find('medication-mars', { state: 'omit', $limit: 0 })).total;
  const recorded = await omissions();
  // Both devices open the list and its first group before anything changes, so the lower total has
  // to reach the second one without a reload.
  for (const device of [page, other]) {
    await device.getByRole('link', { name: 'Missed Med Tasks' }).click();
    await expect(device.locator('.total')).toContainText(String(before));
    await device
      .getByRole('button', { name: /Tasks?$/ })
      .first()
      .click();
  }
  await page.getByRole('button', { name: 'Missed. Change state' }).first().click();
  await page.locator('ion-popover').getByRole('button', { name: /omit/i }).click();
  const form = page.locator('ion-modal');
  await form.getByRole('combobox', { name: /Reason/ }).click();
  await page.getByRole('option').first().click();
  await form.getByRole('button', { name: /^(Omit|Submit|Save)/ }).click();
  for (const device of [page, other]) await expect(device.locator('.total')).toContainText(String(before - 1));
  // A list could drop the row without anything being stored, so the server must have exactly one
  // omission more. It is read last because the new totals show that the change has arrived.
  expect(await omissions()).toBe(recorded + 1);
  await page.getByRole('link', { name: 'Back' }).click();
  await expect(card(page, 'Missed Med Tasks')).toContainText(String(before - 1));
});

test('a hold hides no dose that was missed before it', async ({ browser, manager }) => {
  // Still open although due more than 24 hours ago, so such a dose lies before the hold, which
  // starts now.
  const missed = { currentState: 'created', scheduledFor: { $lt: new Date(Date.now() - 86_400_000).toISOString() } };
  const query = { ...missed, $joinRelation: { medication: true }, 'medication.statusId': 'active' };
  // Going from a dose to its medication makes sure that the one put on hold has something missed.
  // With no match, the destructuring throws and the test ends here.
  const [{ medicationId }] = (await manager.find('medication-tasks', { ...query, $sort: { scheduledFor: -1 } })).data;
  const before = await numberOf(await enter(browser, 'admin'), 'Missed Med Tasks');
  const hold = { statusId: 'hold', heldAt: new Date().toISOString(), changeReason: 'Surgery' };
  await manager.patch('medications', medicationId, hold, { $actions: [{ updateMedication: true }] });
  const page = await enter(browser, 'caregiver', phone);
  expect(await numberOf(page, 'Missed Med Tasks')).toBe(before);
  await page.getByRole('link', { name: 'Missed Med Tasks' }).click();
  await expect(page.locator('.total')).toContainText(String(before));
});

test('a notification about one day leaves the days of the overview as they were', async ({ browser }) => {
  const page = await enter(browser, 'caregiver', phone);
  const before = await numberOf(page, 'Missed Med Tasks');
  // Keeps what stands before the T of the ISO string, which is the UTC date. As start and end
  // alike, it narrows the list to one day.
  const [day] = new Date(Date.now() - 5 * 86_400_000).toISOString().split('T');
  // as a tapped notification does
  await page.evaluate((url) => {
    // pushState alone fires no event, so popstate is dispatched for the router to notice. A goto
    // would load the app anew, and the days held by the running page could not be compared.
    history.pushState(null, '', url);
    dispatchEvent(new PopStateEvent('popstate'));
  }, `${OVERVIEW}/missed-medications?type=custom&startDate=${day}&endDate=${day}`);
  await expect(page.getByRole('heading', { name: 'Missed Medications' })).toBeVisible();
  await page.getByRole('link', { name: 'Back' }).click();
  await expect(card(page, 'Missed Med Tasks')).toContainText(String(before));
});

test('what could not be counted is named, and all is well only when everything is known', async ({ browser }) => {
  const page = await enter(browser, 'admin');
  const tell = (path: string) => page.request.post(`/test/${path}`);
  // One named event is refused, so a single count fails while the others still arrive. The later
  // call without an event lifts this before trying again.
  await tell(`refuse?event=${encodeURIComponent('[Dashboard Overview Page] Get Missed Prns')}`);
  await page.goto(OVERVIEW);
  const failure = page.getByRole('alert').filter({ hasText: 'PRNs Without Response' });
  await expect(failure).toContainText('could not be loaded');
  await expect(card(page, 'PRNs Without Response')).toHaveCount(0);
  await expect(card(page, 'Missed Med Tasks')).toBeVisible();
  await expectAccessible(page);
  await tell('refuse');
  await tryAgain(failure);
  await expect(card(page, 'PRNs Without Response')).toBeVisible();
  await expect(failure).toHaveCount(0);

  // Holds answers back for 3 seconds, so that the overview is visible while its counts are
  // unknown. The check for no congratulations passes at once, so it proves something only while
  // this delay lasts.
  await tell('delay?ms=3000');
  await page.reload();
  await expect(overview(page)).toBeVisible();
  await expect(page.getByText('Congratulations!')).toHaveCount(0);
  await tell('delay?ms=0');
  await expect(card(page, 'Missed Med Tasks')).toBeVisible();
});

test('the guide explains the cards by their names', async ({ browser }) => {
  const page = await enter(browser, 'caregiver', phone);
  await page.getByRole('button', { name: 'More options', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Help Guide' }).click();
  const guide = modalOf(page, 'Dashboard Overview Help Guide');
  await expect(guide.locator('vrm-count-metric-card')).toHaveCount(3);
  await expectAccessible(page);
});

test('who may not view medications, documents or incidents reads nothing about them', async ({ browser, manager }) => {
  const [{ id: roleId }] = (await manager.find('roles', { name: 'Caregiver' })).data;
  // The percent sign matches whatever follows, so medication.% covers medication.tasks.view. A row
  // needs to fit one of the two patterns.
  const areas = ['medication.%', 'document.%'].map((area) => ({ permissionId: { $ilike: area } }));
  const { data } = await manager.find('role-permissions', { roleId, $or: areas, $limit: 200 });
  for (const { id } of data) await manager.remove('role-permissions', id);
  const page = await open(browser, { as: 'caregiver', viewport: phone });
  await expect(card(page, 'Missed Care Tasks')).toBeVisible();
  // A list of one pattern demands exactly one such card, so a second one about medications would
  // fail here.
  await expect(page.locator('vrm-linear-progress-metric-card')).toHaveText([/Care Tasks/]);
  await expect(page.getByText(/Medication|Med Tasks|PRN|Document|Incident|Discrepancy/)).toHaveCount(0);
  await expect(page.getByRole('alert')).toHaveCount(0);
});

test('a care task that is reopened stands below its resident, who was not listed before', async ({
  browser,
  manager,
}) => {
  const find = async (query: object) => (await manager.find('care-tasks', { ...query, $limit: 500 })).data;
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
  const missed = await find({ currentState: 'scheduled', scheduledFor: { $lt: hoursAgo(1) } });
  // Completed between 20 days (480 hours) and 48 hours ago: once reopened, such a task is overdue
  // at once and counts as missed.
  const done = await find({
    currentState: 'completed',
    scheduledFor: { $gt: hoursAgo(24 * 20), $lt: hoursAgo(48) },
    $eager: { resident: true, carePlanItem: true },
  });
  const isListed = (id: string) => missed.some(({ residentId }: { residentId: string }) => residentId === id);
  // The resident must have no missed task yet, or the name would be on the page already and its
  // appearance would prove nothing. If nobody qualifies, reading task.resident throws.
  const task = done.find(({ residentId }: { residentId: string }) => !isListed(residentId));
  const page = await open(browser, { as: 'caregiver', path: '/dashboard/overview/missed-care-tasks' });
  // Waits for the loaded list, because the name would also be absent from a page that is still
  // empty.
  await expect(page.getByText('missed', { exact: true })).toBeAttached();
  const name = `${task.resident.firstName} ${task.resident.lastName}`;
  await expect(page.getByText(name)).toHaveCount(0);
  // The page stays open during this change, so the click on the name waits for the resident to
  // turn up without a reload.
  await manager.patch('care-tasks', task.id, { currentState: 'scheduled', completedAt: null, completedBy: null });
  await page.getByText(name).click();
  await expect(page.getByText(task.carePlanItem.name).first()).toBeVisible();
});
