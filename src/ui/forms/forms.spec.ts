/*
 * Drives the modal form and the self-saving settings form as a user would, against a fake server.
 * Each test opens a host component, types and presses, then checks which requests went out, what
 * the fields show and what the user was told. The setup before each test builds one shared world
 * that holds the recorded calls, the result of the modal, the messages and the denied permissions.
 * A request stays pending until the test answers or fails it, so the order of pressing, answering
 * and waiting for the page is part of what is tested.
 */
import { Component, input, Type } from '@angular/core';
import { now, nowText } from '../../core/time/clock';
import { lookups } from '../../core/lookups/lookups';
import { RecordOf } from '../../data/entities/records';
import { PhoneDetails } from '../../data/entities/records/contact-details';
import { settled } from '../../data/testing/fake-server';
import {
  textarea,
  checkbox,
  choice,
  fields,
  dateTime,
  hidden,
  multiSelect,
  note,
  number,
  phone,
  rows,
  section,
  select,
  text,
} from './fields';
import { emptied } from './emptied';
import { VrmFormModal } from './form-modal';
import { recordForm, RecordForm } from './record-form';
import { VrmAutoSaveFields } from './auto-save-fields';
import { phones } from './phones';
import { FormScreen, startForms } from './testing/form-screen';
import { ask, pageEvents, paramsProps } from '../../data/requests/page-events';

type Allergy = RecordOf<'allergies'>;
type Contact = RecordOf<'residentContacts'> & { phones: PhoneDetails[] };
type Change = { id: string; changes: object };

/**
 * The keys become the names of the event creators: 'Create Allergy' is called below as
 * createAllergy, and so on. Renaming a key therefore breaks the forms that use it.
 */
const events = pageEvents('Test Forms', {
  'Create Allergy': ask.create('allergies'),
  'Update Allergy': ask.update('allergies'),
  'Create Contact': ask.create('residentContacts', { payload: paramsProps<{ residentContact: Contact }>() }),
  'Update Contact': ask.update('residentContacts', { payload: paramsProps<Change>() }),
  'Update Settings': ask.update('facilitySettings', { payload: paramsProps<Change>() }),
});

/**
 * Many tests spread this form and replace only its fields, so its title, events, messages and
 * permission area apply to them as well. A change here reaches far beyond the allergy tests.
 */
const allergyForm = recordForm<Allergy>({
  // The title is computed from what is typed at the moment, not only from the record, and falls
  // back to a question while the name is empty.
  title: ({ name }) => `Allergy to ${name || 'what?'}`,
  fields: fields<Allergy>({
    name: text('Name', { required: true }),
    levelId: choice('Severity Level', lookups.allergyLevels, { required: true, defaultValue: 'mild' }),
    notes: textarea('Notes'),
  }),
  permissionArea: 'resident.medical',
  saved: ['Allergy added successfully!', 'Allergy updated successfully!'],
  failed: 'Failed to save allergy!',
  create: (allergy, params) => events.createAllergy({ allergy, params }),
  update: events.updateAllergy,
});

@Component({
  selector: 'vrm-test-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="given()" [proposed]="proposed()" [record]="record()" />',
})
class TestForm {
  readonly form = input<RecordForm<any>>(allergyForm);
  /**
   * Without a record the form creates and its button reads Create; with one it patches and the
   * button reads Save. The tests press the button by that text.
   */
  readonly record = input<Allergy>();
  /**
   * The resident is no field of the form, yet a create has to send it along, as the first request
   * of the server failure test shows.
   */
  readonly given = input<object>({ residentId: 'r1' });
  readonly proposed = input<object>();
}

interface Settings {
  daysNew: number;
  showBulk: boolean;
  advice?: string;
}
/**
 * A pause of 0 keeps the tests from having to wait for a typing delay before a change is sent.
 */
@Component({
  selector: 'vrm-test-settings',
  imports: [VrmAutoSaveFields],
  template: '<vrm-auto-save-fields [form]="form" [pause]="0" [record]="settings()" />',
})
class TestSettings {
  /**
   * Tests replace this input to play the part of the store, which hands the page a newer record
   * while changes may still be on their way.
   */
  readonly settings = input.required<Settings>();
  protected readonly form = {
    fields: fields<Settings>({
      daysNew: number('Days', { required: true, min: 1 }),
      showBulk: checkbox('Bulk Buttons'),
      advice: text('Advice'),
    }),
    // Only the changed fields arrive here, so the id has to be added. The params must be passed on
    // as well, since the form puts its request options there.
    save: (changes: Partial<Settings>, params: object) => events.updateSettings({ id: 's1', changes, params }),
  };
}

/**
 * The notes are null here while the form works with an empty text. The two must not count as
 * different: the first test changes only the name and expects no notes in the patch.
 */
const nuts = { id: 'a1', residentId: 'r1', name: 'Nuts', levelId: 'severe', notes: null };

describe('a form', () => {
  let world: ReturnType<typeof startForms>;
  // Reads the calls anew each time, so it gives what has been sent up to that moment. It leaves
  // the params out; tests that care about the query look at the last call themselves.
  const sent = () => world.server.calls.map(({ method, data }) => [method, data]);
  const open = <T>(type: Type<T>, inputs?: Record<string, unknown>) => FormScreen.open(type, inputs);

  beforeEach(() => {
    // Only Date is faked. Timers and promises keep running for real, which waiting for the page
    // needs. The start is 15:00 local time in these tests, seven hours behind UTC, and its 30
    // seconds show whether a time is cut to the minute.
    vi.useFakeTimers({ now: new Date('2024-03-10T22:00:30Z'), toFake: ['Date'] });
    world = startForms();
  });
  afterEach(() => {
    vi.useRealTimers();
    // Several tests search the whole document or ask for the focused element, so remains of an
    // earlier form would be counted in the next test.
    document.body.replaceChildren();
  });

  it('sends what differs from the record, once, and closes itself with the saved one', async () => {
    const screen = await open(TestForm, { record: nuts });
    await screen.type('Name', ' Peanuts ');
    expect(screen.text('h1')).toBe('Allergy to Peanuts');
    // Neither press is awaited, so the second one comes while the first request is pending. It
    // must not send again. The spaces typed around the name are gone from the patch.
    void screen.press('Save');
    void screen.press('Save');
    await screen.stable();
    expect(sent()).toEqual([['patch', { name: 'Peanuts' }]]);
    // The modal stays open until the server has answered; its result is then the record from the
    // answer, not the values that were typed.
    expect(world.result()).toBe('open');
    await world.server.last.answer({ ...nuts, name: 'Peanuts' });
    expect(world.result()).toMatchObject({ id: 'a1', name: 'Peanuts' });
    expect(world.screen.shown).toEqual(['toast: Allergy updated successfully!']);
  });

  it('keeps what was typed when the server fails', async () => {
    const screen = await open(TestForm);
    await screen.type('Name', 'Peanuts');
    await screen.press('Create');
    // A create sends every field and not just the typed one: the resident from the initial values,
    // the default severity 'mild' and the empty notes.
    expect(sent()).toEqual([['create', { residentId: 'r1', name: 'Peanuts', levelId: 'mild', notes: '' }]]);
    await world.server.last.fail(new Error('Line is down'));
    await screen.stable();
    expect([world.result(), world.told]).toEqual(['open', ['Failed to save allergy!']]);
    expect(screen.field('Name').value).toBe('Peanuts');
    await screen.press('Create');
    expect(sent()).toHaveLength(2);
    // it may have been saved, and the request reports that itself
    await world.server.last.fail({ className: 'timeout' });
    await screen.stable();
    expect([world.result(), world.told]).toEqual(['open', ['Failed to save allergy!']]);
  });

  it('leads to the field that the server refuses, and can be sent again as it is', async () => {
    const screen = await open(TestForm, { record: nuts });
    await screen.type('Name', 'Peanuts');
    await screen.press('Save');
    // The key in the error names a field of the form, so the message is told to the user and the
    // focus moves to that field. The refusal must not make the field block the next press,
    // although its value is still the same.
    await world.server.last.fail({ code: 400, message: 'Add a note.', data: { key: 'notes' } });
    await screen.stable();
    expect(world.told).toContain('Not Saved: Add a note.');
    expect(world.screen.shown).toEqual([]);
    expect(document.activeElement).toBe(screen.field('Notes'));
    await screen.press('Save');
    expect(sent()).toHaveLength(2);
    // only support can help with what is no field of the form
    await world.server.last.fail({ code: 400, message: 'Invalid id', data: { key: 'id' } });
    expect(world.screen.shown).toEqual(['failed: Invalid id']);
  });

  it('takes back what may have been saved without a response', async () => {
    const screen = await open(TestForm, { record: nuts });
    await screen.type('Name', 'Peanuts');
    await screen.press('Save');
    await world.server.last.fail({ className: 'timeout' });
    await screen.stable();
    // The server may hold 'Peanuts' by now, so going back to 'Nuts' has to be sent although it
    // equals the record that was loaded. Compared with that record alone it would look like no
    // change, and the wrong name could stay stored.
    await screen.type('Name', 'Nuts');
    await screen.press('Save');
    const { data, params } = world.server.last;
    expect([sent().length, data, params.query!.$was]).toEqual([2, { name: 'Nuts' }, { name: 'Nuts' }]);
  });

  it('dates an event to the opening of the form, and its record to the first attempt that the server never got', async () => {
    // Moves the clock to 20 seconds past the given minute and fires the event that a browser sends
    // when a tab is shown again, so that the form takes notice of the new time.
    const pass = async (time: string) => {
      vi.setSystemTime(new Date(`2024-03-${time}:20Z`));
      document.dispatchEvent(new Event('visibilitychange'));
      await screen.stable();
    };
    // Both fields follow the clock, but with different anchors: 'opening' holds the minute in
    // which the form was opened, while true stands for the moment of saving.
    const times = fields<{ occurredAt: string; recordAt: string }>({
      occurredAt: dateTime('Occurred', { now: 'opening' }),
      recordAt: dateTime('', { now: true }),
    });
    const screen = await open(TestForm, { form: { ...allergyForm, fields: times }, given: {} });
    await pass('10T22:20');
    await screen.press('Create');
    const occurredAt = '2024-03-10T22:00:00.000Z';
    await world.server.last.fail({ className: 'no-connection' });
    await pass('11T01:00');
    await screen.press('Create');
    await world.server.last.fail({ className: 'timeout' });
    await pass('11T02:00');
    await screen.press('Create');
    // The first request leaves recordAt out. It never reached the server, so the repeats at 01:00
    // and 02:00 carry the minute of that first press, 22:20, and not their own. The opening at
    // 22:00:30 is sent as 22:00:00 all along.
    const recorded = { occurredAt, recordAt: '2024-03-10T22:20:00.000Z' };
    expect(world.server.calls.map(({ data }) => data)).toEqual([{ occurredAt }, recorded, recorded]);
  });

  it('keeps a time that the user has chosen, and takes the clock for no colleague', async () => {
    const times = fields<{ recordAt: string }>({ recordAt: dateTime('Recorded', { now: true }) });
    const form = { ...allergyForm, fields: times, showsRivals: true } as RecordForm<any>;
    const screen = await open(TestForm, { form, given: {} });
    // Typing another time first and then the one on the clock makes 15:00 a choice of the user,
    // although it equals the automatic value. It has to stay at 22:00 UTC while the clock moves on
    // to 22:20.
    await screen.type('Recorded Time', '14:00');
    await screen.type('Recorded Time', '15:00'); // as the clock says
    for (const minute of [10, 20]) {
      vi.setSystemTime(new Date(`2024-03-10T22:${minute}:20Z`));
      document.dispatchEvent(new Event('visibilitychange'));
      await screen.stable();
    }
    await screen.press('Create');
    // The empty list of messages matters as much as the time: with showsRivals on, a value that
    // moves with the clock could be mistaken for the change of somebody else.
    expect([world.told, world.server.last.data]).toEqual([[], { recordAt: '2024-03-10T22:00:00.000Z' }]);
  });

  it('dates a reading to the first entry, however late it is saved', async () => {
    const pass = async (time: string) => {
      vi.setSystemTime(new Date(`2024-03-10T${time}:20Z`));
      document.dispatchEvent(new Event('visibilitychange'));
      await screen.stable();
    };
    // With 'entry' the time is taken when the first field is filled in, so neither the opening nor
    // the saving of the form counts.
    const reading = fields<{ level: string; recordAt: string }>({
      level: text('Level'),
      recordAt: dateTime('', { now: 'entry' }),
    });
    const screen = await open(TestForm, { form: { ...allergyForm, fields: reading }, given: {} });
    await pass('22:20');
    await screen.type('Level', '1');
    await pass('22:30');
    await screen.type('Level', '180');
    // The level was first typed at 22:20:20 UTC, shown as 15:20. Correcting it at 22:30 and saving
    // at 23:50 leave the time alone, and the request keeps the 20 seconds that the field does not
    // show.
    expect(screen.field('Time').value).toBe('15:20');
    await pass('23:50');
    await screen.press('Create');
    expect(world.server.last.data).toEqual({ level: '180', recordAt: '2024-03-10T22:20:20.000Z' });
  });

  // Both times lose something when shown as hours and minutes. 20:10:37.123 UTC appears as 13:10,
  // which read back would be 20:10:00. On the night the clocks go back 01:30 comes twice, at 08:30
  // and 09:30 UTC, and the text alone can't tell which. Typing the shown time again must give the
  // stored value, so only the notes are sent.
  it.each([
    ['its seconds', '2024-03-10T20:10:37.123Z', '13:10'],
    ['the second of two hours', '2023-11-05T09:30:00.000Z', '01:30'],
  ])('takes a stored time that is entered again for no change: it keeps %s', async (_, recordAt, time) => {
    const reading = fields<{ recordAt: string; notes: string }>({ recordAt: dateTime(''), notes: text('Notes') });
    const record = { id: 'l1', recordAt, notes: '' };
    const screen = await open(TestForm, { form: { ...allergyForm, fields: reading }, record });
    await screen.type('Time', '08:15');
    await screen.type('Time', time);
    await screen.type('Notes', 'Before lunch');
    await screen.press('Save');
    expect(world.server.last.data).toEqual({ notes: 'Before lunch' });
  });

  it('never passes off a change as none, whatever its translation does', async () => {
    const typed = { name: '' };
    // This translation ignores its input and returns what the variable holds at that moment. Once
    // the name is set to 'Walnuts', the stored record and the typed values translate to the same
    // thing, and comparing the two finds nothing.
    const form = { ...allergyForm, toStored: () => ({ ...typed }) };
    const screen = await open(TestForm, { form, record: nuts });
    await screen.type('Name', (typed.name = 'Walnuts'));
    await screen.press('Save');
    // The change still has to go out. The query is empty, so the request makes no claim about an
    // earlier value that the translation could not give.
    expect([sent(), world.server.last.params.query]).toEqual([[['patch', typed]], {}]);
  });

  it('says what is missing, and goes there', async () => {
    const screen = await open(TestForm);
    expect(screen.note('Name')).toBe('');
    await screen.press('Create');
    // The note appears only after the attempt to send; on the untouched form it was still empty.
    expect([sent(), screen.note('Name'), document.activeElement]).toEqual([[], 'Required', screen.field('Name')]);
    expect(world.told[0]).toMatch(/^Form fields invalid: The form could not be submitted/);
  });

  it('refuses a time in the future instead of replacing it', async () => {
    const fieldsOfDose = fields<{ givenAt: string | null }>({ givenAt: dateTime('Given', { latest: nowText }) });
    const form = { ...(allergyForm as object), fields: fieldsOfDose } as Partial<RecordForm<object>>;
    const screen = await open(TestForm, { form, record: { id: 'a1', givenAt: null } });
    // 48 hours ahead, because the date is cut from a UTC text: whatever the local offset, it lies
    // after today. From the faked clock it gives 2024-03-12.
    const tomorrow = new Date(now() + 48 * 3_600_000).toISOString().slice(0, 10);
    await screen.type('Given Date', tomorrow);
    await screen.type('Given Time', '23:30');
    await screen.press('Save');
    const note = screen.note('Given Date');
    // The typed time must still stand in its field after the refusal, so the user can correct it
    // instead of finding another one there.
    expect([sent(), note, screen.field('Given Time').value]).toEqual([
      [],
      "Date and time can't be in the future",
      '23:30',
    ]);
  });

  it('names both fields of a wrong order, although one limits the other', async () => {
    // Only the end carries a limit, taken from the start in the same record. The message has to
    // speak of both, since the mistake may lie in either of them.
    const times = { startAt: dateTime('Start'), endAt: dateTime('End', { earliest: (record: any) => record.startAt }) };
    const form = { ...(allergyForm as object), fields: fields<Record<string, any>>(times) } as Partial<
      RecordForm<object>
    >;
    const startAt = '2024-03-10T20:00:00.000Z';
    const screen = await open(TestForm, { form, record: { id: 'a1', startAt, endAt: startAt } });
    await screen.type('End Date', '2024-03-09');
    expect(screen.note('End Date')).toBe("The end can't be before the start");
  });

  it('asks before it throws away what was typed, and only then', async () => {
    await (await open(TestForm, { record: nuts })).press('Cancel');
    expect([world.told, world.result()]).toEqual([[], undefined]);
    // The first form has closed and left undefined in the shared result, so it is set back before
    // the second one opens; otherwise the check for 'open' would fail.
    world.result.set('open');
    const screen = await open(TestForm, { record: nuts });
    await screen.type('Notes', 'Rash');
    // This answers the question that Cancel raises. A no keeps the form open and a yes closes it,
    // and each press asks again, so the count of messages goes from 1 to 2.
    world.answers.yes = false;
    await screen.press('Cancel');
    expect([world.told.length, world.result()]).toEqual([1, 'open']);
    world.answers.yes = true;
    await screen.press('Cancel');
    expect([world.told.length, world.result()]).toEqual([2, undefined]);
  });

  it('follows the record where the user has not typed', async () => {
    const screen = await open(TestForm, { record: nuts });
    await screen.type('Notes', 'Rash');
    // The untouched name takes the new 'Cashews', the typed notes stay 'Rash' against 'Swelling'.
    // The patch then holds the notes alone, because the name equals the record as it is now.
    await screen.give({ record: { ...nuts, name: 'Cashews', notes: 'Swelling' } });
    expect([screen.field('Name').value, screen.field('Notes').value]).toEqual(['Cashews', 'Rash']);
    await screen.press('Save');
    expect(sent()).toEqual([['patch', { notes: 'Rash' }]]);
  });

  it('gives back what a slip has emptied, also when a colleague has changed the record meanwhile', async () => {
    const severity = fields<Allergy>({
      levelId: choice('Level', lookups.allergyLevels, {
        // The pair of levels tells which choice is left and which is entered, so the notes emptied
        // on the way from 'severe' to 'mild' can be given back on the way to 'severe'.
        onChange: (now, before) => emptied(before, [before.levelId, now.levelId], { notes: '' }),
      }),
      notes: text('Notes'),
      name: text('Name'),
    });
    const record = { ...nuts, notes: 'Rash' };
    const screen = await open(TestForm, { form: { ...allergyForm, fields: severity }, record });
    await screen.press('Mild');
    expect(screen.field('Notes').value).toBe('');
    // The record changes while the notes are emptied. Going back must restore the notes without
    // bringing back the old name along with them.
    await screen.give({ record: { ...record, name: 'Peanuts' } });
    await screen.press('Severe');
    expect([screen.field('Notes').value, screen.field('Name').value]).toEqual(['Rash', 'Peanuts']);
    await screen.press('Mild');
    // This time the emptied field itself is changed in the record. What comes back is the newer
    // 'Hives', not the 'Rash' that the form had put aside.
    await screen.give({ record: { ...record, name: 'Peanuts', notes: 'Hives' } });
    await screen.press('Severe');
    expect(screen.field('Notes').value).toBe('Hives');
  });

  it('gives back a value that another choice had fixed', async () => {
    // Undefined means that nothing is fixed and the user is free to type; any severity other than
    // 'mild' leads there.
    const usual = ({ levelId }: Allergy) => (levelId === 'mild' ? 'None' : undefined);
    const mild = fields<Allergy>({
      levelId: choice('Level', lookups.allergyLevels, {
        onChange: (now, before) => emptied(before, [before.levelId, now.levelId], { notes: '' }),
      }),
      notes: text('Notes', { fixedValue: usual }),
    });
    const screen = await open(TestForm, { form: { ...allergyForm, fields: mild }, record: { ...nuts, notes: 'Rash' } });
    await screen.press('Mild');
    expect(screen.field('Notes').value).toBe('None');
    await screen.press('Severe');
    // On 'mild' the notes are both emptied and fixed to 'None'. Neither may replace the value that
    // was put aside, or 'Rash' would be lost on the way back.
    expect(screen.field('Notes').value).toBe('Rash');
  });

  it('counts a proposal as typed', async () => {
    const screen = await open(TestForm, { record: nuts, proposed: { name: 'Peanuts' } });
    await screen.press('Save');
    // Nothing was typed, yet the proposed name differs from the record and has to be sent like an
    // entry of the user.
    expect(sent()).toEqual([['patch', { name: 'Peanuts' }]]);
  });

  it('does not save for whom it may not', async () => {
    // The form asks for its permission area with the action added, here '.update', because it was
    // opened with a record.
    world.denied.add('resident.medical.update');
    const screen = await open(TestForm, { record: nuts });
    await screen.type('Name', 'Peanuts');
    await screen.press('Save');
    expect(sent()).toEqual([]);
  });

  it('lets the page ask first, and adds to the request what it answers', async () => {
    // Each save takes the next answer: false stops it before any request, and an object is merged
    // into the params. The second save goes out although no field has changed, with empty data,
    // because the answer gives the request something to do.
    const answers = [false, { query: { $actions: [{ deactivate: true }] } }];
    const screen = await open(TestForm, { record: nuts, form: { ...allergyForm, beforeSave: () => answers.shift() } });
    await screen.press('Save');
    expect(sent()).toEqual([]);
    await screen.press('Save');
    expect(world.server.last).toMatchObject({ data: {}, params: { query: { $actions: [{ deactivate: true }] } } });
  });

  it('keeps an unanswered number as the empty text that its format wants', async () => {
    type Answers = Record<string, any>;
    // The empty text replaces the usual empty value of a number and of a select. The age has to
    // return to it after '81' is typed and deleted, too.
    const blank = { defaultValue: '' as never };
    const form = recordForm<Answers>({
      title: 'Answers',
      fields: fields<Answers>(note('<p>First</p><p>Second</p>'), {
        age: number('Age', blank),
        mood: select('Mood', lookups.moods, blank),
        name: text('Name'),
      }),
    });
    const screen = await open(TestForm, { form, given: { age: '' } });
    expect(screen.text('.note')).toBe('FirstSecond');
    await screen.type('Age', '81');
    await screen.type('Age', '');
    await screen.type('Name', 'Tom');
    await screen.press('Create');
    // This form has neither create nor update, so pressing Create closes it with the values
    // themselves as the result.
    expect(world.result()).toEqual({ age: '', mood: '', name: 'Tom' });
  });

  describe('with rows', () => {
    // The unique type means that a list may hold one mobile number, one home number and so on. The
    // tests below address rows by an index from 0, so 1 is the second row.
    const form = recordForm<Contact>({
      title: 'Contact',
      fields: fields<Contact>({
        firstName: text('First Name'),
        phones: rows(
          'Phone',
          {
            number: phone('Phone Number', { required: true }),
            type: select('Type', lookups.phoneTypes, { defaultValue: 'mobile' }),
          },
          { uniqueBy: 'type' },
        ),
      }),
      create: (residentContact, params) => events.createContact({ residentContact, params }),
      update: events.updateContact,
    });
    // The contact id and the primary flag are unknown to the form and must not be sent back. The
    // row id is no declared field either, but it is kept, as it tells the server which row is
    // meant.
    const mobile = { id: 'p1', contactId: 'c1', number: '5550100199', type: 'mobile', isPrimary: true };

    it('sends the whole list when one of them changed, without what the form does not know', async () => {
      const screen = await open(TestForm, { form, record: { id: 'c1', firstName: 'Tom', phones: [mobile] } });
      expect(screen.field('Phone Number').value).toBe('(555) 010-0199');
      await screen.press('Add Phone');
      expect(document.activeElement).toBe(screen.field('Phone Number', 1));
      // Only eight digits, so the save is stopped with a note. A complete number may be typed with
      // brackets and dashes and is still sent as ten plain digits.
      await screen.type('Phone Number', '555 010 01', 1);
      await screen.press('Save');
      expect(screen.note('Phone Number', 1)).toBe('Must be a 10 digit phone number');
      await screen.type('Phone Number', '(555) 010-0123', 1);
      await screen.choose('Type', 'Home', 1);
      await screen.press('Save');
      const known = { id: 'p1', number: '5550100199', type: 'mobile' };
      // A new row gets its id from the form before the server has seen it. After a timeout the
      // same id goes out again, so the second request can be recognised as a repeat and not taken
      // for another phone.
      const phones = [known, { id: expect.any(String), number: '5550100123', type: 'home' }];
      expect(sent()).toEqual([['patch', { phones }]]);
      expect(world.server.last.params.query).toEqual({ $was: { phones: [known] } });
      await world.server.last.fail({ className: 'timeout' });
      await screen.stable();
      await screen.press('Save');
      expect(sent()[1]).toEqual(sent()[0]); // with the same id
    });

    it('creates several records once: after a lost response, only those that were added since are left', async () => {
      // Here the rows are the records: create receives the list itself as its payload, and each
      // row stands for a record with its own id.
      const several = recordForm<Pick<Contact, 'phones'>>({
        title: 'Phones',
        fields: fields<Pick<Contact, 'phones'>>({ phones: phones() }),
        create: ({ phones }, params) => events.createContact({ residentContact: phones as never, params }),
        update: events.updateContact,
      });
      const screen = await open(TestForm, { form: several });
      await screen.press('Add Phone');
      await screen.type('Phone Number', '5550100111');
      await screen.press('Create');
      await world.server.last.fail({ className: 'timeout' });
      await screen.stable();
      await screen.type('Phone Number', '5550100122');
      await screen.press('Add Phone');
      await screen.type('Phone Number', '5550100133', 1);
      const [{ id }] = sent()[0]![1] as [{ id: string }];
      // Sends once more and lets the server answer that the listed rows are stored already, as it
      // would when only the response to an earlier request was lost.
      const refuse = async (outdated: readonly { id: string }[]) => {
        await screen.press('Create');
        await world.server.last.fail({ className: 'conflict', data: { outdated } });
        await screen.stable();
      };
      await refuse([{ id }]);
      const left = document.querySelectorAll('vrm-form-rows fieldset').length;
      // The first row was saved by the lost request, so it leaves the form, together with its
      // later edit to 0122. Only the row that was added since, 0133, is still to be created.
      expect([screen.field('Phone Number').value, left]).toEqual(['(555) 010-0133', 1]);
      await screen.press('Create');
      expect(sent().at(-1)).toEqual(['create', [expect.objectContaining({ number: '5550100133' })]]);
      await world.server.last.fail({ className: 'timeout' });
      await screen.stable();
      const saved = sent().at(-1)![1] as { id: string }[];
      await refuse(saved);
      // Once the server reports every remaining row as stored there is nothing left to send, and
      // the form closes with those rows as if they had just been saved.
      expect(world.result()).toEqual(saved);
    });

    it('follows the store, and keeps what a colleague does and a number that is too short but was stored', async () => {
      const row = (id: string, number: string) => ({ id, contactId: 'c1', number, type: 'mobile' });
      // The first number has seven digits, fewer than the form accepts for a new entry, but it
      // comes from the store.
      const stored = [row('p1', '5550199'), row('p2', '5550100111'), row('p3', '5550100122')];
      const tell = (event: string, record: object) => world.server.send('resident-contact-phones', event, record);
      for (const one of stored) tell('created', one);
      world.server.send('resident-contacts', 'created', { id: 'c1', firstName: 'Tom' });
      const separate = recordForm<Contact>({
        ...form,
        fields: fields<Contact>({ firstName: text('Name'), phones: phones({ isPrimary: hidden(), label: hidden() }) }),
      });
      const screen = await open(TestForm, { form: separate, record: { id: 'c1', firstName: 'Tom', phones: stored } });
      // The user edits the third row. Removing the first one then moves it up to index 1, and it
      // has to keep the same input element, or the focus and the cursor would be lost while
      // somebody types.
      await screen.type('Phone Number', '5550100133', 2);
      const field = screen.field('Phone Number', 2);
      world.server.send('resident-contacts', 'patched', { id: 'c1', firstName: 'Thomas' });
      tell('patched', row('p2', '5550100144'));
      tell('created', row('p4', '5550100155'));
      tell('removed', row('p1', '5550199'));
      await screen.stable();
      expect([screen.field('Name').value, screen.field('Phone Number', 1)]).toEqual(['Thomas', field]);
      await screen.press('Save');
      const numbers = (record: unknown) => (record as Contact).phones.map(({ number }) => number);
      // The list merges both sides: p1 is gone, p2 has the number from the colleague, p3 the one
      // typed here and p4 is new. The earlier values differ from it in p3 alone, which is the only
      // change this user made.
      expect(numbers(sent().at(-1)![1])).toEqual(['5550100144', '5550100133', '5550100155']);
      const { $was } = world.server.last.params.query!;
      expect(numbers($was)).toEqual(['5550100144', '5550100122', '5550100155']);
    });

    it('does not offer twice what may be chosen once, and says so of a stored list that has it twice', async () => {
      // Both stored rows are mobile, which the form itself would not allow. The second is marked,
      // so the user knows which one to change.
      const twice = [mobile, { ...mobile, id: 'p2' }];
      const screen = await open(TestForm, { form, record: { id: 'c1', firstName: 'Tom', phones: twice } });
      await screen.press('Save');
      expect(screen.note('Type', 1)).toBe('Already chosen in another row');
      await screen.press('Add Phone');
      // The default type of a new row is mobile, but that is taken, so the row may not start with
      // it and its list may not offer it.
      expect(screen.field('Type', 2).textContent).not.toContain('Mobile');
      await screen.tick('Type', 2);
      const offered = [...document.querySelectorAll('[role=option]')].map((option) => option.textContent.trim());
      expect(offered).toContain('Home');
      expect(offered).not.toContain('Mobile');
    });

    it('moves a row by keyboard, which stays with it, and saves the new order', async () => {
      const steps = recordForm<{ id: string; steps: { name: string }[] }>({
        title: 'Steps',
        fields: fields<{ steps: { name: string }[] }>({
          steps: rows('Step', { name: text('Name') }, { movable: true }),
        }) as never,
        update: events.updateContact,
      });
      const stored = ['a', 'b', 'c'].map((name) => ({ name }));
      const screen = await open(TestForm, { form: steps, record: { id: 'c1', steps: stored } });
      await screen.press('Move Step 1 down');
      // The row that was first is now second and its button has a new label. The focus has to
      // follow the row and not the position, so that pressing again moves the same step further.
      expect(document.activeElement?.ariaLabel).toBe('Move Step 2 down');
      (document.activeElement as HTMLElement).click();
      await screen.stable();
      expect(document.activeElement?.ariaLabel).toBe('Move Step 3 down');
      // once too often
      (document.activeElement as HTMLElement).click();
      await screen.press('Save');
      // The order goes from a, b, c over b, a, c to b, c, a. The third press finds the step at the
      // end and changes nothing.
      expect(sent()).toEqual([['patch', { steps: ['b', 'c', 'a'].map((name) => ({ name })) }]]);
    });

    it('never wipes a list that was not loaded', async () => {
      // The record has no phones at all, which is not the same as an empty list. Sending an empty
      // list for it would delete phones that the form has never shown.
      const screen = await open(TestForm, { form, record: { id: 'c1', firstName: 'Tom' } });
      await screen.type('First Name', 'Thomas');
      await screen.press('Save');
      expect(sent()).toEqual([['patch', { firstName: 'Thomas' }]]);
    });
  });

  it('keeps in a list of ids what both the user and a colleague have changed', async () => {
    const form: Partial<RecordForm<{ groups: string[] }>> = {
      ...(allergyForm as object),
      fields: fields<{ groups: string[] }>({
        groups: multiSelect(
          'Groups',
          ['a', 'b', 'c', 'd'].map((id) => ({ id, name: `Group ${id}` })),
        ),
      }),
    };
    const screen = await open(TestForm, { form, record: { id: 'r1', groups: ['a', 'b'] } });
    await screen.choose('Groups', 'Group c');
    await screen.give({ record: { id: 'r1', groups: ['b', 'd'] } });
    await screen.press('Save');
    // The user only added c. The colleague removed a and added d, so the list follows that change
    // to b, d and gets c at the end. Sending the user's own list would bring a back and drop d.
    expect(sent()).toEqual([['patch', { groups: ['b', 'd', 'c'] }]]);
  });

  it('keeps in fixed rows what both the user and a colleague have answered', async () => {
    interface Ability {
      type: string;
      notes: string;
      device: string;
    }
    const row = (type: string, notes = '', device = ''): Ability => ({ type, notes, device });
    const form: Partial<RecordForm<{ abilities: Ability[] }>> = {
      ...(allergyForm as object),
      fields: fields<{ abilities: Ability[] }>({
        abilities: rows('', { type: hidden(), notes: text('Notes'), device: text('Device') }, { fixedRows: true }),
      }),
    };
    const screen = await open(TestForm, { form, record: { id: 'r1', abilities: [row('Walks'), row('Eats')] } });
    await screen.type('Notes', 'Mine');
    const abilities = [row('Walks', 'Theirs', 'Cane'), row('Eats', 'Theirs')];
    await screen.give({ record: { id: 'r1', abilities } });
    await screen.press('Save');
    // The merge goes field by field within a row. In the first row the typed 'Mine' wins over
    // 'Theirs' while the new 'Cane' is taken over; the second row was not touched here and follows
    // the colleague entirely.
    expect(sent()).toEqual([['patch', { abilities: [row('Walks', 'Mine', 'Cane'), row('Eats', 'Theirs')] }]]);
  });

  it('empties what it hides, if the field says so, and does not check it', async () => {
    interface Stay {
      status: string;
      leftAt: string | null;
      reason: string | null;
    }
    const isGone = ({ status }: Stay) => status === 'gone';
    const options = [
      { id: 'here', name: 'Here' },
      { id: 'gone', name: 'Gone' },
    ];
    // The condition on the section covers the fields declared after it. Of the two, only the date
    // asks to be cleared when hidden.
    const form: Partial<RecordForm<Stay>> = {
      ...(allergyForm as object),
      fields: fields<Stay>(
        { status: choice('Status', options, { required: true }) },
        section('Departure', { visibleWhen: isGone }),
        { leftAt: dateTime('', { required: true, clearWhenHidden: true }), reason: text('Reason', { required: true }) },
      ),
    };
    const record = { id: 'a1', status: 'gone', leftAt: '2024-03-01T20:00:00.000Z', reason: 'Moved' };
    const screen = await open(TestForm, { form, record });
    await screen.press('Here');
    expect([screen.has('Reason'), screen.text('h2')]).toEqual([false, '']);
    await screen.press('Save');
    // The hidden date is sent as null. The hidden reason keeps its stored text and so is not in
    // the patch, and neither of them stops the save although both are required.
    expect(sent()).toEqual([['patch', { status: 'here', leftAt: null }]]);
  });

  /** What comes next is sent when the page shows that record. */
  const answerAndDraw = async (screen: { stable(): Promise<unknown> }) => {
    await world.server.last.answer({ id: 's1' });
    await screen.stable();
  };

  it('of settings saves each right answer by itself, one after the other, and puts back what was refused', async () => {
    const settings = { daysNew: 3, showBulk: false };
    const screen = await open(TestSettings, { settings });
    // Zero is below the minimum of 1, so this entry waits in its field without a request, while
    // the valid checkbox is saved on its own.
    await screen.type('Days', '0');
    await screen.tick('Bulk Buttons');
    await screen.stable();
    expect(sent()).toEqual([['patch', { showBulk: true }]]);
    await screen.tick('Bulk Buttons');
    await screen.stable();
    await screen.type('Days', '5');
    await screen.stable();
    // Both later changes wait while the first request is pending. Two requests under way at once
    // could arrive in the wrong order and leave the older value stored.
    expect(sent()).toHaveLength(1);
    await answerAndDraw(screen);
    expect(sent()[1]).toEqual(['patch', { showBulk: false }]);
    await answerAndDraw(screen);
    expect(sent()[2]).toEqual(['patch', { daysNew: 5 }]);
    // A plain failure puts the stored 3 back into the field. A lack of connection further down is
    // treated differently: there the newer entry stays and waits.
    await world.server.last.fail(new Error('Line is down'));
    await screen.stable();
    expect(screen.field('Days').value).toBe('3');
    await screen.type('Days', '6');
    await screen.stable();
    await world.server.last.fail({ className: 'no-connection', message: 'No connection to the server.' });
    await screen.type('Days', '7');
    await screen.stable();
    expect([screen.field('Days').value, sent().length]).toEqual(['7', 4]);
    // Signals that the connection is back. Only the latest value, 7, is sent; the 6 that never
    // arrived is not repeated.
    world.server.reconnects.set(1);
    await screen.stable();
    expect(sent()[4]).toEqual(['patch', { daysNew: 7 }]);
    await answerAndDraw(screen);
    await screen.type('Days', '4');
    screen.fixture.destroy(); // leaving the page saves the change
    await settled();
    expect(sent()[5]).toEqual(['patch', { daysNew: 4 }]);
  });

  it('of settings keeps the space at the end when its text is saved, also if the answer is faster than the page', async () => {
    const settings = { daysNew: 3, showBulk: false, advice: '' };
    const screen = await open(TestSettings, { settings });
    await screen.type('Advice', 'Ask ');
    await settled();
    // The record comes back trimmed, and the input is set before the answer and before the page
    // has drawn. The field must keep 'Ask ' with its space, or the next word would stick to this
    // one, and the difference may not trigger another save.
    screen.fixture.componentRef.setInput('settings', { ...settings, advice: 'Ask' });
    await world.server.last.answer({ id: 's1', advice: 'Ask' });
    await screen.stable();
    expect([screen.field('Advice').value, sent()]).toEqual(['Ask ', [['patch', { advice: 'Ask' }]]]);
  });

  it('of settings is not confused by the events of its own answers', async () => {
    const settings = { daysNew: 3, showBulk: false };
    const screen = await open(TestSettings, { settings });
    await screen.tick('Bulk Buttons');
    await screen.stable();
    await screen.tick('Bulk Buttons'); // taken back while the first answer is on its way
    // The store now reports the first tick, which the user has already undone. Taking it over
    // would set the box again and lose the second change, which still has to be sent as false.
    await screen.give({ settings: { ...settings, showBulk: true } });
    expect(screen.field('Bulk Buttons').checked).toBe(false);
    await answerAndDraw(screen);
    expect(sent()).toEqual([true, false].map((showBulk) => ['patch', { showBulk }]));

    await answerAndDraw(screen);
    await screen.give({ settings });
    await screen.type('Days', '5');
    await screen.stable();
    await world.server.last.fail(new Error('Refused'));
    await screen.stable();
    // The value is the very 5 that was refused a moment ago, but it now comes from the record. The
    // field shows it without sending it again, so the count stays at 3.
    await screen.give({ settings: { ...settings, daysNew: 5 } }); // by a colleague
    await screen.stable();
    expect([screen.field('Days').value, sent().length]).toEqual(['5', 3]);
  });

  it('of settings says truly what is stored, also when a response was lost or the text has changed since', async () => {
    const settings = { daysNew: 3, showBulk: false };
    const screen = await open(TestSettings, { settings });
    const told = () => screen.text('[role=status]');
    await screen.type('Days', '5');
    await screen.stable();
    await world.server.last.fail({ className: 'timeout', message: 'Late' });
    await screen.stable();
    expect(told()).toBe('Not saved');
    // After the timeout the status said 'Not saved', which was the best knowledge then. The record
    // that arrives holds the typed 5, so the status has to change without a new request.
    await screen.give({ settings: { ...settings, daysNew: 5 } }); // it arrives after all
    await screen.stable();
    expect(told()).toBe('Saved');
    await screen.type('Days', '0');
    await screen.stable();
    // An invalid 0 is neither saved nor on its way, so the status is empty; leaving 'Saved' beside
    // it would be untrue.
    expect([told(), sent().length]).toEqual(['', 1]);
  });

  // These calls assert nothing at run time; they are judged by the type check. An expected error
  // that no longer occurs is itself reported, so the test also notices when the types become too
  // loose. The first call is the counterpart that must compile, with a rule that sees the whole
  // record.
  it('is typed against its record', () => {
    fields<Allergy>({ name: text('Name', { rule: (name, { levelId }) => levelId === 'severe' && !name && 'Which?' }) });
    // @ts-expect-error: no such field
    fields<Allergy>({ nmae: text('Name') });
    // @ts-expect-error: the name is a text
    fields<Allergy>({ name: number('Name') });
    // @ts-expect-error: not an id of the lookup table
    fields<Allergy>({ levelId: choice('Level', [{ id: 'deadly', name: 'Deadly' }]) });
    // @ts-expect-error: the record has no such field
    fields<Allergy>({ name: text('Name', { visibleWhen: ({ refused }) => refused }) });
    // @ts-expect-error: the fields of another record
    recordForm<Contact>({ ...allergyForm, fields: fields<Allergy>({}) });
  });
});
