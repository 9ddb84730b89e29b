/*
 * Checks what becomes of unsaved work when somebody leaves by a link, "Back", "Log Out" or a
 * change of facility, also while the line is slow or dead. Most tests type something, leave, deal
 * with the question that may appear, and then ask the server through manager what was really
 * stored. question and answer handle the alert dialog; answering prepares a state form with "Calm"
 * in one field and returns a function that reads the stored answers. The order of steps matters
 * throughout: delays and lost connections start after the page has loaded, and a question must be
 * gone before the next is expected.
 */
import { expect, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import {
  button,
  choose,
  expectAccessible,
  fieldOf,
  fill,
  goOffline,
  goOnline,
  goTo,
  keepCaregiversIn,
  modalOf,
  open,
  overview,
  phone,
  press,
  signIn,
  startReply,
  test,
  testSwitch,
} from './app.ts';

/**
 * A locator is looked up anew at each use, so the same call finds whichever question is open at
 * that moment.
 */
const question = (page: Page) => page.getByRole('alertdialog');
/** Several steps ask the same, so it must have gone before the next one. */
const answer = async (page: Page, name: 'Leave' | 'Stay' | 'No') => {
  await press(question(page), name);
  await expect(question(page)).toHaveCount(0);
};

/** A form of the state in which somebody has begun to write, after a look at the overview. */
async function answering(page: Page, manager: Client, name: string, field: string) {
  const [collection] = (await manager.find('library-collections', { name: 'Care and Incident Forms' })).data;
  const installed = { collectionIds: [collection.id], level: 'fac' };
  // The rejection becomes a plain value, so the setup goes on when the collection is installed
  // already. Nobody reads the string.
  await manager.create('installed-library-collections', installed).catch(() => 'an earlier step has done so');
  const [template] = (await manager.find('document-templates', { code: name })).data;
  // A resident of its own for each call, so the form starts without answers from elsewhere.
  const resident = await manager.create('residents', { firstName: 'Nell', lastName: 'Arden' });
  const $actions = [{ createDocumentFromTemplate: { templateId: template.id } }];
  const { id } = await manager.create('documents', { residentId: resident.id }, { $actions });
  await expect(overview(page)).toBeVisible();
  await page.goto(`/residents/${resident.id}/documents/${id}/info`);
  // Reaching the form by its link puts the info page right behind it in the history. That is why
  // the tests expect a completed "Back" to end on /info.
  await page.getByRole('link', { name: 'Form', exact: true }).click();
  await fieldOf(page, field).first().fill('Calm');
  // The result is a function that also carries a property: calling it fetches formData afresh, so
  // a test can look before and after a step, and residentId names the resident created above.
  return Object.assign(async () => (await manager.get('documents', id)).formData, {
    residentId: resident.id as string,
  });
}

test('"Log Out" offers once to save the answers of a state form, while there still is a session', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin' });
  // half of its questions are required
  const stored = await answering(
    page,
    manager,
    'LIC 603',
    'Describe overall health condition including any dietary limitations',
  );
  await press(page, 'Log Out');
  await expect(question(page)).toContainText('Save them before leaving?');
  // Escape closes the question without choosing. The second "Log Out" must then ask again, since
  // neither the session nor the unsaved answers are gone.
  await page.keyboard.press('Escape');
  await expect(question(page)).toHaveCount(0);
  await press(page, 'Log Out');
  await press(question(page), 'Yes');
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await expect(question(page)).toHaveCount(0);
  // The answers are searched by value, so the test need not know under which key the form keeps
  // the field. manager has its own session and can still read after the page has logged out.
  expect(Object.values(await stored())).toContain('Calm');
});

test('another facility, "Back" and a form above the answers all ask, and whoever stays keeps everything', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin' });
  const stored = await answering(page, manager, 'LIC 9172', 'List prescription medicine');
  const field = fieldOf(page, 'List prescription medicine');

  await page.getByRole('button', { name: /^Change facility, now/ }).click();
  await modalOf(page, 'Change Facility').getByRole('radio', { name: 'Alder Cottage' }).check();
  await press(modalOf(page, 'Change Facility'), 'Submit');
  await expect(question(page)).toContainText('Save them before leaving?');
  await page.keyboard.press('Escape');
  await expect(question(page)).toHaveCount(0);

  // Two rounds, because closing the question must leave the history as it was. If the "Back" that
  // closed it had used up a step, the second round would leave the form or find nothing to go back
  // to.
  for (let time = 0; time < 2; time++) {
    await page.goBack();
    await expect(question(page)).toContainText('Save them before leaving?');
    await page.goBack(); // closes the question only
    await expect(question(page)).toHaveCount(0);
    await expect(page).toHaveURL(/\/form$/);
    await expect(field).toHaveValue('Calm');
  }
  await page.goBack();
  await answer(page, 'No');
  await expect(page).toHaveURL(/\/info$/);
  // Nothing has been stored at any point: not by the facility change, not by the two rounds, and
  // not by "No", which leaves and drops the answers.
  expect(await stored()).toBeFalsy();
});

test('"Back" right after "Save" waits for the answers of a state form, and a deleted form keeps them in sight', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin' });
  const stored = await answering(page, manager, 'LIC 9172', 'List prescription medicine');
  // A second of delay for documents makes sure that "Back" comes while the save is still on its
  // way.
  await testSwitch(page, 'delay?ms=1000&path=documents');
  await press(page, 'Save');
  await page.goBack();
  await expect(page).toHaveURL(/\/info$/);
  // Read once, without polling: by the time the info page is reached, the save has to be complete.
  expect(Object.values(await stored())).toContain('Calm');
  await testSwitch(page, 'delay?ms=0');

  await page.getByRole('link', { name: 'Form', exact: true }).click();
  await fieldOf(page, 'List prescription medicine').first().fill('Warfarin at noon');
  // The address ends in the id and "form", so the second part from the end is the id: of
  // "documents/7/form" it is 7.
  await manager.remove('documents', page.url().split('/').at(-2)!);
  await expect(page.getByText('This form was deleted while you were changing it.')).toBeVisible();
  await expect(page.getByText('Warfarin at noon').first()).toBeVisible();
  // pages load again after a lost connection, and this one has said already that there is nothing to load
  await testSwitch(page, 'reads');
  await testSwitch(page, 'cut');
  const reads = async () => (await testSwitch(page, 'reads')).json();
  // Waits until the info page has really tried to fetch again. Without this, the check below for a
  // missing error message could pass simply because it came too early.
  await expect.poll(reads).toContain('[Document Details Info Page] Fetch Document');
  await expectAccessible(page);
  await expect(page.getByText(/could not be loaded/)).toHaveCount(0);
});

test('what was typed last in a settings page is saved on the way back', async ({ browser, manager }) => {
  const [{ facilityId }] = (await manager.find('roles', { name: 'Caregiver' })).data;
  const page = await open(browser, { as: 'admin', path: `/facilities/${facilityId}/roles` });
  await press(page, 'Caregiver');
  await fieldOf(page, 'Description').fill('Gives medications');
  await page.goBack();
  await expect(page).toHaveURL(/roles$/);
  // Counts the roles with this description: 0 before the save has arrived, 1 afterwards. It is
  // polled because the list of roles may be back on the screen before the server has the text.
  const described = async () => (await manager.find('roles', { description: 'Gives medications' })).total;
  await expect.poll(described).toBe(1);

  await press(page, 'Caregiver');
  // An empty role name is not dropped in silence: "Back" asks, and "Stay" keeps the field empty
  // instead of bringing the old name back.
  await fieldOf(page, 'Role Name').fill('');
  await page.goBack();
  await answer(page, 'Stay');
  await expect(fieldOf(page, 'Role Name')).toHaveValue('');
});

test('a name and the amount of a package save themselves: who leaves at once is not asked, and loses nothing', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'medications', path: '/user/profile' });
  // Answers no question on the way, so a dialog that held up the link would make the wait for the
  // URL fail.
  const leave = async () => {
    await page.getByRole('link', { name: 'Residents', exact: true }).click();
    await expect(page).toHaveURL(/residents/);
  };
  await expect(fieldOf(page, 'Middle Name')).toBeVisible();
  // Switched on after the field is visible and off before the page is loaded anew, so that the
  // delay falls on the save and not on the loading.
  await testSwitch(page, 'delay?ms=700');
  await fieldOf(page, 'Middle Name').fill('Ngozi');
  await leave();
  await testSwitch(page, 'delay?ms=0');
  // A full load drops what the app held in memory, so the name shown next must come from the
  // server.
  await page.goto('/user/profile');
  await expect(fieldOf(page, 'Middle Name')).toHaveValue('Ngozi');

  await page.goto('/dashboard/medications/review');
  await page.getByText('Harold Lindqvist').click();
  // This locator outlives page.goto. It finds the field again each time the review of Harold
  // Lindqvist is reopened.
  const amount = fieldOf(page, 'Amount');
  await amount.fill('17');
  await testSwitch(page, 'delay?ms=700');
  await leave();
  await testSwitch(page, 'delay?ms=0');
  await page.goto('/dashboard/medications/review');
  await page.getByText('Harold Lindqvist').click();
  await expect(amount).toHaveValue('17');
  // Without a connection 18 cannot be saved and a message says so. "Ok" closes that message and
  // the field keeps its value, so leaving once the line is back must still bring 18 to the server,
  // as the reload below shows.
  await goOffline(page);
  await amount.fill('18');
  await press(question(page), 'Ok');
  await goOnline(page);
  await leave();
  await page.goto('/dashboard/medications/review');
  await page.getByText('Harold Lindqvist').click();
  await expect(amount).toHaveValue('18');
  // Unlike 17 and 18, an amount of 0 does not save itself, so the link leads to a question. "Stay"
  // must leave the 0 in the field.
  await amount.fill('0');
  await page.getByRole('link', { name: 'Residents', exact: true }).click();
  await answer(page, 'Stay');
  await expect(amount).toHaveValue('0');
});

test('outside the facility, what could not be saved stays on the screen', async ({ browser, manager }) => {
  const { id: fenceId, jsonValue } = await keepCaregiversIn(manager);
  const page = await open(browser);
  const { latitude, longitude } = jsonValue.point;
  // The position is granted and set before signing in, so the caregiver stands on the point of the
  // fence from the start.
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude, longitude, accuracy: 40 });
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  const reply = await startReply(page, 'It is open');
  // The fence moves, not the browser. One degree of latitude is about 111 kilometres, far beyond
  // the accuracy of 40 metres, and the rest of the setting stays as it was.
  const elsewhere = { ...jsonValue, point: { latitude: latitude + 1, longitude } };
  await manager.patch('facility-settings', fenceId, { jsonValue: elsewhere });
  await press(page, 'Send');
  await expect(question(page)).toContainText('You can only use Verimo while you are at the facility');
  await press(question(page), 'Ok');
  // The refused reply must still be in its field, ready to be sent again.
  await expect(reply).toHaveValue('It is open');
});

test('hurried taps open one form, and "Back" closes its list of options, then asks about the form', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'admin', viewport: phone, path: '/dashboard/medications/prn' });
  const form = modalOf(page, 'Give PRN');
  await page.getByRole('button', { name: 'Give PRN' }).dblclick();
  await expect(form).toBeVisible();
  await page.waitForTimeout(1000); // for a second one
  // A count of one would also be true just before a second form appeared, hence the fixed wait
  // above.
  await expect(page.locator('ion-modal')).toHaveCount(1);
  await fieldOf(form, 'Resident').click();
  await expect(page.getByRole('listbox')).toBeVisible();
  // The open list takes this "Back" for itself: it closes, the form stays, and no question
  // appears.
  await page.goBack();
  await expect(page.getByRole('listbox')).toHaveCount(0);
  await expect(question(page)).toHaveCount(0);
  // With a resident chosen, the form has something to lose, so closing it must now ask.
  await choose(page, 'Resident', /Lindqvist/);
  await expect(page.getByRole('listbox')).toHaveCount(0);
  // Both keys arrive within one task, before the page can react to the first by drawing a dialog.
  // They may lead to one question only, as a second would still be there when answer expects none.
  // The function runs in the browser, so its press is a local one and not the imported helper.
  await page.evaluate(() => {
    const press = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    press();
    press();
  });
  await expect(question(page)).toContainText('Leave without saving?');
  await answer(page, 'Leave');
  await expect(form).toHaveCount(0);
  await expect(page).toHaveURL(/prn$/);
});

test('a tapped link ends "Give All" only after a question, and then takes its other questions along', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/medications' });
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: 'Rosalind Achterberg' }).click();
  await press(page, 'Prepare, give or omit all 8:00 PM doses');
  await page.getByRole('menuitem', { name: 'Give All' }).click();
  await expect(modalOf(page, 'Enter Amount')).toBeVisible();
  // like a message that is tapped outside of the app
  const tapLink = () => page.locator('vrm-main-menu a[href="/residents"]').first().dispatchEvent('click');
  // The click is dispatched straight to the link, although a modal covers it. An ordinary click
  // would wait until the link could be reached.
  await tapLink();
  await answer(page, 'Stay');
  await expect(modalOf(page, 'Enter Amount')).toBeVisible();
  await tapLink();
  await answer(page, 'Leave');
  await expect(page).toHaveURL(/residents/);
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await page.waitForTimeout(1000); // for the amount of the next dose
  // Checked a second time because "Give All" goes on from dose to dose: no modal right after
  // leaving might be no more than the gap before the next amount.
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('"Log Out" without a connection asks once about a setting that could not be saved', async ({
  browser,
  manager,
}) => {
  const [{ facilityId }] = (await manager.find('roles', { name: 'Caregiver' })).data;
  const page = await open(browser, { as: 'admin', path: `/facilities/${facilityId}/settings/general` });
  const restrictions = page.getByRole('switch', {
    name: 'Enable time restrictions for medication given and omitted tasks',
  });
  // The switch must be known to be off, because the click below merely toggles it.
  await expect(restrictions).not.toBeChecked();
  await goOffline(page);
  await restrictions.click();
  await press(page, 'Log Out');
  await expect(question(page)).toContainText('Leave without saving?');
  await answer(page, 'Stay');
  await expect(restrictions).toBeChecked();
  await page.context().setOffline(false);
  const stored = async () =>
    (await manager.find('facility-settings', { code: 'general.medication.givenTimeRestrictions' })).data[0].jsonValue;
  // Nothing is tapped after the connection returns: the setting that was kept by "Stay" has to
  // reach the server by itself, so the test polls for it.
  await expect.poll(stored).toMatchObject({ enabled: true });

  // With a minute of delay the second change is still unsaved when "Log Out" is pressed. "Leave"
  // must then lead to the sign-in page without waiting for it.
  await testSwitch(page, 'delay?ms=60000&path=facility-settings');
  await restrictions.click();
  await press(page, 'Log Out');
  await answer(page, 'Leave');
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await signIn(page, 'admin');
  await expect(overview(page)).toBeVisible();
  // The change that was given up must not come back as a question in the new session.
  await expect(question(page)).toHaveCount(0);
});

test('"Back" asks on the second page of a tab, too, which keeps its URL', async ({ browser }) => {
  const page = await open(browser, { as: 'admin' });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Communication');
  await press(page, 'New Announcement');
  await fieldOf(page, 'Subject').fill('Heating');
  // The first "Back" has to be undone by "Stay": the address still names the tab, and the second
  // one finds a step to take and asks again.
  await page.evaluate(() => history.back());
  await answer(page, 'Stay');
  await expect(page).toHaveURL(/communication/);
  await page.evaluate(() => history.back());
  await answer(page, 'Leave');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  // The confirmed "Back" has closed the announcement and nothing more. This one leaves the tab.
  await page.goBack();
  await expect(overview(page)).toBeVisible();
});

test('answers about a resident who has just moved out are saved only after a question', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin' });
  const stored = await answering(page, manager, 'LIC 9172', 'List prescription medicine');
  const [{ id: toFacilityId }] = (await manager.find('facilities', { name: 'Alder Cottage' })).data;
  const moveResident = { toFacilityId, movedAt: new Date().toISOString(), copyLogsSinceMove: false };
  // The patch itself is empty and the action does the move. It happens while the form is open with
  // unsaved answers, so the page learns of it after they were typed.
  await manager.patch('residents', stored.residentId, {}, { $actions: [{ moveResident }] });

  await press(page, 'Save');
  await expect(question(page)).toContainText('Nell Arden has moved out since you opened this form.');
  // "Go Back" withdraws the save, so the server still has no answers. The same button is then
  // pressed again, and "Save" inside the question goes through with it.
  await press(question(page), 'Go Back');
  await expect(question(page)).toHaveCount(0);
  expect(await stored()).toBeFalsy();
  await press(page, 'Save');
  await press(question(page), 'Save');
  await expect.poll(stored).toBeTruthy();
});

test('"Log Out" right after a dose was given waits for it on a slow line, and asks on a dead one', async ({
  browser,
  manager,
}) => {
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Voss' })).data;
  const path = `/dashboard/medications/resident-tasks?residentId=${residentId}&time=8:00%20PM`;
  const page = await open(browser, { as: 'medications' });
  await expect(overview(page)).toBeVisible();
  let latency = 0;
  // Holds back messages from the page to the server, while those from the server pass through as
  // usual. latency is read whenever a message arrives, so a new value also applies to a socket
  // that is already open.
  await page.routeWebSocket(/./, (line) => {
    const server = line.connectToServer();
    line.onMessage((message) => void setTimeout(() => server.send(message), latency));
  });
  // Only sockets opened after routeWebSocket are routed, so the page is loaded again here.
  await page.goto(path);
  const given = async () => (await manager.find('medication-mars', { residentId, state: 'pass' })).total;
  const before = await given();

  const giveAndLeave = async (later: number) => {
    // The button has to be visible before latency rises, or the page could not load its doses.
    // aria-busy then proves that the dose is under way when "Log Out" is pressed.
    const give = page.getByRole('button', { name: 'Give Donepezil' });
    await expect(give).toBeVisible();
    latency = later;
    await give.click();
    await expect(give).toHaveAttribute('aria-busy', 'true');
    await press(page, 'Log Out');
  };

  // An hour of latency is as good as a dead line: the message does not arrive while the test runs,
  // so the count must stay at before.
  await giveAndLeave(3_600_000);
  await expect(question(page)).toContainText('Leave without saving?');
  await answer(page, 'Stay');
  await expect(page).toHaveURL(/resident-tasks/);
  expect(await given()).toBe(before);

  latency = 0;
  // Loading anew drops the dose that the page was still waiting for, so the button can be tapped
  // afresh.
  await page.reload();
  await giveAndLeave(3000);
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await expect(question(page)).toHaveCount(0);
  // Three seconds are worth waiting for: no question appears, and the dose has arrived by the time
  // the sign-in page shows. Exactly one more also means that the abandoned first tap was not
  // counted.
  expect(await given()).toBe(before + 1);
});

test('whoever taps the filled button of each question before reading it loses no reading, dose, answer or count', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin' });
  // The heading is checked first, so the tap cannot land on a different question. A click on a
  // locator fails if several elements match, so the dialog must have a single filled button.
  const tapFilled = async (title: string) => {
    await expect(question(page).getByRole('heading', { name: title })).toBeVisible();
    await question(page).locator('.button-main').click();
    await expect(question(page)).toHaveCount(0);
  };
  const totalOf = async (path: string, query: object) => (await manager.find(path, query)).total;

  // The steps share one page and run in order, so each has to close its forms and questions before
  // the next begins.
  await test.step('an answer in a state form', async () => {
    const field = 'List prescription medicine';
    const stored = await answering(page, manager, 'LIC 9172', field);
    await page.goBack();
    await tapFilled('Unsaved Changes');
    await expect(page).toHaveURL(/\/info$/); // once they are saved
    expect(Object.values(await stored())).toContain('Calm');
  });

  await test.step('the record of a dose that would come too early', async () => {
    const [{ residentId, id: medicationId }] = (
      await manager.find('medications', { genericName: 'Acetaminophen', isPrn: true })
    ).data;
    const amounts = [{ amountTypeId: 'qty', amount: '2', strength: '500' }];
    // An earlier dose of the same drug, recorded through the API, is what makes the one entered
    // below come too early.
    await manager.create('prns', { residentId, medicationId, reason: 'Fall', amounts });
    await page.goto('/dashboard/medications/prn');
    await press(page, 'Give PRN');
    await choose(page, 'Resident', /Harold Lindqvist/);
    await choose(page, 'PRN Medication', /Acetaminophen 500/);
    // Written in the zone of Los Angeles, whatever the zone of the machine. At 00:30 there, the
    // fields get 23:30 and the date of the day before, so both must come from the same value.
    const time = DateTime.now().setZone('America/Los_Angeles').minus({ hours: 1 });
    await fill(page, { 'Given Date': time.toISODate()!, 'Given Time': time.toFormat('HH:mm') });
    await fill(page, { Quantity: '2', Reason: 'Sore knee' });
    await press(modalOf(page, 'Give PRN'), 'Submit');
    await tapFilled('Is This Right?');
    // The filled button keeps the dose from being recorded. The form stays open with its entries,
    // so "Cancel" asks once more.
    expect(await totalOf('prns', { reason: 'Sore knee' })).toBe(0);
    await press(modalOf(page, 'Give PRN'), 'Cancel');
    await press(question(page), 'Leave');
  });

  await test.step('a count', async () => {
    await page.goto('/dashboard/medications/narcotics');
    await press(page, 'Witness Oxycodone #1 of Eleanor Voss, Room 101');
    // Waits for the count to load and makes sure that there is something to take away. Read too
    // early, an empty field would turn into 0.
    await expect(fieldOf(page, 'Count Qty')).toHaveValue(/^[1-9]/);
    const left = Number(await fieldOf(page, 'Count Qty').inputValue());
    await press(page, 'One less: Count Qty');
    await press(page, 'Submit');
    await tapFilled('Count Again');
    // If 20 are expected, 19 is submitted and questioned. "Count Again" returns to the form with
    // 19 still in it, not 20.
    await expect(fieldOf(page, 'Count Qty')).toHaveValue(`${left - 1}`);
    await press(page, 'Cancel');
    await press(question(page), 'Leave');
    await expect(button(page, 'Witness Oxycodone #1 of Eleanor Voss, Room 101')).toBeEnabled();
  });

  // The systolic value serves as a mark to find the reading by. The later steps use 172 and 173,
  // so the totals do not mix.
  const reading = { systolic: 171 };
  await test.step('a reading for an as-needed dose', async () => {
    await page.goto('/dashboard/medications/prn');
    await press(page, 'Give PRN');
    await choose(page, 'Resident', /Mae Okonkwo/);
    await choose(page, 'PRN Medication', /Atenolol/);
    const form = modalOf(page, 'Give PRN');
    await press(form, 'Record Log');
    await fill(page, { Systolic: '171', Diastolic: '95', Pulse: '80' });
    await press(modalOf(page, 'Record Blood Pressure'), 'Record');
    await expect(modalOf(page, 'Record Blood Pressure')).toHaveCount(0);
    // Another resident does not fit the reading just recorded, so the form asks about it. The
    // filled button must keep the reading.
    await choose(page, 'Resident', /Harold Lindqvist/);
    await tapFilled('Discard log?');
    await press(form, 'Cancel');
    await tapFilled('Unsaved Changes');
    await expect(form).toBeVisible();
    await press(form, 'Cancel');
    await press(question(page), 'Leave');
    // After "Leave" has given up the form, a second question concerns the reading alone. Its
    // filled button lets the form close but keeps the reading, hence the total of 1.
    await tapFilled('Discard Log');
    await expect(form).toHaveCount(0);
    expect(await totalOf('blood-pressure-logs', reading)).toBe(1);
  });

  await test.step('a reading of a dose that is set back', async () => {
    const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Solano' })).data;
    // Starting at midnight with a dose at 00:00 means that today's first dose is already due, at
    // whatever hour the test runs.
    const dtstart = DateTime.now().setZone('America/Los_Angeles').startOf('day').toISO();
    const fiveMg = { doseTypeId: 'value', doseMeasurementId: 'mg', dose: { value: '5' } };
    const schedules = [{ dtstart, frequencyTypeId: 'daily', times: [{ time: '00:00' }], ...fiveMg }];
    const drug = { genericName: 'Ramipril', strength: '5', measurementId: 'mg', formId: 'tablet' };
    const { batchId } = await manager.create('medications', { residentId, ...drug, schedules });
    // Ascending order with a limit of 1 picks the earliest dose of the new medication.
    const first = { medicationBatchId: batchId, $sort: { scheduledFor: 1 }, $limit: 1 };
    const [{ id }] = (await manager.find('medication-tasks', first)).data;
    const log = { residentId, medicationTaskId: id, systolic: 172, diastolic: 80, pulse: 70 };
    await manager.create('blood-pressure-logs', log);
    const amounts = [{ amountTypeId: 'qty', amount: '1', strength: '5 mg' }];
    // The dose is given after its reading was stored, so setting it back below has a reading to
    // ask about.
    await manager.sure('patch', 'medication-tasks', id, { currentState: 'pass', amounts });
    await page.goto(`/residents/${residentId}/medications/mar/${batchId}/tasks`);
    const dose = page.locator('vrm-record-row').filter({ has: page.locator(`[href*="${id}"]`) });
    await dose.getByRole('button', { name: /Change state/ }).click();
    await press(page.locator('ion-popover'), 'Scheduled');
    await press(question(page), 'Yes');
    // "Yes" has set the dose back, and this second question is about its reading. The filled
    // button keeps it: the row no longer says "Given", yet 172 is still stored.
    await tapFilled('Delete Log?');
    await expect(dose).not.toContainText('Given');
    expect(await totalOf('blood-pressure-logs', { systolic: 172 })).toBe(1);
  });

  await test.step('readings of a care task', async () => {
    const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Solano' })).data;
    // One minute before midnight is 23:59 of the day before, so the 8:00 task of today lies after
    // the start of the schedule.
    const dtstart = DateTime.now().setZone('America/Los_Angeles').startOf('day').minus({ minutes: 1 }).toISO();
    const schedule = { frequencyTypeId: 'daily', typeId: 'specific', times: [{ time: '08:00' }], interval: 1, dtstart };
    const task = { name: 'Pressure at rest', logDependency: 'bp', carePlanIssuerId: 'fac', schedules: [schedule] };
    await manager.create('care-plan-items', { residentId, ...task });
    await page.goto('/dashboard/care');
    await page.getByRole('button', { name: /^8:00 AM/ }).click();
    await page.getByRole('button', { name: 'Complete Pressure at rest' }).click();
    await fill(page, { Systolic: '173', Diastolic: '80', Pulse: '70' });
    await press(page, 'Record');
    await page.getByRole('button', { name: 'Undo completion of Pressure at rest' }).click();
    await press(question(page), 'Yes');
    await tapFilled('Delete Log?');
    await expect(page.getByRole('button', { name: 'Complete Pressure at rest' })).toBeVisible();
    expect(await totalOf('blood-pressure-logs', { systolic: 173 })).toBe(1);
  });

  await test.step('what a colleague has written about the same dose', async () => {
    const [{ id, residentId, reason }] = (await manager.find('prns', { $limit: 1 })).data;
    const { medicationBatchId } = await manager.get('prns', id);
    await page.goto(`/residents/${residentId}/medications/mar/${medicationBatchId}/prns/${id}`);
    await press(page, 'Edit PRN');
    // Waits for the stored reason, because loading could otherwise overwrite what is filled in
    // next.
    await expect(fieldOf(page, 'Reason')).toHaveValue(reason);
    await fieldOf(page, 'Reason').fill('Headache at noon');
    // The colleague's change arrives between typing and "Submit". The form has to show it before
    // the test goes on, so that the page knows of the conflict when it submits.
    await manager.patch('prns', id, { reason: 'Headache since breakfast' });
    await expect(modalOf(page, 'Edit PRN')).toContainText('Headache since breakfast');
    await press(page, 'Submit');
    await tapFilled('Changed by a Colleague');
    // The filled button lets the colleague's text stand, and "Headache at noon" is not stored.
    expect((await manager.get('prns', id)).reason).toBe('Headache since breakfast');
  });
});
