/*
 * Follows prescriptions from the office's form to the caregiver's phone, to show that a dose keeps
 * its meaning on the way. A table of drugs drives both halves: the office enters the rows one
 * after another for one resident, then the caregiver reads the cards and gives the doses that have
 * an expected record. Before the drug that is meant, the office picks another one with a dose,
 * which must not carry over.
 */
import { expect, type Page } from '@playwright/test';
import { button, choose, desktop, goTo, open, overview, phone, test } from './app.ts';

/**
 * Without exact, "Dose Amount" would also match "Min Dose Amount" and "Max Dose Amount".
 */
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
async function lookUp(page: Page, drug: string, strength: string) {
  const lookup = page.getByRole('combobox', { name: 'Lookup Drug' });
  await lookup.fill('');
  await lookup.pressSequentially(drug);
  await page.getByRole('option', { name: strength, exact: true }).first().click();
  // Waits until the choice has reached the form, so that the next step does not fill in fields of
  // the previous drug.
  await expect(page.locator('.medication')).toContainText(strength);
}

interface Prescribed {
  drug: string;
  strength: string;
  /** Fills in the dose, in the unit that the drug brings along. */
  dose(page: Page): Promise<void>;
  /**
   * Written with plain spaces; the test puts in the no-break spaces that the card uses.
   */
  reads: string;
  /** What one tap records. */
  given?: object;
  /** Usually it is one. Here it is given without a package. */
  isNarcotic?: true;
}
/**
 * For rows that need nothing but an amount. A slash can also separate the two ingredients of a
 * drug: 10/650 of 5 mg/325 mg is two tablets, not a fraction.
 */
const amount = (text: string) => (page: Page) => field(page, 'Dose Amount').fill(text);
const prescribed: Prescribed[] = [
  {
    drug: 'Insulin Glargine',
    strength: '100 units/mL',
    dose: amount('14'),
    reads: '14 units',
    given: { amount: '14 units' },
  },
  {
    drug: 'Levothyroxine',
    strength: '50 mcg',
    dose: amount('50'),
    reads: '50 mcg',
    given: { amount: '50 mcg', strength: '50 mcg' },
  },
  {
    drug: 'Carvedilol',
    strength: '25 mg',
    // The dose is counted in tablets here, so 1/2 becomes 0.5. Leaving the field brings up the
    // hint.
    async dose(page) {
      await choose(page, 'Dose Measurement', /^Units/);
      await field(page, 'Dose Amount').fill('1/2');
      await field(page, 'Dose Amount').blur();
      await expect(page.getByText('For 1/2, enter 0.5')).toBeVisible();
      await field(page, 'Dose Amount').fill('0.5');
    },
    reads: '0.5 Tablet',
    given: { amount: '0.5 units', strength: '25 mg' },
  },
  {
    drug: 'Prednisone',
    strength: '5 mg',
    // This dose is in mg, so the hint converts a third of a 5 mg tablet: 5 / 3 = 1.6667, not
    // 0.3333.
    async dose(page) {
      await field(page, 'Dose Amount').fill('1/3');
      await field(page, 'Dose Amount').blur();
      await expect(page.getByText('For 1/3, enter 1.6667')).toBeVisible();
      await field(page, 'Dose Amount').fill('1.6667');
    },
    reads: '1.6667 mg',
    given: { amount: '1.6667 mg' },
  },
  {
    drug: 'Morphine',
    isNarcotic: true,
    strength: '20 mg/mL',
    // The card adds the volume to draw up: 5 mg / 20 mg per mL = 0.25 mL. The record keeps the 5
    // mg.
    async dose(page) {
      await choose(page, 'Dose Measurement', /^Milligrams \(/);
      await field(page, 'Dose Amount').fill('5');
    },
    reads: '(0.25 mL of 20 mg/mL)',
    given: { amount: '5 mg' },
  },
  {
    drug: 'Hydrocodone',
    isNarcotic: true,
    strength: '5 mg/325 mg',
    dose: amount('10/650'),
    reads: '10 mg/650 mg',
    given: { amount: '10 mg/650 mg', strength: '5 mg/325 mg' },
  },
  {
    drug: 'Lorazepam',
    isNarcotic: true,
    strength: '1 mg',
    // A range leaves the amount open, so this row has no given and the caregiver only reads it.
    async dose(page) {
      await choose(page, 'Dose Type', /^Range/);
      await field(page, 'Min Dose Amount').fill('1');
      await field(page, 'Max Dose Amount').fill('2');
    },
    reads: '1 mg to 2 mg',
  },
];

test('the caregiver reads and gives what was meant, although another drug was chosen first', async ({
  browser,
  manager,
}) => {
  const office = await open(browser, { as: 'medications', viewport: desktop });
  await expect(overview(office)).toBeVisible();
  await goTo(office, 'Residents');
  await office.getByRole('link', { name: 'Ines Calloway' }).click();
  await office.getByRole('link', { name: 'Meds', exact: true }).click();
  for (const { drug, strength, dose, isNarcotic } of prescribed) {
    await button(office, 'Add medication').click();
    await lookUp(office, 'Metoprolol', '100 mg');
    await button(office, 'Add Schedule').click();
    await field(office, 'Dose Amount').fill('100');
    await lookUp(office, drug, strength);
    // The 100 typed for Metoprolol must be gone. Kept, it would turn into 100 units of insulin in
    // the first row.
    await expect(field(office, 'Dose Amount')).toHaveValue('');
    await dose(office);
    await field(office, 'Instructions').fill('As prescribed.');
    // still ahead today, at any hour
    await field(office, 'Time 1').fill('23:59');
    await choose(office, 'Prescriber', 'June Adler');
    await button(office, 'Create').click();
    // Creating such a drug without a package raises a question that has to be answered before the
    // form closes.
    if (isNarcotic) await button(office, 'Not a Narcotic').click();
    await expect(office.getByRole('dialog')).toHaveCount(0);
  }

  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Calloway' })).data;
  const caregiver = await open(browser, {
    as: 'caregiver',
    viewport: phone,
    path: `/dashboard/medications/resident-tasks?residentId=${residentId}`,
  });
  for (const { drug, reads, given } of prescribed) {
    // Cards are found by the drug's name and one match is expected, so a drug may not appear twice
    // in the table or already be on this resident's list.
    const card = caregiver.getByRole('listitem').filter({ hasText: drug });
    // Number and unit are joined by a no-break space, while "to" and "of" keep plain ones: "1 mg
    // to 2 mg" may break only around "to".
    await expect(card).toContainText(reads.replaceAll(' ', '\u00a0').replace(/\u00a0(to|of)\u00a0/, ' $1 '));
    if (!given) continue;
    await card.getByRole('button', { name: /^Give / }).click();
    await expect(card).toContainText('Given');
    // The newest passed task is the one just given, because the card was awaited first.
    const query = { residentId, currentState: 'pass', $sort: { updatedAt: -1 }, $eager: { amounts: true } };
    // The array must hold exactly one amount, which may have more fields than given names.
    expect((await manager.find('medication-tasks', query)).data[0].amounts).toMatchObject([given]);
  }
});
