/*
 * Looks for text that no longer fits once letters grow or words get long. The first test doubles
 * the root font size on a phone, walks through a list of pages and collects elements that stick
 * out on the right, then checks where a toast lands. The second plants a long surname and a long
 * drug name through the API and lets brokenWords search three screens, on a phone and on a
 * desktop. Nothing is measured before some expected words are visible, because a page that is
 * still empty would pass.
 */
import { expect, type Page } from '@playwright/test';
import { choose, desktop, open, phone, press, test } from './app.ts';

/** Words of the page that go on in the next line. */
const brokenWords = (page: Page) =>
  page.evaluate(() => {
    // Text nodes, unlike elements, give the offsets that a Range needs. A word spread over two
    // nodes, for instance because part of it is bold, is examined as two words.
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const part = document.createRange();
    const broken: string[] = [];
    // nextNode returns null after the last text, which ends the loop. The pattern takes runs of at
    // least four letters or digits, so a slash ends a word: Hydrochlorothiazide/Spironolactone may
    // break after the slash, but not inside either half.
    for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null)
      for (const { 0: word, index } of text.data.matchAll(/[\p{L}\d]{4,}/gu)) {
        part.setStart(text, index);
        part.setEnd(text, index + word.length);
        // A range that wraps has rectangles on several lines. Rounding keeps fractions from
        // counting as lines: bottoms of 99.9 and 100.2 are both 100, while 100 and 124 make two
        // lines and a broken word. Text that is not rendered has no rectangles and passes.
        const lines = new Set([...part.getClientRects()].map(({ bottom }) => Math.round(bottom)));
        if (lines.size > 1) broken.push(word);
      }
    return broken;
  });

test('with letters twice as large, a phone shows all words, and no message covers a button', async ({
  browser,
  manager,
}) => {
  // One sleep log supplies both ids, so the notebook pages below belong to a resident who has
  // something to show.
  const { facilityId, residentId } = (await manager.find('sleep-logs', { $limit: 1 })).data[0];
  const [{ id: documentId }] = (await manager.find('documents', { code: 'LIC 625', status: 'data' })).data;
  const [walk] = (await manager.find('care-plan-items', { name: 'Walk to the window bench' })).data;
  const page = await open(browser, { as: 'admin', viewport: phone });
  // An init script runs again in each document that is loaded from here on, so the size survives
  // every page.goto below. It waits for DOMContentLoaded because the root element need not exist
  // yet when the script starts.
  await page
    .context()
    .addInitScript(() =>
      addEventListener('DOMContentLoaded', () => (document.documentElement.style.fontSize = '200%')),
    );

  const pages = [
    ['/dashboard/overview', 'Appointments'],
    ['/dashboard/medications/tasks', 'Narcotics'],
    ['/dashboard/medications/narcotics', 'Lorazepam'],
    ['/dashboard/medications/review', 'Alma Trevisani'],
    ['/dashboard/care', 'All Day'],
    [`/residents/${walk.residentId}/careplan`, walk.name],
    [`/residents/${walk.residentId}/careplan/${walk.id}/info`, 'Schedule 2'],
    [`/residents/${walk.residentId}/careplan/${walk.id}/car`, 'Completed'],
    ['/dashboard/ordering/to-order', 'Omeprazole'],
    ['/dashboard/ordering/orders', 'Order# 3'],
    ['/user/profile', 'Push Notifications'],
    [`/residents/${residentId}/notebook/logs`, 'View Logs'],
    [`/residents/${residentId}/notebook/sleep?preset=past30Days`, 'Times up'],
    [`/residents/${residentId}/notebook/events`, 'Past 60 Days'],
    ['/dashboard/notebook/residents', 'Room: 106'],
    ['/dashboard/notebook/general', 'Hot water'],
    ['/documents/overview', 'Eleanor Voss'],
    ['/documents/library', 'Admission Packet'],
    [`/documents/overview/doc-details/${documentId}/form`, 'Explanations on this form'],
    ['/staff/list', 'Pending Signup'],
    [`/facilities/${facilityId}/roles`, 'Administrator'],
    [`/facilities/${facilityId}/profile`, 'Basic Information'],
    [`/facilities/${facilityId}/contacts`, 'Harbor Lane Pharmacy'],
    [`/facilities/${facilityId}/lists/activities`, 'Chair yoga'],
    [`/facilities/${facilityId}/settings/general`, 'Days Considered New'],
    [`/facilities/${facilityId}/settings/notifications`, 'Missed Medication Alert'],
    [`/facilities/${facilityId}/settings/missed-medication-alert`, 'Dana Whitlock'],
    [`/facilities/${facilityId}/roles`, '121 permissions'],
    ['/residents/list', 'Arthur Nakagawa'],
  ] as const;
  for (const [path, words] of pages) {
    await page.goto(path);
    await expect(page.getByText(words).first()).toBeVisible();
    // rows of tabs scroll if they are too long
    const outside = await page
      .locator('.ion-page:visible :is(a, b, button, h1, h2, li, p):not(.segment *, nav *)')
      .evaluateAll((all) =>
        all.filter((one) => one.getBoundingClientRect().right > innerWidth + 1).map((one) => one.textContent.trim()),
      );
    // The array holds the texts of the offenders, so a failure names them next to the path. One
    // pixel is tolerated: on a screen 390 wide, a right edge at 391 passes and one at 392 is
    // reported.
    expect(outside, path).toEqual([]);
  }

  // The loop has ended on the list of residents, which has this button. An entry added after it
  // would take the page elsewhere.
  await page.getByRole('button', { name: 'Add resident' }).click();
  const create = page.getByRole('button', { name: 'Create', exact: true });
  await create.click();
  const toast = page.locator('ion-toast .toast-wrapper');
  await expect(toast).toBeVisible();
  const message = await toast.boundingBox();
  // y grows downwards, so the lower edge of the toast may at most touch the upper edge of the
  // button: a toast at 60 with a height of 50 needs a button at 110 or further down.
  expect(message!.y + message!.height).toBeLessThanOrEqual((await create.boundingBox())!.y);
});

test('long names, drugs and doses wrap between words', async ({ browser, manager }) => {
  const one = async (firstName: string) => (await manager.find('residents', { firstName })).data[0].id;
  const id = await one('Wilhelmina');
  await manager.patch('residents', id, { lastName: 'Featherstonehaugh' });
  const drug = { genericName: 'Hydrochlorothiazide/Spironolactone', strength: '25', measurementId: 'mg' };
  await manager.create('medications', { residentId: await one('Mae'), ...drug, isPrn: true, instructions: 'One' });
  // The records are made once, before the loop, and serve both sizes.
  for (const viewport of [phone, desktop]) {
    const page = await open(browser, { as: 'admin', path: '/dashboard/medications/tasks', viewport });
    await press(page, 'Resident');
    await expect(page.getByText('Featherstonehaugh')).toBeVisible();
    expect(await brokenWords(page)).toEqual([]);

    await page.goto(`/dashboard/medications/resident-tasks?residentId=${id}`);
    await expect(page.getByText('1,000 international units', { exact: true })).toBeVisible();
    expect(await brokenWords(page)).toEqual([]);

    await page.goto('/dashboard/medications/prn');
    await press(page, 'Give PRN');
    await choose(page, 'Resident', /Mae Okonkwo/);
    await choose(page, 'PRN Medication', /Hydrochlorothiazide/);
    // its list, which closes a moment later, has the same name
    await expect(page.getByRole('combobox', { name: 'PRN Medication' })).toContainText('Spironolactone');
    expect(await brokenWords(page)).toEqual([]);
  }
});
