import { Component, computed, input, linkedSignal, signal, viewChild } from '@angular/core';
import type { Action } from '@ngrx/store';
import type { RequestParams } from '../../data/requests/requests';
import { sender } from '../forms/send';
import { VrmToggleItemComponent } from './toggle-item';

interface Asking {
  params: RequestParams;
}

/**
 * A switch that links two records, such as a resident and a group: on makes the link, off removes it, each at once. What
 * is switched while the server is still busy with it follows, an "off" with the id that its "on" has brought. What
 * fails moves back; the request says why.
 */
@Component({
  selector: 'vrm-link-switch',
  imports: [VrmToggleItemComponent],
  template: `
    <vrm-toggle-item [checked]="isOn()" (vrmChange)="change($event.checked)"><ng-content /></vrm-toggle-item>
  `,
  styles: `
    :host {
      display: block;
      padding: 0 calc(var(--vrm-gutter) - var(--vrm-4));
    }
  `,
})
export class VrmLinkSwitch<New extends object> {
  /** The id of the record that links them, if there is one. */
  readonly link = input<string | null>();
  /** The page events that make and remove it, and what the first one carries: `{ residentGroupMember: { … } }`. */
  readonly create = input.required<(event: New & Asking) => Action>();
  readonly remove = input.required<(event: { id: string } & Asking) => Action>();
  readonly record = input.required<New>();

  private readonly item = viewChild.required(VrmToggleItemComponent);
  private readonly send = sender();
  /** The answer to a request may be here before the store's own news of it. */
  private readonly known = linkedSignal(() => this.link());
  private readonly wish = signal<boolean | undefined>(undefined);
  protected readonly isOn = computed(() => this.wish() ?? !!this.known());

  protected async change(isOn: boolean) {
    const isBusy = this.wish() !== undefined;
    this.wish.set(isOn);
    if (isBusy) return;
    while (this.wish() !== !!this.known() && (await this.follow()));
    this.wish.set(undefined);
    // also if the refusal was here before the switch had been drawn
    this.item().checked.set(this.isOn());
  }

  /** Whether the server did it. */
  private async follow() {
    const id = this.known();
    const done = await this.send((params) =>
      id ? this.remove()({ id, params }) : this.create()({ ...this.record(), params }),
    );
    if (done) this.known.set(id ? null : (done.reply as { id: string }).id);
    return !!done;
  }
}
