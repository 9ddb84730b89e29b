/*
 * Checks the facesheet of a resident in browser pages, often with an administrator who changes
 * something on one page and a caregiver whose page must show it without a reload. Pages mostly get
 * there as a user would, from the overview through the list of residents, and then switch between
 * the parts of the facesheet by their buttons. Where timing or the connection matters, a test
 * delays answers of the server or takes the page offline. Some lists are checked for their order,
 * too, since the most urgent entry has to come first.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import {
  button,
  choose,
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  goOffline,
  goOnline,
  goTo,
  open,
  overview,
  phone,
  test,
} from './app.ts';

/**
 * Messages with the role alertdialog are not found by this and are asked for separately, so a form
 * and the message above it can be told apart.
 */
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name });

/**
 * Waits for the overview before it uses the menu and for a heading of the facesheet before it
 * returns, so callers can click at once. Going by way of the list also leaves a page to go back
 * to, which the next test needs.
 */
async function openFacesheet(browser: Browser, who: string, resident: string, viewport = desktop) {
  const page = await open(browser, { as: who, viewport });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  await page.getByRole('link', { name: resident }).click();
  await expect(page.getByRole('heading', { name: 'Basic Information' })).toBeVisible();
  return page;
}

test('nobody reads "no allergies" before the allergies have come', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Harold Lindqvist');
  // Set only now, because an earlier delay could hold up the way to the first facesheet. A minute
  // keeps the answers away until the delay is lifted below.
  await page.request.post('/test/delay?ms=60000&path=residents');
  // Takes whichever of the two there is, since going back may be offered as a button or as a link.
  await button(page, 'Back')
    .or(page.getByRole('link', { name: 'Back' }))
    .click();
  await page.getByRole('link', { name: 'Ines Calloway' }).click();
  await button(page, 'MEDICAL').click();
  const allergies = page.locator('vrm-info-card', { has: page.getByRole('heading', { name: 'Allergies' }) });
  await expect(allergies.getByRole('status', { name: 'Loading' })).toBeVisible();
  // The loading sign has been seen before this. Without that, a count of zero would also hold on a
  // page that has drawn nothing yet.
  await expect(page.getByText('There are no allergies for this resident')).toHaveCount(0);
  // With the delay gone, the sentence that was wrong a moment ago has to appear, because this
  // resident really has no allergies.
  await page.request.post('/test/delay?ms=0');
  await expect(page.getByText('There are no allergies for this resident')).toBeVisible();
});

test('in an emergency, the most urgent contact comes first, and what was known stays in sight without a connection', async ({
  browser,
  manager,
}) => {
  // The resident is picked by an active medication on hold, which both lists of medications
  // further down have to mention.
  const [{ residentId }] = (await manager.find('medications', { statusId: 'hold', active: true })).data;
  const residents = `/residents/${residentId}`;
  await manager.create('allergies', { residentId, name: 'Penicillin', typeId: 'medication', levelId: 'severe' });
  // The contacts from the existing data go first, so that the three new ones alone decide the
  // order.
  for (const { id } of (await manager.find('resident-contacts', { residentId })).data)
    await manager.remove('resident-contacts', id);
  // Created in the reverse of the expected order: a friend, an emergency contact, the primary
  // contact. A list that simply kept the order of creation would fail.
  for (const contact of [
    { firstName: 'Ada', lastName: 'Friend' },
    { firstName: 'Bea', lastName: 'Niece', isEmergency: true },
    { firstName: 'Carl', lastName: 'Son', isPrimary: true },
  ])
    await manager.create('resident-contacts', { residentId, ...contact });

  const page = await open(browser, { as: 'caregiver', viewport: phone, path: `${residents}/facesheet` });
  await button(page, 'CONTACTS').click();
  // An array fixes both number and order, so a fourth match would fail just like two in the wrong
  // places.
  await expect(page.getByRole('listitem').getByText(/Friend|Niece|Son/)).toHaveText([
    'Carl Son',
    'Bea Niece',
    'Ada Friend',
  ]);
  await page.getByRole('link', { name: 'Meds', exact: true }).click();
  await expect(page.getByText('Not listed: 1 medication on hold')).toBeVisible();
  await page.getByRole('link', { name: 'MAR', exact: true }).click();
  // The same sentence stood on the page before. Without a look at the address, the text of the
  // page just left could pass for that of the new one.
  await expect(page).toHaveURL(/mar/);
  await expect(page.getByText('Not listed: 1 medication on hold')).toBeVisible();

  // The medical part has not been opened on this page so far. The allergy must therefore have been
  // loaded along with the rest while there was a connection.
  await goOffline(page);
  await page.getByRole('link', { name: 'Facesheet', exact: true }).click();
  await button(page, 'MEDICAL').click();
  await expect(page.getByText('What you see may be incomplete or out of date.')).toBeVisible();
  await expect(page.getByText('Penicillin')).toBeVisible();
  // That a list is empty can't be known without the server, so no sentence of this kind may appear
  // offline. The allergy is awaited first, so that the part has been drawn.
  await expect(page.getByText(/^There (are|is) no /)).toHaveCount(0);
  await button(page, 'CONTACTS').click();
  await expect(page.getByText('Carl Son')).toBeVisible();
});

test('what is written down about a resident is on the screens of others at once', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Ines Calloway', phone);
  const other = await openFacesheet(browser, 'caregiver', 'Ines Calloway');
  for (const one of [page, other]) await button(one, 'MEDICAL').click();
  // Shows that the other page has finished loading and starts empty, so what appears there later
  // can only be the new entries.
  await expect(other.getByText('There are no allergies for this resident')).toBeVisible();

  await button(page, 'Add to Allergies').click();
  await button(page, 'Food').click();
  await expect(dialog(page, 'Food Allergy')).toBeVisible();
  await button(page, 'Severe').click();
  // The tags must come out as they were typed. Taken as markup they would vanish from the name,
  // and the exact name on the other page would not be found.
  await fill(page, { Name: 'Walnuts <b>raw</b>' });
  await button(page, 'Create').click();
  await expect(other.getByRole('button', { name: 'Walnuts <b>raw</b>', exact: true })).toBeVisible();
  await expect(dialog(page, 'Food Allergy')).toBeHidden();

  await button(page, 'Add to Allergies').click();
  await fill(page, { Name: 'Aspirin' });
  await button(page, 'Create').click();
  // No severity was chosen this time, so "Mild" is what the form gives by itself.
  await expect(other.getByRole('listitem').filter({ hasText: 'Aspirin' })).toContainText('Mild');
  // the severe one stands first
  await expect(other.getByRole('listitem').first()).toContainText('Walnuts');

  for (const one of [page, other]) await button(one, 'CONTACTS').click();
  await button(page, 'Add to Family & Friends').click();
  await choose(page, 'Relationship', 'Sister');
  await fill(page, { 'First Name': 'Marta', 'Last Name': 'Calloway', Email: ' marta@example.org ' });
  await page.getByRole('checkbox', { name: 'Emergency Contact' }).check();
  // The index picks the field that the click before it has just added. The first number has ten
  // digits and the second only nine, so the form is refused because of the second.
  for (const [at, number] of ['2135550180', '213555019'].entries()) {
    await button(page, 'Add Phone').click();
    await fieldOf(page, 'Phone Number').nth(at).fill(number);
  }
  await button(page, 'Create').click();
  await expect(page.getByRole('alertdialog', { name: 'Validation Error' })).toBeVisible();
  await button(page, 'Ok').click();
  const second = fieldOf(page, 'Phone Number').nth(1);
  // Closing the message leads to the field that is wrong, and the reason is attached to it as its
  // description, so a screen reader can tell it, too.
  await expect(second).toBeFocused();
  await expect(second).toHaveAccessibleDescription('Must be a 10 digit phone number');
  // Now ten digits, and with hyphens, which must not count against the length.
  await second.fill('213-555-0190');
  await choose(page, 'Phone Type', 'Work');
  await button(page, 'Create').click();

  await button(other, 'Marta Calloway').click();
  await expect(dialog(other, 'Contact Info')).toBeVisible();
  await expect(other.getByRole('link', { name: 'marta@example.org' })).toBeVisible();
  // Formatted for reading but dialled as bare digits: 2135550180 is shown as (213) 555-0180, and
  // the link keeps the digits alone.
  await expect(other.getByRole('link', { name: '(213) 555-0180' })).toHaveAttribute('href', 'tel:2135550180');
  await expect(other.getByRole('listitem').filter({ hasText: '0190' })).toContainText('Work');
});

test('a new picture of a resident is seen by others', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Ines Calloway', phone);
  const other = await openFacesheet(browser, 'caregiver', 'Ines Calloway');
  const picture = other.locator('vrm-general-facts img');
  await expect(picture).toHaveAttribute('src', /avatar-female/);
  await button(page, 'Change profile picture').click();
  // The waiting begins before the click, since the event could otherwise pass with nobody
  // listening. The promise is awaited only when the file is handed over.
  const gallery = page.waitForEvent('filechooser');
  await button(page, 'Add From Gallery').click();
  // A screenshot is a genuine PNG of a size that can be cropped, and the test needs no image file
  // of its own.
  const buffer = await page.screenshot();
  await (await gallery).setFiles({ name: 'Ines.png', mimeType: 'image/png', buffer });
  await expect(dialog(page, 'Crop Picture')).toBeVisible();
  await button(page, 'Crop').click();
  await expect(page.getByText('Profile picture updated successfully')).toBeVisible();
  await expect(picture).toHaveAttribute('src', /\/files\//);
  // The address would also be there for a picture that can't be loaded. The natural width is 0
  // until the browser has the image, which is why it is asked repeatedly.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
});

test('whoever cares for a resident is switched on and off, and others see it', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Ines Calloway', phone);
  const other = await openFacesheet(browser, 'caregiver', 'Ines Calloway');
  for (const one of [page, other]) await button(one, 'CONTACTS').click();
  await button(page, 'Manage Medical Professionals').click();
  await page.getByRole('switch', { name: 'Omar Reyes (Physician)' }).click();
  await expect(button(other, 'Omar Reyes')).toBeVisible();
  await button(page, 'Medical Professional').click();
  await choose(page, 'Type', 'Dentist');
  await fill(page, { 'First Name': 'Ada', 'Last Name': 'Quill' });
  await button(page, 'Create').click();
  const added = page.getByRole('switch', { name: 'Ada Quill (Dentist)' });
  // on, off, on: what counts is where it stands in the end
  for (let press = 0; press < 3; press++) await added.click();
  await button(page, 'Done').click();
  // Visible for the other user only if the last of the three presses has won.
  await expect(button(other, 'Ada Quill')).toBeVisible();

  await button(page, 'More options for Ada Quill').click();
  await page.getByRole('menuitem', { name: 'Set As Primary' }).click();
  await expect(other.getByRole('listitem').filter({ hasText: 'Ada Quill' })).toContainText('Primary');
  await button(page, 'More options for Omar Reyes').click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await button(page, 'Yes').click();
  await expect(button(other, 'Omar Reyes')).toBeHidden();
});

test('a form works by keyboard alone, and keeps what was typed while the line is down', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Mae Okonkwo');
  await button(page, 'MEDICAL').press('Enter');
  await button(page, 'Add to Diagnoses').press('Enter');
  await expect(dialog(page, 'Add Diagnosis')).toBeVisible();
  // Each key is awaited before the next, because the next one goes to whatever has the focus by
  // then.
  const keys = async (...all: string[]) => {
    for (const key of all) await page.keyboard.press(key);
  };
  // an empty form says what is missing, and leads there
  await fieldOf(page, 'Name').press('Enter');
  await expect(page.getByRole('alertdialog', { name: 'Form fields invalid' })).toBeVisible();
  // Tab reaches the button of the message and Enter presses it, which leads back to the field.
  await keys('Tab', 'Enter');
  await expect(fieldOf(page, 'Name')).toBeFocused();
  await expect(fieldOf(page, 'Name')).toHaveAccessibleDescription('Required');
  await page.keyboard.type('Gout');
  // Two Tabs lead from the name to a severity that Space presses, and two more to the notes.
  // "Moderate" and the text in the notes are checked below; one more control in between would
  // shift the count and break both.
  await keys('Tab', 'Tab', 'Space', 'Tab', 'Tab');
  await page.keyboard.type('Left foot');
  await expect(button(page, 'Moderate')).toHaveAttribute('aria-pressed', 'true');

  await goOffline(page);
  // From the notes, two Tabs lead to the button that sends the form, now without a connection.
  await keys('Tab', 'Tab', 'Enter');
  await expect(page.getByRole('alertdialog').getByText(/connection/)).toBeVisible();
  await keys('Escape');
  await expect(fieldOf(page, 'Notes')).toHaveValue('Left foot');
  await goOnline(page);
  // Nothing is typed again. What the list shows afterwards comes from the entries made before the
  // connection was lost.
  await button(page, 'Create').press('Enter');
  await expect(dialog(page, 'Add Diagnosis')).toBeHidden();
  await expect(page.getByRole('listitem').filter({ hasText: 'Gout' })).toContainText('Moderate');
});

test('the facesheet is there for everybody', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Harold Lindqvist');
  for (const part of ['GENERAL', 'MEDICAL', 'CONTACTS']) {
    await button(page, part).click();
    await expectAccessible(page);
  }
});

test('so are its forms', async ({ browser }) => {
  const page = await openFacesheet(browser, 'admin', 'Harold Lindqvist', phone);
  // The constant assertion keeps each entry a pair, so both names are typed as present when they
  // are taken apart.
  for (const [part, form] of [
    ['MEDICAL', 'Add to Allergies'],
    ['MEDICAL', 'Add to Diet'],
    ['CONTACTS', 'Add to Family & Friends'],
  ] as const) {
    await button(page, part).click();
    await button(page, form).click();
    await expect(page.locator('ion-modal').getByRole('heading', { level: 1 })).toBeVisible();
    await expectAccessible(page);
    await button(page, 'Close').click();
    // The form must be gone before the next round, where its heading could otherwise answer for
    // that of the next form.
    await expect(page.locator('ion-modal')).toHaveCount(0);
  }
});
