/*
 * Sets up report templates, opens reports from the pages of a resident, and reads the PDF that the
 * user would keep. `generate` starts a report from its template, and `download` waits for the
 * viewer, saves the file and returns its name, its text page by page, and its raw bytes. `manager`
 * creates the conditions that a report has to mention, such as a medication on hold, a missing
 * permission or an attached file, before the report is generated. The checks then look at the
 * printed text rather than at the screen, except where no PDF can be made.
 */
import { readFile } from 'node:fs/promises';
import { PDFDocument, PDFName } from '@cantoo/pdf-lib';
import { expect, type Page } from '@playwright/test';
import { textOfPdf } from '../server/test/pdf-text.ts';
import { desktop, expectAccessible, fill, modalOf, open, overview, phone, test } from './app.ts';

const pdf = (page: Page) => page.getByRole('region', { name: 'PDF' });
/**
 * The click is narrowed to the list item that contains the template's name, because each template
 * has a button with the same label.
 */
const generate = (page: Page, template: string) =>
  page.getByRole('listitem').filter({ hasText: template }).getByRole('button', { name: 'Generate Report' }).click();
/** What the user keeps: the name of the file, and its text. */
async function download(page: Page) {
  await expect(pdf(page)).toBeVisible();
  // The wait for the download starts before the click and is awaited after it. Started later, it
  // could miss an event that has already fired.
  const saved = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download' }).click();
  const file = await saved;
  const bytes = await readFile(await file.path());
  return { name: file.suggestedFilename(), pages: await textOfPdf(bytes), bytes };
}

test('a template is set up, sorted without dragging, reopened unchanged, and printed for two residents', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'admin', viewport: phone, path: '/residents/reports' });
  await page.getByRole('button', { name: 'Add report' }).click();

  const order = () => page.getByRole('list', { name: 'Reports' }).locator('b').allInnerTexts();
  const builder = modalOf(page, 'Create New Report');
  await builder.getByRole('switch', { name: 'Medication List' }).click();
  await builder
    .getByRole('switch', { name: 'Allergies' })
    .or(builder.getByRole('button', { name: '8 more' }))
    .click();
  await builder.getByRole('switch', { name: 'Allergies' }).click();
  // Each step moves the report by one place and closes the menu, so the menu is opened again for
  // the second. Two steps take 'Medication List' from the third place to the first, ahead of
  // 'Facesheet' and 'Centrally Stored'.
  for (const step of ['Move Up', 'Move Up']) {
    await builder.getByRole('button', { name: 'Move Medication List' }).click();
    await page.getByRole('menuitem', { name: step }).click();
  }
  await expect
    .poll(async () => (await order()).slice(0, 3))
    .toEqual(['Medication List', 'Facesheet', 'Centrally Stored']);
  await expectAccessible(page);
  await builder.getByRole('button', { name: 'Next' }).click();
  await expect(builder.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await fill(page, { 'Report Name': 'Hospital transfer', 'Report Description': 'What the ambulance takes along' });
  await builder.getByRole('button', { name: 'Submit' }).click();
  await expect(builder).toHaveCount(0);

  await page.getByRole('button', { name: 'Hospital transfer', exact: true }).click();
  await expect(modalOf(page, 'Edit Report')).toBeVisible();
  await expect
    .poll(async () => (await order()).slice(0, 3))
    .toEqual(['Medication List', 'Facesheet', 'Centrally Stored']);
  await expect(page.getByRole('switch', { name: 'Allergies' })).toBeChecked();
  // nothing was changed, so nothing is asked
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(modalOf(page, 'Edit Report')).toHaveCount(0);

  await generate(page, 'Hospital transfer');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Select at least one resident')).toBeVisible();
  for (const name of ['Harold Lindqvist', 'Eleanor Voss']) await page.getByText(name).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  const { name, pages } = await download(page);
  expect(name).toBe('Hospital transfer.pdf');
  // Pages are numbered through the whole file and not anew for each resident. In a file of 4
  // pages, the one at index 2 says 'Page 3 of 4'.
  for (const [index, text] of pages.entries()) expect(text).toContain(`Page ${index + 1} of ${pages.length}`);
  // The resident who was selected second is printed first, so the order of the taps does not
  // decide the order in the file. The pattern also checks that the medication list comes before
  // the allergies, as sorted above.
  expect(pages[0]).toMatch(/Eleanor Voss.*MEDICATION LIST.*Allergies.*Generated for Eleanor Voss/);
  expect(pages.at(-1)).toContain('Generated for Harold Lindqvist');
  expect(pages.at(-1)).not.toContain('Eleanor');
});

test('every PDF button opens its report, also after a reload', async ({ browser, manager }) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  // One medication is put on hold, so that the simplified list has something to leave out and must
  // say so: 'Not listed: 1 medication on hold'.
  const [medication] = (await manager.find('medications', { residentId: id, active: true, isPrn: true })).data;
  const hold = { statusId: 'hold', heldAt: new Date().toISOString(), changeReason: 'Drowsy' };
  await manager.patch('medications', medication.id, hold, { $actions: [{ updateMedication: true }] });
  const page = await open(browser, { as: 'caregiver', viewport: desktop });
  await expect(overview(page)).toBeVisible();
  // An empty `option` stands for a button that opens no menu. The two paths with 'mar' or
  // 'notebook' in them need one more tap on View before the PDF appears.
  const buttons: [path: string, button: string, option: string, file: string, text: RegExp][] = [
    ['facesheet', 'More options for the facesheet', 'Facesheet PDF', 'resident_facesheet', /SSN: \*\*\*/],
    [
      'medications',
      'Reports',
      'Simplified Medication List',
      'simplified_medication_list',
      /MEDICATION LIST.*Not listed: 1 medication on hold/,
    ],
    ['medications/mar/summary', 'Reports', 'MAR Report', 'mar_report', /MAR REPORT/],
    ['notebook/blood-pressure', 'Print logs', '', 'resident_logs', /SYSTOLIC/],
  ];
  for (const [path, button, option, file, text] of buttons) {
    await page.goto(`/residents/${id}/${path}`);
    await page.getByRole('button', { name: button }).click();
    if (option) await page.getByRole('menuitem', { name: option, exact: true }).click();
    const view = page.getByRole('button', { name: 'View' });
    if (/mar|notebook/.test(path)) await view.click();
    await expect(pdf(page)).toBeVisible();
    // After the reload nothing is left in the page's memory, so the report has to be built again
    // from what the address says. `download` waits for the viewer a second time.
    await page.reload();
    const { name, pages } = await download(page);
    expect(name).toMatch(new RegExp(`^${file}-Harold-Lindqvist-Room-104-\\d{4}-\\d\\d-\\d\\d\\.pdf$`));
    expect(pages.join(' ')).toMatch(text);
  }
  await expectAccessible(page);

  // The first link has a month and a day without leading zeros, which are not taken as dates. In
  // the second, both dates are valid, but the start is one day after the end.
  for (const [wrong, reason] of [
    ['reportId=mar-report&startDate=2026-1-1&endDate=2026-02-01', 'This link is incomplete: no valid dates.'],
    ['reportId=mar-report&startDate=2026-02-02&endDate=2026-02-01', 'is after its end date.'],
    ['reportId=unknown', "This report doesn't exist."],
  ]) {
    await page.goto(`/view-report?residentId=${id}&${wrong}`);
    await expect(page.getByRole('alert')).toContainText(reason!);
  }
});

test('a report that the user may not see names itself and the resident, among others it says so on paper', async ({
  browser,
  manager,
}) => {
  const [role] = (await manager.find('roles', { name: 'Medication manager' })).data;
  const right = { roleId: role.id, permissionId: 'medication.tasks.view' };
  await manager.remove('role-permissions', null, right);
  const [template] = (await manager.find('resident-reports', { name: 'Monthly record for the physician' })).data;
  const setUp = (configs: object[]) => manager.patch('resident-reports', template.id, { configs });
  // With the MAR report as its only part, the template has nothing left that this user may see, so
  // a message appears in place of a PDF. `filter` returns a new array, and `template.configs`
  // keeps the full list for the second half.
  await setUp(template.configs.filter(({ id }: { id: string }) => id === 'mar'));
  const page = await open(browser, { as: 'medications', viewport: phone, path: '/residents/reports' });
  const printFor = async (resident: string) => {
    await generate(page, template.name);
    await page.getByText(resident).click();
    await page.getByRole('button', { name: 'Next' }).click();
    await page.getByRole('button', { name: 'Submit' }).click();
  };
  await printFor('Harold Lindqvist');
  await expect(page.getByText(/MAR Report for Harold Lindqvist, Room 104, .* could not be created/)).toBeVisible();
  await page.getByRole('button', { name: 'Ok' }).click();

  // With its other parts back, the template does give a PDF, and the refused part is named in it.
  // The last check makes sure that nothing of the resident from the first attempt is carried over.
  await setUp(template.configs);
  await printFor('Eleanor Voss');
  const { pages } = await download(page);
  expect(pages.join(' ')).toContain("MAR Report: you don't have permission to view these records");
  expect(pages.join(' ')).toContain('Generated for Eleanor Voss');
  expect(pages.join(' ')).not.toContain('Lindqvist');
});

/** A form as some programs save it: they leave it to the viewer to draw what was filled in. */
async function filledForm(text: string) {
  const document = await PDFDocument.create();
  const field = document.getForm().createTextField('Name');
  field.addToPage(document.addPage());
  field.setText(text);
  // `addToPage` has made the widgets together with their appearance streams, which are removed
  // here. Saving must not update appearances either, or the library would draw the changed field
  // itself, and the file would no longer depend on the reader to do it.
  for (const { dict } of field.acroField.getWidgets()) dict.delete(PDFName.of('AP'));
  return `data:application/pdf;base64,${await document.saveAsBase64({ updateFieldAppearances: false })}`;
}

test('an events report carries scans of incident reports behind it, in whatever format they are, and names the others', async ({
  browser,
  manager,
}) => {
  const { id } = await manager.create('residents', { firstName: 'Nell', lastName: 'Arden' });
  const [dateRange, on] = [{ type: 'preset', preset: 'past30Days' }, { isActive: true }];
  const events = { id: 'events', ...on, options: { dateRange }, subReports: [{ id: 'incidentReports', ...on }] };
  await manager.create('resident-reports', { name: 'Incidents', description: '', configs: [events] });
  const page = await open(browser, { as: 'admin', path: '/residents/reports' });
  const others: Record<string, string> = {
    docx: 'data:application/msword;base64,UEsDBA==',
    pdf: await filledForm('Łucja'),
  };
  for (const format of ['jpeg', 'png', 'webp', 'docx', 'pdf']) {
    const drawn = await page.evaluate((type) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 800 });
      canvas.getContext('2d')!.fillText(type, 50, 50);
      return canvas.toDataURL(type);
    }, `image/${format}`);
    // `toDataURL` falls back to PNG for a type it can't encode, so asking for 'image/docx' gives
    // 'data:image/png'. The check shows that the browser really made a JPEG, a PNG and a WebP, and
    // that just the other two formats come from `others`.
    const isPicture = drawn.startsWith(`data:image/${format}`);
    expect(isPicture).toBe(!others[format]);
    const url = others[format] ?? drawn;
    const report = { summary: format, description: 'Fall', witnesses: 'Cook', incidentTypes: ['other'] };
    const incident = await manager.create('incident-reports', report, { $relations: { residents: [id] } });
    // The incident report has a document of its own, which is found through its relation. The scan
    // is uploaded to that document, not to the incident report.
    const [{ documentId }] = (await manager.find('document-relations', { relationId: incident.id })).data;
    const $actions = [{ uploadAttachedFile: { url, filename: `signed.${format}` } }];
    await manager.patch('documents', documentId, {}, { $actions });
  }
  await generate(page, 'Incidents');
  await page.getByText('Nell Arden').click();
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  const { pages, bytes } = await download(page);
  expect(pages.join(' ')).toContain('5 Incident Reports found');
  expect(pages[1]).toMatch(/Files Not Included.*signed\.docx/s);
  // Three pictures and the one page of the form make 4 pages behind the 2 of the report itself.
  // The docx adds no page and is only listed.
  expect(pages).toHaveLength(6);
  expect(pages.join(' ')).toContain('Łucja');
  // DCTDecode is the PDF filter for JPEG data, so all three pictures are embedded as JPEG, the PNG
  // and the WebP included. 'latin1' turns each byte into one character, which makes binary data
  // searchable, and splitting at 3 matches gives 4 pieces, hence the minus 1.
  expect(bytes.toString('latin1').split('/DCTDecode').length - 1).toBe(3);
});
