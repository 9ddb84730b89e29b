/*
 * Drives the destruction item form through a rendered screen and checks which data leaves it. Each
 * test starts with a new world from startForms, puts a resident, a medication and packages into
 * its store where they are needed, and then answers the questions by their visible labels. What
 * counts is the data of the calls that are not a find: an array of records when items are created,
 * a single object of changes when one is corrected. Messages to the user are compared through the
 * world's told list.
 */
import { TestBed } from '@angular/core/testing';
import { MedicationDestructionItem } from '../../../data/entities/records';
import { WithheldRecords } from '../../../data/loading/withheld';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmMedicationDestructionItemFormPage from './destruction-item.form';
import { added } from '../../../data/testing/store';

/**
 * A discharged resident without a room, so the expected option ends in "Room unassigned" and
 * proves that former residents are offered.
 */
const resident = { id: 'r1', firstName: 'Ines', lastName: 'Calloway', birthDate: '1946-10-05', statusId: 'discharged' };
/**
 * The strength 100/5 together with mgml is what the screen shows as "100 mg/5 mL"; the labels
 * chosen in the tests depend on these values.
 */
const medication = {
  id: 'm1',
  batchId: 'b1',
  residentId: 'r1',
  genericName: 'Guaifenesin',
  active: true,
  statusId: 'dc',
  strength: '100/5',
  measurementId: 'mgml',
  formId: 'liquid',
};
/**
 * The number goes into everything that identifies a package: packageOf(3) has the id i3 and the Rx
 * number 703. Values in the second argument win, because they are spread last.
 */
const packageOf = (itemNumber: number, more = {}) => ({
  id: `i${itemNumber}`,
  itemNumber,
  medicationId: 'm1',
  medicationBatchId: 'b1',
  rxNumber: `70${itemNumber}`,
  amountTypeId: 'total',
  amountMeasurementId: 'ml',
  strength: '100/5',
  fillDate: null,
  emptyOn: null,
  ...more,
});
const ticked = 'Set inventory items to empty after destruction';

describe('what is set aside to be destroyed', () => {
  let world: ReturnType<typeof startForms>;
  // Loading is left out, so an empty list means that nothing was saved. Creating sends an array,
  // which is why the expectations for new items have one more level of brackets than those for
  // corrections.
  const writes = () => world.server.calls.filter(({ method }) => method !== 'find').map(({ data }) => data);
  const fill = () => {
    const { store } = world;
    store.dispatch(added('residents', [resident] as any));
    store.dispatch(added('medications', [medication] as any));
    // The packages are stored out of order on purpose: a sorted result can then only come from the
    // form.
    const medicationInventoryItems = [3, 1, 2].map((number) => packageOf(number)) as any;
    store.dispatch(added('medicationInventoryItems', medicationInventoryItems));
  };

  beforeEach(() => (world = startForms()));
  // Clears the page, so that the labels of one test can't be found by the next.
  afterEach(() => document.body.replaceChildren());

  it('is one item for each package, also of a resident who has left', async () => {
    fill();
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage);
    await screen.press('Yes');
    await screen.choose('Resident', 'Ines Calloway 10/5/1946 · Room unassigned');
    await screen.choose('Medication', 'Guaifenesin 100 mg/5 mL');
    // #3 is chosen before #1, yet the rows are sorted by number. The second Total field, at index
    // 1, therefore belongs to #3.
    for (const number of [3, 1]) await screen.choose('Inventory Items', `#${number} · Rx 70${number}`);
    await screen.type('Total', '45', 1);
    // The new row lands between the two existing ones. The 45 has to stay with package #3 and not
    // with the second position.
    await screen.choose('Inventory Items', '#2 · Rx 702');
    await screen.tick(ticked);
    await screen.choose('Reason for Destruction', 'Resident Discharged');
    await screen.press('Submit');
    const [items] = writes() as [MedicationDestructionItem[]];
    // Rows that nobody typed into keep the 1 that they start with.
    expect(items.map((item) => [item.medicationInventoryItemId, item.amount])).toEqual([
      ['i1', '1'],
      ['i2', '1'],
      ['i3', '45'],
    ]);
    // The record carries copies of the name, birth date and Rx number beside the ids, and the
    // strength as text with its units. Its measurement is ml, as in the package, and not the mgml
    // of the medication.
    expect(items[2]).toMatchObject({
      residentId: 'r1',
      medicationId: 'm1',
      medicationBatchId: 'b1',
      emptyOnDestroy: true,
      residentDetails: { name: 'Ines Calloway', birthDate: '1946-10-05' },
      medicationDetails: { nameOrDescription: 'Guaifenesin', rxNumber: '703' },
      strength: '100 mg/5 mL',
      measurementId: 'ml',
      status: 'ready-for-destruction',
    });
  });

  it('tells apart one drug that is prescribed for two reasons', async () => {
    // Another batch with the same name and strength. Only the instructions differ, so the options
    // can be told apart only if these are part of the label.
    const forFever = { ...medication, id: 'm2', batchId: 'b2', instructions: 'For fever' };
    world.store.dispatch(added('residents', [resident] as any));
    world.store.dispatch(added('medications', [{ ...medication, instructions: 'For cough' }, forFever] as any));
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage);
    await screen.press('Yes');
    await screen.choose('Resident', 'Ines Calloway 10/5/1946 · Room unassigned');
    await screen.choose('Medication', 'Guaifenesin 100 mg/5 mL · For fever');
    await screen.choose('Reason for Destruction', 'Expired');
    await screen.press('Submit');
    // One call whose data is an array with one item. No package was chosen, so this item comes
    // from the row without a package.
    expect(writes()).toMatchObject([[{ medicationId: 'm2' }]]);
  });

  it('asks before narcotics disappear from the counts with their package', async () => {
    fill();
    const { store, told } = world;
    // Has the same id as the medication from fill and is dispatched after it, so that the form
    // sees a narcotic counted in tablets.
    const medications = [
      { ...medication, isNarcotic: true, formId: 'tablet', strength: '5', measurementId: 'mg' },
    ] as any;
    store.dispatch(added('medications', medications));
    const medicationInventoryItems = [packageOf(1, { amountTypeId: 'qty', amount: '30', strength: '5' })] as any;
    store.dispatch(added('medicationInventoryItems', medicationInventoryItems));
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage);
    await screen.press('Yes');
    await screen.choose('Resident', 'Ines Calloway 10/5/1946 · Room unassigned');
    await screen.choose('Medication', 'Guaifenesin 5 mg');
    await screen.choose('Inventory Items', '#1 · Rx 701');
    await screen.tick(ticked);
    await screen.choose('Reason for Destruction', 'Expired');
    await screen.press('Submit');
    // The package holds 30 and the row still has its initial amount of 1, which leaves 29. Nothing
    // may be written while the question is open. The \s also accepts a space that doesn't break.
    expect([writes(), told]).toEqual([[], [expect.stringMatching(/^29\stablets of #1 should be left\. /)]]);
    // nobody can tell how many from a part of the doses
    TestBed.inject(WithheldRecords).learn(new Map([['prns', false]]));
    // The same answers are submitted again; only what is known about withheld records has changed,
    // and with it the message.
    await screen.press('Submit');
    expect([writes(), told.at(-1)]).toEqual([[], expect.stringMatching(/^You don't have permission to view all/)]);
  });

  it('begins anew when another answer is chosen, and has to be explained where nobody knows it', async () => {
    fill();
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage);
    await screen.press('Yes');
    await screen.choose('Resident', 'Ines Calloway 10/5/1946 · Room unassigned');
    await screen.choose('Medication', 'Guaifenesin 100 mg/5 mL');
    await screen.choose('Inventory Items', '#1 · Rx 701');
    // This clears resident, medication and package, which are expected as null in the record
    // below.
    await screen.press('No');
    await screen.type('Medication Name or Description', 'White tablets');
    await screen.choose('Reason for Destruction', 'Found');
    await screen.press('Submit');
    // Notes are required only because the first question was answered with No. The missing text
    // must keep the item from being saved.
    expect([writes(), screen.note('Notes')]).toEqual([[], 'Required']);
    await screen.type('Notes', 'Under the bench');
    await screen.press('Submit');
    expect(writes()[0]).toMatchObject([
      {
        residentId: null,
        medicationId: null,
        medicationInventoryItemId: null,
        strength: null,
        residentDetails: { name: null, birthDate: null },
        medicationDetails: { nameOrDescription: 'White tablets', rxNumber: null },
      },
    ]);
  });

  it('can be corrected, although nothing else is left in the package', async () => {
    fill();
    const { store } = world;
    // The item has taken all 30 out of a package of 30. Only if its own 30 are added back can it
    // be corrected to anything above zero.
    const item = {
      id: 'd1',
      residentId: 'r1',
      medicationId: 'm1',
      medicationInventoryItemId: 'i1',
      medicationDetails: {},
      amountTypeId: 'qty',
      amount: '30',
      strength: '5',
      measurementId: 'mg',
      reason: 'expired',
      notes: null,
      emptyOnDestroy: false,
      status: 'ready-for-destruction',
      createdAt: '2027-03-10T08:00:00.000Z',
    };
    const medicationInventoryItems = [packageOf(1, { amountTypeId: 'qty', amount: '30', strength: '5' })] as any;
    store.dispatch(added('medicationInventoryItems', medicationInventoryItems));
    const medicationDestructionItems = [item] as any;
    store.dispatch(added('medicationDestructionItems', medicationDestructionItems));
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage, { item });
    // The comma in 1,000 separates thousands, so the value is over the limit of 30, just like 31.
    for (const quantity of ['31', '1,000']) {
      await screen.type('Quantity', quantity);
      expect(screen.note('Quantity')).toBe('This package has only 30 left');
    }
    await screen.type('Quantity', '29');
    await screen.press('Submit');
    expect(writes()).toMatchObject([{ amount: '29' }]);
  });

  it('keeps whose it was when it is corrected, although that is not known here any more', async () => {
    // The store stays empty here: neither the resident nor the medication m0 can be looked up, so
    // these details can only come from the item itself.
    const medicationDetails = { nameOrDescription: 'Guaifenesin', rxNumber: '701', fillDate: null, pharmacy: 'Elm' };
    const item = {
      id: 'd1',
      residentId: 'r1',
      medicationId: 'm0',
      medicationInventoryItemId: 'i1',
      medicationDetails,
      amountTypeId: 'qty',
      amount: '3',
      strength: '5',
      measurementId: 'mg',
      reason: 'expired',
      notes: null,
      emptyOnDestroy: true,
      status: 'ready-for-destruction',
    };
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage, { item });
    // A single digit after the comma makes it a decimal sign, and 1.5 is stored.
    await screen.type('Quantity', '1,5');
    await screen.press('Submit');
    const [changes] = writes();
    expect(changes).toMatchObject({
      amount: '1.5',
      medicationInventoryItemId: 'i1',
      medicationDetails,
      strength: '5 mg',
    });
    // The keys have to be absent. Sent as null or undefined, they would no longer say that the
    // resident and medication are unchanged.
    for (const field of ['residentId', 'residentDetails', 'medicationId', 'medicationBatchId'])
      expect(changes).not.toHaveProperty(field);
  });

  it('keeps its amount whatever it was taken from, and all of it after a wrong tap', async () => {
    fill();
    const medicationDetails = { nameOrDescription: 'Guaifenesin', rxNumber: '701', fillDate: null, pharmacy: null };
    const of = { residentId: 'r1', medicationId: 'm1', medicationBatchId: 'b1', medicationInventoryItemId: 'i1' };
    const amount = { amountTypeId: 'total', amount: '45', strength: '100 mg/5 mL', measurementId: 'ml' };
    const item = {
      id: 'd1',
      ...of,
      ...amount,
      medicationDetails,
      reason: 'expired',
      notes: null,
      emptyOnDestroy: true,
    };
    const screen = await FormScreen.open(VrmMedicationDestructionItemFormPage, { item });
    // No empties the answers and Yes brings them back. Otherwise there would be no medication, and
    // the package field below would not be visible.
    await screen.press('No');
    await screen.press('Yes');
    // Choosing #2 adds it, and choosing #1 once more removes it. For a moment two packages are
    // chosen, so the amount has to survive a row being added as well as one being removed.
    await screen.choose('Inventory Items', '#2 · Rx 702');
    await screen.choose('Inventory Items', '#1 · Rx 701');
    await screen.press('Submit');
    const [changes] = writes();
    const kept = { amount: '45', emptyOnDestroy: true };
    // Both packages are measured by their total, so the 45 moves from #1 to #2, while the Rx
    // number becomes that of the new package.
    expect(changes).toMatchObject({ medicationInventoryItemId: 'i2', medicationDetails: { rxNumber: '702' }, ...kept });
    for (const field of ['residentId', 'medicationId']) expect(changes).not.toHaveProperty(field);
  });
});
