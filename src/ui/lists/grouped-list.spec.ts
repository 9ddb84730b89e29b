/*
 * Tries the grouped list as an accordion inside a small host page. Each test creates its own page
 * with `start()`, changes the page's signals or clicks headings, and compares the visible text
 * afterwards. Covered are which groups stay open when data changes, how search and filter differ,
 * and which message stands in an empty list.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { LoadState } from '../../core/helpers/load-state';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmGroupedListComponent, VrmGroupItem } from './grouped-list';

/**
 * Two groups share a name and differ only by id, so a list that tracked open groups by name would
 * open both. The third has no `items` and must count as 0.
 */
const groups = [
  { id: 'r1', name: 'Mary Smith', items: [{ id: 'd1', name: 'Aspirin' }] },
  { id: 'r2', name: 'Mary Smith', items: [{ id: 'd2', name: 'Biotin' }] },
  { id: 'r3', name: 'Tom Voss' },
];

@Component({
  imports: [VrmGroupedListComponent, VrmGroupItem, VrmPlaceholder],
  template: `
    <vrm-grouped-list
      type="accordion"
      [filter]="filter()"
      [loader]="loader"
      [searchFields]="['name']"
      [(searchText)]="typed"
    >
      <i *vrmGroupItem="let dose of groups()">{{ dose.name }}</i>
      <vrm-placeholder icon="pill" title="No missed doses" />
    </vrm-grouped-list>
  `,
})
class Page {
  readonly groups = signal(groups);
  readonly filter = signal<object | undefined>(undefined);
  readonly typed = signal('');
  /**
   * The object stays the same throughout; tests change its state through the signals inside.
   */
  readonly loader = {
    subject: 'doses',
    state: signal<LoadState>('ready'),
    failure: signal<string | undefined>(undefined),
    isMissing: signal(false),
    isForbidden: signal(false),
    withheld: signal([]),
    isComplete: signal(true),
    isRunning: signal(false),
    refresh: vi.fn(),
  };
}

async function start() {
  const fixture = TestBed.createComponent(Page);
  const page = fixture.componentInstance;
  const element: HTMLElement = fixture.nativeElement;
  await fixture.whenStable();
  // Queries anew at each call, as headings come and go with search, filter and new groups.
  const heads = () => [...element.querySelectorAll<HTMLElement>('vrm-expander button')];
  /** What stands there: headings, and below them what is open. */
  const seen = async () => {
    await fixture.whenStable();
    return [...element.querySelectorAll('.title, i, b')].map(({ textContent }) => textContent.trim()).join(', ');
  };
  return { element, heads, page, seen };
}

it('opens one of two residents of the same name', async () => {
  const { heads, page, seen } = await start();
  expect(await seen()).toBe('Mary Smith (1), Mary Smith (1), Tom Voss (0)');
  heads()[1]!.click();
  expect(await seen()).toBe('Mary Smith (1), Mary Smith (1), Biotin, Tom Voss (0)');
  // a colleague's change brings new groups
  page.groups.set(groups.toReversed());
  // The order is now r3, r2, r1. Biotin still stands below r2, so being open follows the id and
  // not the place.
  expect(await seen()).toBe('Tom Voss (0), Mary Smith (1), Biotin, Mary Smith (1)');
});

it('searches headings and records together, opens what it finds, and lets that be closed', async () => {
  const { heads, page, seen } = await start();
  page.typed.set('smith');
  // "smith" occurs in headings only, yet the records below them are shown too.
  expect(await seen()).toBe('Mary Smith (1), Aspirin, Mary Smith (1), Biotin');
  page.typed.set('bio');
  // "bio" matches only a record of r2, so r1 disappears and `heads()[0]` below is r2.
  expect(await seen()).toBe('Mary Smith (1), Biotin');
  heads()[0]!.click();
  expect(await seen()).toBe('Mary Smith (1)');
  page.typed.set('');
  expect(await seen()).toBe('Mary Smith (1), Mary Smith (1), Tom Voss (0)');
  page.filter.set({ name: 'Aspirin' });
  // Aspirin leaves r1, but closed: a filter narrows the list without opening it, unlike a search.
  expect(await seen()).toBe('Mary Smith (1)');
});

it('says that there is nothing only when that is known', async () => {
  const { element, page } = await start();
  const shows = async (text: string) => {
    await TestBed.tick();
    const texts = ['No missed doses', 'The doses could not be loaded', 'No matches for this filter'];
    // Compares the whole list of messages found, so the other two must be absent. An empty `text`
    // expects none of the three.
    expect(texts.filter((one) => element.textContent.includes(one))).toEqual([text].filter(Boolean));
  };
  page.filter.set({ name: 'Zinc' });
  await shows('No matches for this filter');
  // The filter is still set, but with no groups at all it isn't the reason for the empty list.
  page.groups.set([]);
  await shows('No missed doses');
  // While loading, an empty list proves nothing yet, so no message may appear.
  page.loader.state.set('loading');
  await shows('');
  page.loader.state.set('failed');
  page.loader.failure.set('No connection to the server.');
  await shows('The doses could not be loaded');
});
