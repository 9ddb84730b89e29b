/*
 * Tests lists through rendered pages: search and filter, the messages for loading and failure,
 * selecting by press and tap, and controls inside table cells. Two small host components hold the
 * records in signals, and the tests change those signals or click elements, then check the text,
 * the opened records or the selection. The last, tabular test leaves the list out and drives the
 * selectable directive alone.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { LoadState } from '../../core/helpers/load-state';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmCell } from './cell';
import { VrmItem } from './item-template';
import { Column, VrmList } from './list';
import { moved, VrmMoveButtons } from './move-buttons';
import { SelectableListItem } from './selectable-list-item';
import { Selections } from './selections';

interface Person {
  id: string;
  firstName: string;
  lastName: string;
}
const people = ['Ann (Lead) Voss', 'Bo Solano', 'Cy Adeyemi'].map((name, index): Person => {
  // The first part is greedy and runs to the last space, so "Ann (Lead) Voss" becomes "Ann (Lead)"
  // and "Voss". The brackets matter to the search test.
  const [, firstName, lastName] = /(.*) (.*)/.exec(name)!;
  return { id: `${index}`, firstName: firstName!, lastName: lastName! };
});

@Component({
  imports: [VrmItem, VrmList, VrmPlaceholder],
  template: `
    <vrm-list
      searchPlaceholder="Search"
      [filter]="filter()"
      [loader]="loader"
      [searchFields]="['firstName', 'lastName']"
      [selections]="selections"
      [(searchText)]="typed"
    >
      <button *vrmItem="let person of people()" (click)="opened.push(person.id)">{{ person.firstName }}</button>
      <vrm-placeholder icon="account" title="Nobody lives here" />
    </vrm-list>
  `,
})
class Page {
  /**
   * A hand-made loader whose signals the tests set directly. It starts as "loading", with no
   * failure.
   */
  readonly loader = {
    subject: 'residents',
    state: signal<LoadState>('loading'),
    failure: signal<string | undefined>(undefined),
    isMissing: signal(false),
    isForbidden: signal(false),
    withheld: signal([]),
    isComplete: signal(true),
    isRunning: signal(false),
    refresh: vi.fn(),
  };
  readonly people = signal(people);
  readonly filter = signal<object | undefined>(undefined);
  readonly typed = signal('');
  /**
   * Built on the signal rather than the array, so the selection follows later changes of the
   * records. The field above must be initialised first.
   */
  readonly selections = new Selections(this.people);
  readonly opened: string[] = [];
}

async function start() {
  const fixture = TestBed.createComponent(Page);
  const page = fixture.componentInstance;
  const element: HTMLElement = fixture.nativeElement;
  await fixture.whenStable();
  const rows = () => [...element.querySelectorAll<HTMLElement>('[role=listitem]')];
  return {
    element,
    fixture,
    loader: page.loader,
    page,
    rows,
    // Each row draws only the first name, so that is all these texts contain, even when the last
    // name matched.
    texts: () => rows().map((row) => row.textContent.trim()),
  };
}

it('finds what was typed, as it was typed, in all fields together', async () => {
  const { element, fixture, loader, page, texts } = await start();
  // Needed for the "no matches" message further down: until the loader is ready, the frame leaves
  // an empty result to the load state.
  loader.state.set('ready');
  for (const [typed, found] of [
    ['(lead', ['Ann (Lead)']],
    ['bo sol', ['Bo']],
    ['.', []],
  ] as const) {
    // Read as a regular expression, "(lead" would be invalid and "." would match everybody; as
    // plain text they find Ann and nobody. "bo sol" spans the first and last name.
    page.typed.set(typed);
    await fixture.whenStable();
    expect(texts()).toEqual(found);
  }
  expect(element.textContent).toContain('No matches for “.”');
  page.typed.set('');
  // An object is treated as a server query, not as a test function. The search text was cleared
  // before, so the filter alone leaves ids 1 and 2.
  page.filter.set({ id: { $in: ['1', '2'] } });
  await fixture.whenStable();
  expect(texts()).toEqual(['Bo', 'Cy']);
});

it('says that there is nothing only when the server has said so, and that a list may be old', async () => {
  const { element, fixture, loader, page, texts } = await start();
  // Checks the three known messages both ways: those named must be there, and the others must not.
  const shows = async (text: string, ...others: string[]) => {
    await fixture.whenStable();
    for (const known of ['Nobody lives here', 'could not be loaded', 'may be incomplete or out of date'])
      expect(element.textContent.includes(known), known).toBe([text, ...others].includes(known));
  };
  page.people.set([]);
  // This text is none of the three messages, so the call demands that all of them are absent.
  await shows('nothing yet');
  // The list's own loading input is false here, so the skeleton comes from the load state.
  expect(element.querySelector('vrm-skeleton')).toBeTruthy();
  loader.state.set('failed');
  loader.failure.set('No connection to the server.');
  await shows('could not be loaded');
  // a resident whom another page has loaded is not all of them
  page.people.set([people[0]!]);
  // One record is enough for the list to be drawn, with the failure and the warning about old data
  // above it.
  await shows('could not be loaded', 'may be incomplete or out of date');
  expect(texts()).toEqual(['Ann (Lead)']);
  element.querySelector<HTMLElement>('vrm-load-state button')!.click();
  expect(loader.refresh).toHaveBeenCalled();

  loader.state.set('ready');
  // The failure is still set, so "ready" alone doesn't remove the messages.
  await shows('could not be loaded', 'may be incomplete or out of date');
  page.people.set([]);
  await shows('could not be loaded', 'may be incomplete or out of date');
  loader.failure.set(undefined);
  // Only now, ready and without a failure, is an empty list taken to mean that there are no
  // records.
  await shows('Nobody lives here');
});

it('selects by a long press and then by taps, which otherwise open a record', async () => {
  const { fixture, page, rows } = await start();
  // Plays a whole touch: finger down, time passing, finger up, click. The click may land on
  // another row than the press did.
  const press = (row: HTMLElement, time: number, clicked = row) => {
    row.dispatchEvent(new MouseEvent('pointerdown'));
    vi.advanceTimersByTime(time);
    row.dispatchEvent(new MouseEvent('pointerup'));
    clicked.querySelector('button')!.click();
    fixture.detectChanges();
  };
  // Faked only after the page has settled; from here on press() renders synchronously instead of
  // waiting.
  vi.useFakeTimers();
  press(rows()[0]!, 100);
  expect(page.opened).toEqual(['0']);
  // another row has moved below the finger
  press(rows()[1]!, 600, rows()[0]);
  // A selection exists by now, so even this short tap selects. The click on the first row after
  // the long press must have done nothing, as neither the selection nor the opened records include
  // it again.
  press(rows()[2]!, 100);
  expect(page.selections.selected().map(({ id }) => id)).toEqual(['1', '2']);

  // a colleague renames one of them and removes the other
  page.people.set([people[0]!, { ...people[1]!, firstName: 'Bob' }]);
  // The selection returns the current record, with the new name, and drops id 2, which is gone.
  expect(page.selections.selected()).toMatchObject([{ firstName: 'Bob' }]);
  press(rows()[1]!, 100);
  // The first tap deselected the only selected row, which ended the selection, so this second one
  // opens the record.
  press(rows()[1]!, 100);
  expect(page.opened).toEqual(['0', '1']);
  vi.useRealTimers();
});

@Component({
  imports: [VrmCell, VrmList, VrmMoveButtons],
  template: `
    <vrm-list [columns]="columns" [items]="people()" [selections]="selections">
      <input *vrmCell="let person of people(); column: 'Room'" [attr.aria-label]="'Room of ' + person.firstName" />
      <vrm-move-buttons
        *vrmCell="let person of people(); column: 'Order'; index as index"
        [count]="people().length"
        [index]="index"
        [name]="person.firstName"
        (moved)="people.set(moved(people(), $event.from, $event.to))"
      />
    </vrm-list>
  `,
})
class Table {
  readonly people = signal(people);
  readonly selections = new Selections(this.people);
  readonly columns: Column<Person>[] = [
    { label: 'Name', text: ({ firstName }) => firstName },
    { label: 'Room' },
    { label: 'Order' },
  ];
  /**
   * A template reaches only members of its class, so the imported function is made one.
   */
  readonly moved = moved;
}

it('controls in cells work by themselves, also while rows are selected', async () => {
  const fixture = TestBed.createComponent(Table);
  const { people, selections } = fixture.componentInstance;
  const element: HTMLElement = fixture.nativeElement;
  const control = (name: string) => element.querySelector<HTMLElement>(`[aria-label='${name}']`)!;
  // With a row selected, a tap on any other row would select it. That makes a click leaking out of
  // a control visible.
  selections.toggle(people()[0]!);
  await fixture.whenStable();

  control('Room of Cy').click();
  control('Move Cy up').click();
  await fixture.whenStable();
  // Cy's row has moved from index 2 to 1, and the focus has to stay on the same person's button,
  // so that it can be pressed repeatedly.
  expect(document.activeElement?.ariaLabel).toBe('Move Cy up');
  expect(people().map(({ firstName }) => firstName)).toEqual(['Ann (Lead)', 'Cy', 'Bo']);
  expect(selections.selected().map(({ firstName }) => firstName)).toEqual(['Ann (Lead)']);
  // A click on the cell itself does count as a tap on its row. Index 4 lies beyond the three
  // columns of the first row, which is already selected.
  element.querySelectorAll<HTMLElement>('[role=cell]')[4]!.click();
  expect(selections.selected()).toHaveLength(2);
});

/**
 * Ids equal the positions in the array, so chosen('1') selects Bo. The row under test is always
 * person 0, who is therefore not selected at the start.
 */
const chosen = (...ids: string[]) => {
  const selections = new Selections(() => people);
  for (const id of ids) selections.toggle(people[Number(id)]!);
  return selections;
};

/** What a long press and a tap do to a row: select it, open it, or nothing. */
it.each<[string, Selections<Person> | undefined, boolean, boolean, string, string]>([
  ['no set', undefined, false, true, 'selects', 'selects'],
  ['no set, always selecting', undefined, true, true, 'nothing', 'selects'],
  ['an empty set', chosen(), false, true, 'selects', 'opens'],
  ['a set', chosen('1'), false, true, 'selects', 'selects'],
  ['an empty set, always selecting', chosen(), true, true, 'selects', 'selects'],
  ['a set, always selecting', chosen('1'), true, true, 'nothing', 'selects'],
  ['a row that is not selectable', chosen('1'), false, false, 'nothing', 'opens'],
])('with %s', (_, selections, showSelector, selectable, onPress, onTap) => {
  // Declared inside the test so that its fields can take the values of the current case.
  @Component({
    imports: [SelectableListItem],
    template: `
      <div
        vrmSelectable
        [item]="item"
        [selectable]="selectable"
        [selections]="selections"
        [showSelector]="showSelector"
        (itemClick)="did = 'opens'"
        (selectedChange)="did = 'selects'"
      ></div>
    `,
  })
  class Row {
    readonly item = people[0];
    readonly selections = selections;
    readonly showSelector = showSelector;
    readonly selectable = selectable;
    /**
     * Stays like this if neither output fires, which is how "nothing" is detected.
     */
    did = 'nothing';
  }
  // Each call renders a new row, but both use the same selection. A selection made by the press is
  // therefore toggled back: with an empty set, the tap would otherwise find person 0 selected and
  // select instead of opening.
  const after = (act: (row: SelectableListItem<any>, element: HTMLElement) => void) => {
    const fixture = TestBed.createComponent(Row);
    fixture.detectChanges();
    const { injector, nativeElement } = fixture.debugElement.children[0]!;
    act(injector.get(SelectableListItem), nativeElement);
    // the tests share the set
    if (fixture.componentInstance.did === 'selects') selections?.toggle(people[0]!);
    return fixture.componentInstance.did;
  };
  // Calls the handler directly, so no time has to pass; the tap below is a real click on the
  // element.
  expect(after((row) => row.onLongPress())).toBe(onPress);
  expect(after((_row, element) => element.click())).toBe(onTap);
});
