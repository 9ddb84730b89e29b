/*
 * Checks what reports print by reading the text back out of the PDFs. Most tests ask a running
 * server for a report by name, while others build sheets or blocks themselves and hand them to
 * print, to control where pages end. All share one server, its demo records and two signed-in
 * users. Changes to prescriptions, doctors, permissions and notes stay in place for the tests
 * below, so a new test has to fit in with what those above it leave behind.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { after, test } from 'node:test';
import { degrees, PDFBool, PDFDocument, PDFName } from '@cantoo/pdf-lib';
import type { Block } from '../../src/features/reports/print/blocks.ts';
import { ids } from '../demo/demo-facility.ts';
import { everywhere, serverIn } from '../records/access.ts';
import type { Key } from '../records/record-types.ts';
import type { Fields } from '../records/relations.ts';
import { pdf } from '../records/pdf.ts';
import { typeface } from '../records/typeface.ts';
import { startServer, type Client } from '../test/client.ts';
import { printedAt, textOfPdf } from '../test/pdf-text.ts';
import { reportSheets } from '../test/report-sheets.ts';

const server = await startServer();
after(() => server.stop());
// the server teaches Node.js to import from the app
const { print, useFonts } = await import('../../src/features/reports/print/paper.ts');
// Tests below also call print directly, not only through the server, so the fonts are set here
// before the first of them runs.
useFonts(typeface);
const { heading, headline, line, note, table, together } = await import('../../src/features/reports/print/blocks.ts');
const [admin, caregiver] = (await server.signedIn('admin', 'caregiver')) as [Client, Client];
/**
 * The time is fixed, so that a test can look for "on Jan 5, 2026" in the line that names the
 * resident.
 */
const frame = { time: 'Jan 5, 2026 at 3:05 PM', logo: await readFile('src/assets/images/report-logo.png') };
const { id: residentId } = (await admin.find('residents', { lastName: 'Lindqvist' })).data[0];

/**
 * Counts from now in steps of 86,400,000 ms and keeps the UTC date. On 2026-03-10, day(-29) is
 * 2026-02-09, so month covers 30 days with both ends.
 */
const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
const month = { startDate: day(-29), endDate: day(0) };
/**
 * The params come last, so a test can replace the usual resident with another id.
 */
const ask = (client: Client, reportName: string, params: object = {}) =>
  client.find('reports', { reportName, params: { residentId, ...params } });
async function read(client: Client, reportName: string, params?: object) {
  const { pdfPath } = await ask(client, reportName, params);
  return printedAt(pdfPath);
}

test('each of the ten reports prints the records of the resident', async () => {
  // Sorted by name, because the case of the care tasks below expects the title of this very item.
  const { id: carePlanItemId } = (await admin.find('care-plan-items', { residentId, $sort: { name: 1 } })).data[0];
  // Each case has the name of the report, its params and any number of texts that must be printed.
  // The texts run across cells and lines, so they also pin the order in which values are read.
  const cases: [reportName: string, params: object, ...texts: string[]][] = [
    ['resident-facesheet', {}, 'SSN: 000-10-0000', 'Penicillin Severe', 'Ingrid Lindqvist Daughter'],
    ['manual-med-sheet', { startDate: day(40), endDate: day(70) }, 'Lisinopril 10 mg', 'Acetaminophen', 'GIVEN AT'],
    ['simplified-medication-list', {}, 'Metformin 500 mg 500 mg daily at 8:00 AM, 8:00 PM'],
    ['mar-report', month, 'G DW', 'DW: Dana Whitlock (Caregiver)', 'Omitted Medications'],
    ['simplified-mar-report', month, 'One tablet every morning. Rx 7000100, Elena Marsh'],
    ['centrally-stored-report', month, 'Lisinopril 10 mg daily at 8:00 AM', '7000100 10 mg'],
    ['prn-report', month, 'Acetaminophen 500 mg Dana Whitlock'],
    ['care-task-report', { ...month, carePlanItemId, missedCareTasksOnly: 'false' }, 'Blood pressure before breakfast'],
    ['resident-logs', { ...month, logTypeId: 'bp' }, 'SYSTOLIC DIASTOLIC PULSE'],
    ['resident-events', { ...month, eventsFilters: '{"types":["medical-event"]}' }, 'Fall in the bathroom Accident'],
  ];
  for (const [reportName, params, ...texts] of cases) {
    const text = await read(admin, reportName, params);
    // The line naming the resident and the page number are expected of every report, in addition
    // to its own texts.
    for (const wanted of ['Generated for Harold Lindqvist, Room 104, DOB: Aug 3, 1941 on ', 'Page 1 of ', ...texts])
      assert.ok(text.includes(wanted), `${reportName} has no "${wanted}": ${text}`);
  }
  // An empty list of types means none of them. If it were taken for a missing filter, the
  // appointments would show up here.
  assert.doesNotMatch(
    await read(admin, 'resident-events', { ...month, eventsFilters: '{"types":[]}' }),
    /Appointments/,
  );
});

test('the sheet to fill in by hand says how much to give as needed, and until when', async () => {
  const [found] = (await admin.find('medications', { residentId, isPrn: true, genericName: 'Acetaminophen' })).data;
  const dose = { doseTypeId: 'value', doseMeasurementId: 'mg', dose: { value: '500' } };
  // The daily schedule starts in six days, so the period printed below, from yesterday until day
  // 20, has the as-needed dose at its beginning and the daily one later.
  const schedules = [
    { ...dose, frequencyTypeId: 'daily', times: [{ time: '08:00' }], dtstart: `${day(6)}T18:00:00.000Z` },
  ];
  const daily = { isPrn: false, schedules };
  await admin.patch('medications', found.id, daily, { $actions: [{ updateMedication: true }] });
  const text = await read(admin, 'manual-med-sheet', { startDate: day(-1), endDate: day(20) });
  // Only what follows the heading of the PRN section is matched, since the daily dose could also
  // be printed further up. Both halves must be there: the old range with its end, and the new dose
  // with its start.
  assert.match(
    text.split('PRN Medications')[1]!,
    /500 mg to 1,000 mg as needed until .* from .*: 500 mg daily at 8:00 AM/,
  );
});

test('a caregiver finds the papers for an emergency, and a report with the notes and events of all residents', async () => {
  const notes = 'Fell asleep late, asked for her son';
  // Dated one hour back, so the note lies in the past when the report is built.
  await admin.create('shift-notes', { residentId, notes, recordAt: new Date(Date.now() - 3_600_000).toISOString() });
  for (const [name, ...texts] of [
    ['Emergency Papers', 'Allergies', 'Penicillin', 'MEDICATION LIST', 'Lisinopril 10 mg', 'PRN Medications', 'Limits'],
    ['Notes and Events', notes, 'Fall in the bathroom', 'Appointments', 'Incident Reports'],
  ] as const) {
    // Looked up as the caregiver, so the test also fails if this role can't find the report
    // itself.
    const [residentReport] = (await caregiver.find('resident-reports', { name })).data;
    const sheets = await reportSheets(caregiver, { residents: { id: residentId }, residentReport });
    // Pages are joined, because it doesn't matter here on which of them a text ends up.
    const text = (await textOfPdf(await print(sheets, frame))).join(' ');
    for (const wanted of texts) assert.ok(text.includes(wanted), `${name} has no "${wanted}": ${text}`);
  }
});

test('an incident is in the report of the days on which it happened, also if it was written up later', async () => {
  // It happened 40 days ago but is created now, so the two dates lead to different reports.
  const report = {
    description: 'Fall',
    witnesses: 'Cook',
    incidentTypes: ['other'],
    occurredAt: `${day(-40)}T20:00:00Z`,
  };
  await admin.create('incident-reports', report, { $relations: { residents: [residentId] } });
  const eventsFilters = '{"types":["incident-report"]}';
  const of = (startDate: string, endDate: string) =>
    read(admin, 'resident-events', { startDate, endDate, eventsFilters });
  // One day more on either side of the incident keeps the result the same if 20:00 UTC falls on
  // another day in the facility's time zone.
  assert.match(await of(day(-41), day(-39)), /1 Incident Report found/);
  // Today is when the record was created. Finding it here would mean that the report goes by that
  // date.
  assert.match(await of(day(0), day(0)), /No incident reports found/);
});

test('an empty report says what there is none of, on one page', async () => {
  const { id: carePlanItemId } = (await admin.find('care-plan-items', { residentId })).data[0];
  const none = 'No sections of this report are switched on';
  // There are two ways to be empty: no type is chosen at all, or a section is chosen but has no
  // records. The care tasks are asked for from tomorrow on, when none can have been missed yet.
  for (const [reportName, params, text] of [
    ['resident-logs', { ...month, logTypeId: '' }, none],
    ['resident-events', { ...month, eventsFilters: '{"types":[]}' }, none],
    [
      'care-task-report',
      { startDate: day(1), endDate: day(2), carePlanItemId, missedCareTasksOnly: 'true' },
      'No Missed Care Tasks Found For',
    ],
  ] as const) {
    const printed = await read(admin, reportName, params);
    assert.ok(printed.includes(text) && printed.includes('Page 1 of 1'), printed);
  }
  // A third way to be empty: the logs and their first part are switched on, but every box of its
  // checklists is cleared. That has to read the same as a report without sections.
  const [withoutTypes] = await reportSheets(admin, {
    residents: { lastName: 'Voss' },
    setUp(configs) {
      for (const config of configs) config.isActive = config.id === 'logs';
      const activities = configs.find(({ id }) => id === 'logs')!.subReports![0]!;
      activities.isActive = true;
      for (const option of activities.options!)
        if (option.type === 'checklist') for (const box of option.options) box.isChecked = false;
    },
  });
  assert.equal(withoutTypes!.content.at(-1).text, none);
});

test("a doctor who was archived is no longer the resident's primary one", async () => {
  const links = await admin.find('resident-medical-professionals', { residentId, isPrimary: true });
  const { medicalProfessionalId } = links.data[0];
  // Read once before archiving, to prove that "Primary" is printed at all; otherwise its absence
  // afterwards would say nothing.
  assert.match(await read(admin, 'resident-facesheet'), /Resident Medical Professionals .* Primary/);
  await admin.patch('medical-professionals', medicalProfessionalId, { archivedAt: new Date().toISOString() });
  // The lookahead fails if "Primary" comes anywhere after the heading, while "Archived" must come
  // there.
  assert.match(await read(admin, 'resident-facesheet'), /Resident Medical Professionals (?!.* Primary).* Archived/);
});

test('without one permission, a report is refused or says what is withheld, never that there is none', async () => {
  const days = { startDate: day(-4), endDate: day(0) }; // long tables take long to lay out
  const eventsFilters = '{"types":["appointment","medical-event","incident-report"]}';
  const reports: [name: string, params?: object][] = [
    ['resident-facesheet'],
    ['manual-med-sheet', days],
    ['simplified-medication-list'],
    ['mar-report', days],
    ['centrally-stored-report', days],
    ['prn-report', days],
    ['care-task-report', days],
    ['resident-logs', { ...days, logTypeId: 'bp' }],
    ['resident-events', { ...days, eventsFilters }],
  ];
  // Counts what a reader would take for "there is none": a lone dash between spaces, or a phrase
  // like "No falls found". A text without any gives 0.
  const denialsIn = (text: string) => text.match(/ - | No [a-z ]+ (found|for)\b/gi)?.length ?? 0;
  const usual = new Map<string, number>();
  // The reports with all usual permissions are the measure, because the demo records have some
  // real gaps of their own.
  for (const [name, params] of reports) usual.set(name, denialsIn(await read(caregiver, name, params)));

  const [role] = (await admin.find('roles', { name: 'Caregiver' })).data;
  const { data: granted } = await admin.find('role-permissions', { roleId: role.id, $limit: 500 });
  // these nine print nothing of the others
  const isPrinted =
    /^(resident\.(?!reportC)|medication\.(medications|tasks|prn)|care|notebook|facility\.contacts|document\.inc).*\.view$/;
  // Only permissions that the role really has are tried, as removing one it lacks would test
  // nothing.
  const views = granted.map(({ permissionId }: Fields) => permissionId).filter((id: string) => isPrinted.test(id));
  const saying: string[] = [];
  for (const permissionId of views) {
    // Each permission is put back at the end of its round, so every report is read with exactly
    // one missing.
    await admin.remove('role-permissions', null, { roleId: role.id, permissionId });
    for (const [name, params] of reports) {
      // A refusal with 403 is a good answer and becomes an empty text, which has no denials and
      // passes the check below. Any other error fails the test.
      const text = await read(caregiver, name, params).catch((error) => {
        assert.equal(error.code, 403, `${name} without ${permissionId}: ${error.message}`);
        return '';
      });
      // More denials than usual mean that withheld records are passed off as records that don't
      // exist.
      assert.ok(denialsIn(text) <= usual.get(name)!, `${name} without ${permissionId}: ${text}`);
      if (text.includes('not permitted')) saying.push(`${name} ${permissionId}`);
    }
    await admin.create('role-permissions', { roleId: role.id, permissionId });
  }
  // The exact list is pinned, so a report that stops saying what it withholds fails here, as does
  // one that starts to. Both sides have to be in sorted order.
  assert.deepEqual(saying.sort(), [
    'centrally-stored-report facility.contacts.view',
    'manual-med-sheet facility.contacts.view',
    'manual-med-sheet medication.prn.view',
    'mar-report facility.contacts.view',
    'resident-facesheet facility.contacts.view',
    'resident-facesheet notebook.logs.view',
    'simplified-medication-list facility.contacts.view',
  ]);
});

test('a report shows only what its user may see', async () => {
  // The first test reads the number in full as the administrator, so it is the role that hides it.
  assert.match(await read(caregiver, 'resident-facesheet'), /SSN: \*\*\*-\*\*-\*\*\*\*/);

  const [role] = (await admin.find('roles', { name: 'Caregiver' })).data;
  // These two are not given back. The tests below read reports only as the administrator, who
  // doesn't have this role's permissions taken away.
  for (const permissionId of ['resident.contacts.view', 'medication.tasks.view'])
    await admin.remove('role-permissions', null, { roleId: role.id, permissionId });
  const text = await read(caregiver, 'resident-facesheet');
  assert.match(text, /Family and Friends: you don't have permission/);
  assert.doesNotMatch(text, /Ingrid/);
  // The facesheet can leave out one section and say so, but this report is refused as a whole.
  await assert.rejects(ask(caregiver, 'mar-report', month), { code: 403 });
});

test('its URL is signed, and it is no file that others could find', async () => {
  // Counts the stored files without the limits of one facility, so a report saved anywhere would
  // be noticed.
  const stored = () => server.work(everywhere, {}, (call) => call.count('files'));
  const before = stored();
  const { pdfPath } = await ask(admin, 'resident-facesheet');
  assert.equal((await fetch(pdfPath)).headers.get('content-type'), 'application/pdf');
  // One more letter in the path is enough to make the URL invalid.
  assert.equal((await fetch(pdfPath.replace('/files/', '/files/x'))).status, 404);
  assert.equal(stored(), before);
});

test('what can not be printed is refused', async () => {
  const foreign = { residentId: '00000000-0000-4000-8000-000000000000' };
  // Every JavaScript object inherits "constructor", so a plain lookup by name would find something
  // for it. The others lack their dates, have one without leading zeros, end before they start,
  // have broken JSON, or name a resident who can't be found.
  for (const [reportName, params] of [
    ['constructor', {}],
    ['mar-report', {}],
    ['mar-report', { startDate: '2026-1-1', endDate: '2026-02-01' }],
    ['mar-report', { startDate: '2026-02-02', endDate: '2026-02-01' }],
    ['resident-events', { ...month, eventsFilters: '{' }],
    ['resident-facesheet', foreign],
  ] as const)
    await assert.rejects(ask(admin, reportName, params), { code: 400 }, `${reportName} ${JSON.stringify(params)}`);
});

test('one file has every page numbered, names its resident, and carries filled forms behind', async () => {
  const form = await PDFDocument.create();
  const field = form.getForm().createTextField('Resident');
  // One page for each way a page can be turned, because a page number has to be readable on all
  // four.
  const turned = [0, 90, 180, 270].map((angle) => {
    const page = form.addPage([612, 792]);
    page.setRotation(degrees(angle));
    return page;
  });
  field.addToPage(turned[0]!, { x: 60, y: 600, width: 300, height: 24 });
  field.setText('Filled in by Łucja');
  // as by programs that leave drawing the text to the viewer
  form.getForm().acroForm.dict.set(PDFName.of('NeedAppearances'), PDFBool.True);
  // Saved without drawing the field, so its text is in the form's data but not on the page.
  // Reading it later proves that print has drawn it.
  const bytes = await form.save({ updateFieldAppearances: false });

  // Ninety rows are too many for one page, which the check of each below confirms.
  const rows = Array.from({ length: 90 }, (_, index) => index);
  const content = () => [table('Notes', [['Number', (row: number) => `row ${row}`]], rows)];
  const owners = ['Łucja Żółć', 'Nguyễn Thị Hương', 'Ольга Αθηνά'];
  const pages = await textOfPdf(
    await print(
      owners.map((owner) => ({ owner, content: content() })),
      { ...frame, attachments: [{ owner: owners[0]!, name: 'form.pdf', bytes }] },
    ),
  );
  // The four form pages come last and are left out of the count. With 10 pages in all, each of the
  // three owners has 2.
  const each = (pages.length - turned.length) / owners.length;
  assert.ok(each > 1);
  pages.forEach((text, index) => {
    // In that example, pages 0 and 1 belong to the first owner, and from index 6 on there is none,
    // so the form's pages are checked for their number only.
    const owner = owners[Math.floor(index / each)];
    assert.ok(text.includes(`Page ${index + 1} of ${pages.length}`), text);
    if (!owner) return;
    assert.ok(text.includes(`Generated for ${owner} on Jan 5, 2026`), text);
    // The title and the column heading must be repeated on every page that the table reaches.
    assert.match(text, /Notes NUMBER row/);
  });
  assert.match(pages.at(-turned.length)!, /Filled in by Łucja/);
  const all = pages.join(' ');
  // The space behind the number keeps "row 1" from matching "row 10". Three hits, one per owner,
  // mean that no row was lost or doubled where a page ends.
  for (const row of rows) assert.equal(all.split(`row ${row} `).length - 1, owners.length);
});

test('a file that is no PDF stops no report, which names it instead', async () => {
  const form = await PDFDocument.create();
  form.addPage();
  const [bytes, word] = [await form.save(), new TextEncoder().encode('PK a letter')];
  // Without object streams the page's entries are plain text and can be replaced. Latin-1 maps
  // each byte to one character and back, and the new word is as long as the old one, so nothing
  // else moves.
  const plain = Buffer.from(await form.save({ useObjectStreams: false })).toString('latin1');
  const owner = 'Harold Lindqvist';
  const attachments = [
    { owner, name: 'Fall in the hall.docx', bytes: word },
    { owner: 'Eleanor Voss', name: 'fall.pdf', bytes },
    { owner, name: 'damaged.pdf', bytes: bytes.slice(0, 99) },
    { owner, name: 'cut off.pdf', bytes: bytes.slice(0, -40) },
    { owner, name: 'no size.pdf', bytes: Buffer.from(plain.replace('/MediaBox', '/MediaBux'), 'latin1') },
  ];
  const pages = await textOfPdf(await print([{ owner, content: ['Events'] }], { ...frame, attachments }));
  // One page for the sheet, one that lists the four files that can't be used, and the single page
  // of the intact PDF.
  assert.equal(pages.length, 3);
  assert.match(
    pages[1]!,
    /Files Not Included .*Fall in the hall\.docx .*damaged\.pdf .*cut off\.pdf .*no size\.pdf .*Generated for Harold Lindqvist/s,
  );
});

test('a long word in any field breaks, and pushes nothing off the paper', async () => {
  // None has a space, so they fit into a narrow column only if they are broken inside.
  const words = [
    'doctor.marsh.of.cedar.hill@familymedicine.example.org',
    'https://portal.example.org/residents/lindqvist/2027/01/01/blood-pressure',
    'Donaudampfschifffahrtselektrizitaetswerke',
  ];
  const cases: [reportName: string, params: object, ...texts: [Key, string][]][] = [
    ['resident-facesheet', {}, ['allergies', 'notes'], ['diagnoses', 'notes'], ['residentDiets', 'notes']],
    ['simplified-medication-list', {}, ['medications', 'instructions']],
    ['mar-report', month, ['medications', 'sideEffects'], ['omittedMedications', 'notes']],
    ['prn-report', month, ['prns', 'reason'], ['prns', 'responseNotes']],
    ['resident-logs', { ...month, logTypeId: 'bp' }, ['bloodPressureLogs', 'notes']],
    ['resident-events', { ...month, eventsFilters: '{}' }, ['medicalEvents', 'notes'], ['appointments', 'description']],
  ];
  for (const [reportName, params, ...texts] of cases) {
    const before = await read(admin, reportName, params);
    // Written by the server within one facility instead of by a user. The words are added to what
    // a field holds, and an empty field gets just the words.
    server.work(serverIn(ids.organization, ids.A), {}, (call) => {
      for (const [key, field] of texts)
        for (const one of call.list(key, { residentId }) as Fields[])
          call.patch(key, one.id, { [field]: [one[field], ...words].filter(Boolean).join(' ') });
    });
    // A broken word has white space where it was split, so all of it is removed before searching.
    const after = (await read(admin, reportName, params)).replace(/\s/g, '');
    // page numbers and the time of printing are others now
    const values = before.split(' ').filter((value) => !/^(\d|\d+:\d\d)$/.test(value));
    // Everything printed before must still be there, so a long word may not push its neighbours
    // off the paper either.
    for (const value of [...values, ...words])
      assert.ok(after.includes(value), `${value} is missing in ${reportName}: ${after}`);
  }
});

test('letters that were joined in a PDF are printed one by one, in reports and forms', async () => {
  // Each escape is one character that stands for two letters, "fi" and "fl". The text read back
  // must have them apart.
  const copied = 'Stop after \ufb01ve days, or \ufb02uids 1,500 mL';
  // Reports and forms are made by two different functions, so both get the same text.
  for (const bytes of [await print([{ owner: 'Ada', content: [copied] }], frame), pdf('Form', [copied])])
    assert.match((await textOfPdf(bytes)).join(), /Stop after five days, or fluids 1,500 mL/);
});

test('a logo that is not what its name says, or is damaged, stops no report', async () => {
  const { facilityId } = (await admin.find('residents', { id: residentId })).data[0];
  const jpeg = Buffer.from('ffd8ffe000104a46494600010100000100010000', 'hex');
  // The first has the content of another image format behind its .jpg name. Both are uploaded as
  // image/jpeg, so neither the name nor the type gives the problem away.
  for (const [name, bytes] of Object.entries({ 'webp.jpg': Buffer.from('RIFF\x24\0\0\0WEBPVP8 '), 'cut.jpg': jpeg })) {
    const url = `data:image/jpeg;base64,${bytes.toString('base64')}`;
    await admin.patch('facilities', facilityId, {}, { $actions: [{ uploadAttachedFile: { url, filename: name } }] });
    // The facility's name must still be printed, and the last argument tells which of the two
    // files failed.
    assert.match(await read(admin, 'resident-facesheet'), /Alder House/, name);
  }
});

test('no page stays empty, wherever a report ends and however long its parts are', async () => {
  // Spaces from 620 to 714 in steps of 2 let the last note land just before, at and just after the
  // end of the page.
  const ends = Array.from({ length: 48 }, (_, index) => 620 + 2 * index);
  const printed = await textOfPdf(
    await print(
      ends.map((space) => ({
        owner: `after ${space}`,
        content: [{ text: 'the start', margin: [0, 0, 0, space] }, { columns: [{ stack: [note('the end')] }] }],
      })),
      frame,
    ),
  );
  // An empty page would have neither of the two words, only the line with the owner and the page
  // number.
  for (const text of printed) assert.match(text, /the (start|end)/);

  const lines = Array.from({ length: 90 }, (_, index) => `line ${index}`);
  const content = () => [headline('LOG REPORT'), heading('Notes'), together(...lines)];
  // Ninety lines can't be kept together on one page. They must start right below the headings
  // anyway, instead of leaving these alone, and two sheets must take exactly twice the pages of
  // one.
  for (const count of [1, 2]) {
    const sheets = Array.from({ length: count }, () => ({ owner: '', content: content() }));
    const pages = await textOfPdf(await print(sheets, frame));
    assert.equal(pages.length, 3 * count);
    assert.match(pages[0]!, /LOG REPORT Notes/);
  }
});

test('a heading stands on the page of what follows, wherever a page ends', async () => {
  const filler = (count: number) => Array.from({ length: count }, (_, index) => ({ text: `line ${index}` }));
  // together, because each of many sheets moves its own headings
  const printed = async (content: Block[], counts: readonly number[]) =>
    textOfPdf(
      await print(
        counts.map((count) => ({
          owner: `after ${count} lines.`,
          content: structuredClone([...filler(count), ...content]),
        })),
        frame,
      ),
    );
  const head = headline({ stack: ['LOG REPORT', line(1)] });
  const notes = table('Notes', [['Text', () => 'the first row']], [1, 2]);
  // From 66 to 79 lines in front, so that the end of the page falls at 14 successive places around
  // the headings.
  const counts = Array.from({ length: 14 }, (_, index) => 66 + index);
  for (const [content, next] of [
    [[head, heading('Nothing found for'), note('Behavior')], 'Behavior'],
    [[head, notes], 'the first row'],
  ] as const) {
    const pages = (await printed([...content], counts)).filter((text) => text.includes('LOG REPORT'));
    // One page per sheet has the title, so none was skipped by the filter and none printed it
    // twice.
    assert.equal(pages.length, counts.length);
    for (const text of pages) assert.ok(text.includes(next), text);
    // no heading moved without need
    assert.ok(pages.some((text) => text.includes('line 60')));
  }

  const [record] = await reportSheets(admin, {
    residents: { id: residentId },
    setUp: (configs) => configs.forEach((config) => (config.isActive = config.id === 'mar')),
  });
  // Only the first blocks of the real MAR report are used, behind 10 to 79 lines in steps of 3,
  // which makes 24 sheets.
  const pages = await printed(
    record!.content.slice(0, 4),
    [...Array(24).keys()].map((step) => 10 + 3 * step),
  );
  // For each page with the given text, tells whether the row of weekdays is on it too.
  const withCalendar = (text: string) =>
    pages.filter((page) => page.includes(text)).map((page) => page.includes('S M T W T F S'));
  for (const text of ['MAR REPORT', 'DW: Dana Whitlock']) {
    const found = withCalendar(text);
    // At least one page per sheet must have the text, because every() alone would also accept an
    // empty list.
    assert.ok(found.length >= 24 && found.every(Boolean), `${text} stands alone`);
  }
});
