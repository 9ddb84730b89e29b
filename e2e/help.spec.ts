/*
 * Drives the release notes and the page of experiments through a real browser. Whether someone who
 * comes back sees the notes hangs on a version kept in localStorage, which belongs to the browser
 * and not to the person who signs in. The first test therefore keeps one page for all its
 * sign-ins, and every return builds on what the one before has left in storage. The last test
 * sends each experiment through one shared round of opening, trying, an accessibility check and
 * the way back.
 */
import { readFileSync } from 'node:fs';
import { PDFDocument } from '@cantoo/pdf-lib';
import { expect, type Page } from '@playwright/test';
import { expectAccessible, fill, goTo, modalOf, open, phone, signIn, signOut, test } from './app.ts';

const notes = (page: Page) => modalOf(page, "What's New");
/**
 * The value under this key is JSON, so a version stands there with its quotes: written as "4.12.3"
 * and read with JSON.parse.
 */
const SETTING = 'verimo.RELEASE_NOTES_APP_VERSION';

/** Who signs in after the app was updated from another version. */
async function comeBack(page: Page, who: string, version?: string) {
  // Has to come before the reload, so that the app starts with the changed value. Without a
  // version, whatever the app stored last stays in force.
  if (version) await page.evaluate(([key, text]) => localStorage.setItem(key!, text!), [SETTING, `"${version}"`]);
  await page.reload();
  await signIn(page, who);
  await page.waitForURL('**/dashboard/overview');
}

test('after an update, the first of two people on a phone reads what is new', async ({ browser }) => {
  const page = await open(browser, { viewport: phone, about: 'announcements' });
  const news = modalOf(page, 'New/Unread Announcements');
  const closeNews = () => news.getByRole('button', { name: 'Close', exact: true }).click();
  // The announcements go first because the notes only show once they are closed. With no modal
  // left, the menu can be reached for signing out, which the next comeBack needs.
  const nothingNew = async () => {
    await closeNews();
    await expect(page.locator('ion-modal')).toHaveCount(0);
    await signOut(page);
  };
  // on a new phone, and after a patch
  await comeBack(page, 'caregiver');
  await nothingNew();
  // The app has stored its own version by now, so the test follows whatever is running. From
  // 4.12.3 it takes 4 and 12: 4.12.99 then differs in the patch alone, and 4.11.9 is an earlier
  // minor version.
  const running = await page.evaluate((key) => localStorage.getItem(key), SETTING);
  const [major, minor] = JSON.parse(running!).split('.').map(Number);
  await comeBack(page, 'caregiver', `${major}.${minor}.99`);
  await nothingNew();

  await comeBack(page, 'caregiver', `${major}.${minor - 1}.9`);
  await expect(news).toBeVisible();
  // Both are due, but the notes wait behind the announcements instead of lying on top of them.
  await expect(notes(page)).toHaveCount(0);
  await closeNews();
  await expect(notes(page)).toContainText(`Release ${major}.${minor}`);
  await notes(page).getByRole('button', { name: 'Read More' }).click();
  await expectAccessible(page);
  // Putting the notes off leaves them due: the next comeBack sets no version and still expects
  // them.
  await notes(page).getByRole('button', { name: 'Show Me Later' }).click();
  await signOut(page);

  await comeBack(page, 'caregiver');
  await closeNews();
  // This ends it for the phone, not just for this person, so the second one to sign in meets no
  // notes.
  await notes(page).getByRole('button', { name: 'Got It!' }).click();
  await expect(notes(page)).toHaveCount(0);
  await signOut(page);
  // has read all announcements; notes in the way would keep the menu closed
  await comeBack(page, 'medications');
  await signOut(page);
});

test('the menu shows what is new at any time', async ({ browser }) => {
  const page = await open(browser, { as: 'caregiver' });
  await page.getByRole('button', { name: "What's New" }).click();
  await expect(notes(page)).toContainText('Release Highlights');
  // Who opens the notes from the menu has asked for them, so there is nothing to put off.
  await expect(notes(page).getByRole('button', { name: 'Show Me Later' })).toHaveCount(0);
  await notes(page).getByRole('button', { name: 'Got It!' }).click();
  await expect(notes(page)).toHaveCount(0);
});

test('every experiment opens, does what it shows, and leads back', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'admin' });
  await goTo(page, 'Experiments');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  // The steps come as a function because the accessibility check has to run on what they leave on
  // the screen, before the way back.
  const demo = async (name: string, tryOut: () => Promise<unknown>) => {
    await page.getByRole('link', { name, exact: true }).click();
    // Waits until the list is gone, so that tryOut can't act on the page that is being left.
    await expect(page.getByRole('heading', { name: 'Experiments' })).toHaveCount(0);
    await tryOut();
    await expectAccessible(page);
    await page.getByRole('link', { name: '<= Back to Experiments' }).click();
    await expect(page.getByRole('heading', { name: 'Experiments' })).toBeVisible();
  };

  await demo('OverlayService.Prompt()', async () => {
    await button('Open Prompt').click();
    await button('Submit').click();
    // Nothing was typed, so this is the text the prompt opens with. The quotes are part of what
    // the page shows.
    await expect(page.getByRole('status')).toHaveText('"keep"');
  });
  await demo('Signature Pad', async () => {
    await button('Show Signature Pad').click();
    await page.getByRole('textbox').fill('Dana Whitlock');
    await button('Sign').click();
    await expect(page.getByRole('img', { name: 'Signature' })).toBeVisible();
  });
  await demo('Calendar', () => expect(page.locator('vrm-month-calendar .chip').first()).toBeVisible());
  await demo('Document Participant Manager', async () => {
    await button('Show the Document Participant Manager').click();
    await expect(modalOf(page, 'Manage Participants')).toContainText('Breakdown By Document');
    await button('Cancel').click();
  });
  await demo('California LIC-601', async () => {
    await button('Show CA LIC-601').click();
    await expect(page.locator('vrm-form-sheet')).toContainText('Dana Whitlock');
    // The form covers the experiment and has its own way back, which must be taken before demo can
    // find its link. Without exact, the name would also match '<= Back to Experiments'.
    await page.getByRole('link', { name: 'Back', exact: true }).click();
    await expect(button('Show CA LIC-601')).toBeVisible();
  });
  await demo('PDF Generation', async () => {
    const residentId = new URL(page.url()).pathname.split('/').at(-1)!;
    // 19 characters a thousand times, so 19,000. The change goes through the server while the page
    // is open, and the line after it waits until the page has the new text, or the file could be
    // made from the old one.
    await manager.patch('residents', residentId, { biography: 'Ferries and tides. '.repeat(1000) });
    await expect(page.getByText('Ferries and tides.')).toBeVisible();
    await page.getByRole('button', { name: 'Move Contacts up' }).click();
    // Listening starts together with the click, since a download that begins at once would be
    // missed by a wait that comes later.
    const [file] = await Promise.all([page.waitForEvent('download'), button('Convert').click()]);
    expect(file.suggestedFilename()).toBe('new-file.pdf');
    // the biography alone fills three
    const pdf = await PDFDocument.load(readFileSync(await file.path()));
    expect(pdf.getPageCount()).toBeGreaterThan(3);
  });
  await demo('Recursive Form', async () => {
    await button('Submit').click();
    await expect(page.getByText('Form is invalid')).toBeVisible();
    // The message has to be closed first, as the fields behind it are filled next.
    await page.getByRole('alertdialog').getByRole('button').click();
    await fill(page, { Name: 'Ada', Age: '30', Email: 'ada@example.org', Password: 'very-secret' });
    await page.getByLabel('Gender').click();
    await page.getByRole('option', { name: 'Female' }).click();
    await page.waitForTimeout(600); // a tap in the same place would belong to the one before
    await button('Submit').click();
    await expect(page.getByText('Form is valid')).toBeVisible();
    await page.getByRole('alertdialog').getByRole('button').click();
  });
  await demo('Text Editor', async () => {
    const text = page.getByRole('textbox', { name: 'Text', exact: true });
    const json = page.locator('pre');
    for (const [name, expected] of [
      ['Bold', '"bold"'],
      ['Underline', '"underline"'],
      ['Text Align Center', '"textAlign": "center"'],
      ['Check List', '"taskItem"'],
    ] as const) {
      // Three clicks select the whole paragraph, which the buttons then format. The formats add up
      // on the same text, and the check list comes last because its checkbox is used after the
      // loop.
      await text.getByText('Hello World!').click({ clickCount: 3 });
      await button(name).click();
      await expect(button(name)).toHaveAttribute('aria-pressed', 'true');
      await expect(json).toContainText(expected);
    }
    await text.getByRole('checkbox').check();
    await expect(json).toContainText('"checked": true');
    // One step back takes away the tick alone; the checkbox itself is still there to be looked at.
    await button('Undo').click();
    await expect(text.getByRole('checkbox')).not.toBeChecked();
  });
});
