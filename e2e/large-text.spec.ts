import { expect } from '@playwright/test';
import { open, phone, test } from './app.ts';

test('with letters twice as large, a phone shows all words, and no message covers a button', async ({
  browser,
  manager,
}) => {
  const { facilityId, residentId } = (await manager.find('sleep-logs', { $limit: 1 })).data[0];
  const [{ id: documentId }] = (await manager.find('documents', { code: 'LIC 625', status: 'data' })).data;
  const [walk] = (await manager.find('care-plan-items', { name: 'Walk to the window bench' })).data;
  const page = await open(browser, { as: 'admin', viewport: phone });
  await page
    .context()
    .addInitScript(() =>
      addEventListener('DOMContentLoaded', () => (document.documentElement.style.fontSize = '200%')),
    );

  const pages = [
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
    expect(outside, path).toEqual([]);
  }

  await page.getByRole('button', { name: 'Add resident' }).click();
  const create = page.getByRole('button', { name: 'Create', exact: true });
  await create.click();
  const message = await page.locator('ion-toast .toast-wrapper').boundingBox();
  expect(message!.y + message!.height).toBeLessThanOrEqual((await create.boundingBox())!.y);
});
