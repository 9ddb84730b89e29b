import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { choose, fieldOf, goTo, modalOf, open, overview, phone, press, signIn, test } from './app.ts';

const question = (page: Page) => page.getByRole('alertdialog');
/** Several steps ask the same, so it must have gone before the next one. */
const answer = async (page: Page, name: 'Yes' | 'No') => {
  await press(question(page), name);
  await expect(question(page)).toHaveCount(0);
};

/** A form of the state in which somebody has begun to write, after a look at the overview. */
async function answering(page: Page, manager: Client, name: string, field: string) {
  const [collection] = (await manager.find('library-collections', { name: 'Care and Incident Forms' })).data;
  const installed = { collectionIds: [collection.id], level: 'fac' };
  await manager.create('installed-library-collections', installed).catch(() => 'an earlier step has done so');
  const [template] = (await manager.find('document-templates', { code: name })).data;
  const resident = await manager.create('residents', { firstName: 'Nell', lastName: 'Arden' });
  const $actions = [{ createDocumentFromTemplate: { templateId: template.id } }];
  const { id } = await manager.create('documents', { residentId: resident.id }, { $actions });
  await expect(overview(page)).toBeVisible();
  await page.goto(`/residents/${resident.id}/documents/${id}/info`);
  await page.getByRole('link', { name: 'Form', exact: true }).click();
  await fieldOf(page, field).first().fill('Calm');
  return async () => (await manager.get('documents', id)).formData;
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
  await page.keyboard.press('Escape');
  await expect(question(page)).toHaveCount(0);
  await press(page, 'Log Out');
  await press(question(page), 'Yes');
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await expect(question(page)).toHaveCount(0);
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
  expect(await stored()).toBeFalsy();
});

test('what was typed last in a settings page is saved on the way back', async ({ browser, manager }) => {
  const [{ facilityId }] = (await manager.find('roles', { name: 'Caregiver' })).data;
  const page = await open(browser, { as: 'admin', path: `/facilities/${facilityId}/roles` });
  await press(page, 'Caregiver');
  await fieldOf(page, 'Description').fill('Gives medications');
  await page.goBack();
  await expect(page).toHaveURL(/roles$/);
  const described = async () => (await manager.find('roles', { description: 'Gives medications' })).total;
  await expect.poll(described).toBe(1);

  await press(page, 'Caregiver');
  await fieldOf(page, 'Role Name').fill('');
  await page.goBack();
  await answer(page, 'No');
  await expect(fieldOf(page, 'Role Name')).toHaveValue('');
});

test('outside the facility, what could not be saved stays on the screen', async ({ browser, manager }) => {
  const [fence] = (await manager.find('facility-settings', { code: 'general.location.geofence' })).data;
  const [role] = (await manager.find('roles', { name: 'Caregiver' })).data;
  const jsonValue = { ...fence.jsonValue, enabledOn: new Date().toISOString() };
  await manager.patch('facility-settings', fence.id, { jsonValue });
  await manager.patch('roles', role.id, { geofence: true });
  const page = await open(browser);
  const { latitude, longitude } = jsonValue.point;
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude, longitude, accuracy: 40 });
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Communication');
  await page
    .getByRole('button', { name: /garden door/ })
    .first()
    .click();
  const reply = page.getByRole('textbox', { name: 'Add Reply' });
  await reply.fill('It is open');
  const elsewhere = { ...jsonValue, point: { latitude: latitude + 1, longitude } };
  await manager.patch('facility-settings', fence.id, { jsonValue: elsewhere });
  await press(page, 'Send');
  await expect(question(page)).toContainText('You can only use Verimo while you are at the facility');
  await press(question(page), 'Ok');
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
  await expect(page.locator('ion-modal')).toHaveCount(1);
  await fieldOf(form, 'Resident').click();
  await expect(page.getByRole('listbox')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('listbox')).toHaveCount(0);
  await expect(question(page)).toHaveCount(0);
  await choose(page, 'Resident', /Lindqvist/);
  await expect(page.getByRole('listbox')).toHaveCount(0);
  await page.goBack();
  await expect(question(page)).toContainText('Leave without saving?');
  await press(question(page), 'Yes');
  await expect(form).toHaveCount(0);
  await expect(page).toHaveURL(/prn$/);
});
