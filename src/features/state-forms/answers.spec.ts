/*
 * Tests how the answers of a state form get from storage to the screen and back. Most cases follow
 * one path: `shownAnswers` merges what is stored with what the records know, and `answersToSave`
 * turns the edited record into what is stored again. Others check hints about differing records,
 * time limits and the submitter of a death report, and the scaling of a signature.
 */
import { withDependentValues } from '../../ui/forms/dependent-values';
import { Field, fields, isField, KeyedField, readOnly, staffMember, text } from '../../ui/forms/fields';
import { complaint } from '../../ui/forms/validation';
import { evaluate, valuesOf } from '../../ui/forms/values';
import { answersToSave, shownAnswers, withoutFacts, withRecordHints } from './answers';
import { deathReport } from './forms/death-report';
import type { Answers, Surroundings } from './forms/shared-fields';
import { fitted } from './sign/signature';

/**
 * Neither complete nor signed, so the records still decide the facts about the resident. The tests
 * spread their own `status` or `participants` over it to change that.
 */
const open = { status: 'data', participants: [] } as const;

// A code becomes a number only if nothing is lost. `Number('02134')` is 2134, which reads
// differently, so that code stays a text, while 94107 reads the same both ways. An empty text is
// saved as null.
it.each([
  // shown, typed, saved
  [94107, '94107', 94107],
  [94107, '02134', '02134'],
  ['02134', '02134', '02134'],
  [null, '', null],
])('a zip code stored as %j and typed as %j is saved as %j', (stored, typed, saved) => {
  // The code stands both at the top and inside an address, because the two are converted in
  // separate steps.
  const formData = { postalCode: stored, address: { city: 'Boston', postalCode: stored } };
  const shown = shownAnswers([], { ...open, formData });
  expect([shown['postalCode'], shown['address'].postalCode]).toEqual([
    stored && String(stored),
    stored && String(stored),
  ]);
  // Passed as the edited answers too: for a key that isn't among those, the stored value would win
  // over the typed one.
  const record = { postalCode: typed, address: { ...shown['address'], postalCode: typed } };
  const answers = answersToSave(record, record, formData);
  expect([answers['postalCode'], answers['address'].postalCode]).toEqual([saved, saved]);
});

it('a save keeps what was not edited here exactly as it is stored', () => {
  const stored = { health: 'Good', address: {}, contacts: [], fromNewerVersion: 1, submitToLicensing: true };
  const initialFormData = { resident_name: 'Ada', health: 'Unknown' };
  const shown = shownAnswers([], { ...open, initialFormData, formData: stored });
  // The stored answer wins over the initial one, the empty list is left out, the address gets all
  // its keys, and `submitToLicensing` is dropped.
  expect(shown).toEqual({
    resident_name: 'Ada',
    health: 'Good',
    fromNewerVersion: 1,
    address: { address1: null, address2: null, city: null, state: null, postalCode: null, country: 'US' },
  });
  const record = { ...shown, health: 'Good', comments: 'Mine', contacts: [{ name: '' }], submitToLicensing: true };
  // Only `comments` was edited, so `address` goes back to the stored `{}` without the keys added
  // for display. `contacts` keeps its new row although it isn't among the edited answers, because
  // the stored list was empty.
  expect(answersToSave(record, { comments: 'Mine' }, stored)).toEqual({
    resident_name: 'Ada',
    health: 'Good',
    address: {},
    fromNewerVersion: 1,
    comments: 'Mine',
    contacts: [{ name: '' }],
    submitToLicensing: false,
  });
});

it('a form says of its resident what the records say, until somebody has signed or completed it', () => {
  const items = fields<Answers>({
    resident_name: readOnly('Name'),
    resident_religion: text('Religion'),
    submittedById: staffMember('Submitted By', { defaultValue: 'me' }),
  });
  const formData = { resident_name: 'Ada Old', resident_religion: 'None', submittedById: null };
  const initialFormData = { resident_name: 'Ada New', resident_religion: 'Quaker' };
  const nameOn = (document: object) =>
    shownAnswers(items, { ...open, initialFormData, formData, ...document })['resident_name'];
  expect(nameOn({})).toBe('Ada New');
  // Being asked to sign settles nothing. Only a `signedAt` does, or the status `complete` below.
  expect(nameOn({ participants: [{ signedAt: null }] })).toBe('Ada New');
  expect(nameOn({ participants: [{ signedAt: '2026-01-01' }] })).toBe('Ada Old');
  expect(nameOn({ status: 'complete' })).toBe('Ada Old');
  const shown = shownAnswers(items, { ...open, initialFormData, formData });
  // The key starts with `resident_` too, but this field can be edited, so its stored answer is no
  // fact that the records replace.
  expect(shown['resident_religion']).toBe('None');
  // The stored null is shown as an empty text, which keeps the default `me` from filling in a
  // choice that somebody has emptied.
  expect(valuesOf(items, shown)['submittedById']).toBeNull();
});

it('an empty answer does not hide an allergy that the records know', () => {
  const items = fields<Answers>({ allergies: text('Allergies') });
  const initialFormData = { allergies: 'Penicillin (severe)' };
  const shown = (allergies: string | null, document = {}) =>
    shownAnswers(items, { ...open, initialFormData, formData: { allergies }, ...document })['allergies'];
  expect([shown(''), shown(null), shown('Nuts')]).toEqual(['Penicillin (severe)', 'Penicillin (severe)', 'Nuts']);
  // whoever signs relies on what the form said
  expect(shown('', { participants: [{ signedAt: '2026-01-01' }] })).toBe('');
  expect(withoutFacts(items, { allergies: '' })).toEqual({});
});

it('an answer that differs from the records says below what they say, as they may have been corrected since', () => {
  const items = fields<Answers>({ allergies: text('Allergies', { hint: 'Medication only' }) });
  const hint = (shown: string, allergies: string | undefined) => {
    // The third argument gives what the form shows, the fourth what the records know.
    const [field] = withRecordHints(
      items,
      ({ key }, answers) => answers[key] ?? '',
      () => ({ allergies: shown }),
      () => ({ allergies }),
    );
    return evaluate((field as KeyedField).hint, {});
  };
  expect(hint('None known', 'Sulfa')).toBe("The resident's record says: Sulfa");
  // The field's own hint stays if both say the same, and also if the records have no answer to
  // compare with.
  expect([hint('Sulfa', 'Sulfa'), hint('Nuts', undefined)]).toEqual(['Medication only', 'Medication only']);
});

it('a report that was opened before midnight takes the time and the day after it', () => {
  vi.useFakeTimers({ now: new Date('2026-03-03T07:50:00Z') });
  const items = deathReport({ me: 'me' } as Surroundings);
  // The form was built at 07:50 and is checked at 08:20, so an answer of 08:10 is in the past only
  // by the later clock. A limit fixed while building the form would refuse it.
  vi.setSystemTime(new Date('2026-03-03T08:20:00Z'));
  const complaints = (time: string) =>
    items
      .filter((item) => isField(item) && /^(dateAndTimeOfDeath|submittedByDate|reviewedByDate)$/.test(item.key))
      .map((field) => complaint(field as Field, time, {}));
  expect(complaints('2026-03-03T08:10:00Z')).toEqual([undefined, undefined, undefined]);
  expect(complaints('2026-03-05T08:10:00Z').every(Boolean)).toBe(true);
  // Without this, later tests in the file would go on with the faked clock.
  vi.useRealTimers();
});

it('a report that a visitor has begun is submitted by the colleague who goes on with it', () => {
  const items = deathReport({ me: 'me', mayRecordForOthers: false } as Surroundings);
  // Takes the stored id through the steps of opening a form: shown answers, then form values, then
  // values that depend on others. Only a missing submitter is replaced by the current user.
  const submittedBy = (submittedById: string | null) => {
    const values = valuesOf(items, shownAnswers(items, { ...open, formData: { submittedById } }));
    return withDependentValues(items, values, values)['submittedById'];
  };
  expect([submittedBy(null), submittedBy('Dana')]).toEqual(['me', 'Dana']);
});

it('a signature keeps its shape on a pad of another size, and is never cut off', () => {
  const stroke = { dotSize: 2, minWidth: 2, maxWidth: 2, points: [{ x: 700, y: 100, pressure: 1, time: 0 }] } as any;
  const [smaller] = fitted([stroke], { width: 800, height: 200 }, { width: 400, height: 300 });
  // The width halves from 800 to 400, and everything follows that factor: 700 becomes 350, 100
  // becomes 50 and the line width 2 becomes 1. The greater height doesn't stretch the stroke.
  expect([smaller!.points[0]!.x, smaller!.points[0]!.y, smaller!.maxWidth]).toEqual([350, 50, 1]);
  // On a larger pad the stroke keeps its size.
  expect(fitted([stroke], { width: 400, height: 200 }, { width: 800, height: 300 })).toEqual([stroke]);
});
