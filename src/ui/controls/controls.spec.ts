/*
 * Works the form controls through what a person sees: tests open a control with some inputs, type,
 * tick or press keys, and compare the text on screen with the value that the component holds. The
 * two differ on purpose, because values are those of records, such as UTC moments, ids or inches,
 * while the text is formatted for people. Steps within a test build on the state that earlier
 * steps left, so their order matters.
 */
import { TestBed } from '@angular/core/testing';
import { FormScreen, startForms } from '../forms/testing/form-screen';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { VrmCheckboxGroupControl } from './checkbox-group';
import { VrmDateInputComponent } from './date-input';
import { VrmDatetimeInputComponent } from './datetime-input';
import { convertHeight, VrmHeightInputComponent } from './height-input';
import { phoneMask, ssnMask } from './masks';
import { VrmNumberInput } from './number-input';
import { VrmRadioGroupControl } from './radio-group';
import { VrmSelect } from './select';
import { VrmTextInput } from './text-input';
import { VrmToggleButtonComponent } from './toggle-button';

/**
 * The ids are the initials, A, B and C, which is what the tests expect as values. Ben is the only
 * one who is not active, so a filter on `isActive` hides just him.
 */
const people = ['Ana', 'Ben', 'Cleo'].map((name) => ({ id: name.charAt(0), name, isActive: name !== 'Ben' }));

describe('controls', () => {
  // `void` drops what `startForms` returns, so that the test runner does not get it as the result
  // of the hook.
  beforeEach(() => void startForms());
  // Some tests search the whole document or rely on its focused element, so nothing of an earlier
  // test may remain in it.
  afterEach(() => document.body.replaceChildren());

  // Calendar days are read in UTC and stored as the later of two midnights, the facility's and
  // that of UTC. For the 12th in Los Angeles that is 07:00Z, its own midnight; in Tokyo it is
  // 00:00Z, because local midnight is already 15:00Z on the 11th. Without `calendarDay`, local
  // midnight is stored in both.
  it.each([
    // stored value, the day that the field shows, the value after the user picks the 12th
    ['America/Los_Angeles', true, '2024-03-10T08:00:00.000Z', '2024-03-10', '2024-03-12T07:00:00.000Z'],
    ['America/Los_Angeles', false, '2024-03-10T02:00:00.000Z', '2024-03-09', '2024-03-12T07:00:00.000Z'],
    // born in another time zone: still the same day
    ['America/New_York', true, '2024-03-10T08:00:00.000Z', '2024-03-10', '2024-03-12T04:00:00.000Z'],
    ['Asia/Tokyo', true, '2024-03-10T00:00:00.000Z', '2024-03-10', '2024-03-12T00:00:00.000Z'],
    ['Asia/Tokyo', false, '2024-03-09T15:00:00.000Z', '2024-03-10', '2024-03-11T15:00:00.000Z'],
  ])('a day in %s (of the calendar: %s)', async (zone, calendarDay, value, shown, sent) => {
    // Has to come before the field opens, since the first text is already formatted in this zone.
    TestBed.inject(FacilityTimeService).setTimezone(zone);
    const screen = await FormScreen.open(VrmDateInputComponent, { calendarDay, value });
    expect(screen.field('Date').value).toBe(shown);
    await screen.type('Date', '2024-03-12');
    expect(screen.fixture.componentInstance.value()).toBe(sent);
    // An emptied field stands for no date and must not keep the day that was typed before.
    await screen.type('Date', '');
    expect(screen.fixture.componentInstance.value()).toBeNull();
  });

  // On March 10 the clocks go forward, so that day has 23 hours: it ends at 06:59:59.999Z, whereas
  // the day before ended at 07:59:59.999Z. Adding 24 hours to the earlier end would give a wrong
  // moment.
  it('a day that means its end holds its last moment, also when the clocks change on it', async () => {
    const screen = await FormScreen.open(VrmDateInputComponent, { endOfDay: true, value: '2024-03-10T07:59:59.999Z' });
    expect(screen.field('Date').value).toBe('2024-03-09');
    await screen.type('Date', '2024-03-10');
    expect(screen.fixture.componentInstance.value()).toBe('2024-03-11T06:59:59.999Z');
    expect(screen.field('Date').value).toBe('2024-03-10');
  });

  // The limit is 14:00 local time on March 10. A typed 15:00 is kept as 22:00Z all the same; only
  // a time that the control fills in by itself is held to the limit.
  it('a moment stays as it was typed, also after its latest', async () => {
    const latest = '2024-03-10T21:00:30.000Z';
    const value = '2024-03-10T20:30:00.000Z';
    const screen = await FormScreen.open(VrmDatetimeInputComponent, { value, latest, autoSetTime: 'endOfDay' });
    const { componentInstance } = screen.fixture;
    expect([screen.field('Date').value, screen.field('Time').value]).toEqual(['2024-03-10', '13:30']);
    await screen.type('Time', '15:00');
    expect([screen.field('Time').value, componentInstance.value()]).toEqual(['15:00', '2024-03-10T22:00:00.000Z']);
    // The 9th is still in winter time, so the same 15:00 is now 23:00Z instead of 22:00Z.
    await screen.type('Date', '2024-03-09');
    await screen.type('Time', '15:00');
    expect(componentInstance.value()).toBe('2024-03-09T23:00:00.000Z');
    await screen.give({ value: null });
    // With no time to keep, a new day takes the one from `autoSetTime`. Here 23:59 stays, as the
    // 8th is not the day of the limit.
    await screen.type('Date', '2024-03-08');
    expect([screen.field('Time').value, componentInstance.value()]).toEqual(['23:59', '2024-03-09T07:59:00.000Z']);
    // Passes through a real value, because null was also the last value given and would be no
    // change.
    await screen.give({ value });
    await screen.give({ value: null });
    // Now the day is that of `latest`: 23:59 is later than 14:00, so the limit's time is filled
    // in, without its 30 seconds.
    await screen.type('Date', '2024-03-10');
    expect(screen.field('Time').value).toBe('14:00'); // nobody has typed the end of today
    // "Clear" in a phone's clock
    await screen.type('Time', '');
    // The cleared time is not filled in again, because the day is no new one. A day without a time
    // is no moment, so the value is null and the error tells why.
    expect([screen.field('Time').value, componentInstance.value()]).toEqual(['', null]);
    expect(componentInstance.textErrors()).toMatchObject([{ message: 'Enter the time' }]);
  });

  // Columns: the mask, the stored value, the text shown for it, what is typed, and what is then
  // stored. Ten digits are grouped and lose a leading +1, while other countries' numbers keep
  // their plus sign. An extension is stored as typed, and invisible direction marks around a
  // pasted number are dropped.
  it.each([
    [phoneMask, '5550100199', '(555) 010-0199', '+1 415 555 0123', '4155550123'],
    [phoneMask, '5550199', '555-0199', '5550100199', '5550100199'],
    [phoneMask, '523338251234', '523338251234', '+52 33 3825 1234', '+523338251234'],
    [phoneMask, '+4930123456', '+4930123456', '+49 30 123456', '+4930123456'],
    [phoneMask, '', '', '555-0123 ext. 456', '555-0123 ext. 456'],
    [phoneMask, '', '', '\u202a(415) 555‑0123\u202c', '4155550123'],
    [ssnMask, '078-05-1120', '078-05-1120', '123456789', '123-45-6789'],
  ])('a masked text', async (mask, value, shown, typed, kept) => {
    const screen = await FormScreen.open(VrmTextInput, { label: 'Number', mask, value });
    // Checked before any typing, so this is the formatting of the stored value alone.
    expect(screen.field('Number').value).toBe(shown);
    await screen.type('Number', typed);
    expect(screen.fixture.componentInstance.value()).toBe(kept);
  });

  // All rows are typed into the same field, one after the other. A comma before one or two digits
  // is a decimal comma, so "1,12" is 1.12; before three digits it separates thousands, so "1,125"
  // is 1125.
  it('a number can be typed step by step, and is none as long as it holds letters', async () => {
    const screen = await FormScreen.open(VrmNumberInput, { label: 'Level', value: 95.5 });
    for (const [typed, value] of [
      ['95.', 95],
      ['95.x', 95],
      ['95.2', 95.2],
      ['.5', 0.5],
      ['1,1', 1.1],
      ['1,12', 1.12],
      ['1,125', 1125],
      ['', null],
    ] as const) {
      await screen.type('Level', typed);
      // The text is compared too: if the field were formatted during typing, "95." would turn into
      // "95" and the decimals could never be entered.
      expect([screen.field('Level').value, screen.fixture.componentInstance.value()]).toEqual([typed, value]);
    }
  });

  // The value is in inches: 5 × 12 + 8 = 68. Inches that cannot be right leave it at 68 and only
  // show a note.
  it('a height in two parts takes no slip for a height', async () => {
    const screen = await FormScreen.open(VrmHeightInputComponent, { value: 68 });
    const height = () => screen.fixture.componentInstance.value();
    expect([screen.field('Feet').value, screen.field('Inches').value]).toEqual(['5', '8']);
    // The second character is the letter O, not a zero.
    await screen.type('Inches', '1O');
    expect([height(), screen.note('Inches')]).toEqual([68, 'Must be a number']);
    await screen.type('Inches', '12');
    expect([height(), screen.note('Inches')]).toEqual([68, 'Maximum value is 11']);
    await screen.type('Inches', '9');
    await screen.type('Feet', '9');
    // Unlike the 12 inches above, 9 feet do reach the value, 9 × 12 + 9 = 117, along with the
    // note.
    expect([height(), screen.note('Feet')]).toEqual([117, 'Maximum value is 8']);
    // 68 × 2.54 is 172.72 and 173 / 2.54 is about 68.1; both are rounded, so this height survives
    // the way there and back.
    expect([convertHeight(68, 'cm'), convertHeight(173, 'in'), convertHeight(null, 'cm')]).toEqual([173, 68, null]);
  });

  // A second press on the same answer gives null and a third chooses it again. Another answer
  // replaces the chosen one directly.
  it('a pressed answer can be taken back where that is allowed', async () => {
    const options = people.slice(0, 2);
    const screen = await FormScreen.open(VrmToggleButtonComponent, { options, unselectable: true });
    const answers = [];
    for (const name of ['Ana', 'Ana', 'Ana', 'Ben']) {
      await screen.press(name);
      answers.push(screen.fixture.componentInstance.value());
    }
    expect(answers).toEqual(['A', null, 'A', 'B']);
  });

  // With a single choice, a hidden answer would be stored without anyone seeing it, so the value
  // becomes null.
  it('one of a list is taken back when a filter hides it', async () => {
    const screen = await FormScreen.open(VrmRadioGroupControl, { list: people, value: 'B' });
    expect(screen.fixture.componentInstance.value()).toBe('B');
    await screen.give({ filter: { isActive: true } });
    expect([screen.fixture.componentInstance.value(), screen.has('Ben')]).toEqual([null, false]);
  });

  it('several of a list stay chosen behind a filter, unless it restricts them', async () => {
    const screen = await FormScreen.open(VrmCheckboxGroupControl, { list: people });
    const chosen = () => screen.fixture.componentInstance.value();
    await screen.tick('Ben');
    await screen.tick('Select All');
    expect(chosen()).toEqual(['A', 'B', 'C']);
    // A filter may be a function, as here, or an object of wanted values, as in the test before.
    await screen.give({ filter: ({ isActive }: { isActive: boolean }) => isActive });
    expect(chosen()).toEqual(['A', 'B', 'C']);
    // Drops the hidden B from the value. "Select All" is ticked because A and C, the ones still
    // listed, are both chosen.
    await screen.give({ restrictToFiltered: true });
    expect([chosen(), screen.field('Select All').checked]).toEqual([['A', 'C'], true]);
    await screen.tick('Select All');
    expect(chosen()).toEqual([]);
  });

  // X belongs to nobody in the list, yet it has to survive each step, since a list that is still
  // loading looks the same as one without X.
  it('what was chosen is kept while the list loads, stands first, and does not jump when it is ticked', async () => {
    const named =
      (letter: string) =>
      ({ name }: { name: string }) =>
        name.startsWith(letter);
    const screen = await FormScreen.open(VrmCheckboxGroupControl, { list: [], value: ['C', 'X'], filter: named('') });
    const chosen = () => screen.fixture.componentInstance.value();
    const listed = () => screen.fixture.componentInstance.shown().map((person: any) => person.id);
    await screen.give({ list: people });
    expect([chosen(), listed()]).toEqual([
      ['C', 'X'],
      ['C', 'A', 'B'],
    ]);
    // Ben stays in third place although he is chosen now; moving him up would shift the rows under
    // the pointer.
    await screen.tick('Ben');
    expect(listed()).toEqual(['C', 'A', 'B']);
    // as many as are listed, but others
    await screen.give({ filter: named('A'), value: ['C', 'X'] });
    // C does not match the filter but is listed because it is chosen. Two are chosen and two are
    // listed, yet A is not among the chosen, so comparing the counts would tick "Select All"
    // wrongly.
    expect([listed(), screen.field('Select All').checked]).toEqual([['C', 'A'], false]);
    await screen.tick('Select All');
    // Chosen ids that are not listed come first, followed by the listed ones in their order.
    expect(chosen()).toEqual(['X', 'C', 'A']);
    await screen.tick('Select All');
    // Unticking takes back only what is listed, so X remains.
    expect(chosen()).toEqual(['X']);
    expect(listed()).toEqual(['C', 'A']);
  });

  it('a select works by keyboard: opens, jumps to a letter, skips what cannot be chosen, and closes', async () => {
    const options = people.map((person) => ({ ...person, disabled: person.name === 'Ben' }));
    const screen = await FormScreen.open(VrmSelect, { label: 'Person', options, required: true });
    const press = async (key: string) => {
      // Keys go to whatever has the focus, because it moves from the field into the list when that
      // opens.
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      await screen.stable();
    };
    const chosen = () => screen.fixture.componentInstance.value();
    screen.field('Person').focus();
    await press('ArrowDown');
    expect(document.activeElement!.role ?? document.activeElement!.getAttribute('role')).toBe('listbox');
    // Jumps to Ben, who is disabled: Enter then chooses nothing and leaves the list open, so that
    // the next arrow key reaches Cleo.
    await press('b');
    await press('Enter');
    expect(chosen()).toBeNull();
    await press('ArrowDown');
    await press('Enter');
    // Focus has to return to the field, or a keyboard user would lose their place in the form.
    expect([chosen(), document.activeElement]).toEqual(['C', screen.field('Person')]);
  });

  // Ben's name is still known after his option is gone. His entry stays in the list with a suffix,
  // and choosing it removes B from the value.
  it('of several choices, one that has left the list can be taken back', async () => {
    const screen = await FormScreen.open(VrmSelect, {
      label: 'People',
      options: people,
      multiple: true,
      value: ['A', 'B'],
    });
    const chosen = () => screen.field('People').textContent.trim();
    expect(chosen()).toBe('Ana, Ben');
    await screen.give({ options: [people[0]] });
    expect(chosen()).toBe('Ana, Ben (no longer listed)');
    await screen.choose('People', 'Ben (no longer listed)');
    expect([chosen(), screen.fixture.componentInstance.value()]).toEqual(['Ana', ['A']]);
  });

  // Letters typed in a row form one search, in which a space counts as a character: "harold l"
  // skips Harold Achterberg. The same letter twice steps on to the second match instead, so "hh"
  // also ends at Lindqvist.
  it.each([
    ['harold l', 'Harold Lindqvist'],
    ['hh', 'Harold Lindqvist'],
    ['a ', 'Arthur Nakagawa'],
    ['haw', null], // not among the options
  ])('a name that is typed as “%s” chooses %s', async (typed, name) => {
    const names = ['Arthur Nakagawa', 'Harold Achterberg', 'Harold Lindqvist'];
    const options = names.map((one) => ({ id: one, name: one }));
    const screen = await FormScreen.open(VrmSelect, { label: 'Resident', options, required: true });
    screen.field('Resident').focus();
    // Spreading the text sends one key press per character, between the key that opens the list
    // and the one that chooses.
    for (const key of ['ArrowDown', ...typed, 'Enter']) {
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      await screen.stable();
    }
    expect(screen.fixture.componentInstance.value()).toBe(name);
  });
});
