/*
 * Tests the forms for medical professionals and pharmacies against a simulated server. A test
 * opens a form, works it through its labels and buttons, and answers or fails the latest request
 * by hand. Most then compare `writes`, the calls that would change data, reduced to the parts that
 * matter here. Every test gets a new world and leaves an empty page, so neither calls nor elements
 * carry over.
 */
import { without } from '../../../core/helpers/without';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmMedicalProfessionalFormPage from './medical-professional.form';
import VrmPharmacyFormPage from './pharmacy.form';
import { added } from '../../../data/testing/store';

/**
 * The stored form of a number is plain digits, while the field shows "(213) 555-0115". Tests reuse
 * this for the rows they load and for what they expect to be sent.
 */
const phone = { number: '2135550115', label: null, type: 'work', isPrimary: true };
/**
 * Has no `phones`, so the form has to fetch them first. The answers below add them to this record.
 */
const elena = { id: 'm1', firstName: 'Elena', lastName: 'Marsh', typeId: 'md', npi: '1000000000', email: null };

// The names of the tests continue this sentence.
describe('the people and pharmacies of a facility', () => {
  // Assigned before each test. `writes` reads it when called, so it sees the calls of the current
  // test only.
  let world: ReturnType<typeof startForms>;
  /** Without what the server merges with: what the form has taken over, and the ids of rows. */
  const writes = () =>
    world.server.calls
      .filter(({ method }) => method !== 'get')
      .map(({ data, params }) => {
        // Some writes carry no phones. `rows` is then undefined and spreading it adds nothing, so
        // the missing key stays visible to `toEqual`.
        const { phones, ...fields } = data as { phones?: { id: string }[] };
        const rows = phones && { phones: phones.map((row) => without(row, 'id')) };
        // Each write becomes a pair of data and query. A call without a query gives an empty
        // object, which is why many expectations end in `{}`.
        return [{ ...fields, ...rows }, without((params.query ?? {}) as { $was?: object }, '$was')];
      });

  beforeEach(() => (world = startForms()));
  // Some tests search the text of the whole body, where a leftover form would give false matches.
  afterEach(() => document.body.replaceChildren());

  it('never lose their numbers: a professional is not saved before they are here', async () => {
    const screen = await FormScreen.open(VrmMedicalProfessionalFormPage, { medicalProfessional: elena });
    await screen.type('Specialty', 'Geriatrics');
    await screen.press('Update');
    // The pending request is still the one for the phone numbers, as Update must wait for it.
    await world.server.last.fail({ className: 'timeout' });
    await screen.stable();
    expect(screen.text('[frame-message]')).toContain('The phone numbers could not be loaded');
    await screen.press('Update');
    // Neither press may have written anything: saving with an unknown list could replace the
    // numbers on the server.
    expect(writes()).toEqual([]);
    // the line is back
    world.server.reconnects.set(1);
    await screen.stable();
    // After the reconnect the form has asked again, and this answer brings the number it was
    // waiting for.
    await world.server.last.answer({ ...elena, phones: [{ id: 'p1', medicalProfessionalId: 'm1', ...phone }] });
    await screen.stable();
    expect([screen.field('Phone Number').value, screen.field('NPI').disabled]).toEqual(['(213) 555-0115', true]);
    await screen.press('Add Phone');
    // The 1 selects the second field with this label, the one in the added row.
    await screen.type('Phone Number', '2135550116', 1);
    await screen.press('Update');
    const phones = [phone, { number: '2135550116', label: null, type: 'mobile', isPrimary: false }];
    // Of the fields, only the typed specialty and the country, which the record lacked, are sent.
    // The phones go as a whole list, with the old row unchanged and the new one as a mobile number
    // that isn't primary.
    expect(writes()).toEqual([[{ specialty: 'Geriatrics', country: 'US', phones }, {}]]);
  });

  it.each([
    ['US-CA', 'arf', true],
    ['US-CA', 'rcfe', false],
    ['US-OR', 'arf', false],
  ] as const)('offers coordinators in %s to an %s: %s', async (state, type, isOffered) => {
    // Set before the form opens. The second and third cases each differ from the first in one
    // value, which shows that state and type must both fit.
    world.facility.set({ state, type });
    const screen = await FormScreen.open(VrmMedicalProfessionalFormPage);
    await screen.tick('Type');
    expect(document.body.textContent!.includes('Regional Center')).toBe(isOffered);
  });

  it('take over what a pharmacy proposes, but not its notes, nor its numbers if there are some', async () => {
    // One change to take over and three to leave: an empty first name, the notes, and a number for
    // somebody who already has one.
    const changes = { lastName: 'Marsh-Reed', firstName: '', notes: 'Call first', phones: [{ number: '5555555555' }] };
    const proposedChange = { id: 'c1', action: 'update', changes };
    const screen = await FormScreen.open(VrmMedicalProfessionalFormPage, {
      medicalProfessional: elena,
      proposedChange,
    });
    await world.server.last.answer({ ...elena, phones: [{ id: 'p1', medicalProfessionalId: 'm1', ...phone }] });
    await screen.stable();
    expect(screen.text('vrm-diff')).toBe('Last Name Marsh becomes Marsh-Reed');
    expect(screen.field('Phone Number').value).toBe('(213) 555-0115');
    await screen.press('Update');
    // The query names the proposed change, so the record and the proposal are settled by one
    // request. No phones are sent, since the proposed number was ignored.
    expect(writes()).toEqual([
      [{ lastName: 'Marsh-Reed', country: 'US' }, { $actions: [{ updateProposedChange: { proposedChangeId: 'c1' } }] }],
    ]);
  });

  it('reject what a pharmacy proposes, and leave the record alone', async () => {
    const proposedChange = { id: 'c1', action: 'update', changes: { lastName: 'Marsh-Reed' } };
    const screen = await FormScreen.open(VrmMedicalProfessionalFormPage, {
      medicalProfessional: elena,
      proposedChange,
    });
    await screen.press('Reject Proposed Changes');
    // The request goes to the proposed change and not to the professional, whose record stays as
    // it was.
    expect(world.server.last).toMatchObject({
      path: 'proposed-changes',
      id: 'c1',
      data: { status: 'rejected', rejectionReason: 'Kept original values' },
    });
    await world.server.last.answer({ id: 'c1' });
    expect(world.result()).toBeUndefined();
  });

  it('include a pharmacy, which has a number to call and a whole zipcode', async () => {
    // Without this permission the form must not show the store ID.
    world.denied.add('pharmacy-integration-medication-review');
    const screen = await FormScreen.open(VrmPharmacyFormPage);
    expect(screen.has('Store ID')).toBe(false);
    await screen.type('Pharmacy Name', 'Elm Street');
    // The spaces and capitals are there on purpose: the address is expected below trimmed and in
    // lower case.
    await screen.type('Email Address', ' Orders@Example.org ');
    await screen.type('Zipcode', '9001');
    await screen.press('Create');
    // The missing number and the zipcode of 4 digits both hold the form back, and each field
    // explains its own problem.
    expect([writes(), screen.note('Phone Number'), screen.note('Zipcode')]).toEqual([
      [],
      'Required',
      'Enter 5 digits, or 9 as in 90012-1234',
    ]);
    await screen.type('Zipcode', '90012');
    // Has ten digits, but its area code starts with 1. The valid number below differs in that
    // digit alone.
    await screen.type('Phone Number', '1135550115');
    await screen.press('Create');
    expect(screen.note('Phone Number')).toBe('Must be a valid phone number');
    await screen.type('Phone Number', '2135550115');
    await screen.press('Create');
    // Checks just these fields. The ordering method, the country and the type "work" were never
    // entered, so they are the form's defaults; `isPrimary` is false, unlike in the shared
    // `phone`.
    expect(writes()[0]![0]).toMatchObject({
      email: 'orders@example.org',
      orderingMethod: 'fax',
      country: 'US',
      phones: [{ ...phone, isPrimary: false }],
    });
  });

  it('warn that a pharmacy lacks the fax number or the email address by which it takes orders', async () => {
    const screen = await FormScreen.open(VrmPharmacyFormPage);
    // Reads the page anew at each call and returns the sentence after the fixed words, without its
    // full stop. It gives undefined when there is no warning.
    const warning = () => /Orders can't be sent yet. ([^.]*)/.exec(document.body.textContent!)?.[1];
    await screen.type('Phone Number', '2135550115');
    expect(warning()).toBe('Add a phone number of the type "Fax"');
    // The number typed before becomes the fax number, which is enough for the default ordering
    // method.
    await screen.choose('Type', 'Fax');
    expect(warning()).toBeUndefined();
    // Another method has another need, so the warning returns although the fax number is still
    // there.
    await screen.choose('Preferred Ordering Method', 'Email');
    expect(warning()).toBe('Add an email address');
    await screen.type('Email Address', 'orders@example.org');
    expect(warning()).toBeUndefined();
  });

  it('keep what the form of a pharmacy does not show', async () => {
    const pharmacy = { id: 'h1', name: 'Elm Street', orderingMethod: 'fax', country: 'US', storeId: 'S1' };
    const pharmacyPhones = [{ id: 'p1', pharmacyId: 'h1', ...phone }] as any;
    // Here the numbers are in the store before the form opens, and no answer from the server is
    // needed.
    world.store.dispatch(added('pharmacyPhones', pharmacyPhones));
    const screen = await FormScreen.open(VrmPharmacyFormPage, { pharmacy });
    await screen.type('Label', 'Counter');
    await screen.press('Save');
    // Only the phones are written, with the new label beside the old number, type and primary
    // flag. The store ID and the other fields weren't changed, so they aren't sent.
    expect(writes()).toEqual([[{ phones: [{ ...phone, label: 'Counter' }] }, {}]]);
  });
});
