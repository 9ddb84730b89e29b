/*
 * Drives `loaded` through several keys with promises that the test settles itself, so answers can
 * come in any order. `answers` and `asked` grow together, by one entry for each call of `load`.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { loaded } from './loaded';

it('has what belongs to the present key, whichever answer comes last, and tries again when asked', async () => {
  const key = signal<string | null>('a');
  const answers: { resolve: (answer: string) => void; reject: (reason: Error) => void }[] = [];
  const asked: string[] = [];
  const load = (name: string) => {
    asked.push(name);
    return new Promise<string>((resolve, reject) => answers.push({ resolve, reject }));
  };
  const { value, error, reload } = TestBed.runInInjectionContext(() => loaded(key, load));
  // The await lets the handlers of a settled promise run; the tick then runs the effect if the key
  // or the attempt has changed.
  const settled = async () => (await Promise.resolve(), TestBed.tick());
  await settled();
  key.set('b');
  await settled();
  // The request for "a" ends last, but the effect's cleanup has already marked it as past, so its
  // answer is dropped.
  answers[1]!.resolve('of b');
  answers[0]!.resolve('of a');
  await settled();
  expect(value()).toBe('of b');

  key.set('c');
  await settled();
  expect(value()).toBeUndefined();
  answers[2]!.reject(new Error('gone'));
  await settled();
  expect(error()).toBeInstanceOf(Error);

  reload();
  await settled();
  expect(error()).toBeUndefined();
  answers[3]!.resolve('of c');
  await settled();
  expect(value()).toBe('of c');
  key.set(null);
  await settled();
  expect(value()).toBeUndefined();
  expect(asked).toEqual(['a', 'b', 'c', 'c']);
});
