/*
 * Through the interface of the server, the code makes an empty facility and one resident, then
 * drives a phone-sized page as the operator. The client and the page work on the same data, so the
 * test can check in the records what was typed, and can change staff while the page is open. The
 * second half follows one warning, which comes and goes with whether somebody really receives the
 * alert.
 */
import { expect } from '@playwright/test';
import { Client } from '../server/test/client.ts';
import { modalOf, open, phone, test } from './app.ts';

const OPERATOR = 'support@operator.example.org';

/** A facility without residents, lists or recipients, which the operator has entered. */
async function newFacility(port: number) {
  const operator = new Client(port);
  await operator.signIn(OPERATOR);
  // The payload travels as a named action in the query and the body stays empty, so one helper
  // serves each step of the setup.
  const create = (name: string, payload: object) =>
    operator.create('verimo-admin', {}, { $actions: [{ [name]: payload }] });
  const { id: orgId } = await create('adminCreateOrganization', { name: 'Birch', displayName: 'Birch' });
  const fields = { name: 'Birch House', type: 'rcfe', state: 'US-CA', capacity: 6, timezone: 'America/Denver' };
  const { id: facilityId } = await create('adminCreateFacility', { ...fields, orgId });
  await create('adminAddSetupUser', { facilityId });
  // This has to precede the return: the caller creates the resident with the same client, and that
  // resident belongs in the new facility.
  await operator.changeTo(facilityId);
  return operator;
}

test('in a new facility a seizure can be recorded, and an alert says that nobody gets it', async ({
  browser,
  baseURL,
}) => {
  const operator = await newFacility(Number(new URL(baseURL!).port));
  const person = { firstName: 'Ida', lastName: 'Stone', genderId: 'female', statusId: 'active' };
  const { id } = await operator.create('residents', person);

  const page = await open(browser, { as: OPERATOR, viewport: phone, path: `/residents/${id}/notebook/logs` });
  await page.getByRole('button', { name: 'Record Seizure' }).click();
  const form = modalOf(page, 'Record Seizure');
  await form.getByRole('combobox', { name: 'Symptoms' }).click();
  await expect(page.getByText('No seizure symptoms yet')).toBeVisible();
  await page.keyboard.press('Escape');
  await form.getByLabel('Seconds').fill('40');
  await form.getByRole('button', { name: 'Record', exact: true }).click();
  await expect(form).toHaveCount(0);
  // Only the seconds were filled in, so 40 is stored as minutes and seconds, '00:40'.
  expect((await operator.find('seizure-logs')).data).toMatchObject([{ residentId: id, duration: '00:40' }]);

  await page.goto('/facilities/current/settings/missed-medication-alert');
  const warning = page.getByText('Nobody gets these notifications');
  await expect(page.getByText('Turned Off')).toBeVisible();
  // A count of zero would also hold on a page that is still blank, which is why the text "Turned
  // Off" is awaited first.
  await expect(warning).toHaveCount(0);
  await page.getByRole('switch', { name: 'Missed Medication Alert' }).click();
  await expect(warning).toBeVisible();
  await page.getByRole('button', { name: 'Recipients' }).click();
  const picker = modalOf(page, 'Notification Recipients');
  await picker.getByRole('checkbox', { name: 'Caregiver' }).check();
  await picker.getByRole('button', { name: 'Save' }).click();
  // nobody has that role yet
  await expect(page.getByRole('list', { name: 'Recipients' })).toContainText('Caregiver');
  await expect(warning).toBeVisible();
  // The page is not reloaded from here on. The warning has to give way as soon as the new member
  // holds the role.
  const member = await operator.create('facility-users', { firstName: 'Lee', lastName: 'Moss' });
  const roleId = (await operator.find('roles', { name: 'Caregiver' })).data[0].id;
  await operator.patch('facility-users', member.id, {}, { $actions: [{ updateRoles: { roleIds: [roleId] } }] });
  await expect(page.getByText('These notifications will be sent')).toBeVisible();
  // Empty minutes hold the alert back even though a recipient exists, and the page has another
  // message for that.
  await page.getByLabel('Minutes of rule 1').fill('');
  await expect(page.getByText("These notifications can't be sent yet. Enter the minutes.")).toBeVisible();
  await page.getByLabel('Minutes of rule 1').fill('30');
  await expect(page.getByText('These notifications will be sent')).toBeVisible();

  // The member keeps the role but no longer works here, so the alert is without a receiver again.
  await operator.patch('facility-users', member.id, { employmentStatus: 'quit' });
  await expect(warning).toBeVisible();
  await page.goto('/facilities/current/settings/notifications');
  await expect(page.getByRole('listitem').filter({ has: warning })).toContainText('Missed Medication Alert');
  operator.socket.close();
});
