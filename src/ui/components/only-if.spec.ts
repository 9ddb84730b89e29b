/*
 * Runs the `existsIf` guard in a real router, once with a page already open and once as the very
 * first navigation, because the guard answers differently in the two cases.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { existsIf } from './only-if';

@Component({ template: '' })
class Page {}

it('refuses a page that does not exist here: the current one stays, and a start with its URL ends at a notice', async () => {
  const paths = ['current', 'access-denied'].map((path) => ({ path, component: Page }));
  const start = () => {
    // Allows configuring again after the first `inject`, and gives each start a router that has
    // not navigated yet.
    TestBed.resetTestingModule();
    const hidden = { path: 'hidden', component: Page, canActivate: [existsIf(() => false)] };
    const open = { path: 'open', component: Page, canActivate: [existsIf(() => true)] };
    TestBed.configureTestingModule({ providers: [provideRouter([...paths, hidden, open])] });
    return TestBed.inject(Router);
  };
  const running = start();
  await running.navigateByUrl('/current');
  await running.navigateByUrl('/hidden');
  expect(running.url).toBe('/current');
  await running.navigateByUrl('/open');
  expect(running.url).toBe('/open');

  // Nothing has been opened in this router, so the guard returns the notice's URL instead of
  // `false`.
  const started = start();
  await started.navigateByUrl('/hidden');
  expect(started.url).toBe('/access-denied');
});
