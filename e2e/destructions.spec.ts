/*
 * Takes medication through its destruction: an item is set aside from a package or an omitted
 * dose, gathered into a record, destroyed by one user and witnessed by another. The tests keep two
 * pages open where two people are involved, so that a change by one meets the other's open dialog
 * or list. `manager` supplies the packages and items and reads back what was stored. The last test
 * leaves the record aside and corrects a single pending item.
 */
import { expect } from '@playwright/test';
import { choose, expectAccessible, fieldOf, fill, modalOf, open, phone, press, test } from './app.ts';

const TAB = '/dashboard/medications/destructions';

test('set aside from its package, destroyed by one, witnessed by another, and on record for good', async ({
  browser,
  manager,
}) => {
  const { data: medications } = await manager.find('medications', { genericName: 'Metformin', active: true });
  const { id: medicationId, residentId, batchId: medicationBatchId } = medications[0];
  const packaged = { amountTypeId: 'qty', amount: '60', amountMeasurementId: 'mg', strength: '500' };
  // The package holds 60, of which 17 are set aside below. The other 43 must remain usable, so the
  // end of the test expects `emptyOn` to be null.
  const item = await manager.create('medication-inventory-items', { medicationId, medicationBatchId, ...packaged });

  const page = await open(browser, {
    as: 'medications',
    viewport: phone,
    path: `/residents/${residentId}/medications/${medicationBatchId}/inventory`,
  });
  await press(page, `More options for #${item.itemNumber}`);
  await page.getByRole('menuitem', { name: 'Add to Destruction' }).click();
  const form = modalOf(page, 'Create Destruction Items');
  await fieldOf(page, 'Reason for Destruction').click();
  await page.getByRole('option', { name: 'Contamination' }).click();
  // More than one field may carry this label; the last one takes the quantity.
  await form.getByLabel('Quantity').last().fill('17');
  await expectAccessible(page);
  await press(form, 'Submit');
  await expect(form).toHaveCount(0);

  await page.goto(TAB);
  // The anchors leave out the options button, whose name contains the same drug and strength.
  const pending = page.getByRole('button', { name: /^Metformin 500\smg$/ });
  await expect(page.getByText('Contamination - Quantity: 17')).toBeVisible();
  await expectAccessible(page);
  // The name is read from the page, so the options button is looked up with the same text,
  // whatever kind of space stands before the unit. `textContent` can be null by its type, hence
  // the `!`.
  await press(page, `More options for ${(await pending.first().textContent())!.trim()}`);
  await page.getByRole('menuitem', { name: 'Select for Destruction' }).click();
  await press(page, 'Create Destruction Record');
  // Once it is part of a record, the item is no longer in the pending list.
  await expect(page.getByText('Contamination - Quantity: 17')).toHaveCount(0);

  await press(page, 'Destroy');
  const confirmation = modalOf(page, 'Confirm Destruction');
  // The first Submit comes without a method of destruction and is answered by a message that Ok
  // closes. The modal stays open, and the second Submit goes through with a method chosen.
  await press(confirmation, 'Submit');
  await press(page, 'Ok');
  await confirmation.getByRole('radio', { name: 'Drug disposal pouch' }).check();
  await expectAccessible(page);
  await press(confirmation, 'Submit');
  await expect(page.getByText('Waiting for Witness', { exact: true })).toBeVisible();
  await expect(confirmation).toHaveCount(0);

  // Newest first with a limit of one gives the record that was just made. Its id is needed at the
  // end, when the page no longer offers it.
  const [record] = (await manager.find('medication-destructions', { $sort: { createdAt: -1 }, $limit: 1 })).data;
  const other = await open(browser, { as: 'admin', path: TAB });
  await other.getByRole('button', { name: 'Witness', exact: true }).first().click();
  const witness = modalOf(other, 'Witness Medication Destruction');
  await expect(witness.getByText('Amara Okafor')).toBeVisible();
  await expectAccessible(other);
  // the witness confirms what they have read
  await press(page, 'More options for 1 Item');
  // The record changes while the witness has its earlier state open. The first confirmation is
  // therefore refused; the dialog then shows the new method, and the second confirmation counts.
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const correction = modalOf(page, 'Update Destruction Record');
  await correction.getByRole('radio', { name: 'Custom' }).check();
  await fieldOf(page, 'Custom Method').fill('Returned to pharmacy');
  await press(correction, 'Submit');
  await expect(correction).toHaveCount(0);
  await press(witness, 'Confirm Destruction');
  await expect(other.getByText('This record has changed in the meantime.')).toBeVisible();
  await press(other, 'Ok');
  await expect(witness.getByText('Returned to pharmacy')).toBeVisible();
  await press(witness, 'Confirm Destruction');

  // who destroyed it sees it at once, and can no longer change it
  await expect(page.getByText('Waiting for Witness', { exact: true })).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'More options for 1 Item' })).toHaveCount(0);
  // The item has to be destroyed, with the quantity as a string and still linked to its package.
  const [stored] = (await manager.find('medication-destruction-items', { medicationDestructionId: record.id })).data;
  expect([stored.status, stored.amount, stored.medicationInventoryItemId]).toEqual(['destroyed', '17', item.id]);
  // the other tablets of the package stay in use
  expect((await manager.get('medication-inventory-items', item.id)).emptyOn).toBeNull();
  // A witnessed record can't be removed: the request is rejected with 409, the status for a
  // conflict.
  await expect(manager.remove('medication-destructions', record.id)).rejects.toMatchObject({ code: 409 });
});

test('what is left of an omitted dose waits to be destroyed, before the eyes of a colleague', async ({
  browser,
  manager,
}) => {
  const { data } = await manager.find('residents', { firstName: 'Harold' });
  const other = await open(browser, { as: 'medications', path: TAB });
  // `URLSearchParams` encodes the colon and the space, so "8:00 PM" becomes `8%3A00+PM`.
  const query = new URLSearchParams({ residentId: data[0].id, time: '8:00 PM' });
  const item = other.getByRole('button', { name: /^Atorvastatin \d+\smg$/ });
  // Waiting for an entry that is already listed shows that the list has loaded. The omitted dose
  // then has to come in without a reload.
  await expect(other.getByText('White round tablets')).toBeVisible();
  const path = `/dashboard/medications/resident-tasks?${query}`;
  const page = await open(browser, { as: 'caregiver', viewport: phone, path });
  // The dose is prepared before it is omitted, so there are tablets left over that can go to the
  // pending list.
  await press(page, 'Prep Atorvastatin');
  await press(page, 'Omit Atorvastatin');
  const form = modalOf(page, 'Reason for Omission');
  await form.getByRole('combobox', { name: 'Reason' }).click();
  await page.getByRole('option', { name: 'Refused' }).click();
  await form.getByLabel('Add all drugs to the Pending Destruction list.').check();
  await press(form, 'Submit');
  // The click waits until the button appears, which happens after the omission on the other page.
  await item.click();
  const details = modalOf(other, 'Destruction Item Details');
  await expect(details).toContainText('Harold Lindqvist');
  await expect(details).toContainText('Refused by Resident');
  await expect(details).toContainText('Dana Whitlock');
  await expectAccessible(other);
});

test('a corrected item names one resident and one medication, with the new reason and notes', async ({
  browser,
  manager,
}) => {
  // Fetches one active prescription by drug name. `$eager` brings the resident along, whose name
  // is needed both to fill the form and to check the result.
  const prescribed = async (genericName: string) => {
    const query = { genericName, active: true, $eager: { resident: true }, $limit: 1 };
    return (await manager.find('medications', query)).data[0];
  };
  const [metformin, lisinopril] = [await prescribed('Metformin'), await prescribed('Lisinopril')];
  // The item holds the names of resident and medication beside their ids. A correction has to
  // replace both, or the item would point to one resident and name another.
  const item = await manager.create('medication-destruction-items', {
    residentId: metformin.residentId,
    residentDetails: { name: `${metformin.resident.firstName} ${metformin.resident.lastName}` },
    medicationId: metformin.id,
    medicationBatchId: metformin.batchId,
    medicationDetails: { nameOrDescription: 'Metformin' },
    amountTypeId: 'qty',
    amount: '2',
    strength: '500',
    measurementId: 'mg',
    reason: 'expired',
    notes: 'Old',
  });
  const page = await open(browser, { as: 'medications', path: TAB });
  await page
    .getByRole('button', { name: /^More options for Metformin/ })
    .first()
    .click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const form = modalOf(page, 'Update Destruction Item');
  const { firstName, lastName } = lisinopril.resident;
  // The pattern fixes just the beginning, so the option may say more after the name.
  await choose(page, 'Resident', new RegExp(`^${firstName} ${lastName}`));
  await choose(page, 'Medication', /^Lisinopril/);
  await choose(page, 'Reason for Destruction', 'Contamination');
  await fill(page, { Notes: 'Fell on the floor' });
  await press(form, 'Submit');
  await expect(form).toHaveCount(0);
  // Compares only the fields listed. The strength has to follow the newly chosen medication, with
  // its unit, while the amount of 2, which the form left alone, stays.
  expect(await manager.get('medication-destruction-items', item.id)).toMatchObject({
    residentId: lisinopril.residentId,
    residentDetails: { name: `${firstName} ${lastName}` },
    medicationId: lisinopril.id,
    medicationBatchId: lisinopril.batchId,
    medicationDetails: { nameOrDescription: 'Lisinopril' },
    amount: '2',
    strength: `${lisinopril.strength} mg`,
    reason: 'contamination',
    notes: 'Fell on the floor',
  });
});
