import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { loaded } from './loaded';

it('has what belongs to the present key, whichever answer comes last', async () => {
  const key = signal<string | null>('a');
  const answers: Record<string, PromiseWithResolvers<string>> = {};
  const load = (name: string) => (answers[name] = Promise.withResolvers<string>()).promise;
  const value = TestBed.runInInjectionContext(() => loaded(key, load));
  const settle = async () => (await Promise.resolve(), TestBed.tick());
  TestBed.tick();
  expect(value()).toBeUndefined();

  key.set('b');
  TestBed.tick();
  answers['b']!.resolve('of b');
  answers['a']!.resolve('of a');
  await settle();
  expect(value()).toBe('of b');

  key.set('c');
  TestBed.tick();
  expect(value()).toBeUndefined();
  answers['c']!.reject(new Error('gone'));
  await settle();
  expect(value()).toBeUndefined();
});
