import { expect, type Page } from '@playwright/test';
import { Client } from '../server/test/client.ts';
import {
  button,
  choose,
  dayIn,
  desktop,
  fieldOf,
  fill,
  goOffline,
  goTo,
  modalOf,
  open,
  test,
  testSwitch,
} from './app.ts';
import { content, idsOf, urlOf } from './pages.ts';

/** Breaks the line for everybody while the server's reply is on its way. */
async function losesReply(page: Page, path: string, act: () => Promise<unknown>, isSaved: () => Promise<unknown>) {
  await testSwitch(page, `delay?ms=20000&path=${path}`);
  await act();
  await isSaved();
  await testSwitch(page, 'cut');
  await testSwitch(page, 'delay?ms=0');
}

test('phones that two people change, one of them offline and with a lost reply, are those that both meant', async ({
  browser,
  manager,
}) => {
  const residentId = (await manager.find('residents', { firstName: 'Mae' })).data[0].id;
  const phone = (number: string) => ({ number, type: 'mobile' });
  const name = { firstName: 'Rosa', lastName: 'Okonkwo', relationshipId: 'sister' };
  const $eager = { phones: true };
  const contact = await manager.create(
    'resident-contacts',
    { residentId, ...name, phones: ['2135550101', '2135550102', '2135550103'].map(phone) },
    { $eager },
  );
  const page = await open(browser, { as: 'admin', path: `/residents/${residentId}/facesheet`, viewport: desktop });
  await button(page, 'CONTACTS').click();
  await button(page, 'More options for Rosa Okonkwo').click();
  await page.getByRole('menuitem', { name: 'Edit Contact' }).click();
  const form = modalOf(page, 'Edit Resident Contact');
  const numbers = fieldOf(page, 'Phone Number');
  await expect(numbers).toHaveCount(3);

  await goOffline(page);
  await form.getByRole('button', { name: 'Remove Phone 3' }).click();
  await numbers.nth(0).fill('2135550111');
  const [first, second, third] = contact.phones;
  const theirs = [{ ...first, label: 'Home' }, third, { ...phone('2135550104'), id: crypto.randomUUID() }];
  await manager.patch(
    'resident-contacts',
    contact.id,
    { phones: theirs },
    { $was: { phones: [first, second, third] } },
  );
  await page.context().setOffline(false);
  await expect(numbers).toHaveCount(2); // without the one that the colleague has removed
  await expect(numbers.nth(1)).toHaveValue('(213) 555-0104');

  await button(page, 'Add Phone').click();
  await numbers.nth(2).fill('2135550105');
  manager.heard.length = 0;
  await losesReply(
    page,
    'resident-contacts',
    () => button(page, 'Update').click(),
    () => manager.hears('resident-contacts patched'),
  );
  await expect(form).toHaveCount(0);
  await manager.signIn('admin');
  const { phones } = await manager.get('resident-contacts', contact.id, { $eager });
  expect(phones.map(({ number, label }: any) => [number, label]).sort()).toEqual([
    ['2135550104', null],
    ['2135550105', null],
    ['2135550111', 'Home'],
  ]);
});

test('the rules of an alert are those that both managers meant, also after one was offline', async ({
  browser,
  manager,
}) => {
  const code = 'notification.medication.missedMedicationAlert';
  const rule = (minutes: number) => ({ id: crypto.randomUUID(), minutes, recipients: [] as object[] });
  const [soon, later, late] = [rule(30), rule(60), rule(90)] as const;
  const save = (rules: object[], was?: object[]) =>
    manager.patch(
      'facility-settings',
      null,
      { jsonValue: { rules } },
      { code, ...(was && { $was: { jsonValue: { rules: was } } }) },
    );
  await save([soon, later, late]);
  const minutes = async () => {
    const [{ jsonValue }] = (await manager.find('facility-settings', { code })).data;
    return jsonValue.rules.map((one: typeof soon) => one.minutes);
  };
  const [{ id }] = (await manager.find('facilities')).data;
  const path = `/facilities/${id}/settings/missed-medication-alert`;
  const page = await open(browser, { as: 'admin', path, viewport: desktop });
  await expect(fieldOf(page, 'Minutes of rule 3')).toHaveValue('90');

  // one of them is deleted while its recipients are being chosen
  await button(page, 'More options for rule 2').click();
  await page.getByRole('menuitem', { name: 'Edit Recipients' }).click();
  const picker = modalOf(page, 'Notification Recipients');
  await picker.getByRole('checkbox', { name: 'Mina Castell' }).check();
  await save([soon, late], [soon, later, late]);
  await expect(fieldOf(page, 'Minutes of rule 3')).toHaveCount(0);
  await picker.getByRole('button', { name: 'Save' }).click();
  const message = page.getByRole('alertdialog');
  await expect(message).toContainText('A colleague has deleted this rule.');
  await page.keyboard.press('Escape');
  await expect(message).toHaveCount(0);

  await goOffline(page);
  await button(page, 'New Rule').click();
  await fieldOf(page, 'Minutes of rule 3').fill('120');
  await expect(message).toContainText('Nothing was changed');
  await page.keyboard.press('Escape');
  await expect(page.getByText('Not saved')).toBeVisible();
  await save([{ ...soon, minutes: 45 }, late], [soon, late]);
  await page.context().setOffline(false);
  await expect.poll(minutes).toEqual([45, 90, 120]);
  await expect(fieldOf(page, 'Minutes of rule 1')).toHaveValue('45');
});

test('a report template that was empty has what two people have switched on', async ({ browser, manager }) => {
  const { id } = await manager.create('resident-reports', { name: 'Transfer', description: '', configs: [] });
  const start = async (report: string) => {
    const page = await open(browser, { as: 'admin', path: '/residents/reports', viewport: desktop });
    await button(page, 'Transfer').click();
    await page.getByRole('switch', { name: report }).click();
    await button(page, 'Next').click();
    return page;
  };
  for (const page of [await start('Centrally Stored'), await start('Medication List')]) {
    await button(page, 'Submit').click();
    await expect(modalOf(page, 'Edit Report')).toHaveCount(0);
  }
  const { configs } = await manager.get('resident-reports', id);
  const active = configs.filter(({ isActive }: { isActive: boolean }) => isActive).map(({ id }: { id: string }) => id);
  expect(active).toEqual(['facesheet', 'centrallyStored', 'medicationList']);
  expect(configs.length).toBeGreaterThan(5);
});

interface Kept {
  path: string;
  find: object;
  fields: readonly string[];
}
/** A page whose fields save themselves: what is changed on it, and where the server keeps that. */
type SelfSaving = (manager: Client) => Promise<{ url: string; act: (page: Page) => Promise<void>; kept: Kept }>;
const settingsIn = (...codes: string[]) => ({
  path: 'facility-settings',
  fields: ['jsonValue'],
  find: { code: { $in: codes } },
});
const alertPage =
  (act: (page: Page) => Promise<void>): SelfSaving =>
  async (manager) => ({
    url: `/facilities/${(await manager.find('facilities')).data[0].id}/settings/missed-medication-alert`,
    kept: settingsIn('notification.medication.missedMedicationAlert'),
    act,
  });
const selfSaving: Record<string, SelfSaving> = {
  'general settings': async (manager) => ({
    url: `/facilities/${(await manager.find('facilities')).data[0].id}/settings/general`,
    kept: settingsIn(
      'general.medication.inventoryCount',
      'general.medication.givenTimeRestrictions',
      'general.medication.daysNew',
      'general.communication.incidentReportSubmissionEmail',
    ),
    async act(page) {
      await page.getByRole('switch', { name: 'Narcotic Count', exact: true }).click();
      await page.getByRole('switch', { name: /^Enable time restrictions for medication given/ }).click();
      await fill(page, { 'Days Considered New, Days': '9', 'Send Incident Reports To': 'Reports@example.org' });
    },
  }),
  'rules of an alert': alertPage((page) => fieldOf(page, 'Minutes of rule 1').fill('77')),
  'switch of an alert': alertPage((page) => page.getByRole('switch', { name: 'Missed Medication Alert' }).click()),
  'list of alerts': async (manager) => ({
    url: `/facilities/${(await manager.find('facilities')).data[0].id}/settings/notifications`,
    kept: settingsIn('notification.medication.missedMedicationAlert'),
    act: (page) => page.getByRole('switch', { name: 'Missed Medication' }).first().click(),
  }),
  role: async (manager) => {
    const { id, facilityId } = (await manager.find('roles', { name: 'Caregiver' })).data[0];
    return {
      url: `/facilities/${facilityId}/roles/${id}`,
      kept: { path: 'roles', find: { id }, fields: ['name', 'description', 'geofence'] },
      async act(page) {
        await page.getByRole('switch', { name: /^On-Premise Access Only/ }).click();
        await fill(page, { 'Role Name': 'Care team ', Description: 'Everybody on a shift' });
      },
    };
  },
  document: async (manager) => {
    const { id, residentId } = (await manager.find('documents', { residentId: { $ne: null }, status: 'new' })).data[0];
    return {
      url: `/residents/${residentId}/documents/${id}/info`,
      kept: { path: 'documents', find: { id }, fields: ['name', 'dueAt'] },
      async act(page) {
        await fill(page, { Name: 'Physician’s Report', 'Due Date': dayIn(400) });
      },
    };
  },
};

for (const [name, start] of Object.entries(selfSaving))
  test(`an open page leaves alone what a colleague changes and changes back: ${name}`, async ({ browser, manager }) => {
    const { url, act, kept } = await start(manager);
    const read = async () => {
      const records: any[] = (await manager.find(kept.path, { ...kept.find, $sort: { id: 1 } })).data;
      return records.map((record) => ({
        query: kept.path === 'facility-settings' ? { code: record.code } : {},
        id: kept.path === 'facility-settings' ? null : record.id,
        changes: Object.fromEntries(kept.fields.map((field) => [field, record[field]])),
      }));
    };
    const write = async (records: Awaited<ReturnType<typeof read>>) => {
      for (const { id, changes, query } of records) await manager.patch(kept.path, id, changes, query);
    };
    const page = await open(browser, { as: 'admin', path: url });
    const looks = () =>
      page
        .locator('.ion-page:not(.ion-page-hidden)')
        .locator('input, textarea, [role=switch]')
        .evaluateAll((all) => all.map((one) => one.ariaChecked ?? (one as HTMLInputElement).value.trim()));
    await expect(page.getByRole('switch').or(fieldOf(page, 'Due Date')).first()).toBeVisible();
    const [before, shownBefore] = [await read(), await looks()];
    await act(page);
    const values = (records: typeof before) => records.flatMap(({ changes }) => Object.values(changes));
    await expect
      .poll(async () =>
        values(await read()).every((now, at) => JSON.stringify(now) !== JSON.stringify(values(before)[at])),
      )
      .toBe(true);
    await expect(page.getByText('Saving...')).toHaveCount(0);
    const [mine, shown] = [await read(), await looks()];

    await write(before);
    await expect.poll(looks).toEqual(shownBefore);
    await write(mine);
    const theirs = await read();
    await expect.poll(looks).toEqual(shown);
    // whoever leaves saves what still waits
    await goTo(page, 'Residents');
    await expect(page.getByRole('link', { name: 'Ines Calloway' })).toBeVisible();
    expect(await read()).toEqual(theirs);
  });

test('wherever the words of a colleague stand, whoever has changed them is named beside the author, once', async ({
  baseURL,
  browser,
  manager,
}) => {
  const ids = await idsOf(manager);
  const amara = new Client(Number(new URL(baseURL!).port));
  await amara.signIn('medications');
  const { residentId } = ids;
  const { id: alex } = (await manager.find('facility-users', { firstName: 'Alex' })).data[0];
  const { id: behaviorId } = await manager.create('behaviors', { residentId, name: 'Calling out' });
  const log = { residentId, recordedBy: alex };
  await manager.create('behavior-logs', { ...log, behaviorId, occurrences: 1, notes: 'Was alone' });
  await manager.create('shift-notes', { ...log, notes: 'Slept well' });
  const { medicationId } = await manager.get('medication-inventory-items', ids['itemId']!);
  const delivered = { medicationId, amountTypeId: 'qty', amount: '30', strength: '300' };
  const { id: itemId } = await amara.create('medication-inventory-items', delivered);
  amara.socket.close();
  const [step] = (await manager.find('medication-mars', { medicationTaskId: ids['taskId'], state: 'pass' })).data;
  const { id: mina } = (await manager.find('facility-users', { firstName: 'Mina' })).data[0];
  const [report] = (await manager.find('incident-reports', { summary: 'Fall in the bathroom' })).data;
  const [announcement] = (await manager.find('announcements', { $limit: 1 })).data;
  for (const [path, id, changes] of [
    ['prns', ids['prnId'], { reason: 'Could not sleep' }],
    ['medication-mars', step.id, { performedBy: step.performedBy === alex ? mina : alex }],
    ['care-tasks', ids['careTaskId'], { completedAt: new Date().toISOString() }],
    ['incident-reports', report.id, { description: 'The mat was wet' }],
    ['medication-inventory-items', itemId, { amount: '28' }],
    ['announcements', announcement.id, { body: 'It is broken again' }],
  ] as const)
    await manager.patch(path, id!, changes);

  const page = await open(browser, { as: 'admin', path: urlOf('/residents/:residentId/notebook/notes', ids) });
  const editor = (text: RegExp) => expect(content(page).getByText(text).filter({ visible: true })).toHaveCount(1);
  await editor(/^edited by Robin Vega$/);
  for (const path of [
    '/dashboard/overview/open-incident-reports',
    '/residents/:careResidentId/careplan/caretask/:careTaskId',
    '/residents/:prnResidentId/medications/mar/:prnBatchId/prns/:prnId',
    '/residents/:residentId/medications/mar/:batchId/tasks/:taskId',
    '/residents/:residentId/medications/:batchId/inventory-items/:itemId',
    '/residents/:residentId/notebook/behaviors/logs',
  ]) {
    await page.goto(urlOf(path, { ...ids, itemId }));
    await editor(/^edited by Robin Vega/);
  }
  await content(page).getByRole('button', { name: 'Calling out' }).first().click();
  await expect(modalOf(page, 'Behavior Log Details').getByText('edited by Robin Vega')).toBeVisible();
  // her own words, but not those of that day
  await page.goto('/communication/announcements');
  await editor(/^edited \w+ \d+ at \d+:\d\d [AP]M$/);
});

test('an approval and a discharge are for what their user has read, not for what a colleague has written since', async ({
  baseURL,
  browser,
  manager,
}) => {
  const dana = new Client(Number(new URL(baseURL!).port));
  await dana.signIn('caregiver');
  const [{ id: residentId }] = (await manager.find('residents', { firstName: 'Mae' })).data;
  const report = { summary: 'Fall', description: 'No injury', witnesses: 'Nobody', incidentTypes: ['theft'] };
  const { id } = await dana.create('incident-reports', report, { $relations: { residents: [residentId] } });
  const page = await open(browser, { as: 'admin', path: `/residents/${residentId}/notebook/events` });
  await button(page, 'Fall').click();
  const form = modalOf(page, 'Incident Report');
  const description = fieldOf(page, 'Describe Event or Incident');
  await expect(description).toHaveValue('No injury');
  await dana.patch('incident-reports', id, { description: 'Hit her head, bleeding' });
  await expect(description).toHaveValue('Hit her head, bleeding'); // unnoticed
  await choose(page, 'Approved By', 'Robin Vega');
  await button(page, 'Save').click();
  await expect(page.getByText(/^Dana Whitlock changed this at/)).toBeVisible();
  expect((await manager.get('incident-reports', id)).approvedBy).toBe(null);
  await button(page, 'Ok').click();
  await button(page, 'Save').click();
  await expect(form).toHaveCount(0);
  expect((await manager.get('incident-reports', id)).approvedBy).not.toBe(null);

  await page.goto(`/residents/${residentId}/facesheet`);
  await button(page, 'More options for Facility Information').click();
  await page.getByRole('menuitem', { name: 'Edit Resident Facility Info' }).click();
  await choose(page, 'Status', 'Discharged');
  await fill(page, { 'Discharge Date': dayIn(-1), 'Discharge Time': '12:00' });
  await button(page, 'Update').click();
  await fill(page, { Keyword: 'DELETE RECORDS' });
  await dana.create('oxygen-logs', { residentId, level: 88, pulse: 90 });
  await button(page, 'Yes').click();
  const question = page.getByRole('alertdialog', { name: 'Is This Right?' });
  await expect(question).toContainText('Dana Whitlock recorded a log (Oxygen)');
  await button(question, 'Go Back').click();
  expect((await manager.get('residents', residentId)).statusId).toBe('active');
  dana.socket.close();
});
