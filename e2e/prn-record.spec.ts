/*
 * Follows the response to one as-needed dose through its life, with a caregiver's phone and an
 * office desktop open side by side. A change made on one page has to appear on the other without a
 * reload, while the manager's client creates the dose and reads what is stored. The steps build on
 * each other: recording, a failed save without a connection, a correction of the whole dose and
 * its deletion.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { desktop, expectAccessible, fieldOf, goOffline, goOnline, modalOf, open, phone, test } from './app.ts';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
/** Also behind a form. */
const row = (page: Page, text: string) => page.locator('li, [role=listitem]').filter({ hasText: text }).last();

const start = (browser: Browser, who: string, viewport: typeof phone) =>
  open(browser, { as: who, viewport, path: '/dashboard/medications/prn' });

test('how a dose worked is recorded, corrected and deleted; everybody sees it', async ({ browser, manager }) => {
  const page = await start(browser, 'caregiver', phone);
  const other = await start(browser, 'medications', desktop);
  // Waits for the desktop's list before the dose is created, so that the dose has to reach a page
  // that is already open.
  await expect(row(other, 'Headache')).toContainText('No Response');

  // somebody gives a dose to a resident of whom these two know nothing yet
  const [scheduled] = (await manager.find('medications', { genericName: 'Donepezil', active: true })).data;
  // Copies the scheduled drug into an as-needed one for the same resident, so that the two differ
  // in how they are given and not in what they are.
  const { residentId, genericName, strength, measurementId, doseMeasurementId, formId } = scheduled;
  const medication = await manager.create('medications', {
    residentId,
    genericName,
    strength,
    measurementId,
    doseMeasurementId,
    formId,
    isPrn: true,
    dose: { value: strength },
    schedules: [],
  });
  const { id: medicationId, batchId } = medication;
  const reason = 'Restless since lunch';
  const givenAt = new Date(Date.now() - 30 * 60_000).toISOString();
  const amounts = [{ amountTypeId: 'qty', amount: '1', strength: medication.strength }];
  const { id } = await manager.sure('create', 'prns', { residentId, medicationId, reason, givenAt, amounts });
  // Reads the dose from the server on every call. Signing in first lets it work while the page is
  // offline.
  const stored = async () => {
    // its line is cut as well
    await manager.signIn('admin');
    return manager.get('prns', id, { $eager: { amounts: true } });
  };
  for (const one of [page, other]) {
    await expect(row(one, reason)).toContainText('Donepezil');
    await expect(one.getByText('Eleanor Voss')).toBeVisible();
    await expectAccessible(one);
  }

  // a negative effect has to be described
  const form = modalOf(page, 'PRN Response');
  // The button's name contains drug, reason and resident, which tells doses in the list apart.
  await press(page, `Record response: Donepezil, ${reason}, Eleanor Voss`);
  await form.getByRole('button', { name: 'Negative Effect / Worse' }).click();
  await expectAccessible(page);
  // Submitted without notes on purpose: the form has to refuse and ask for them.
  await press(page, 'Submit');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  await fieldOf(page, 'Notes').fill('Trembling hands');

  // what could not be saved does not look as if it were
  await goOffline(page);
  await fieldOf(page, 'Notes').focus();
  // Sends the click straight to the button, without the checks for visibility and covering
  // elements that click() makes.
  await form.getByRole('button', { name: 'Submit' }).dispatchEvent('click');
  const failure = page.getByRole('alertdialog');
  await expect(failure).toContainText('connection');
  await page.keyboard.press('Escape');
  await expect(failure).toBeHidden();
  // After the failure the list must still say "No Response", and the notes stay in the form for
  // another try.
  await expect(row(page, reason)).toContainText('No Response');
  await expect(fieldOf(page, 'Notes')).toHaveValue('Trembling hands');
  expect((await stored()).response).toBeNull();
  await goOnline(page);

  await form.getByRole('button', { name: 'Submit' }).click();
  await expect(form).toHaveCount(0);
  await expect(row(page, reason)).toContainText('Negative Effect / Worse');
  // The desktop did nothing itself, so this text can only have come to it from the server.
  await expect(row(other, reason)).toContainText('Negative Effect / Worse');
  expect(await stored()).toMatchObject({ response: 'worse', responseNotes: 'Trembling hands' });

  // the whole dose is corrected from its own page
  await row(other, reason).getByRole('link').click();
  await expect(other.getByRole('heading', { name: 'Given By' })).toBeVisible();
  await expect(other.getByText('Trembling hands')).toBeVisible();
  await expectAccessible(other);
  await press(other, 'Edit PRN');
  await expect(modalOf(other, 'Edit PRN')).toBeVisible();
  await fieldOf(other, 'Reason').fill('Restless all day');
  await expectAccessible(other);
  await press(other, 'Submit');
  await expect(modalOf(other, 'Edit PRN')).toHaveCount(0);
  await expect(row(page, 'all day')).toContainText('Negative Effect / Worse');
  const corrected = await stored();
  // Only the reason was edited. The response recorded earlier and the resident have to survive the
  // save.
  expect(corrected).toMatchObject({ reason: 'Restless all day', response: 'worse', residentId });
  // Saving the form must not add the amount a second time.
  expect(corrected.amounts).toHaveLength(1);

  // and deleted from the resident's record, which ends where it began
  await other.goto(`/residents/${residentId}/medications/mar/${batchId}/prns`);
  await expect(row(other, 'all day')).toContainText('Negative Effect / Worse');
  // Counted after the row above has appeared, so the list is loaded and the comparison after
  // deletion holds.
  const count = await other.getByRole('listitem').count();
  await expectAccessible(other);
  await row(other, 'all day').getByRole('link').click();
  await press(other, 'Delete PRN');
  // [^] matches line breaks too, which a dot would not, so the three texts may stand on separate
  // lines.
  await expect(other.getByRole('alertdialog')).toContainText(/Eleanor Voss[^]*Donepezil[^]*Given/);
  await press(other, 'Yes');
  await expect(other).toHaveURL(/\/prns$/);
  await expect(other.getByRole('listitem')).toHaveCount(count - 1);
  // The phone's list drops the dose as well, without a reload.
  await expect(page.getByText('all day')).toHaveCount(0);
  // The dose is really gone from the server and not just hidden in the lists.
  await expect(stored()).rejects.toMatchObject({ code: 404 });
});
