/*
 * Drives the documents screens in browser pages through Playwright and checks the outcome on the
 * screen and, in several tests, through the manager client, which also creates much of the data
 * that a test starts from. Pages are opened as a certain user, at an address and in a viewport; in
 * the first test one page acts, and a second one must show the change without being reloaded.
 * Buttons, rows and groups are found mainly by role, heading and visible text, so a changed label
 * breaks a test as surely as changed behaviour. The order of steps within a test matters, since
 * later ones work on what earlier ones left.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { desktop, emailsTo, expectAccessible, fieldOf, fill, modalOf, open, phone, test } from './app.ts';

/**
 * The path lets a test begin on the screen that it is about, instead of walking there through the
 * menus. Without a fourth argument the page has the desktop size.
 */
const enter = (browser: Browser, who: string, path: string, viewport = desktop) =>
  open(browser, { as: who, viewport, path });
/**
 * An item that contains a nested list also contains the text of the inner items, so both can
 * match. Matches come in document order, and the last of them is therefore an inner item, not the
 * one around it. Of several separate matches it is the lowest on the page.
 */
const row = (page: Page, text: string | RegExp) => page.getByRole('listitem').filter({ hasText: text }).last();
/**
 * By default Playwright accepts a heading that merely contains the name, in any case. With exact,
 * "Complete" can't also match a longer heading with that word in it.
 */
const group = (page: Page, name: string) =>
  page.locator('section', { has: page.getByRole('heading', { name, exact: true }) });
/**
 * The second click waits until the item is there, so no pause is needed between the two. The item
 * is looked for on the whole page and not below the button, so the option's name must be unique
 * among the open menus. A regular expression is for a button whose name is only partly known or
 * has to be anchored.
 */
const chooseInMenu = async (page: Page, menu: string | RegExp, option: string) => {
  await page.getByRole('button', { name: menu }).click();
  await page.getByRole('menuitem', { name: option }).click();
};
/** Of a list with check marks, which stays open for the next one. */
async function pick(page: Page, label: string, ...options: string[]) {
  await fieldOf(page, label).click();
  for (const name of options) await page.getByRole('option', { name }).click();
  // Only after the last option, since the next one could not be found in a list that is already
  // closed.
  await page.keyboard.press('Escape');
}

test('from a collection to a packet of a new resident, which a colleague sees at once', async ({
  browser,
  manager,
}) => {
  const { id } = await manager.create('residents', { firstName: 'Nell', lastName: 'Arden' });
  // The second page is open at the resident's documents before the packet exists, and it is never
  // sent anywhere again. What it shows further down must have reached it by itself.
  const [page, colleague] = await Promise.all([
    enter(browser, 'medications', '/documents/library'),
    enter(browser, 'admin', `/residents/${id}/documents`, phone),
  ]);
  await chooseInMenu(page, 'Add to the library', 'Add From Community Library');
  const library = modalOf(page, 'Add From Community Library');
  // Asked before anything is ticked, so the locked box can't be a result of the choice made in
  // this dialog.
  await expect(library.getByRole('checkbox', { name: /Admission Forms/ })).toBeDisabled();
  await library.getByRole('checkbox', { name: /Care and Incident Forms/ }).check();
  await expectAccessible(page);
  await library.getByRole('button', { name: 'Add' }).click();
  // The packet below is put together from templates such as this one. Waiting for its row makes
  // sure that the collection has arrived before the list of templates is opened.
  await expect(row(page, 'LIC 613: Personal Rights')).toBeVisible();
  await expectAccessible(page);

  await chooseInMenu(page, 'Add to the library', 'Create Template Packet');
  await fill(page, { 'Packet Name': 'First week' });
  await pick(page, 'Document Templates', 'LIC 605A', 'LIC 613', 'LIC 621');
  await expectAccessible(page);
  await modalOf(page, 'New Packet Template').getByRole('button', { name: 'Create' }).click();
  await expect(page.getByRole('button', { name: 'First week', exact: true })).toBeVisible();

  // A full load: the packet template must now come from the server and not from the memory of the
  // page that created it.
  await page.goto(`/residents/${id}/documents/packets`);
  await chooseInMenu(page, 'Add packet', 'Create Packet From Template');
  const question = modalOf(page, 'Create From Template');
  await question.getByRole('checkbox', { name: 'First week' }).check();
  await question.getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('button', { name: 'First week', exact: true }).click();
  await expect(row(page, 'LIC 621')).toBeVisible();
  await expectAccessible(page);
  const codes = ['LIC 605A', 'LIC 613', 'LIC 621'];
  // Each check repeats until its code is there, so the three documents may arrive one by one and
  // in any order.
  for (const code of codes) await expect(group(colleague, 'Not Started')).toContainText(code);
  await expectAccessible(colleague);

  // at once, while the new documents are all that is known of them
  await chooseInMenu(page, 'More options for First week', 'Manage Participants');
  const people = modalOf(page, 'Manage Participants');
  await people.getByRole('combobox').click();
  await page.getByRole('option', { name: /Resident's Representative/ }).click();
  await people.getByRole('searchbox').fill('Leila Moss');
  await people.getByRole('button', { name: /Add “Leila Moss”/ }).click();
  // The whole name was typed into one search field. The form that follows must have split it, with
  // "Moss" as the last name, so only the email is filled in before submitting.
  await expect(fieldOf(page, 'Last Name')).toHaveValue('Moss');
  await fill(page, { Email: 'niece@example.org' });
  await modalOf(page, 'Name and Email').getByRole('button', { name: 'Submit' }).click();
  await people.getByRole('button', { name: /^Save/ }).click();
  // The query below is sent once and not repeated. Asked while the dialog is still saving, it
  // could find documents without their participant.
  await expect(people).toHaveCount(0);
  const $eager = { participants: true };
  const { data: documents } = await manager.find('documents', { residentId: id, code: { $in: codes }, $eager });
  // One person was added to the packet, and each of its three documents must have exactly one
  // participant. [1, 1, 0] would mean that a document was left out, [2, 1, 1] that one got the
  // person twice.
  expect(documents.map(({ participants }: any) => participants.length)).toEqual([1, 1, 1]);
});

test('a photographed paper completes its document, which moves to its group', async ({ browser, manager }) => {
  const { id } = await manager.create('residents', { firstName: 'Nell', lastName: 'Arden' });
  // The anchor is the completion of the document. The question after the upload is expected to
  // start on the matching choice, the completion date.
  const schedule = { renewalInterval: 'annually', deadlineInterval: 'noDeadline', anchor: 'documentCompletion' };
  const template = await manager.create('document-templates', { name: 'Flu shot', scope: 'res', schedule });
  // The action is given nothing but the id of the template. The "Flu shot" that the page shows
  // must therefore have come from the template.
  const $actions = [{ createDocumentFromTemplate: { templateId: template.id } }];
  await manager.create('documents', { residentId: id }, { $actions });
  const page = await enter(browser, 'admin', `/residents/${id}/documents`, phone);
  await expect(group(page, 'Not Started')).toContainText('Flu shot');
  await chooseInMenu(page, 'More options for Flu shot', 'Upload File');
  // The file is set on the input itself, which spares the test the file chooser of the system. An
  // action on a locator fails if it matches several elements, hence the first.
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles({
      name: 'flu.png',
      mimeType: 'image/png',
      buffer: Buffer.from(
        'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
        'base64',
      ),
    });
  // the picture of a second page would replace the first
  await expect(page.locator('input[type=file]')).toHaveCount(0);
  await modalOf(page, 'Add File').getByRole('button', { name: 'Submit' }).click();
  const question = modalOf(page, 'Document Completion');
  await expect(question.getByRole('radio', { name: /^Document's Completion Date/ })).toBeChecked();
  await expectAccessible(page);
  await question.getByRole('button', { name: 'Submit' }).click();
  await expect(group(page, 'Complete')).toContainText('Flu shot');
  // Both groups are asked: a document that shows up in the new group but also stays in the old one
  // would pass the check before and fail here.
  await expect(group(page, 'Not Started')).not.toContainText('Flu shot');
});

test('a damaged PDF is told from a server that does not respond', async ({ browser, manager }) => {
  // The content starts like a PDF and ends right after its header, so it can be delivered
  // completely and still not be displayed. That separates this case from a failed request.
  const url = `data:application/pdf;base64,${btoa('%PDF-1.4 cut off')}`;
  const $actions = [{ uploadAttachedFile: { url, filename: 'scan.pdf' } }];
  const { id } = await manager.create('residents', { firstName: 'Nell', lastName: 'Arden' });
  await manager.create('documents', { residentId: id, name: 'Lease' }, { $actions });
  const page = await enter(browser, 'admin', `/residents/${id}/documents`, phone);
  await chooseInMenu(page, 'More options for Lease', 'View File');
  await expect(page.getByText('This file is damaged')).toBeVisible();
  // Loading the same bytes again would end the same way, so no second attempt may be offered. The
  // message is awaited first, because a count of zero would also hold on a page that is still
  // loading.
  await expect(page.getByRole('button', { name: 'Try Again' })).toHaveCount(0);
  await expectAccessible(page);
});

test('people take part in a document as shown, and are emailed once', async ({ browser, manager }) => {
  // Relies on at least one new document with this code in the data; with an empty result, reading
  // its id below throws.
  const [document] = (await manager.find('documents', { code: 'LIC 602A', status: 'new' })).data;
  const page = await enter(browser, 'admin', `/documents/overview/doc-details/${document.id}`, phone);
  await page.getByRole('button', { name: 'Manage', exact: true }).click();
  const people = modalOf(page, 'Manage Participants');
  // The two places that are open at the start are the two that the test fills, one with a person
  // who is found and one with a person who is added.
  await expect(people).toContainText('2 more signers required');
  const search = people.getByRole('searchbox');
  // relatives have the same names, and only one of them may read the document
  await search.fill('ingrid');
  const relatives = people.getByRole('button', { name: /^Ingrid .* Contact of \w+/ });
  await expect(relatives.first()).toBeVisible();
  // a name that others have, too, and whose parts nobody marks
  const name = { firstName: 'Ingrid Maria', lastName: 'van Zanten', email: 'maria@example.org' };
  await manager.create('resident-contacts', { ...name, residentId: document.residentId });
  // The same contact typed in three ways: the full name in lower case, the last name of two words,
  // and only a part of the first name. Each time it must be the first of the buttons whose name
  // contains an @, although others match "ingrid", too.
  for (const typed of ['ingrid maria van zanten', 'van zanten', 'ingrid']) {
    await search.fill(typed);
    await expect(people.getByRole('button', { name: /@/ }).first()).toContainText('Ingrid Maria van Zanten');
  }
  await search.fill('elena');
  await people.getByRole('button', { name: /Elena Marsh/ }).click();
  // the next role that is missing
  await expect(people.getByRole('combobox')).toContainText('Physician');
  // A comma stands where the dot belongs. The text is still offered as a new person, and the
  // mistake comes up only when the form is submitted.
  await search.fill('niece@example,org');
  await people.getByRole('button', { name: /Add “niece@example,org”/ }).click();
  await fill(page, { 'First Name': 'Leila', 'Last Name': 'Moss' });
  const identity = modalOf(page, 'Name and Email');
  await identity.getByRole('button', { name: 'Submit' }).click();
  // The message has to be closed before the form beneath it can be used again. The form has kept
  // its entries and now suggests the corrected address.
  await page.getByRole('button', { name: 'Ok' }).click();
  await expect(identity).toContainText('Did you mean niece@example.org?');
  await fill(page, { Email: 'niece@example.org' });
  await identity.getByRole('button', { name: 'Submit' }).click();
  await expectAccessible(page);
  // the two have to change places
  for (const [name, role] of Object.entries({
    'Elena Marsh': /Physician/,
    'Leila Moss': /Resident's Representative/,
  })) {
    await people.getByRole('button', { name, exact: true }).click();
    await modalOf(page, name).getByRole('combobox').click();
    await page.getByRole('option', { name: role }).click();
    await expectAccessible(page);
    await modalOf(page, name).getByRole('button', { name: 'Change' }).click();
  }
  await people.getByRole('button', { name: 'Save & Notify' }).click();
  await expect(people).toHaveCount(0);
  await expect(page.getByText('Has Not Signed')).toHaveCount(2);
  await expectAccessible(page);

  const { data } = await manager.find('document-participants', { documentId: document.id });
  const roles = data.map(({ role, signerIdentity }: any) => `${signerIdentity.firstName} ${role}`);
  // The server promises no order here, so the strings are sorted before they are compared. A list
  // of exactly two also rules out a leftover entry for the role that somebody had before the
  // change.
  expect(roles.sort()).toEqual(['Elena physician', 'Leila residentRep']);
  // The address was corrected and the role changed before saving. None of these steps may lead to
  // an email of its own.
  expect(await emailsTo(page, 'niece@example.org')).toHaveLength(1);
});

test('a renewed document keeps its answers; without it the first version is back', async ({ browser, manager }) => {
  const [document] = (await manager.find('documents', { code: 'LIC 601', status: 'new' })).data;
  // Stored before the renewal, so that the second version has an answer to take over.
  await manager.patch('documents', document.id, { formData: { facility_name: 'Alder House' } });
  const list = `/residents/${document.residentId}/documents`;
  const page = await enter(browser, 'admin', `${list}/${document.id}`);
  await chooseInMenu(page, /^More options for LIC 601/, 'Renew Document');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Version 2 (Currently Viewing)')).toBeVisible();
  // Sorted by version, so index 0 is the first version and index 1 the renewed one, which the
  // steps below patch and read.
  const versions = (await manager.find('documents', { batchId: document.batchId, $sort: { version: 1 } })).data;
  // Two equal values: the answer has been copied, not moved, and the first version still has it.
  expect(versions.map(({ formData }: any) => formData.facility_name)).toEqual(['Alder House', 'Alder House']);

  // a half-typed name survives what colleagues change, and an empty one is not saved
  await fill(page, { Name: '' });
  await manager.patch('documents', versions[1].id, { description: 'From the county' });
  // The arrival of the description shows that the page has taken in the colleague's change. Only
  // after that does the empty name prove anything; earlier it could be empty because no update had
  // come yet.
  await expect(fieldOf(page, 'Description')).toHaveValue('From the county');
  await expect(fieldOf(page, 'Name')).toHaveValue('');
  await fill(page, { Name: 'Emergency sheet' });
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  // Read once, so the page's own sign of saving has to come before it.
  expect((await manager.get('documents', versions[1].id)).name).toBe('Emergency sheet');

  await chooseInMenu(page, /^More options for LIC 601: Emergency sheet/, 'Delete Document');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await page.waitForURL(`**${list}/tracking`);
  // The new name belonged to the second version alone. With that one deleted, the row has the
  // former title again, together with the number of the first version.
  await expect(row(page, 'Identification and Emergency Information')).toContainText('v1');
});

test('a template with documents stays until they have been moved', async ({ browser, manager }) => {
  const { data } = await manager.find('document-templates', { name: 'Tuberculosis test' });
  // A second template with the scope "res" gives the documents a place to be moved to.
  await manager.create('document-templates', { name: 'TB screening', scope: 'res' });
  const page = await enter(browser, 'admin', `/documents/library/${data[0].id}`);
  await expect(row(page, 'Harold Lindqvist')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Library', exact: true }).click();
  // Called twice with different outcomes, refused at first and accepted after the move. It
  // therefore ends with the answer "Yes" and leaves the result to the caller.
  const deletion = async () => {
    await chooseInMenu(page, 'More options for Tuberculosis test', 'Delete Template');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  };
  await deletion();
  await expect(page.getByRole('alertdialog')).toContainText('This template has documents');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  await chooseInMenu(page, 'More options for Tuberculosis test', 'Move Documents');
  const targets = modalOf(page, 'Move Documents');
  await targets.getByRole('radio', { name: 'TB screening' }).check();
  await targets.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Documents moved successfully')).toBeVisible();
  await deletion();
  await expect(page.getByText('Document template deleted successfully')).toBeVisible();
  await expect(row(page, 'Tuberculosis test')).toHaveCount(0);
});

test('staff and the facility have documents, too, and a search takes text as it is', async ({ browser, manager }) => {
  const page = await enter(browser, 'admin', '/documents/overview');
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Staff', exact: true }).click();
  await expect(page.getByRole('button', { name: /^Dana Whitlock/ }).first()).toBeVisible();
  const search = page.getByRole('searchbox');
  // An opening parenthesis without its partner is not a valid regular expression, so a search that
  // used the text as a pattern would fail here instead of finding nothing. Without it, the odd
  // capitals must still lead to "First aid certificate".
  await search.fill('first AID (');
  await expect(page.getByText('No matches')).toBeVisible();
  await search.fill('first AID');
  await page.getByRole('button', { name: /^Alex Brandt/ }).click();
  await chooseInMenu(page, 'More options for First aid certificate', 'View Details');
  await expect(page.getByRole('heading', { name: 'Alex Brandt' })).toBeVisible();
  const [alex] = (await manager.find('facility-users', { firstName: 'Alex' })).data;
  await page.goto(`/staff/${alex.id}/documents`);
  await expect(row(page, 'First aid certificate')).toContainText('Complete');
  await chooseInMenu(page, 'Add document', 'Create Document From Scratch');
  await expect(page.getByText('Document Details')).toBeVisible();
  // The document is stored as soon as its details open, still without a name. A total of 1 shows
  // that it was created, and only once.
  expect((await manager.find('documents', { facilityUserId: alex.id, name: '' })).total).toBe(1);

  await page.goto('/documents/overview?scope=facility');
  // For the facility this button leads straight to the new document, while on the staff page a
  // menu comes in between.
  await page.getByRole('button', { name: 'Add document' }).click();
  await expect(page.getByRole('heading', { name: 'Alder House' })).toBeVisible();
  await expect(fieldOf(page, 'Name')).toHaveValue('');
});
