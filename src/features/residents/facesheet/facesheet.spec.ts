/*
 * Tests the facts about a resident, the order of the allergies and the diet form. `startForms`
 * builds a new world before every test, and the nested diet tests then add their diets to its
 * store. The facts are read from the rendered page, the allergy order from the selector's
 * projector without a store, and the diet form by the data of the calls that reach the fake
 * server. The clock stands still, because ages depend on today.
 */
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { RecordOf } from '../../../data/entities/records';
import { buildResidentVM } from '../../../store/residents/residents';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmResidentDietForm from './diet.form';
import { FacesheetSelectors } from './facesheet.selectors';
import { VrmGeneralFacts } from './general-facts';
import { added } from '../../../data/testing/store';

describe('the facesheet', () => {
  let world: ReturnType<typeof startForms>;
  beforeEach(() => {
    // Only `Date` is faked. Real timers keep running, so that awaiting a screen can't hang on a
    // clock that nobody advances.
    vi.useFakeTimers({ now: new Date('2026-03-10T20:00:00Z'), toFake: ['Date'] });
    world = startForms();
  });
  afterEach(() => {
    vi.useRealTimers();
    // Whatever a test has rendered is removed, so that the next one can't find its elements.
    document.body.replaceChildren();
  });

  // Renders the component for a few raw fields and returns its label and value pairs, plus the
  // text of `.who`. The resident passes through `buildResidentVM` first, so the cases also cover
  // what that derives. A fact that isn't rendered has no key, which differs from one with an empty
  // value.
  async function factsOf(resident: object) {
    const ft = TestBed.inject(FacilityTimeService);
    const screen = await FormScreen.open(VrmGeneralFacts, {
      resident: buildResidentVM({ resident: resident as any, ft }),
    });
    const items = [...screen.fixture.nativeElement.querySelectorAll('vrm-info-card-item')] as HTMLElement[];
    // Line breaks and indentation of the template collapse into single spaces. An item without the
    // part throws and fails the test.
    const textOf = (item: HTMLElement, part: string) =>
      item.querySelector(part)!.textContent!.replace(/\s+/g, ' ').trim();
    return {
      facts: Object.fromEntries(items.map((item) => [textOf(item, '.label'), textOf(item, '.value')])),
      text: screen.text('.who'),
    };
  }

  // Calendar days are the same in every time zone; times are in the facility's zone, Los Angeles.
  it.each<[string, object, string, string | undefined]>([
    ['a birthday', { birthDate: '1941-08-03T00:00:00.000Z' }, 'Date of Birth', 'Aug 3, 1941'],
    ['a late discharge', { dischargedAt: '2026-03-02T06:30:00.000Z' }, 'Discharge Date', 'Mar 1, 2026'],
    ['a death', { statusId: 'deceased', deceasedAt: '2026-03-02T06:30:00.000Z' }, 'Death Date', 'Mar 1, 2026'],
    ['a death without a date', { statusId: 'deceased' }, 'Death Date', 'MISSING'],
    ['nobody who has died', { statusId: 'active' }, 'Death Date', undefined],
    ['a height in cm', { height: 170, heightUnitId: 'cm' }, 'Height', `5' 6.9" (170 cm)`],
    ['no height', { height: null }, 'Height', ''],
    ['a short biography', { biography: 'x'.repeat(100) }, 'Biography', 'x'.repeat(100)],
    ['a long one', { biography: 'x'.repeat(101) }, 'Biography', `${'x'.repeat(90)}... Read More`],
    ['a question not answered', { isVerbal: null }, 'Is verbal?', ''],
    ['a No', { isVerbal: false }, 'Is verbal?', 'No'],
  ])('tells %s', async (_, resident, label, expected) => {
    // `undefined` means that the label must be absent, as for the death date of an active
    // resident, while '' means that it is shown without a value. The late discharge, 06:30 UTC on
    // March 2, is 22:30 on March 1 in Los Angeles.
    expect((await factsOf(resident)).facts[label]).toBe(expected);
  });

  it('tells an age but that of a baby, and the number only to those who may see it', async () => {
    const resident = { birthDate: '2025-06-01T07:00:00.000Z', ssn: '123-45-6789' };
    // Born in June 2025, the resident is nine months old on the faked day.
    expect((await factsOf(resident)).text).not.toContain('years old');
    document.body.replaceChildren();
    // Denied only now, after the first rendering. It affects no other test, as each gets its own
    // world.
    world.denied.add('resident.residents.viewPrivate');
    const { facts, text } = await factsOf({ ...resident, birthDate: '1941-08-03T07:00:00.000Z' });
    // The birthday in August hasn't come yet in March 2026, so 2026 - 1941 = 85 becomes 84. The
    // number is masked although the record contains one.
    expect([facts['SSN'], text]).toEqual(['********', expect.stringContaining('84 years old')]);
  });

  it('lists severe allergies first, and those that nobody has judged as well', () => {
    // Nuts come before Eggs here, so the expected order also proves that names are sorted within a
    // level. Latex has no level and must come last instead of being dropped.
    const levels = { Pollen: 'mild', Latex: null, Nuts: 'severe', Eggs: 'severe', Dust: 'moderate' };
    const allergies = Object.entries(levels).map(([name, levelId]) => ({ name, levelId }) as RecordOf<'allergies'>);
    const names = FacesheetSelectors.selectFacesheetAllergies.projector(allergies).map(({ name }) => name);
    expect(names).toEqual(['Eggs', 'Nuts', 'Dust', 'Pollen', 'Latex']);
  });

  describe('diet form', () => {
    const diets = [
      { id: 'd1', name: 'Low salt', notes: 'No added salt' },
      { id: 'd2', name: 'Soft', notes: 'Cut small' },
      { id: 'd3', name: 'Fasting', notes: '', archived: true },
    ] as RecordOf<'diets'>[];
    // The data of each call that isn't a `find`, in order. Reads are left out, so a test can
    // compare the whole list and notice an extra write.
    const sent = () => world.server.calls.filter(({ method }) => method !== 'find').map(({ data }) => data);
    beforeEach(() => world.store.dispatch(added('diets', diets)));

    it('shows what will be saved: what was typed, else what the facility says about the diet', async () => {
      const screen = await FormScreen.open(VrmResidentDietForm, { residentId: 'r1' });
      await screen.choose('Diet', 'Low salt');
      expect(screen.field('Notes').value).toBe('No added salt');
      await screen.choose('Diet', 'Soft');
      expect(screen.field('Notes').value).toBe('Cut small');
      // Enter in the notes starts a second row, which the index 1 below addresses.
      screen
        .field('Notes')
        .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
      await screen.stable();
      await screen.type('Notes', 'Ask Ines', 1);
      // The notes were typed before the diet is chosen, so the choice must not overwrite them with
      // 'No added salt'.
      await screen.choose('Diet', 'Low salt', 1);
      await screen.press('Create');
      // One call carries both rows. The first has the notes of the diet that was chosen last.
      expect(sent()).toEqual([
        [
          { id: expect.any(String), dietId: 'd2', notes: 'Cut small', residentId: 'r1' },
          { id: expect.any(String), dietId: 'd1', notes: 'Ask Ines', residentId: 'r1' },
        ],
      ]);
    });

    it.each([
      ['keeps the notes of a resident', 'Only at night', { dietId: 'd2' }],
      ["replaces the old diet's own", 'No added salt', { dietId: 'd2', notes: 'Cut small' }],
      ['writes down what was never said', null, { dietId: 'd2', notes: 'Cut small' }],
    ])('%s when the diet changes', async (_, notes, expected) => {
      const residentDiet = { id: 'rd1', residentId: 'r1', dietId: 'd1', notes };
      const screen = await FormScreen.open(VrmResidentDietForm, { residentId: 'r1', residentDiet });
      // Notes that are null show those of the diet, so the field reads 'No added salt' before
      // anything is changed.
      expect(screen.field('Notes').value).toBe(notes ?? 'No added salt');
      await screen.choose('Diet', 'Soft');
      await screen.press('Save');
      // Only changed fields are sent. 'Only at night' differs from the old diet's notes and stays,
      // so `notes` is missing from the data. Notes equal to the old diet's, or null, give way to
      // 'Cut small'.
      expect(sent()).toEqual([expected]);
    });
  });
});
