/*
 * Opens the modal once as radio and once as checkbox, submits it empty, then picks two residents
 * through the search and compares the ids it closes with.
 */
import { expect, it } from 'vitest';
import type { Resident } from '../../../data/entities/records';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmResidentPickerModal from './resident-picker.modal';

const people = [
  { id: 'r1', firstName: 'Harold', lastName: 'Lindqvist', statusId: 'active' },
  { id: 'r2', firstName: 'Mae', lastName: 'Okonkwo', statusId: 'active' },
] as Resident[];

// Both runs click Harold and then Mae. With radio the second choice replaces the first, so only r2
// is left; with checkbox both stay.
it.each([
  ['radio', ['r2']],
  ['checkbox', ['r1', 'r2']],
] as const)('%s: closes with the ids of those who are chosen, and not without any', async (type, ids) => {
  const world = startForms();
  const screen = await FormScreen.open(VrmResidentPickerModal, { type });
  const page = screen.fixture.nativeElement as HTMLElement;
  await world.server.last.answer(people);
  await screen.stable();
  await screen.press('Submit');
  // The result still reads 'open' after the empty submit: the modal only showed its message.
  expect([world.result(), world.told]).toEqual(['open', ['Please select at least one resident']]);
  for (const [typed, name] of [
    ['harold l', 'Harold'],
    ['mae o', 'Mae'],
  ] as const) {
    const search = page.querySelector<HTMLInputElement>('vrm-search input')!;
    search.value = typed;
    // Setting `value` from code fires no event, so the search has to be told.
    search.dispatchEvent(new Event('input'));
    await screen.stable();
    const lines = [...page.querySelectorAll<HTMLElement>('label.line')];
    lines.find(({ textContent }) => textContent.includes(name))!.click();
    await screen.stable();
  }
  await screen.press('Submit');
  expect(world.result()).toEqual(ids);
});
