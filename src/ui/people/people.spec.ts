/*
 * Checks how names are parsed, what the avatar shows for different inputs, and how the resident
 * picker treats a selection during a search. The component tests call `startStore()` before they
 * create a component, then wait for `whenStable()` before they read the DOM. Requests are answered
 * by hand through the fake server, so a test decides when a picture becomes known.
 */
import { inputBinding, signal, twoWayBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { settled } from '../../data/testing/fake-server';
import { added, startStore } from '../../data/testing/store';
import { VrmAvatarComponent } from './avatar';
import { parsePersonName } from './person-name';
import { VrmResidentPickerControl } from './resident-picker';

// Two pieces around a comma mean that the last name comes first, even if the second is blank, as
// in "Smith, ". With three pieces, "a, b, c" is read word by word instead, so its commas stay in
// the names.
it.each([
  ['Mary Ann Smith', 'Mary', 'Ann', 'Smith', 'MS'],
  ['smith, mary ann', 'Mary', 'Ann', 'Smith', 'MS'],
  ['McDonald', 'Mcdonald', null, null, 'M'],
  ['Smith, ', null, null, 'Smith', 'S'],
  ['a, b, c', 'A,', 'B,', 'C', 'AC'],
  ['  ', null, null, null, null],
])('reads the name %j', (name, firstName, middleName, lastName, initials) => {
  expect(parsePersonName(name)).toEqual({ firstName, middleName, lastName, initials });
});

const figure = 'avatar-female-employee.svg';

it.each<[string, object, string | RegExp]>([
  ['a figure rather than initials', { gender: 'female', name: 'Mary Smith' }, figure],
  ['a picture rather than initials', { url: 'a.png', name: 'Mary Smith' }, 'a.png'],
  ['the initials of staff', { of: { firstName: 'Mary', lastName: 'Smith' } }, 'MS'],
  ['no initials of residents', { type: 'resident', of: { firstName: 'Mary', lastName: 'Smith' } }, 'account-circle'],
  ['nobody', {}, 'account-circle'],
])('shows %s', async (_, inputs, shown) => {
  startStore();
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  const fixture = TestBed.createComponent(VrmAvatarComponent, { bindings });
  await fixture.whenStable();
  expect(fixture.nativeElement.innerHTML).toContain(shown);
});

// The order matters: the first rendering has to ask for the file before `server.last` can be
// answered. The error event is dispatched by hand, so the fallback is tested without loading
// anything.
it('shows the picture that a record names, and a figure if that cannot be loaded', async () => {
  const { server } = startStore();
  const of = { imageFileId: 'f1', genderId: 'female' };
  const fixture = TestBed.createComponent(VrmAvatarComponent, { bindings: [inputBinding('of', () => of)] });
  const image = () => fixture.nativeElement.querySelector('img');
  fixture.detectChanges();
  await settled();
  await server.last.answer({ id: 'f1', url: 'https://files/1', expiresAt: '2099-01-01T00:00:00Z' });
  await fixture.whenStable();
  expect(image().src).toBe('https://files/1');
  // a picture that is already known is there on the first rendering
  const next = TestBed.createComponent(VrmAvatarComponent, { bindings: [inputBinding('of', () => of)] });
  // Rendered without waiting, unlike the first avatar: the address has to be there synchronously.
  next.detectChanges();
  expect(next.nativeElement.querySelector('img').src).toBe('https://files/1');
  image().dispatchEvent(new Event('error'));
  await fixture.whenStable();
  expect(image().src).toContain(figure);
});

// Cy is discharged and therefore hidden at first. Bo has a parenthesis in the name, so that "("
// finds him and also shows that typed text is not read as a pattern.
it('keeps residents chosen while others are searched for, and lists them first', async () => {
  const { store } = startStore();
  const resident = (id: string, firstName: string, statusId = 'active') => ({
    id,
    firstName,
    lastName: 'Voss',
    statusId,
  });
  const residents = [resident('1', 'Ann'), resident('2', 'Bo (Lead)'), resident('3', 'Cy', 'discharged')];
  store.dispatch(added('residents', residents as never));

  const value = signal<any>(['1', '2']);
  const bindings = [inputBinding('multiple', () => true), twoWayBinding('value', value)];
  const fixture = TestBed.createComponent(VrmResidentPickerControl, { bindings });
  const element: HTMLElement = fixture.nativeElement;
  const search = async (typed: string) => {
    const box = element.querySelector<HTMLInputElement>('input[type=search]')!;
    box.value = typed;
    box.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  await fixture.whenStable();
  expect(element.textContent).toContain('2 selected');
  expect(element.textContent).not.toContain('Cy Voss');
  // Leaves Bo unselected, so the search alone brings him up, while Ann is listed only because she
  // is selected.
  value.set(['1']);
  await search('(');
  expect([...element.querySelectorAll('b')].map((name) => name.textContent)).toEqual(['Ann Voss', 'Bo (Lead) Voss']);
  element.querySelectorAll<HTMLElement>('.line input')[2]!.click();
  // Clearing the search must leave both the earlier choice and the new one in the value.
  await search('');
  expect(value()).toEqual(['1', '2']);
});
