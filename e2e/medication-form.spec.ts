/*
 * Writes, corrects and changes prescriptions through the medication form. openMedications goes
 * from the overview through the residents to the medications of one of them, and returns a page on
 * which the form can be opened. The first and the last test then compare the outcome with the
 * medications and doses that the manager client finds on the server. The one in between stays in
 * the browser and moves its clock, because the start date in the form depends on the current time.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import { button, choose, desktop, expectAccessible, goTo, open, overview, phone, test } from './app.ts';

/**
 * The name has to match as a whole. Without a position the first match counts, so "Dose Amount" is
 * the field of the first schedule when there are several.
 */
const field = (page: Page, name: string, at = 0) => page.getByRole('textbox', { name, exact: true }).nth(at);

async function openMedications(browser: Browser, viewport = desktop) {
  const page = await open(browser, { as: 'medications', viewport });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  await page.getByRole('link', { name: 'Ines Calloway' }).click();
  await page.getByRole('link', { name: 'Meds', exact: true }).click();
  await expect(button(page, 'Add medication')).toBeVisible();
  return page;
}

// One test for each viewport; the width keeps the titles apart, since Playwright refuses two tests
// of the same title in a file.
for (const viewport of [phone, desktop])
  test(`a prescription is written down from top to bottom, ${viewport.width} wide`, async ({ browser, manager }) => {
    const page = await openMedications(browser, viewport);
    await button(page, 'Add medication').click();
    const lookup = page.getByRole('combobox', { name: 'Lookup Drug' });
    // Sends a key event for each letter, as real typing does, where fill would set the whole text
    // at once.
    await lookup.pressSequentially('hydrocodone');
    const drug = page.getByRole('group', { name: 'Hydrocodone and Acetaminophen (Norco) tablet' });
    await drug.getByRole('option', { name: '7.5 mg/325 mg' }).click();
    const title = page.getByText('Norco (Hydrocodone and Acetaminophen) 7.5 mg/325 mg');
    await expect(title).toBeVisible();

    await button(page, 'Create').click();
    await button(page, 'Ok').click();
    await expect(field(page, 'Instructions')).toBeFocused();
    await field(page, 'Instructions').fill('One tablet morning and evening.');
    await button(page, 'Add Schedule').click();
    await field(page, 'Dose Amount').fill('7.5/325');
    // The dose of a combined drug is written like its strength: 7.5/325 of a 7.5 mg/325 mg tablet
    // makes one tablet.
    await expect(page.getByText('1 Tablet(s)')).toBeVisible();
    // Adds a second time to the same schedule. The first is left as the form suggests it and is
    // expected as 08:00 in the stored schedule.
    await button(page, 'Add Time').click();
    await field(page, 'Time 2').fill('20:00');
    await choose(page, 'Prescriber', 'June Adler');
    await expectAccessible(page);
    // nothing sticks out to the side, where a thumb would have to go and look for it
    const content = page.locator('vrm-form-modal form');
    // scrollWidth exceeds clientWidth as soon as something inside is wider than the form, so 0
    // means no sideways overflow.
    expect(await content.evaluate((form) => form.scrollWidth - form.clientWidth)).toBe(0);

    await button(page, 'Create').click();
    await expect(page.getByRole('alertdialog')).toContainText('Hydrocodone is usually counted.');
    // This answer leads to the checkbox without ticking it. If it did tick it, the space bar below
    // would clear it again and isNarcotic would not be stored as true.
    await button(page, 'Check "Narcotic"').click();
    const narcotic = page.getByRole('checkbox', { name: 'Narcotic' });
    await expect(narcotic).toBeFocused();
    await narcotic.press('Space');
    await button(page, 'Create').click();
    await expect(page.getByText('Medication created successfully!')).toBeVisible();
    await expect(page.getByRole('link', { name: /Norco/ }).first()).toBeVisible();
    // Newest first, so that an older prescription of the same drug is not taken for the one just
    // created.
    const query = { brandName: 'Norco', $sort: { createdAt: -1 }, $eager: { schedules: true, tasks: true } };
    const [medication] = (await manager.find('medications', query)).data;
    expect(medication).toMatchObject({ strength: '7.5/325', isNarcotic: true, rxcui: expect.any(String) });
    expect(medication.schedules).toMatchObject([
      { dose: { value: '7.5/325' }, times: [{ time: '08:00' }, { time: '20:00' }] },
    ]);
    // Doses are created ahead together with the prescription. At two a day, more than 20 reach at
    // least into an eleventh day.
    expect(medication.tasks.length).toBeGreaterThan(20);
  });

test('a dose is typed key by key while the time of the first one passes', async ({ browser }) => {
  const page = await openMedications(browser);
  // Replaces the date and the timers of the page; the reload makes the app start on them.
  await page.clock.install();
  await page.reload();
  await button(page, 'Add medication').click();
  await button(page, 'Add Schedule').click();
  // Reckoned in Los Angeles time whatever the zone of the machine, and with its date, which is
  // already tomorrow's if the two minutes cross midnight.
  const first = DateTime.now().setZone('America/Los_Angeles').plus({ minutes: 2 });
  await field(page, 'Time 1').fill(first.toFormat('HH:mm'));
  await expect(page.getByLabel('Start Date')).toHaveValue(first.toISODate()!);
  const dose = field(page, 'Dose Amount');
  await dose.click();
  await page.keyboard.press('1');
  // Three minutes carry the page past the first dose: entered at 10:00:30 it is due at 10:02, and
  // the clock then shows at least 10:03:30. The start date has to move on by a day.
  await page.clock.fastForward(180_000);
  await expect(page.getByLabel('Start Date')).toHaveValue(first.plus({ days: 1 }).toISODate()!);
  // Nothing is clicked in between. If the new start date rebuilt the field, the focus or the "1"
  // would be lost and the value would not be "10".
  await page.keyboard.press('0');
  await expect(dose).toHaveValue('10');
});

test('a prescription that changes leaves what was given, and asks before it touches the rest', async ({
  browser,
  manager,
}) => {
  const [resident] = (await manager.find('residents', { lastName: 'Calloway' })).data;
  const [prescriber] = (await manager.find('medical-professionals')).data;
  // 864e5 ms are one day; a negative count goes back in time.
  const days = (count: number) => new Date(Date.now() + count * 864e5);
  const schedule = (time: string) => ({
    dtstart: days(-4).toISOString(),
    frequencyTypeId: 'daily',
    times: [{ time }],
    doseTypeId: 'value',
    doseMeasurementId: 'mg',
    dose: { value: '25' },
  });
  const first = await manager.create('medications', {
    residentId: resident.id,
    medicalProfessionalId: prescriber.id,
    genericName: 'Carvedilol',
    strength: '25',
    measurementId: 'mg',
    formId: 'tablet',
    routeId: 'oral',
    foodRequirementId: 'with',
    instructions: 'One tablet with food.',
    schedules: [schedule('08:00'), schedule('20:00')],
  });
  // Asks by batch and not by medication id, because the versions of a prescription share the batch
  // while each has its own id.
  const tasks = async () =>
    (
      await manager.find('medication-tasks', {
        medicationBatchId: first.batchId,
        $sort: { scheduledFor: 1 },
        $limit: 99,
      })
    ).data;
  const versions = async () => (await manager.find('medications', { batchId: first.batchId })).total;
  // The third dose in order of time. The schedules begin four days back with two doses a day, so
  // it lies in the past at any hour of the run.
  const given = (await tasks())[2];
  const amounts = [{ id: null, amountTypeId: 'total', amount: '25', strength: '25' }];
  await manager.patch('medication-tasks', given.id, { currentState: 'pass', amounts });

  const page = await openMedications(browser);
  // The reason decides what saving does: a correction stays within the one version, while a
  // changed prescription adds a second.
  const change = async (reason: string) => {
    await button(page, 'Update').first().click();
    await button(page, reason).click();
    await expect(field(page, 'Generic Name')).toHaveValue('Carvedilol');
  };
  await page.getByRole('link', { name: /Carvedilol/ }).click();
  await change('Correcting a mistake');
  await button(page, 'Save').click();
  await expect(page.getByText('Medication updated successfully!')).toBeVisible();
  expect(await versions()).toBe(1);

  await change('Prescription Changed');
  await field(page, 'Dose Amount').fill('12.5');
  // 12.5 mg out of tablets of 25 mg.
  await expect(page.getByText('0.5 Tablet(s)')).toBeVisible();
  await button(page, 'Remove Schedule 2').click();
  // The Canadian format writes year, month and day as a date input expects them. Four days back,
  // the change reaches over doses that are already due or recorded.
  const startDate = days(-4).toLocaleDateString('en-CA', { timeZone: 'America/Los_Angeles' });
  await page.getByLabel('Start Date').first().fill(startDate);
  // The page behind the form has an "Update" of its own, which change takes with first(); the one
  // that submits comes last.
  const submit = button(page, 'Update').last();
  await submit.click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('One tablet with food.');
  await question.getByRole('button', { name: 'Keep Them' }).click();
  await expect(question).toContainText('Begin with the next dose');
  await question.getByRole('button', { name: 'No' }).click();
  await expect(question).toContainText('They stay on the MAR as they were recorded.');
  // "No" to the last question calls off the whole change: the form keeps its input, and on the
  // server there is still one version that owns the doses.
  await question.getByRole('button', { name: 'No' }).click();
  await expect(field(page, 'Dose Amount')).toHaveValue('12.5');
  expect([await versions(), (await tasks())[0].medicationId]).toEqual([1, first.id]);

  // The earlier answers are kept, so the second attempt comes straight to the last question, which
  // wants the keyword for a "Yes".
  await submit.click();
  await question.getByRole('textbox', { name: 'Keyword' }).fill('CONFIRM');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(await versions()).toBe(2);
  const after = await tasks();
  expect(after.find(({ id }: { id: string }) => id === given.id)).toMatchObject({
    currentState: 'pass',
    medicationId: first.id,
  });
  const open = after.filter(({ currentState }: { currentState: string }) => currentState === 'created');
  // The set holds exactly false if no open dose belongs to the old version and there is at least
  // one open dose; an empty list would give an empty set and fail.
  expect(new Set(open.map((task: { medicationId: string }) => task.medicationId === first.id))).toEqual(
    new Set([false]),
  );
});
