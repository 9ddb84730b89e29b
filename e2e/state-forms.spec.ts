/*
 * These browser tests follow documents of residents from a template through filling in and signing
 * to the stored record, the printed PDF and the email to an agency. `documentFrom` creates a
 * document and its signers through the server's client; staff then open it with `enter`, and
 * signers come through their emailed link with `visit`. Signing takes two steps: `draw` and
 * `confirmSignature` put a signature on the sheet, but it counts only after Save & Sign. Many
 * tests change the document through `manager` while a page holds unsaved answers, and then compare
 * what the page shows with what the server stored. Delays and refusals set through `/test/`
 * addresses stay in force until they are reset.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { textOfPdf } from '../server/test/pdf-text.ts';
import {
  button,
  desktop,
  emailsTo,
  expectAccessible,
  fieldOf,
  fill,
  linkFor,
  modalOf,
  open,
  phone,
  press,
  test,
} from './app.ts';
import { Keyboard } from './keyboard.ts';

/**
 * Goes along as the last argument of a client call, beside the data. Several patches here send
 * empty data, so the actions are their whole content.
 */
const act = (...$actions: object[]) => ({ $actions });

/** A new document of a resident, with the people who sign it. */
async function documentFrom(manager: Client, name: string, signers: Record<string, string> = {}) {
  // The templates used here come from this collection, so it has to be installed before one of
  // them is looked up.
  const [collection] = (await manager.find('library-collections', { name: 'Care and Incident Forms' })).data;
  const installed = { collectionIds: [collection.id], level: 'fac' };
  await manager.create('installed-library-collections', installed).catch(() => 'another test step has done so');
  // `name` may be a code such as `LIC 602A` or a plain name such as `Tuberculosis test`, for
  // papers that are asked for by name.
  const [template] = (await manager.find('document-templates', { $or: [{ code: name }, { name }] })).data;
  const nell = { firstName: 'Nell', lastName: 'Arden' };
  // Nell is reused when she exists, so a test that creates many documents gets one resident and
  // not many of the same name.
  const [known] = (await manager.find('residents', nell)).data;
  const more = { genderId: 'female', birthDate: '1940-05-06T00:00:00.000Z' };
  const resident = known ?? (await manager.create('residents', { ...nell, ...more }));
  // The content comes from the template through this action; the data itself names just the
  // resident.
  const creation = act({ createDocumentFromTemplate: { templateId: template.id } });
  const document = await manager.create('documents', { residentId: resident.id }, creation);
  const people = Object.entries(signers).map(([firstName, role]) => {
    const identity = { firstName, lastName: 'Moss', email: `${firstName.toLowerCase()}@example.org` };
    return {
      identity,
      participant: { documentId: document.id, role, signerIdentity: { ...identity, schemaVersion: 1 } },
    };
  });
  // The signers get their records first, then their part in the document, and the notification
  // comes last, since it sends the email whose link `visit` opens.
  const steps = [
    { createFacilityUsers: { facilityUsers: people.map(({ identity }) => identity) } },
    { manageParticipants: { create: people.map(({ participant }) => participant) } },
    {
      notifyParticipants: { participants: people.map(({ identity }) => ({ ...identity, documentIds: [document.id] })) },
    },
  ];
  // A document without signers is left as it was created, and no email goes out for it.
  if (people.length) await manager.patch('document-participants', null, {}, act(...steps));
  return { ...document, url: `/residents/${resident.id}/documents/${document.id}/form` };
}

/**
 * Waits for the sheet, so that a caller can fill in fields right away.
 */
async function enter(browser: Browser, who: string, url: string, viewport = desktop) {
  const page = await open(browser, { as: who, viewport, path: url });
  await expect(page.locator('vrm-form-sheet')).toBeVisible();
  return page;
}

/** With a link from an email, on a device that never signed in. */
async function visit(browser: Browser, who: string, viewport = phone, page?: Page) {
  // A test may hand in its own page, for instance one that has a session already or runs on a fake
  // clock; otherwise the visitor gets a fresh one.
  const visitor = page ?? (await open(browser, { viewport }));
  await visitor.goto(await linkFor(visitor, `${who.toLowerCase()}@example.org`, /^Documents from/));
  return visitor;
}
const openForm = async (page: Page) => {
  // Fits a portal that lists a single form: with several, the click would match more than one
  // button and fail, so the packet test picks its forms by code.
  await page.getByRole('button', { name: /^LIC/ }).click();
  await expect(page.locator('vrm-form-sheet')).toBeVisible();
};

const footer = (page: Page) => page.locator('vrm-form-sheet footer');
const save = async (page: Page, name = 'Save') => {
  await footer(page).getByRole('button', { name, exact: true }).click();
  // Text is compared with its case here, so "Unsaved Changes" doesn't pass for "Saved".
  await expect(footer(page)).toContainText('Saved');
};
/**
 * Opens the pad, makes sure that a mere tap leaves no ink, and then draws a line. `whileDrawing`
 * runs with the mouse button still down, so a caller can change answers or turn the device in the
 * middle of a stroke. The signature still has to be confirmed and saved afterwards.
 */
async function draw(page: Page, whileDrawing?: () => Promise<void>) {
  await page.getByRole('button', { name: /^Sign as/ }).click();
  await press(page, 'Draw');
  const canvas = page.locator('vrm-signature-pad canvas');
  await expect(canvas).toBeVisible();
  // The mouse works in coordinates of the page, so each position below is added to the corner of
  // the pad. The box can't be null, as the canvas has just been seen.
  const pad = (await canvas.boundingBox())!;
  // a tap alone is no signature
  await page.mouse.click(pad.x + 30, pad.y + 30);
  // A canvas that nobody has drawn on holds nothing but zero bytes, so a single byte other than
  // zero means ink.
  const isDrawn = await canvas.evaluate((element) => {
    const { width, height } = element as HTMLCanvasElement;
    return (element as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, height).data.some(Boolean);
  });
  expect(isDrawn).toBe(false);
  await page.mouse.move(pad.x + 30, pad.y + 60);
  await page.mouse.down();
  // Draws a zigzag of 20 points from x = 30 to x = 220. The remainder moves it up and down: x = 30
  // lies at 60 + 30 = 90, x = 40 at 60, x = 50 at 70.
  for (let x = 30; x < 230; x += 10) await page.mouse.move(pad.x + x, pad.y + 60 + (x % 40));
  await whileDrawing?.();
  await page.mouse.up();
}
const addressLabel = 'Address of Resident Or Representative Signing Document';
/**
 * The exact name keeps this apart from "Sign as …" and from "Save & Sign", which both contain the
 * word.
 */
const confirmSignature = (page: Page) => page.getByRole('button', { name: 'Sign', exact: true }).click();
const signed = (page: Page) => page.getByText('Document signed successfully!');

test('a representative and a physician sign through their links; staff see each signature, then nobody changes it', async ({
  browser,
  manager,
}) => {
  const document = await documentFrom(manager, 'LIC 602A', { Leila: 'residentRep', Omar: 'physician' });
  // Opened before anybody signs and never reloaded, so the signatures and the address have to
  // reach this page by themselves.
  const staff = await enter(browser, 'admin', document.url);
  const leila = await visit(browser, 'Leila');
  await expect(leila.getByText('0 / 2 signed')).toBeVisible();
  await expectAccessible(leila);
  await openForm(leila);
  await expectAccessible(leila);
  await fieldOf(leila, addressLabel).fill('18 Pine Street');
  await draw(leila);
  await expectAccessible(leila);
  await confirmSignature(leila);
  await footer(leila).getByRole('button', { name: 'Save & Sign' }).click();
  await expect(signed(leila)).toBeVisible();
  await expect(leila.getByText('1 / 2 signed')).toBeVisible();
  await expect(staff.getByRole('img', { name: 'Signature of Leila Moss' })).toBeVisible();
  await expect(fieldOf(staff, addressLabel)).toHaveValue('18 Pine Street');

  // Left unsaved on purpose, so that the form is completed while this answer exists on the staff's
  // page alone.
  await fieldOf(staff, 'Type of TB Test').fill('Skin test');
  const omar = await visit(browser, 'Omar', desktop);
  await openForm(omar);
  // a test without an answer is not signed as negative
  await expect(omar.getByRole('group', { name: 'TB Test Result' }).getByRole('button', { pressed: true })).toHaveCount(
    0,
  );
  // Omar works with the keyboard from here on, and types his signature instead of drawing it.
  const keys = new Keyboard(omar);
  await keys.use(button(omar, 'Sign as Omar Moss'), { most: 400 });
  await keys.write(fieldOf(omar, 'Type your signature'), 'Omar Moss');
  await keys.use(button(omar, 'Sign'));
  await keys.use(button(omar, 'Save & Sign'), { most: 400 });
  // Most questions are unanswered, so he is asked once more before the signature is final.
  await keys.use(button(omar.getByRole('alertdialog'), 'Sign'));
  await expect(signed(omar)).toBeVisible();
  await keys.expectFocus();

  await expect(footer(staff)).toContainText('Signed & Completed');
  // Nothing is left to type into after the last signature; the answers remain as text.
  await expect(staff.locator('vrm-form-sheet').getByRole('textbox')).toHaveCount(0);
  await expect(staff.getByText('18 Pine Street')).toBeVisible();
  // what was typed too late is not saved, and not lost from sight either
  await expect(staff.getByText('This form was completed while you were changing it.')).toBeVisible();
  await expect(staff.getByText('Skin test')).toBeVisible();
  await expectAccessible(staff);
  await staff.getByRole('button', { name: /^More options for LIC 602A/ }).click();
  await expect(staff.getByRole('menuitem', { name: 'Print Document' })).toBeVisible();
  await expect(omar.getByText('Everyone has signed this document.')).toBeVisible();
  await omar.getByRole('button', { name: /^More options/ }).click();
  // Once everybody has signed, no file may take the place of the form, although the menu itself
  // still opens.
  await expect(omar.getByRole('menuitem', { name: 'Upload File' })).toHaveCount(0);
});

test('a daughter and a physician complete a report on their phones, from the email on, and sign what they mean to', async ({
  browser,
  manager,
}) => {
  const { id } = await documentFrom(manager, 'LIC 602A', { Leila: 'residentRep', Omar: 'physician' });
  // Checks between confirming and saving that the hint about the missing last step lies in the
  // visible part of a phone's screen. Being somewhere further down the page would not be enough.
  const sign = async (page: Page) => {
    await draw(page);
    await confirmSignature(page);
    await expect(page.getByText('Not signed yet: tap "Save & Sign" below')).toBeInViewport();
    await press(footer(page), 'Save & Sign');
  };
  const leila = await visit(browser, 'Leila');
  await expect(leila.getByText('Waiting for your signature')).toBeVisible();
  await openForm(leila);
  await expect(leila.getByText('The physician fills in this report. You add your address, and sign.')).toBeVisible();
  // A single text box, her address: the rest of the report belongs to the physician and can't be
  // edited by her.
  await expect(leila.locator('vrm-form-sheet').getByRole('textbox')).toHaveCount(1);
  await fieldOf(leila, addressLabel).fill('18 Pine Street');
  await sign(leila);
  await expect(signed(leila)).toBeVisible();
  await expect(leila.getByText('You have signed')).toBeVisible();

  const omar = await visit(browser, 'Omar');
  await openForm(omar);
  await fieldOf(omar, 'Type of TB Test').fill('Skin test');
  // a call: the phone hides the page, and drops it without a question
  await omar.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // No button was pressed: hiding the page has to be enough to store the answer, as nothing can be
  // asked once the phone drops it.
  await expect.poll(async () => (await manager.get('documents', id)).formData?.tbTestType).toBe('Skin test');
  await omar.reload();
  await expect(fieldOf(omar, 'Type of TB Test')).toHaveValue('Skin test');
  await sign(omar);
  const question = omar.getByRole('alertdialog');
  // The `s` flag lets the dots run across line breaks, because the question lists the sections
  // over several lines.
  await expect(question).toContainText(/^Unanswered Questions.*under Diagnoses and Conditions, .*Mental Condition, /s);
  await expect(question).toContainText('After your signature, nothing more can be added. Sign now?');
  await expectAccessible(omar);
  await press(question, 'Go Back');
  await answerAll(omar);
  // Nothing is drawn again after Go Back, so the confirmed signature has to survive while the open
  // questions are answered.
  await press(footer(omar), 'Save & Sign');
  await expect(signed(omar)).toBeVisible();
  await expect(omar.getByText('Everyone has signed this document.')).toBeVisible();
  const { formData, status } = await manager.get('documents', id);
  // What Leila saved and what Omar added are both in the completed record; his signature did not
  // overwrite her address.
  expect([formData.addressOfResident, formData.tbTestType, status]).toEqual([
    '18 Pine Street',
    'Skin test',
    'complete',
  ]);
});

/** Everything that is answered, in the order on screen. */
const answers = (page: Page) =>
  page.locator('vrm-form-sheet').evaluate((sheet) =>
    [...sheet.querySelectorAll<HTMLInputElement>('.sheet :is(input, textarea, [aria-pressed], [role=combobox])')].map(
      (control) => {
        // Ticking a checkbox doesn't change its `value`, so the state is read before anything
        // else.
        if (control.type === 'checkbox') return control.checked;
        // Buttons have an empty `value`, at which `??` would stop, so `aria-pressed` is asked
        // first. An empty text field stays an empty string, and the text counts just for elements
        // that have no `value` at all.
        return control.getAttribute('aria-pressed') ?? control.value ?? control.textContent!.trim();
      },
    ),
  );

/** Answers all questions, each a little differently. */
async function answerAll(page: Page) {
  // a full list has no button any more
  for (const add of (await page.getByRole('button', { name: /^Add / }).all()).reverse()) {
    // `all()` gives locators by position. Going from the last to the first, a button that vanishes
    // with a full list shifts only positions that are done already. Two clicks give a list more
    // than one item to keep.
    await add.click();
    await add.click();
  }
  await fillEmpty(page);
  await fillEmpty(page); // some questions follow from an answer
}
/** Yesterday: nobody has left before the admission, or will do so. */
const dayBefore = () =>
  new Date(Date.now() - 86_400_000).toLocaleDateString('en-CA', { timeZone: 'America/Los_Angeles' });
/**
 * The function runs inside the browser and can't see this module, so the day is handed in. Answers
 * depend on the position of a field, so that most differ and a swapped or lost one shows. Fields
 * that hold something are skipped, which lets `answerAll` run this twice without changing the
 * first answers.
 */
const fillEmpty = (page: Page) =>
  page.locator('vrm-form-sheet').evaluate((sheet, day) => {
    const texts = sheet.querySelectorAll<HTMLInputElement>('.sheet :is(input:not([type=checkbox]), textarea)');
    texts.forEach((control, at) => {
      // An empty field and one that holds a lone 0 both count as unanswered, since removing one 0
      // leaves nothing; a 10 would leave 1 and is kept. Comboboxes are passed over.
      if (control.disabled || control.value.replace('0', '') || control.getAttribute('role') === 'combobox') return;
      // A date input takes its value as year, month and day with dashes, which is how `dayBefore`
      // writes it. The phone number has ten digits: the field at position 7 gets 2135551007.
      const sample: Record<string, string> = { date: day, time: '08:30', tel: `213555${String(1000 + at)}` };
      const isNumber = control.inputMode === 'decimal' || control.inputMode === 'numeric';
      // Numbers fall by one with each position and stop at 60: position 3 gets 96, position 50
      // gets 60 instead of 49. Heights get 5.
      const number = control.closest('vrm-height-input') ? 5 : Math.max(60, 99 - at); // diastolic after systolic
      const own = isNumber ? String(number) : `Answer ${at}`;
      control.value = sample[control.type] ?? own;
      // Setting `value` from a script fires no event, so the page would not notice the answer
      // without these.
      for (const name of ['input', 'change', 'blur']) control.dispatchEvent(new Event(name, { bubbles: true }));
    });
    // Picks a different option from group to group: with two options, the group at position 2 gets
    // the first and the one at position 3 the second. Where all buttons are disabled the remainder
    // is NaN, nothing is found, and `?.` skips the group.
    sheet.querySelectorAll('.sheet .segment:not(:has([aria-pressed=true]))').forEach((group, at) => {
      const options = group.querySelectorAll<HTMLButtonElement>('button:not(:disabled)');
      options[at % options.length]?.click();
    });
    // Clicked rather than set, so that the page's own handlers run.
    sheet.querySelectorAll<HTMLInputElement>('.sheet input[type=checkbox]:not(:checked)').forEach((box) => box.click());
  }, dayBefore());

const forms = ['601', '602A', '603', '605A', '613', '621', '624A', '625', '627C', '9172'];
test('each form shows on a phone what was answered, long lists included', async ({ browser, manager }) => {
  const page = await enter(browser, 'admin', (await documentFrom(manager, 'LIC 601')).url, phone);
  for (const form of forms)
    await test.step(form, async () => {
      // Every form starts as a new document, so no answer of an earlier step can be mistaken for
      // one that was saved here.
      await page.goto((await documentFrom(manager, `LIC ${form}`)).url);
      await expect(page.locator('vrm-form-sheet')).toBeVisible();
      await expectAccessible(page);
      await answerAll(page);
      const sendsReport = page.getByRole('checkbox', { name: /^Submit report/ });
      // `answerAll` has ticked this box too where a form has it. It is cleared because this test
      // is about saving, and a ticked box would have the report sent.
      if (await sendsReport.count()) await sendsReport.uncheck();
      // Read before saving, to be compared with what the page shows after the reload.
      const given = await answers(page);
      await expect(footer(page)).toContainText('Unsaved Changes');
      await save(page);
      await expect(footer(page)).not.toContainText('Unsaved Changes');
      await page.reload();
      await expect(page.locator('vrm-form-sheet')).toBeVisible();
      // Polled, since the sheet may be visible before its answers are filled in.
      await expect.poll(() => answers(page)).toEqual(given);
      // Loading the stored answers must not count as a change, or everybody who merely opens the
      // form would be asked to save it.
      await expect(footer(page).getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
    });
});

test('a half-filled form is saved and follows the records; a signature needs all answers', async ({
  browser,
  manager,
}) => {
  const { id, residentId, url } = await documentFrom(manager, 'LIC 603', { Leila: 'residentRep' });
  const page = await enter(browser, 'admin', url);
  // A locator, not an element: it finds the field again after the reload.
  const health = fieldOf(page, 'Describe overall health condition including any dietary limitations');
  await health.fill('Good');
  await save(page);
  // Changed in the resident's record and not in the form. The sheet has to show the new name and
  // still keep the answer that was saved before.
  await manager.patch('residents', residentId, { lastName: 'Arden-Moss' });
  await page.reload();
  await expect(page.locator('vrm-form-sheet').getByText('Nell Arden-Moss')).toBeVisible();
  await expect(health).toHaveValue('Good');

  const leila = await visit(browser, 'Leila');
  await openForm(leila);
  await draw(leila);
  await confirmSignature(leila);
  await press(footer(leila), 'Save & Sign');
  // Unlike in the physician's report, open questions can't be waved through here: the dialog
  // offers no way to sign regardless.
  await expect(leila.getByRole('alertdialog')).toContainText('some fields are invalid');
  await press(leila, 'Ok');
  // On a phone the first open question may be far away, so the page has to bring it into view.
  await expect(leila.getByText('Required').first()).toBeInViewport();
  // The refused signature has left the document as it was, still being filled in.
  expect((await manager.get('documents', id)).status).toBe('data');
});

test('an admission packet is created, answered and signed on phones, and printed with all of it', async ({
  browser,
  manager,
}) => {
  // Ł and Ż are not part of Latin-1, so the PDF text checked at the end shows whether such letters
  // survive printing.
  const resident = await manager.create('residents', { firstName: 'Łucja', lastName: 'Żółkiewska' });
  const admin = await open(browser, {
    as: 'admin',
    viewport: phone,
    path: `/residents/${resident.id}/documents/packets`,
  });
  await press(admin, 'Add packet');
  await admin.getByRole('menuitem', { name: 'Create Packet From Template' }).click();
  await modalOf(admin, 'Create From Template').getByRole('checkbox', { name: 'Admission Packet' }).check();
  await press(admin, 'Submit');
  await press(admin, 'More options for Admission Packet');
  await admin.getByRole('menuitem', { name: 'Manage Participants' }).click();
  const people = modalOf(admin, 'Manage Participants');
  // Dana is on the staff already and is found by her name. The others are unknown: their address
  // is typed, offered by a button that starts with "Add “", and completed with a name.
  const invite = async (role: string, name: string) => {
    await people.getByRole('combobox').click();
    await admin.getByRole('option', { name: role }).click();
    await people.getByRole('searchbox').fill(name === 'Dana' ? name : `${name.toLowerCase()}@example.org`);
    if (name === 'Dana') return people.getByRole('button', { name: /^Dana Whitlock/ }).click();
    await people.getByRole('button', { name: /^Add “/ }).click();
    await fill(admin, { 'First Name': name, 'Last Name': 'Żak' });
    await press(modalOf(admin, 'Name and Email'), 'Submit');
  };
  await invite("Resident's Representative", 'Leila');
  await invite('Physician', 'Omar');
  await invite("Facility's Representative", 'Dana');
  await press(people, 'Save & Notify');
  // The dialog has to be gone before anybody looks for an email, as closing it marks the end of
  // Save & Notify.
  await expect(people).toHaveCount(0);

  // `answersFirst` is false where somebody else fills in the form and this person just signs.
  // `leavesOut` expects the question about unanswered fields and signs in spite of it.
  const sign = async (page: Page, answersFirst = true, leavesOut = false) => {
    await expect(page.locator('vrm-form-sheet')).toBeVisible();
    if (answersFirst) await answerAll(page);
    await draw(page);
    await confirmSignature(page);
    await press(footer(page), 'Save & Sign');
    if (leavesOut) await press(page.getByRole('alertdialog', { name: 'Unanswered Questions' }), 'Sign');
    await expect(signed(page)).toBeVisible();
  };
  // Dana signs from her own account, not through an emailed link like the other two.
  const dana = await open(browser, {
    as: 'caregiver',
    viewport: phone,
    path: `/residents/${resident.id}/documents`,
  });
  await dana.getByRole('link', { name: /^LIC 625/ }).click();
  await dana.getByRole('link', { name: 'Form', exact: true }).click();
  // The plan has to be written before a relative can sign it, so Dana comes before Leila. Omar
  // fills in and signs the physician's report before her for a similar reason.
  await sign(dana);
  const omar = await visit(browser, 'Omar');
  await openForm(omar);
  await sign(omar);
  const leila = await visit(browser, 'Leila');
  for (const code of ['LIC 601', 'LIC 602A', 'LIC 625']) {
    await leila.getByRole('button', { name: new RegExp(`^${code}`) }).click();
    // Of the three forms, LIC 601 is the one that Leila fills in herself; in the others she adds
    // her signature to what has been written.
    const isHers = code === 'LIC 601';
    await sign(leila, isHers, isHers); // a list stays without a choice
    // Signing leads back to the list, which has to be there before the next form can be picked
    // from it.
    await expect(leila.getByRole('heading', { name: 'Documents Portal' })).toBeVisible();
  }
  await expect(leila.getByText('3 / 3')).toBeVisible();

  // The people whose names and signature images the printed file of each form has to contain.
  const signers = {
    'LIC 601': ['Leila Żak'],
    'LIC 602A': ['Omar Żak', 'Leila Żak'],
    'LIC 625': ['Dana Whitlock', 'Leila Żak'],
  };
  for (const [code, names] of Object.entries(signers)) {
    const [document] = (await manager.find('documents', { residentId: resident.id, code })).data;
    expect(document.status).toBe('complete');
    // The stored file is reached through an address that the server hands out on request.
    const { url } = await manager.get('files', document.fileId, act({ getUrl: true }));
    const bytes = await (await admin.request.get(url)).body();
    const text = (await textOfPdf(bytes)).join(' ');
    expect(text).toContain('Łucja Żółkiewska');
    for (const name of names) expect(text).toContain(`Signed by ${name}`);
    // Latin-1 turns each byte into one character, so binary data can be searched as text.
    // Splitting at two images gives three parts, hence the minus one; there has to be one image
    // per signer.
    expect(bytes.toString('latin1').split('/Subtype /Image').length - 1).toBe(names.length);
    // Finds the values that `fillEmpty` wrote, such as `"Answer 12"`, wherever they are nested,
    // and takes them without the quotes.
    const given = JSON.stringify(document.formData).match(/(?<=")Answer \d+(?=")/g)!;
    // Guards the loop that follows: with few or no answers it would pass without having compared
    // much.
    expect(given.length).toBeGreaterThan(10);
    // The word boundary keeps `Answer 1` from being found inside `Answer 12`.
    for (const answer of given) expect(text).toMatch(new RegExp(`${answer}\\b`));
  }
});

test('no answer is lost: neither by colleagues nor by a server that is down, nor by leaving', async ({
  browser,
  manager,
}) => {
  const { id, url } = await documentFrom(manager, 'LIC 9172');
  const page = await enter(browser, 'admin', url);
  const mine = fieldOf(page, 'List prescription medicine');
  await mine.fill('Lisinopril');
  // The colleague answers two other questions while the first one is still unsaved. Their answers
  // have to come in without touching it.
  await manager.patch('documents', id, { formData: { medicalHistory: 'Stroke', mentalStatus: 'Calm' } });
  await expect(fieldOf(page, "Describe client's medical history and/or conditions")).toHaveValue('Stroke');
  await expect(mine).toHaveValue('Lisinopril');
  await expect(footer(page)).toContainText('Unsaved Changes');

  const event = '[Document Details Form Page] Update Document Form';
  // From now on the server refuses this one event, until the same address is called without a
  // name.
  await page.request.post(`/test/refuse?event=${encodeURIComponent(event)}`);
  const question = page.getByRole('alertdialog');
  await page.getByRole('link', { name: 'Details' }).click();
  await expect(question).toContainText('Save them before leaving?');
  await page.keyboard.press('Escape'); // is no "No"
  await expect(question).toHaveCount(0);
  await expect(mine).toHaveValue('Lisinopril');
  await page.getByRole('link', { name: 'Details' }).click();
  await question.getByRole('button', { name: 'Yes' }).click();
  // The save that was to precede leaving has failed, so the page must stay, with the answer still
  // in its field.
  await expect(question).toContainText('Refused for a test');
  await question.getByRole('button', { name: 'Ok' }).click();
  await expect(mine).toHaveValue('Lisinopril');
  await page.request.post('/test/refuse');
  await save(page);
  const { formData, status } = await manager.get('documents', id);
  // One save sends the answer typed here and keeps the two that came from the colleague.
  expect([formData.medications, formData.medicalHistory, formData.mentalStatus, status]).toEqual([
    ...['Lisinopril', 'Stroke', 'Calm', 'data'],
  ]);
  // a colleague changes it, and changes it back
  for (const medications of ['Aspirin', 'Lisinopril']) {
    // The field holds nothing unsaved now, so it follows both changes. Ending on the first value
    // again must not leave the form marked as changed.
    await manager.patch('documents', id, { formData: { ...formData, medications } });
    await expect(mine).toHaveValue(medications);
  }
  await expect(footer(page)).not.toContainText('Unsaved Changes');
  // With nothing unsaved, leaving asks no question this time.
  await page.getByRole('link', { name: 'Details' }).click();
  await page.waitForURL('**/info');
});

test('an item that was added to a list is there once after it was saved, and stays beside that of a colleague', async ({
  browser,
  manager,
}) => {
  const { id, url } = await documentFrom(manager, 'LIC 621');
  const page = await enter(browser, 'admin', url);
  // Reads the descriptions in the order on screen. An empty one at the end is the blank row for
  // the next item.
  const items = () =>
    fieldOf(page, 'Description').evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value));
  await fieldOf(page, 'Description').first().fill('Ring');
  await save(page);
  // The saved item comes back from the server and has to be recognised as the one on screen, or
  // Ring would stand there twice.
  await expect.poll(items).toEqual(['Ring', '']);
  const { formData } = await manager.get('documents', id);
  // The second item has an id of its own, so it is a new entry beside Ring and not a change of it.
  const propertyEntrusted = [...formData.propertyEntrusted, { id: crypto.randomUUID(), description: 'Watch' }];
  // `$was` carries the answers as they were read before this change, along with the new ones.
  await manager.patch('documents', id, { formData: { ...formData, propertyEntrusted } }, { $was: { formData } });
  await expect.poll(items).toEqual(['Ring', 'Watch', '']);
  await expect(footer(page)).not.toContainText('Unsaved Changes');
});

test('of two people who save at the same moment, both keep their answers, and nobody replaces one unasked', async ({
  browser,
  manager,
}) => {
  const { id, url } = await documentFrom(manager, 'LIC 601', { Leila: 'residentRep' });
  const staff = await enter(browser, 'admin', url);
  const leila = await visit(browser, 'Leila');
  await openForm(leila);
  const answer = async (page: Page, name: string, comments: string) => {
    // The label Name occurs in more than one part of the form, so the search is narrowed to the
    // section with this heading.
    const contacts = page.locator('section', { has: page.getByRole('heading', { name: /^Other Persons/ }) });
    await fieldOf(contacts, 'Name').fill(name);
    await fieldOf(page, 'Comments').fill(comments);
  };
  // Each adds another person to the same list, which can be joined, and writes a different
  // comment, which can't.
  await answer(leila, 'Ines', 'Call after 5 PM');
  await answer(staff, 'Tom', 'Call first');

  // she has loaded the stored answers, and has not sent hers yet
  await leila.request.post('/test/reads');
  // Holds back her save for 20 seconds, long enough for the staff's save to get in between her
  // reading and her writing.
  await leila.request.post('/test/delay?ms=20000&path=forms');
  await footer(leila).getByRole('button', { name: 'Save', exact: true }).click();
  // Waits until her page has read the stored answers. If the staff saved earlier, she would read
  // their answers straight away, and the case that this test is about would not occur.
  await expect
    .poll(async () => (await leila.request.post('/test/reads')).json())
    .toContain('[Documents Portal Form Shell Page] Fetch Document');
  await save(staff);
  await leila.request.post('/test/delay?ms=0');

  const question = leila.getByRole('alertdialog');
  // The stored comment stands before the arrow and hers after it. She is asked because saving
  // would replace what the staff wrote.
  await expect(question).toContainText('Comments (Additional Information): Call first → Call after 5 PM');
  await expectAccessible(leila);
  await question.getByRole('button', { name: 'Review First' }).click();
  await expect(leila.getByText('If you save, your answers replace theirs')).toBeVisible();
  await fieldOf(leila, 'Comments').fill('Call first, after 5 PM');
  await save(leila);
  await expect(fieldOf(staff, 'Comments')).toHaveValue('Call first, after 5 PM');
  const { formData } = await manager.get('documents', id);
  // Sorted, because it matters that both people are in the list, not who comes first.
  expect(formData.emergencyContacts.map(({ name }: { name: string }) => name).sort()).toEqual(['Ines', 'Tom']);
});

test.describe('on a device in New York', () => {
  // The visitor's browser runs three hours ahead of the facility's time in Los Angeles.
  test.use({ timezoneId: 'America/New_York' });

  test('a visitor picks the same day as the facility sees, and signs no answers that they have not seen', async ({
    browser,
    manager,
  }) => {
    const { id, url } = await documentFrom(manager, 'LIC 605A', { Leila: 'residentRep' });
    const leila = await visit(browser, 'Leila');
    await openForm(leila);
    await fieldOf(leila, 'Date').fill('2026-03-08');
    // on its side, the pad has another size
    await draw(leila, () => leila.setViewportSize({ width: phone.height, height: phone.width }));
    await confirmSignature(leila);
    await leila.setViewportSize(phone);
    // The pad changed its size in the middle of the stroke and back; the picture of the signature
    // must not have shrunk to nothing.
    const signature = leila.getByRole('img', { name: 'Your signature' });
    await expect.poll(async () => (await signature.boundingBox())?.width).toBeGreaterThan(50);
    const scan = { url: `data:image/png;base64,${Buffer.from('scan').toString('base64')}`, filename: 'consent.png' };
    const formData = { requestingName: 'County Hospital' };
    // Comes after the signature is confirmed and before it is sent, so Leila would be signing an
    // answer and a file that were not there when she drew.
    await manager.patch('documents', id, { formData }, act({ uploadAttachedFile: scan }));
    await footer(leila).getByRole('button', { name: 'Save & Sign' }).click();
    const question = leila.getByRole('alertdialog');
    // The dash in front of the arrow stands for a question that had no answer.
    await expect(question).toContainText('Name (Person or Agency Requesting Information): – → County Hospital');
    await expect(question).toContainText('The file of this form was added, replaced or removed');
    await expectAccessible(leila);
    await question.getByRole('button', { name: 'Review First' }).click();
    await expect(leila.getByRole('link', { name: 'View File' })).toBeVisible();
    // Review First has closed the question without signing, and the form now shows what the
    // colleague added.
    await expect(fieldOf(leila, 'Name').first()).toHaveValue('County Hospital');
    await footer(leila).getByRole('button', { name: 'Save & Sign' }).click();
    await expect(question).toContainText('Nothing is filled in under Client or Authorized Representative.');
    await press(question, 'Sign');
    await expect(signed(leila)).toBeVisible();
    // Midnight in Los Angeles, eight hours behind UTC, since the clocks change later that same
    // night. Midnight in New York would be 05:00 UTC, which the facility would still see as 9 PM
    // on March 7.
    expect((await manager.get('documents', id)).formData.date).toBe('2026-03-08T08:00:00.000Z');
    const staff = await enter(browser, 'admin', url);
    await expect(staff.getByText('Mar 8, 2026')).toBeVisible();
  });
});

test('whoever opens a link is its holder, even with a session, and an expired link shows no document', async ({
  browser,
  manager,
}) => {
  const { id, url } = await documentFrom(manager, 'LIC 625', { Leila: 'residentRep' });
  const [admin] = (await manager.find('facility-users', { email: 'admin@example.org' })).data;
  // The admin's account signs under another name, so the label of the button tells whether the
  // page acts for the session or for the link.
  const signerIdentity = { firstName: 'Robin', lastName: 'Vega', email: admin.email, schemaVersion: 1 };
  const participant = { documentId: id, facilityUserId: admin.id, role: 'facilityRep', signerIdentity };
  await manager.patch('document-participants', null, {}, act({ manageParticipants: { create: [participant] } }));
  const page = await enter(browser, 'admin', url);
  await expect(page.getByRole('button', { name: 'Sign as Robin Vega' })).toBeVisible();
  // The admin's own page opens the link, session included. From here on it has to act for Leila.
  await visit(browser, 'Leila', desktop, page);
  await openForm(page);
  await expect(page.getByText('The facility has not written this plan yet.')).toBeVisible();
  // There is no plan yet, so there is nothing that she could sign.
  await expect(page.getByRole('button', { name: /^Sign as/ })).toHaveCount(0);
  await manager.patch('documents', id, { formData: { mentalPlan: 'Walks' } });
  await page.reload();
  await expect(page.getByRole('button', { name: 'Sign as Leila Moss' })).toBeVisible();
  await expect(page.getByRole('button', { name: /Sign as Robin/ })).toHaveCount(0);
  // the facility writes the plan
  await expect(page.locator('vrm-form-sheet').getByRole('textbox')).toHaveCount(0);
  await expectAccessible(page);

  const [{ id: invited }] = (await manager.find('document-participants', { documentId: id, role: 'residentRep' })).data;
  // Renewing replaces the link, so the one that this page has used so far stops working.
  const renewal = { id: invited, duration: { value: 1, units: 'weeks' } };
  await manager.patch(
    'document-participants',
    null,
    {},
    act({ renewSigningToken: { participantRenewals: [renewal] } }),
  );
  await page.reload();
  await expect(page.getByText('This link has expired')).toBeVisible();
  // A link that no longer counts must not reveal whose document it was.
  await expect(page.getByText('Nell Arden')).toHaveCount(0);
  await expectAccessible(page);
  await page.goto('/document-form/death-report');
  await expect(page.getByRole('heading', { name: 'Form Not Found' }).last()).toBeVisible();
  await expectAccessible(page);
  await page.goto('/documents-portal');
  await expect(page.getByRole('heading', { name: 'Access Denied' })).toBeVisible();
});

test('what a visitor types is saved by itself; whose link was replaced is told, and keeps the rest in sight', async ({
  browser,
  manager,
}) => {
  const { id } = await documentFrom(manager, 'LIC 605A', { Leila: 'residentRep' });
  const leila = await open(browser, { viewport: phone });
  // Installed before the link is opened, so that the page's timers run on this clock from the
  // start.
  await leila.clock.install();
  await visit(browser, 'Leila', phone, leila);
  await openForm(leila);
  await fieldOf(leila, 'Relationship to Resident').pressSequentially('Daughter');
  // Passes the time after which typed answers are saved by themselves, without the test having to
  // wait for it. Nobody presses Save.
  await leila.clock.fastForward(31_000);
  await expect.poll(async () => (await manager.get('documents', id)).formData?.relationshipToResident).toBe('Daughter');

  // a colleague answers meanwhile, too: one question is the same
  const { formData } = await manager.get('documents', id);
  // `toAddress` is the question that Leila is about to answer as well; `requestingName` is one
  // that she leaves alone.
  const theirs = { toAddress: '1 Hill Road', requestingName: 'County Hospital' };
  await manager.patch('documents', id, { formData: { ...formData, ...theirs } });
  await fieldOf(leila, 'Address').first().pressSequentially('9 Bay Street');
  await fieldOf(leila, 'Name').last().pressSequentially('Leila Moss');
  await leila.clock.fastForward(31_000);
  const kept = async () => (await manager.get('documents', id)).formData;
  // Saving by itself must not decide a conflict: the colleague's address stays stored, while her
  // name, which nobody else has answered, goes through.
  await expect.poll(kept).toMatchObject({ ...theirs, clientOrAuthorizedRep: 'Leila Moss' });
  // Her own version of the address stays on the screen, although it was not stored.
  await expect(fieldOf(leila, 'Address').first()).toHaveValue('9 Bay Street');

  const [participant] = (await manager.find('document-participants', { documentId: id })).data;
  const renewal = { id: participant.id, duration: { value: 1, units: 'weeks' } };
  const renewed = act({ renewSigningToken: { participantRenewals: [renewal] } });
  // Replaces her link while the page is still open with the old one, so the next save is refused.
  await manager.patch('document-participants', null, {}, renewed);
  await fieldOf(leila, 'Address').last().pressSequentially('18 Pine Street');
  await leila.clock.fastForward(31_000);
  await expect(leila.getByRole('alertdialog')).toContainText('Open the newest link from your email');
  await press(leila, 'Ok');
  // What could not be sent is listed on the page, so that she can still read or copy it.
  const news = leila.locator('vrm-callout', { hasText: 'These answers could not be saved.' });
  await expect(news).toContainText('18 Pine Street');
  await expectAccessible(leila);
});

test('a visitor photographs a paper that has no form, and staff see it at once', async ({ browser, manager }) => {
  const document = await documentFrom(manager, 'Tuberculosis test', { Leila: 'editor' });
  // Staff watch the details page, which shows the file; a paper like this has no form to open.
  const staff = await open(browser, { as: 'admin', path: document.url.replace(/form$/, 'info') });
  await expect(staff.getByText('Drag a file here')).toBeVisible();
  const leila = await visit(browser, 'Leila');
  await leila.getByRole('button', { name: /^Tuberculosis test/ }).click();
  await expect(leila.getByText('You will need to upload the requested file instead.')).toBeVisible();
  await expectAccessible(leila);
  const picture = { name: 'test.png', mimeType: 'image/png', buffer: Buffer.from('picture') };
  await leila.locator('input[type=file]').first().setInputFiles(picture);
  const other = { uploadAttachedFile: { url: 'data:image/png;base64,AAAA', filename: 'other.png' } };
  // Another file arrives after Leila has picked hers and before she has sent it, so hers would
  // replace one that she has not seen.
  await manager.patch('documents', document.id, {}, act(other));
  await expect(staff.getByText('other.png')).toBeVisible();
  // "Yes" leaves only once the paper is there
  await leila.getByRole('link', { name: 'Back' }).click();
  const question = leila.getByRole('alertdialog');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(question).toContainText('Do you want to replace that file with yours?');
  await press(question, 'Replace');
  // A file is not completed by its upload: the document waits for the staff, with `review` as its
  // stored status.
  await expect(leila.getByText('Pending Review')).toBeVisible();
  await expect(staff.getByText('test.png')).toBeVisible();
  // the second page of a paper isn't sent in place of the first one
  await leila.getByRole('button', { name: /^More options/ }).click();
  await leila.getByRole('menuitem', { name: 'Upload File' }).click();
  await expect(question).toContainText('To add a page, put all pages into one file. Replace it?');
  await expectAccessible(leila);
  // Keep sends nothing, so the first picture has to remain the document's file.
  await press(question, 'Keep');
  await expect(question).toHaveCount(0);
  await expect(staff.getByText('test.png')).toBeVisible();
  expect((await manager.get('documents', document.id)).status).toBe('review');

  // Belongs to no resident, and Leila gets no email about it. The link that she has already opened
  // has to show it, since the address in `identity` is the one that `documentFrom` gave her.
  const { id: documentId } = await manager.create('documents', { name: 'Fire inspection' });
  const identity = { firstName: 'Leila', lastName: 'Moss', email: 'leila@example.org', schemaVersion: 1 };
  const create = [{ documentId, role: 'editor', signerIdentity: identity }];
  await manager.patch('document-participants', null, {}, act({ manageParticipants: { create } }));
  await leila.reload();
  await expect(leila.getByRole('button', { name: /^Fire inspection/ })).toBeVisible();
});

test('staff sign without the permission to change documents; after a later change they are asked to sign again', async ({
  browser,
  manager,
}) => {
  const { id: documentId, url } = await documentFrom(manager, 'LIC 9172', { Omar: 'facilityRep' });
  // The id is split off, and the rest of the record becomes the identity under which Dana signs.
  const { id: facilityUserId, ...dana } = (await manager.find('facility-users', { firstName: 'Dana' })).data[0];
  const participant = { documentId, facilityUserId, role: 'residentRep', signerIdentity: dana };
  await manager.patch('document-participants', null, {}, act({ manageParticipants: { create: [participant] } }));
  const history = "Describe client's medical history and/or conditions";
  const page = await enter(browser, 'caregiver', url, phone);
  // before she has begun to sign, and while she does
  await manager.patch('documents', documentId, { formData: { medications: 'Warfarin' } });
  await expect(fieldOf(page, 'List prescription medicine')).toHaveValue('Warfarin');
  await draw(page, async () => {
    // Runs in the middle of the stroke. The answer that comes in must neither break off the
    // drawing nor get past the question that follows.
    await manager.patch('documents', documentId, {
      formData: { medications: 'Warfarin', medicalHistory: 'Falls at night' },
    });
    // the pad covers the answers that arrive meanwhile
    await expect(fieldOf(page, history)).toHaveValue('Falls at night');
  });
  await confirmSignature(page);
  await footer(page).getByRole('button', { name: 'Save & Sign' }).click();
  const question = page.getByRole('alertdialog');
  // Both changes came after she opened the form, one before and one during the signature. She has
  // to be shown both before she signs.
  await expect(question).toContainText('Others have changed these answers since you opened this form');
  await expect(question).toContainText(': – → Falls at night');
  await expect(question).toContainText(': – → Warfarin');
  await question.getByRole('button', { name: 'Sign', exact: true }).click();
  await expect(signed(page)).toBeVisible();

  const other = await enter(browser, 'admin', url);
  await fieldOf(other, history).fill('Falls');
  // Pressed without the `save` helper, because a question comes before the confirmation that
  // `save` waits for.
  await footer(other).getByRole('button', { name: 'Save', exact: true }).click();
  await expect(other.getByRole('alertdialog')).toContainText('Dana Whitlock has to sign again');
  await expectAccessible(other);
  await press(other.getByRole('alertdialog'), 'Save');
  await expect(footer(other)).toContainText('Saved');
  // Changing an answer takes back the signature that was given for the old one.
  await expect(other.getByRole('img', { name: 'Signature of Dana Whitlock' })).toHaveCount(0);
  // Dana's page was not reloaded. `draw` begins with the "Sign as" button, so that button has to
  // have come back by itself.
  await draw(page);
  await confirmSignature(page);
  await press(footer(page), 'Save & Sign');
  // Compared with what she signed before, not with an empty form: the answer was "Falls at night"
  // then.
  await expect(question).toContainText(': Falls at night → Falls');
  await press(question, 'Sign');
  await expect(page.getByRole('img', { name: 'Signature of Dana Whitlock' })).toBeVisible();
  // whoever only signs sends the whole form, and ends no signature
  const omar = await visit(browser, 'Omar');
  await openForm(omar);
  await draw(omar);
  await confirmSignature(omar);
  await press(footer(omar), 'Save & Sign');
  await expect(signed(omar)).toBeVisible();
  // Dana's signature still counts beside his, which it would not if sending the unchanged answers
  // were taken for a change.
  await expect(omar.getByText('2 / 2 signed')).toBeVisible();
});

test('a death report goes to the agency once, by those who may send it', async ({ browser, manager }) => {
  const { id, url } = await documentFrom(manager, 'LIC 624A');
  // Counts the emails to the agency, so that one too many is noticed as well as one too few.
  const sent = async (page: Page) => (await emailsTo(page, 'reports@example.org')).length;
  const page = await enter(browser, 'admin', url, phone);
  await fieldOf(page, 'Place of Death').fill('Alder House');
  await save(page);
  // Plain saving sends nothing; the report goes out only with the box ticked.
  expect(await sent(page)).toBe(0);
  await page.getByRole('checkbox', { name: /^Submit report to licensing via email/ }).check();
  await footer(page).getByRole('button', { name: 'Save & Submit' }).click();
  // An incomplete report may be sent, but not without a warning that names what is empty.
  await expect(page.getByRole('alertdialog')).toContainText('The date of death is empty.');
  await press(page.getByRole('alertdialog'), 'Send');
  await expect(footer(page)).toContainText('Completed');
  // Exactly one email, and the document counts as complete without a signature.
  expect([await sent(page), (await manager.get('documents', id)).status]).toEqual([1, 'complete']);

  const [setting] = (
    await manager.find('facility-settings', { code: 'general.communication.deathReportSubmissionEmail' })
  ).data;
  // Without an address to send to, the next report has to say so instead of offering to send.
  await manager.patch('facility-settings', setting.id, { jsonValue: { value: null } });
  await page.goto((await documentFrom(manager, 'LIC 624A')).url);
  await expect(page.getByText('The submission email for death reports has not been set up.')).toBeVisible();
});
