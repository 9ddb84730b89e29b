/*
 * Presses a link switch while the test answers or fails each request by hand, and so decides what
 * happens while one is still open. The steps build on each other: `m1` is created, its removal
 * fails and is repeated, and then `m2` arrives as the link and turns out to be deleted already.
 */
import { Component, input } from '@angular/core';
import { ResidentGroupPickerFormPageActions } from '../../store/residents/resident-groups';
import { FormScreen, startForms } from '../forms/testing/form-screen';
import { VrmLinkSwitch } from './link-switch';

@Component({
  selector: 'vrm-test-switch',
  imports: [VrmLinkSwitch],
  template: `
    <vrm-link-switch
      [create]="actions.createResidentGroupMember"
      [link]="link()"
      [record]="{ residentGroupMember: { residentId: 'r1', residentGroupId: 'g1' } }"
      [remove]="actions.deleteResidentGroupMember"
    />
  `,
})
class TestSwitch {
  readonly link = input<string>();
  protected readonly actions = ResidentGroupPickerFormPageActions;
}

describe('a switch that links two records', () => {
  it('follows every change, an "off" with the id that its "on" has brought, and goes back when one fails', async () => {
    const { server, screen: log } = startForms();
    const screen = await FormScreen.open(TestSwitch);
    const button = document.querySelector<HTMLButtonElement>('[role=switch]')!;
    // A removal is listed with its id, a creation with its data, as it has no id yet.
    const sent = () => server.calls.map(({ method, id, data }) => [method, id ?? data]);
    const press = async () => {
      button.click();
      await screen.stable();
    };
    await press();
    await press();
    // The second press only changes the wish while the first request is open: the switch is off,
    // but nothing more is sent.
    expect([button.ariaChecked, sent()]).toEqual(['false', [['create', { residentId: 'r1', residentGroupId: 'g1' }]]]);
    await server.last.answer({ id: 'm1' });
    // The reply brings the id `m1`, and the wish is still "off", so the removal follows without
    // another press.
    expect(sent()[1]).toEqual(['remove', 'm1']);

    await server.last.fail(new Error('Line is down'));
    await screen.stable();
    // `m1` still exists after the failed removal, so the switch shows it again.
    expect(button.ariaChecked).toBe('true');
    await press();
    expect(sent()[2]).toEqual(['remove', 'm1']);
    await server.last.answer({ id: 'm1' });

    // a colleague has added the resident to the group
    await screen.give({ link: 'm2' });
    await press();
    expect(sent()[3]).toEqual(['remove', 'm2']);
    // and has removed them, too: that is what the user wants
    const told = log.shown.length;
    await server.last.fail({ className: 'not-found', message: 'Deleted in the meantime' });
    await screen.stable();
    // "Not found" counts as a successful removal: the switch stays off and no message is added.
    expect([button.ariaChecked, log.shown.length]).toEqual(['false', told]);
  });
});
