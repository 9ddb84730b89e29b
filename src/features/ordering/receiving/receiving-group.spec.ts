/*
 * Checks that a choice of another resident applies to the messages which were waiting when the
 * question opened and still wait when it is answered.
 */
import { TestBed } from '@angular/core/testing';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { Selections } from '../../../ui/lists/selections';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { MessageReview } from './message-review';
import { VrmReceivingGroup } from './receiving-group';

it('moves only the packages that were there when the user was asked for another resident', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: MessageReview, useValue: {} }] });
  const { server } = startForms();
  let answer!: (ids: string[]) => void;
  // Keeps the question open until the test calls answer, which leaves time to change the group.
  const showModal = () => new Promise<any>((resolve) => (answer = resolve));
  Object.assign(TestBed.inject(OverlayService), { showModal });
  const groupOf = (...waiting: string[]) => ({
    id: 'r1',
    resident: { id: 'r1', firstName: 'Mae' },
    messages: waiting.map((id) => ({ id, status: 'pending', payload: {} })),
  });
  const inputs = { open: false, columns: [], selections: new Selections(() => []), mayReview: true };
  const screen = await FormScreen.open(VrmReceivingGroup, { ...inputs, group: groupOf('a', 'b') });
  const changed = screen.fixture.componentInstance['chooseForResident']('change');
  // a colleague has reviewed one, and another comes in
  await screen.give({ group: groupOf('b', 'c') });
  answer(['r2']);
  await changed;
  // Seen were a and b, now b and c wait, so only b is left.
  expect(server.last).toMatchObject({ method: 'patch', params: { query: { id: { $in: ['b'] } } } });
});
