import { expect, type Locator, type Page } from '@playwright/test';
import { button, fieldOf, fill, modalOf, open, phone, press, test } from './app.ts';
import { translate } from './translator.ts';

for (const browserName of ['Chrome', 'Safari'] as const) {
  test(`translated by ${browserName}, a page shows whose doses they are, and how much is right now`, async ({
    browser,
    manager,
  }) => {
    const page = await open(browser, { as: 'medications', viewport: phone });
    await translate(page, browserName);
    await page.goto('/dashboard/medications');
    await page.getByRole('button', { name: '8:00 PM' }).click();
    const residents = { 'Harold Lindqvist': 'Atorvastatin', 'Cornelius Adeyemi': 'Tamsulosin' };
    for (const [name, drug] of Object.entries(residents)) {
      await page.getByRole('link', { name }).click();
      await expect(page.getByRole('heading', { name: drug })).toBeVisible();
      await expect(page.getByRole('heading', { level: 1, name })).toBeVisible();
      await page.getByRole('link', { name: 'Back' }).click();
    }

    await page.getByRole('link', { name: 'Beatrix Solano' }).click();
    const insulin = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Insulin Glargine' }) });
    await button(insulin, 'Log Insulin Glargine').click();
    await fill(page, { Level: '280' });
    await button(modalOf(page, 'Record Blood Sugar'), 'Record').click();
    await expect(insulin).toContainText('12 units to 16 units');
    const [log] = (await manager.find('blood-sugar-logs', { level: 280 })).data;
    await manager.patch('blood-sugar-logs', log.id, { level: 180 });
    await expect(insulin).toContainText('10 units');
    await expect(insulin).not.toContainText('12 units');
  });
}

test('browsers translate the names of nobody, and of no medication', async ({ browser, manager }) => {
  const people = [...(await manager.find('residents', {})).data, ...(await manager.find('facility-users', {})).data];
  const medications = (await manager.find('medications', { $limit: 200 })).data;
  const names = [
    ...people.map(({ lastName }) => lastName),
    ...medications.map(({ genericName }: { genericName: string }) => genericName),
  ];
  /** Texts on the screen that contain a name and may be translated. */
  const translated = (page: Page) =>
    page.evaluate((names) => {
      const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
      const found: string[] = [];
      while (walker.nextNode()) {
        const { data, parentElement } = walker.currentNode as Text;
        const isSeen = parentElement?.translate && parentElement.getClientRects().length;
        if (isSeen && names.some((name) => data.includes(name))) found.push(data.trim());
      }
      return found;
    }, names);

  const page = await open(browser, { as: 'admin' });
  for (const [path, seen] of Object.entries({
    '/dashboard/overview/missed-medications': 'Lindqvist',
    '/dashboard/overview/missed-care-tasks': 'Room 1',
    '/dashboard/medications/prn': 'Whitlock',
    '/dashboard/notebook/residents': 'Lindqvist',
    '/dashboard/notebook/general': 'Whitlock',
    '/documents/overview': 'Lindqvist',
  })) {
    await page.goto(path);
    await expect(page.locator('#main-content').getByText(seen).first(), path).toBeVisible();
    expect(await translated(page), path).toEqual([]);
  }
  await page.goto('/dashboard/medications/prn');
  await press(page, 'Give PRN');
  for (const [list, option] of [
    ['Resident', /Harold Lindqvist/],
    ['PRN Medication', /./],
    ['Given By', /Dana Whitlock/],
  ] as const) {
    await fieldOf(page, list).click();
    await expect(page.getByRole('option', { name: option }).first()).toBeVisible();
    expect(await translated(page), list).toEqual([]);
    await page.getByRole('option', { name: option }).first().click();
  }
  expect(await translated(page)).toEqual([]);
});

test('browsers translate instructions, but no names, doses or steps', async ({ browser }) => {
  const page = await open(browser, { as: 'caregiver', path: '/dashboard/medications' });
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: 'Harold Lindqvist' }).click();
  const dose = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Atorvastatin' }) });
  const isTranslated = (text: Locator) => text.evaluate((element) => (element as HTMLElement).translate);
  for (const kept of [
    page.getByRole('heading', { level: 1, name: 'Harold Lindqvist' }),
    dose.getByText('Atorvastatin'),
    dose.getByText('20 mg', { exact: true }),
    dose.getByText('Prep', { exact: true }),
    dose.getByText('Give', { exact: true }),
  ])
    expect(await isTranslated(kept)).toBe(false);
  expect(await isTranslated(dose.getByText(/tablet every evening/))).toBe(true);
});
