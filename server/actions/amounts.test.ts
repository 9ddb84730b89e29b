/*
 * Tests how units of doses and packages hold while their medication is changed or corrected. Each
 * test creates a medication of its own on one shared server, gives doses of it, changes the
 * medication or a package and reads back the stored texts. Clients send bare numbers for the most
 * part, so the units in the expected texts come from the server. Daily maximums serve as a second
 * proof: a dose that is refused or just fits shows what the earlier ones count as.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { MedicationAmount } from '../../src/data/entities/records.ts';
import { threePeople } from '../test/three-people.ts';

const { server, admin, residentId } = await threePeople();
after(() => server.stop());

/**
 * Its dose is for the patch in mg. Tests with another dose must spread it after this one, or 0.01
 * to 1 wins.
 */
const asNeeded = { isPrn: true, doseTypeId: 'range', dose: { min: '0.01', max: '1' }, schedules: [] };
const patch = {
  genericName: 'Example',
  formId: 'patch',
  strength: '0.05',
  measurementId: 'mg',
  doseMeasurementId: 'mg',
};
/**
 * The same patch in other units: 0.05 mg are 50 mcg, and 0.01 to 1 mg are 10 to 1000 mcg.
 */
const inMcg = { strength: '50', measurementId: 'mcg', doseMeasurementId: 'mcg', dose: { min: '10', max: '1000' } };
/**
 * In mg, so two patches of 0.05 mg reach the maximum of a day.
 */
const limits = { maxDose: '0.1', maxDosePeriodHours: 24 };
/**
 * With updateMedication the answer is the medication to go on with, under its own id. With
 * editMedication the tests keep using the old id.
 */
const change = (id: string, changes: object, action = 'updateMedication') =>
  admin.patch('medications', id, changes, { $actions: [{ [action]: true }] });
const packageOf = async (id: string) => (await admin.get('medication-inventory-items', id)).strength;

/** What a client sends that knows no units of its own. */
const loose = (amountTypeId: 'qty' | 'total', amount: string, strength: string) => ({ amountTypeId, amount, strength });
/**
 * A dose is a prns record. $eager returns its amounts too, with the units that the server has
 * added.
 */
const give = ({ id: medicationId }: { id: string }, ...amounts: object[]) =>
  admin.create('prns', { residentId, medicationId, reason: 'Pain', amounts }, { $eager: { amounts: true } });
const textsOf = ({ amounts }: { amounts: MedicationAmount[] }) => amounts.map((one) => [one.amount, one.strength]);

// The first doses are 0.05 mg and 0.02 mg, together 70 mcg of the later maximum of 100 mcg.
test('packages and doses keep their units when 0.05 mg become 50 mcg, and still count for the daily maximum', async () => {
  const first = await admin.create('medications', { residentId, ...patch, ...asNeeded, ...limits });
  const item = await admin.create('medication-inventory-items', { medicationId: first.id, strength: '0.05' });
  const given = await give(first, loose('qty', '1', '0.05'), loose('total', '0.02', '0.05'));
  assert.deepEqual(textsOf(given), [
    ['1', '0.05 mg'],
    ['0.02 mg', '0.05 mg'],
  ]);

  const next = await change(first.id, { ...inMcg, maxDose: '100' });
  // Neither field makes the server complete units again, so the bare 50 of the next medication
  // does not reach this package.
  await admin.patch('medication-inventory-items', item.id, { medicationId: next.id, refills: 2 });
  assert.equal(await packageOf(item.id), '0.05 mg');
  // Another patch would make 70 + 50 = 120 mcg. The 30 mcg below reach exactly 100, which is still
  // allowed.
  await assert.rejects(give(next, loose('qty', '1', '50')), { code: 409, message: /^The maximum dose .* is 100\smcg/ });
  assert.deepEqual(textsOf(await give(next, loose('total', '30', '50'))), [['30 mcg', '50 mcg']]);
});

// The first correction only writes 0.05 mg as 50 mcg, so a package of 0.05 mg was right before and
// stays.
test('a correction of the medication changes only packages with the same mistake', async () => {
  const { id: medicationId } = await admin.create('medications', { residentId, ...patch, ...asNeeded });
  const item = await admin.create('medication-inventory-items', { medicationId, strength: '0.05' });
  const given = await give({ id: medicationId }, loose('total', '0.05', '0.05'));
  await change(medicationId, inMcg, 'editMedication');
  assert.equal(await packageOf(item.id), '0.05 mg');
  const { amounts } = await admin.get('prns', given.id, { $eager: { amounts: true } });
  assert.equal(amounts[0].amount, '0.05 mg');

  // Its bare 50 becomes 50 mcg, as the medication says by now. When that turns out to be mg, this
  // package follows, while the other keeps 0.05 mg, although that is as much as 50 mcg.
  const mistaken = await admin.create('medication-inventory-items', { medicationId, strength: '50' });
  await change(medicationId, { measurementId: 'mg' }, 'editMedication');
  assert.deepEqual([await packageOf(item.id), await packageOf(mistaken.id)], ['0.05 mg', '50 mg']);
});

test('after a correction, doses that were given with the same mistake count for the daily maximum as what they were', async () => {
  // These numbers are meant in mg, but the medication is first created with mcg as its unit, which
  // is the mistake.
  const inMg = { strength: '50', dose: { min: '10', max: '100' }, maxDose: '120', maxDosePeriodHours: 24 };
  const tablet = { ...patch, ...asNeeded, ...inMg, formId: 'tablet' };
  const { id } = await admin.create('medications', {
    residentId,
    ...tablet,
    measurementId: 'mcg',
    doseMeasurementId: 'mcg',
  });
  const item = await admin.create('medication-inventory-items', { medicationId: id, strength: '50', amount: '10' });
  const from = { medicationInventoryItemId: item.id };
  // One tablet of 50 and a total of 25, stored in mcg at first. After the correction they count as
  // 75 mg.
  const given = await give({ id }, { ...loose('qty', '1', '50'), ...from }, { ...loose('total', '25', '50'), ...from });
  await change(id, { measurementId: 'mg', doseMeasurementId: 'mg' }, 'editMedication');
  assert.deepEqual(textsOf(await admin.get('prns', given.id, { $eager: { amounts: true } })), [
    ['1', '50 mg'],
    ['25 mg', '50 mg'],
  ]);
  // 75 + 50 = 125 mg exceed the maximum of 120 mg, while the 45 mg below fill it exactly. Had the
  // earlier doses stayed in mcg, both would fit.
  await assert.rejects(give({ id }, loose('qty', '1', '50')), { code: 409, message: /^The maximum dose/ });
  await give({ id }, loose('total', '45', '50'));
});

test('after a correction, what was taken counts as what it was, and an open form sees that its package has changed', async () => {
  const limits = { dose: { min: '2.5', max: '20' }, maxDose: '25', maxDosePeriodHours: 24 };
  const tablet = { ...patch, ...asNeeded, ...limits, formId: 'tablet', strength: '5' };
  const { id } = await admin.create('medications', { residentId, ...tablet });
  const item = await admin.create('medication-inventory-items', { medicationId: id, strength: '2.5', amount: '30' });
  const from = { medicationInventoryItemId: item.id };
  const two = { ...loose('qty', '2', '2.5'), ...from };
  const given = await give({ id }, two, { ...loose('total', '5', '2.5'), ...from });
  // Only the package was wrong. Two tablets stay two tablets, but the total of 5 mg was also two
  // of 2.5 mg, and so becomes 10 mg.
  await admin.patch('medication-inventory-items', item.id, { strength: '5' });
  assert.deepEqual(textsOf(await admin.get('prns', given.id, { $eager: { amounts: true } })), [
    ['2', '5 mg'],
    ['10 mg', '5 mg'],
  ]);
  // At 2.5 mg a tablet this dose would fit, as 20 + 5 = 25 mg. It is refused only because the form
  // shows the old strength.
  await assert.rejects(give({ id }, two), { code: 409, message: /^Package #1 has 5 mg, not 2\.5 mg/ });
  // With the right strength the dose is 10 mg, and 20 + 10 = 30 mg exceed 25 mg.
  await assert.rejects(give({ id }, { ...two, strength: '5' }), { code: 409, message: /^The maximum dose/ });
});

test('a corrected unit reaches packages from before the last change, but no total that was right', async () => {
  const mistaken = { ...patch, ...asNeeded, formId: 'tablet', strength: '50', dose: { min: '0.01', max: '100' } };
  const first = await admin.create('medications', { residentId, ...mistaken });
  const item = await admin.sure('create', 'medication-inventory-items', { medicationId: first.id, strength: '50' });
  const from = { medicationInventoryItemId: item.id };
  // The total names its unit and is right already. The correction may change its strength, but
  // must not touch its amount.
  const given = await give(first, { ...loose('total', '50 mcg', '50'), ...from }, loose('qty', '1', '50'));
  // Makes a next medication, while the package still belongs to the first one. The correction
  // below must reach back to it.
  const next = await change(first.id, { instructions: 'With water' });
  await change(next.id, { measurementId: 'mcg', doseMeasurementId: 'mcg' }, 'editMedication');
  assert.equal(await packageOf(item.id), '50 mcg');
  assert.deepEqual(textsOf(await admin.get('prns', given.id, { $eager: { amounts: true } })), [
    ['50 mcg', '50 mcg'],
    ['1', '50 mcg'],
  ]);
});

test('half a tablet is "0.5", which its package can lose', async () => {
  const tablet = { ...patch, formId: 'tablet', strength: '5', dose: { min: '2.5', max: '5' } };
  const medication = await admin.create('medications', { residentId, ...asNeeded, ...tablet });
  const half = (amount: string) => {
    const amounts = [loose('qty', amount, '5')];
    const of = { residentId, medicationId: medication.id, reason: 'Pain', amountNotes: 'Half of it' };
    return admin.create('prns', { ...of, amounts });
  };
  // As a text with two numbers, "1/2" fails the check of quantities. Half of 5 mg is 2.5 mg, the
  // least dose allowed here.
  await assert.rejects(half('1/2'), { code: 400, message: /such as 0\.5/ });
  await half('0.5');
});

test('milligrams of a syrup never become milliliters, although its strength is corrected from mg to mg/mL', async () => {
  const inMg = { measurementId: 'mg', doseMeasurementId: 'mg', dose: { min: '1', max: '10' } };
  const syrup = { genericName: 'Morphine', formId: 'solution', strength: '20', ...inMg };
  // inMg comes twice because asNeeded has a dose too, which would replace the range of 1 to 10.
  const { id: medicationId, batchId } = await admin.create('medications', {
    residentId,
    ...syrup,
    ...asNeeded,
    ...inMg,
  });
  const bottle = { amountTypeId: 'total', amount: '100', amountMeasurementId: 'mg', strength: '20' };
  const item = await admin.create('medication-inventory-items', { medicationId, ...bottle });
  const from = { medicationInventoryItemId: item.id };
  const given = await give({ id: medicationId }, { ...loose('total', '5', '20'), ...from });
  const left = { medicationId, medicationBatchId: batchId, ...from, ...loose('total', '5', '20'), measurementId: 'mg' };
  // These two records are put into the server directly, so the unit of the destroyed amount has to
  // be given here.
  const omitted = server.put('omittedMedications', { medicationId, residentId });
  const dropped = server.put('medicationDestructionItems', { ...left, omittedMedicationId: omitted.id });

  // The correction turns 20 mg into 20 mg per mL. Read as 5 mL, a dose of 5 mg would become 100
  // mg.
  await change(medicationId, { strength: '20/1', measurementId: 'mgml' }, 'editMedication');
  assert.deepEqual(textsOf(await admin.get('prns', given.id, { $eager: { amounts: true } })), [['5 mg', '20 mg/1 mL']]);
  const { amount, measurementId } = await admin.get('medication-destruction-items', dropped.id);
  assert.deepEqual([amount, measurementId], ['5', 'mg']);
  // The content of the bottle is measured anew, in mL, unlike what was given or destroyed from it.
  const { amountMeasurementId, strength } = await admin.get('medication-inventory-items', item.id);
  assert.deepEqual([amountMeasurementId, strength], ['ml', '20 mg/1 mL']);
});

test('a corrected strength reaches what was recorded with it, however that was written', async () => {
  const syrup = { genericName: 'Morphine', formId: 'solution', measurementId: 'mgml', strength: '20/1' };
  const dose = { doseMeasurementId: 'ml', dose: { min: '0.1', max: '1' } };
  const medication = await admin.create('medications', { residentId, ...asNeeded, ...syrup, ...dose });
  // The client writes 20 mg/mL and the medication has 20/1. The correction must see both as the
  // same strength. The volume stays 0.5 mL, which now holds 5 mg instead of 10.
  const given = await give(medication, loose('total', '0.5 mL', '20 mg/mL'));
  await change(medication.id, { strength: '10/1' }, 'editMedication');
  assert.deepEqual(textsOf(await admin.get('prns', given.id, { $eager: { amounts: true } })), [
    ['0.5 mL', '10 mg/1 mL'],
  ]);
});
