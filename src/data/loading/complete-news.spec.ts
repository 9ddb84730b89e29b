/*
 * Takes a list with one incomplete record through three steps and compares, after each, how often
 * it has been refreshed so far.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { LoadState } from '../../core/helpers/load-state';
import { completeNews } from './complete-news';
import type { Loader } from './loader';

// With nothing withheld, the first step refreshes for a and the third for the new b. If something
// is withheld, a is accepted as it is, and only b causes a refresh.
it.each([
  ['everything', [], [1, 1, 2]],
  ['not the residents', ['residents'], [0, 0, 1]],
])(
  'a list is loaded again for what colleagues enter, and not for what never comes (visible: %s)',
  (_, held, counts) => {
    const state = signal<LoadState>('loading');
    const refresh = vi.fn();
    const incomplete = signal([{ id: 'a' }]);
    const list = { state, refresh, withheld: signal(held) } as unknown as Loader;
    TestBed.runInInjectionContext(() => completeNews(list, incomplete));
    const steps = [
      () => state.set('ready'),
      () => incomplete.set([{ id: 'a' }]), // a change of something else
      () => incomplete.set([{ id: 'a' }, { id: 'b' }]),
    ];
    const found = steps.map((step) => {
      step();
      TestBed.tick();
      return refresh.mock.calls.length;
    });
    expect(found).toEqual(counts);
  },
);
