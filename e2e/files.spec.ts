/*
 * Takes a fillable PDF through the browser and checks that typed values survive. One test follows
 * them through a resize, printing, a download and a second upload; the other through three ways in
 * which saving can fail. Both get their PDF from the same generated form, so the labels Patient,
 * Brand only and Refills tie the helpers to the assertions. The second test compares the stored
 * file id at each stage to tell whether the server has taken the file.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Page } from '@playwright/test';
import { PDFDocument } from '@cantoo/pdf-lib';
import { desktop, expectAccessible, goOffline, goOnline, open, overview, phone, test } from './app.ts';

/** A form as prescribers send it, with a field of each kind. */
async function formOf() {
  const document = await PDFDocument.create();
  const page = document.addPage([612, 792]);
  const form = document.getForm();
  page.drawText('Prescription', { x: 60, y: 720, size: 20 });
  form.createTextField('Patient').addToPage(page, { x: 60, y: 660, width: 300, height: 24 });
  form.createCheckBox('Brand only').addToPage(page, { x: 60, y: 620, width: 20, height: 20 });
  const refills = form.createDropdown('Refills');
  refills.addOptions(['0', '1', '2']);
  refills.addToPage(page, { x: 60, y: 570, width: 100, height: 24 });
  // The second page lies on its side, 792 by 612, so the form mixes both orientations.
  document.addPage([792, 612]).drawText('Second page', { x: 60, y: 500 });
  return Buffer.from(await document.save());
}

async function choose(page: Page, name: string, mimeType: string, buffer: Buffer) {
  // The wait starts before the click, since a chooser that opened first would be missed. It is not
  // awaited here, or the click would never come.
  const asked = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Browse Files' }).click();
  await (await asked).setFiles({ name, mimeType, buffer });
}

async function attach(page: Page, buffer: Buffer) {
  await choose(page, 'script.pdf', 'application/pdf', buffer);
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  // The visible field shows that the form has been drawn, so callers can fill it straight away.
  await expect(page.getByLabel('Patient')).toBeVisible();
}

test('what was filled into a PDF is there when it is opened again', async ({ browser, manager }) => {
  const [{ residentId, batchId }] = (await manager.find('medications', { genericName: 'Gabapentin', active: true }))
    .data;

  const page = await open(browser, { as: 'admin', viewport: phone });
  await expect(overview(page)).toBeVisible();
  // An init script applies only to documents loaded later, so it has to be registered before the
  // goto. It also runs in child frames, which is why a print started inside a frame is caught too.
  await page.addInitScript(() => {
    window.print = () => {
      const [{ naturalWidth, naturalHeight }] = document.images as unknown as [HTMLImageElement];
      // The size goes to the top window because the printing document may be a frame, while the
      // test evaluates in the main page.
      Object.assign(window.top!, { printed: [naturalWidth, naturalHeight] });
    };
  });
  await page.goto(`/residents/${residentId}/medications/${batchId}/info`);
  await choose(page, 'notes.txt', 'text/plain', Buffer.from('One tablet'));
  await expect(page.getByRole('row', { name: 'notes.txt' })).toContainText("File type 'text/plain' is not supported.");
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Ok', exact: true }).click();

  await attach(page, await formOf());
  await page.getByLabel('Patient').fill('Eleanor Voss');
  await page.getByLabel('Brand only').check();
  await page.getByLabel('Refills').selectOption('2');
  await expectAccessible(page);
  // pages are drawn anew in another size, and what was typed stays
  await page.setViewportSize(desktop);
  await expect(page.getByLabel('Patient')).toHaveValue('Eleanor Voss');

  // a letter page, in 150 dots to the inch
  await page.getByRole('button', { name: 'Print' }).click();
  // At 72 points to the inch, 612 points are 8.5 inches and give 1275 dots; 792 points are 11
  // inches and give 1650. Polling is needed because the image is made after the click.
  await expect.poll(() => page.evaluate('window.printed')).toEqual([1275, 1650]);

  const saved = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download' }).click();
  const file = await saved;
  expect(file.suggestedFilename()).toMatch(/\.pdf$/);
  // These bytes are uploaded again below, so the final assertions can only pass if the values are
  // in the PDF itself and not just in the page's state.
  const content = await readFile(await file.path());
  await page.locator('ion-modal').getByRole('button', { name: 'Close', exact: true }).last().click();
  await page.getByRole('button', { name: 'Leave' }).click(); // what was filled in is not saved here

  await page.getByRole('button', { name: 'Remove Script Image' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  // The patch comes after the old script is removed and before the new one is chosen, so that
  // drawing the reopened PDF fails. A reload before recover() would discard both the patch and the
  // way back.
  await page.evaluate(() => {
    const { prototype } = HTMLCanvasElement;
    const { getContext } = prototype;
    // what a browser answers that is out of memory
    prototype.getContext = () => null;
    Object.assign(window, { recover: () => void (prototype.getContext = getContext) });
  });
  await choose(page, 'script.pdf', 'application/pdf', content);
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  const failure = page.getByRole('alert').filter({ hasText: 'Page 1 can’t be displayed' });
  await expect(failure).toBeVisible();
  await expectAccessible(page);
  await page.evaluate('recover()');
  await failure.getByRole('button', { name: 'Try Again' }).click();
  await expect(page.getByLabel('Patient')).toHaveValue('Eleanor Voss');
  await expect(page.getByLabel('Brand only')).toBeChecked();
  await expect(page.getByLabel('Refills')).toHaveValue('2');
});

test('a PDF that could not be saved stays open with what was filled in, until it is stored', async ({
  browser,
  manager,
}) => {
  const [document] = (await manager.find('documents', { code: 'LIC 602A', status: 'new' })).data;
  const url = `data:application/pdf;base64,${(await formOf()).toString('base64')}`;
  const $actions = [{ uploadAttachedFile: { url, filename: 'form.pdf' } }];
  // The id returned here is the baseline: it must be unchanged after the first two failures and
  // different after the third.
  const { fileId } = await manager.patch('documents', document.id, {}, { $actions });
  const storedId = async () => (await manager.get('documents', document.id)).fileId;

  const page = await open(browser, { as: 'admin', path: `/residents/${document.residentId}/documents/${document.id}` });
  const switches = (path: string) => page.request.post(`/test/${path}`);
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await page.getByRole('button', { name: 'View', exact: true }).click();
  await page.getByLabel('Patient').fill('Eleanor Voss');

  await test.step('the server refuses it', async () => {
    await switches(`refuse?event=${encodeURIComponent('[Document Action Menu] Upload File')}`);
    await save.click();
    // This dismisses the report of the failure, not the PDF, whose field is still filled when it
    // is checked further down.
    await page.getByRole('button', { name: 'Cancel', exact: true }).click();
    // Lifts the refusal, so that the next step fails for its own reason.
    await switches('refuse');
  });
  await test.step('the connection breaks', async () => {
    await goOffline(page);
    await save.click();
    await expect(page.getByText('Nothing was changed.')).toBeVisible();
    await page.getByRole('button', { name: 'Cancel', exact: true }).click();
    await goOnline(page);
  });
  expect(await storedId()).toBe(fileId);
  await expect(page.getByLabel('Patient')).toHaveValue('Eleanor Voss');

  await test.step('it is stored, but the response is lost', async () => {
    // The delay is far longer than the step needs: the patch takes effect while its response is
    // still held back.
    await switches('delay?ms=60000&path=documents');
    // Emptied before the click, so that the patch made during setup cannot pass for the one that
    // this save causes.
    manager.heard.length = 0;
    await save.click();
    await manager.hears('documents patched');
    // Offline comes before the cut; the other way round, the page could reconnect in between and
    // receive its answer. The cut can still be posted, as page.request does not go through the
    // page's own network.
    await page.context().setOffline(true);
    await switches('cut');
    await expect(page.getByText('The server has not confirmed the file.')).toBeVisible();
    await page.getByRole('button', { name: 'Cancel', exact: true }).click();
    await goOnline(page);
    await switches('delay?ms=0');
  });
  await manager.signIn('admin');
  const stored = await storedId();
  // The page was told nothing, yet the file has been replaced. This new id is the reference for
  // the repeated save.
  expect(stored).not.toBe(fileId);

  await save.click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Saving again after a lost response must end well without storing the file a second time, so
  // the id stays the same.
  expect(await storedId()).toBe(stored);
  await page.getByRole('button', { name: 'View', exact: true }).click();
  await expect(page.getByLabel('Patient')).toHaveValue('Eleanor Voss');
});
