/*
 * Plays pharmacy deliveries through the medication review page in real browser pages, while
 * `manager` prepares records beforehand and reads back what was stored. The first test races two
 * pages for the same records, with `slowLine` deciding whose request arrives first. The next two
 * offer something that would double what exists, a prescription or a package, and answer the
 * questions that follow. The last one sends the table `WRITTEN` through the page and compares
 * doses and residents before and after, so its setup has to be complete before the first count.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { payloadOf } from '../server/actions/medications/pharmacy-payload.ts';
import { button, desktop, modalOf, open, phone, put, test } from './app.ts';

/**
 * A string has to match the whole name, so 'Create' does not also hit 'Create Losartan'. A regular
 * expression matches as much as it says, like /^Accept/.
 */
const press = (where: Page | Locator, name: string | RegExp) =>
  where.getByRole('button', { name, exact: typeof name === 'string' }).click();

/** A line that is so slow that nothing gets through, either way, until `line.isOpen` resolves. */
async function slowLine(page: Page) {
  // `isOpen` is read anew for each message, so a caller holds the line by putting a pending
  // promise here, and releases it by resolving that promise. Messages that wait on the same
  // promise leave in the order they came, because `then` callbacks run in the order they were
  // added.
  const line = { isOpen: Promise.resolve() };
  // Only sockets opened after this call are routed, so it has to be awaited before the `goto` that
  // loads the review page. With both `onMessage` handlers set, Playwright forwards nothing by
  // itself.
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
  // The batch gets an order before anything is delivered, so that the end of the test can check
  // that two acceptances mark this one item as received.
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
    // The line is closed before the slow page taps, or its request would arrive first and the
    // roles would be swapped. `isDone` waits until the fast page shows its success, and only then
    // does `resolve` let the held request go, to be answered with the name of the faster user. The
    // resolved promise stays in `line.isOpen`, so the line is open again for the steps that
    // follow.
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
      await expect(button(modalOf(page, title), submit)).toBeEnabled();
    }
    const submits = (page: Page) => press(modalOf(page, title), submit);
    // before they are asked, the server has told them what else is prescribed
    for (const page of answer ? [fast, slow] : []) {
      await submits(page);
      await expect(page.getByRole('alertdialog')).toBeVisible();
    }
    // The race is about whatever stores the record. That is the submit itself, or, where the
    // submit first brings up a question, the `answer` to it, with both pages already standing at
    // that question.
    await both(answer ?? submits, () => expect(modalOf(fast, title)).toHaveCount(0), told);
    await press(modalOf(slow, title), 'Cancel');
    const discard = slow.locator('ion-popover').getByRole('button', { name: 'Leave' });
    // Cancelling may or may not ask whether to leave the form. `isVisible` does not wait, so this
    // line first waits until either the question or the table is there.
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
  const withoutSchedules = (page: Page) => press(page.locator('ion-popover'), 'Continue');
  await bothSave(losartan, ['Create New Medication', 'Create'], 'created Losartan', withoutSchedules);
  const wilhelmina = ofResident('Wilhelmina Prentice-Okafor', 'Update Resident');
  await bothSave(wilhelmina, ['Edit Resident', 'Update'], 'accepted these changes');
  const sertraline = inRow('SERTRALINE', 'Review Update');
  const asBefore = (page: Page) => press(page.locator('ion-popover'), 'Keep Dose');
  await bothSave(sertraline, ['Update Medication', 'Update'], 'accepted these changes', asBefore);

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
  // The query does not ask for active records only, so it finds the old version beside the updated
  // one. The strengths are strings and sort as such: '100' comes before '50'.
  expect(versions.map(({ strength }) => strength).sort()).toEqual(['100', '50']);
  const packages = await stored('medication-inventory-items', { rxNumber: { $gt: '7000170' } });
  const delivered = packages.map(({ rxNumber, strength }) => `${rxNumber}: ${strength}`);
  expect(delivered.sort()).toEqual(['7000171: 20 mg', '7000172: 50 mg', '7000174: 100 mg']);
  const orders = await stored('medication-order-items', { medicationBatchId: batchId });
  expect(orders.map(({ medicationOrderId, status }) => [medicationOrderId, status])).toEqual([[order.id, 'received']]);
});

test('a prescription that the resident already has is not created again unasked', async ({ browser, manager }) => {
  // The message is pointed at the resident who already has Losartan, and at an existing
  // professional, so that the row offers to create the prescription right away.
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
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('If the dose has changed, go back, and change the prescription first.');
  await press(question, 'Save');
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
  // The 'en-CA' format is year, month and day with hyphens, as a date field needs it. The time
  // zone is named because the browser's own day can differ: at 23:00 in Los Angeles it is already
  // the next morning in Berlin.
  const today = await office.evaluate(() =>
    new Date().toLocaleDateString('en-CA', { timeZone: 'America/Los_Angeles' }),
  );
  await form.getByLabel('Fill Date').fill(today);
  const packages = async () => (await manager.find('medication-inventory-items', { rxNumber: '7000171' })).total;
  // The same form is submitted twice. Going back leaves the one package that the office accepted,
  // and Record then makes it 2. The count is polled, because the package is stored some time after
  // the tap.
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

const DAY = 864e5;
const inDays = (days: number) => new Date(Date.now() + days * DAY).toISOString();
/**
 * `more` is spread last and wins over the defaults: with `everyThirdDay`, 'daily' becomes
 * 'interval' and 'mg' becomes 'unit', while 08:00 stays. Negative `days` give a schedule that is
 * already running.
 */
const since = (days: number, value: string, more: object = {}) => ({
  frequencyTypeId: 'daily',
  dtstart: inDays(days),
  times: [{ time: '08:00' }],
  doseTypeId: 'value',
  doseMeasurementId: 'mg',
  dose: { value },
  ...more,
});
/**
 * An interval of 3 days is the same as the 72 hours that the pharmacy writes for the patch.
 * Started four days ago, its doses fall on days -4, -1 and 2, so one of them lies within the three
 * days that `doses` looks at.
 */
const everyThirdDay = { frequencyTypeId: 'interval', dayInterval: 3, doseMeasurementId: 'unit' };

interface Written {
  name: string;
  /** What is prescribed. */
  drug?: object;
  /**
   * Left out where the resident has no such prescription yet. Such an entry must be `isNew`,
   * because there is no medication whose id the message could carry.
   */
  schedules?: object[];
  /** The schedules of a planned change. */
  planned?: object[];
  isDiscontinued?: boolean;
  /** What the pharmacy proposes: changes, or a new prescription. */
  sends: object;
  isNew?: boolean;
  /** What the app asks. Its filled button goes back. */
  question?: string;
}

/**
 * Entries without a `question` are saved at once, and still no dose may change. For Lisinopril the
 * text even agrees with the schedule: 2 tablets of 5 mg are the 10 mg already planned. In the
 * others the filled button goes back, and nothing is stored.
 */
const WRITTEN: readonly Written[] = [
  {
    name: 'Fentanyl',
    drug: { formId: 'patch', strength: '25', measurementId: 'mcg', routeId: 'transdermal' },
    schedules: [since(-4, '1', everyThirdDay)],
    sends: { instructions: 'APPLY 1 PATCH Q72H' },
  },
  { name: 'Apixaban', schedules: [since(2, '5')], sends: { instructions: '1 T PO BID' } },
  { name: 'Lisinopril', schedules: [since(-9, '10')], sends: { instructions: 'TAKE 2 TABLETS BY MOUTH DAILY' } },
  {
    name: 'Warfarin',
    schedules: [since(-9, '2.5')],
    planned: [since(1, '5')],
    sends: { instructions: '2 T PO QD' },
    question: 'Remove Planned Change?',
  },
  {
    name: 'Metformin',
    drug: { strength: '500' },
    schedules: [since(-9, '500')],
    sends: { strength: '1000', brandName: '' },
    question: 'Check the Dose',
  },
  {
    name: 'Hydrocodone and Acetaminophen',
    schedules: [since(-9, '5')],
    sends: { genericName: 'Acetaminophen / Hydrocodone' },
    isNew: true,
    question: 'Already Prescribed',
  },
  {
    name: 'Digoxin',
    schedules: [since(-9, '0.125')],
    isDiscontinued: true,
    sends: { instructions: 'TAKE 1 TABLET DAILY' },
    question: 'Prescribe It Again?',
  },
  {
    name: 'Ibuprofen',
    sends: { genericName: 'Ibuprofen', instructions: 'TAKE 1-2 TABS Q4-6H PRN' },
    isNew: true,
    question: 'Continue without schedules?',
  },
];

test('what pharmacies write changes no dose, and no person, for whoever taps the filled buttons', async ({
  browser,
  manager,
}) => {
  const [{ id: medicalProfessionalId }] = (await manager.find('medical-professionals')).data;
  const [{ id: pharmacyId }] = (await manager.find('pharmacies')).data;
  const { id: residentId } = await manager.create('residents', { firstName: 'Arthur', lastName: 'Lane' });
  const tablet = { formId: 'tablet', strength: '5', measurementId: 'mg', routeId: 'oral' };
  const prescribed = { ...tablet, foodRequirementId: 'none', instructions: 'One tablet', medicalProfessionalId };
  // Proposals refer to their message by the id that `put` returns, so the message goes first.
  // `links` are spread after the defaults, and can replace the pharmacy or the professional.
  const send = (links: object, payload: object, proposals: [recordType: string, action: string, changes: object][]) => {
    const sent = { type: 'refill', status: 'pending', pharmacyId, medicalProfessionalId, ...links };
    const { id: pharmacyApiMessageId } = put('pharmacyApiMessages', { ...sent, payload: payloadOf(payload) });
    for (const [recordType, action, changes] of proposals)
      put('proposedChanges', { pharmacyApiMessageId, recordType, action, changes });
  };
  for (const { name: genericName, sends, isNew, isDiscontinued, ...one } of WRITTEN) {
    const { drug, schedules, planned } = one;
    // `drug` is spread last, so Fentanyl is a 25 mcg patch, while an entry without `drug` stays a
    // 5 mg tablet.
    const of = { residentId, genericName, ...prescribed, ...drug };
    const medication = schedules && (await manager.create('medications', { ...of, schedules }));
    const change = { query: { $actions: [{ updateMedication: true }] } };
    if (planned) await manager.patch('medications', medication.id, { schedules: planned }, change.query);
    const end = { statusId: 'dc', discontinuedAt: inDays(-1) };
    if (isDiscontinued) await manager.patch('medications', medication.id, end, change.query);
    const links = { residentId, medicationId: isNew ? null : medication.id };
    const changes = isNew ? { ...tablet, instructions: 'TAKE 1 TABLET', ...sends } : sends;
    send(links, { DrugName: genericName }, [['medications', isNew ? 'create' : 'update', changes]]);
  }
  /** What is due in the next three days. */
  const doses = async () => {
    const scheduledFor = { $gte: inDays(0), $lt: inDays(3) };
    const query = { residentId, scheduledFor, $limit: 100, $eager: { schedule: true, medication: true } };
    const { data } = await manager.find('medication-tasks', query);
    // Each dose becomes one string of time, name, value and unit. Ids are left out, so a dose
    // counts as unchanged even if an equal record has replaced it, and sorting makes the order of
    // the answer irrelevant.
    return data
      .map(({ schedule, medication, ...task }: any) =>
        [task.scheduledFor, medication.genericName, schedule.dose.value, schedule.doseMeasurementId].join(' '),
      )
      .sort();
  };
  // one of two with the same name, and somebody whose name is misspelled
  const mary = { firstName: 'Mary', lastName: 'Johnson', genderId: 'female' };
  const born = '1947-08-15T00:00:00.000Z';
  const { id: roomId } = await manager.create('rooms', { identifier: '115' });
  // The message is linked to this resident, born in 1952, but proposes the birth date of the other
  // one with the same name. Accepting it would mix up two people.
  const one = await manager.create('residents', { ...mary, birthDate: '1952-02-03T00:00:00.000Z' });
  await manager.sure('create', 'residents', { ...mary, birthDate: born, roomId });
  send({ residentId: one.id }, {}, [['residents', 'update', { ...mary, birthDate: born }]]);
  const [{ firstName, genderId, birthDate }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  // One letter of the last name differs from the resident on file. With no resident linked, the
  // message proposes to create somebody who already exists.
  const lindquist = { firstName, lastName: 'Lindquist', genderId, birthDate };
  const Patient = { PatientName: 'LINDQUIST, HAROLD', DOB: '08/15/1947', Room: '115' };
  send({ residentId: null }, { Patient }, [['residents', 'create', lindquist]]);

  // Counted once all planned changes and ends are in place. Four daily prescriptions that are
  // already running give 3 doses each, 12 in three days, so more than 9 rules out comparing two
  // nearly empty lists.
  const before = await doses();
  expect(before.length).toBeGreaterThan(9);

  const page = await open(browser, { as: 'admin', path: '/dashboard/medications/review' });
  await press(page, /^Arthur Lane/);
  const question = page.getByRole('alertdialog');
  /** Taps the filled button of a question, and leaves the form to which it goes back. */
  const goBack = async (title: string, form: Locator) => {
    await expect(question.getByRole('heading', { name: title })).toBeVisible();
    await question.locator('.button-main').click();
    await expect(question).toHaveCount(0);
    // A question that came before the form leaves nothing to close. Otherwise the form is
    // cancelled, which may ask once more, so the wait below ends with either a question or a page
    // without a modal.
    if (!(await form.isVisible())) return;
    await press(form, 'Cancel');
    await expect(question.or(page.locator('body:not(:has(ion-modal))'))).toBeVisible();
    if (await question.isVisible()) await press(question, 'Leave');
    await expect(form).toHaveCount(0);
  };
  for (const { name, isNew, question: title } of WRITTEN) {
    const row = page.getByRole('row').filter({ hasText: name });
    await row.locator('.proposal').click();
    const form = page.locator('ion-modal');
    // 'Already Prescribed' comes up as soon as the proposal is tapped, before there is a form to
    // submit.
    if (title !== 'Already Prescribed') await press(form, isNew ? 'Create' : 'Update');
    if (title) await goBack(title, form);
    await expect(form).toHaveCount(0);
  }
  expect(await doses()).toEqual(before);
  const all = (await manager.find('medications', { residentId, active: true })).data;
  // 7 of the 8 entries have schedules, so 7 records are expected, and neither of the two new
  // prescriptions may have added one. Digoxin counts as well, although it is discontinued.
  expect(all).toHaveLength(WRITTEN.filter(({ schedules }) => schedules).length);

  await expect(page.getByText(/Born\s08\/15\/1947\s· Room\s115/)).toBeVisible();
  const people = async () => (await manager.find('residents', { $sort: { id: 1 }, $limit: 100 })).data;
  const known = await people();
  for (const [name, choice, told] of [
    ['Mary Johnson', 'Update Resident', 'Mary Johnson, born 8/15/1947, lives in room 115. Is this somebody else?'],
    ['Harold Lindquist', 'Create Resident', 'Harold Lindqvist, born '],
  ] as const) {
    await press(page, `Resident options for ${name}`);
    await page.getByRole('menuitem', { name: choice }).click();
    await press(page.locator('ion-modal'), choice.split(' ')[0]!);
    await expect(question).toContainText(told);
    await goBack('Is This Right?', page.locator('ion-modal'));
  }
  // Whole records are compared in the order of their ids, so an added resident would show up as
  // well as a changed field.
  expect(await people()).toEqual(known);
});
