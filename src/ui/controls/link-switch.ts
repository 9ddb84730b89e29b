import { Component, computed, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import type { Action } from '@ngrx/store';
import type { RequestParams } from '../../data/requests/requests';
import { classOf } from '../../data/server/service';
import { PermissionService } from '../../store/session/permission.service';
import type { PermissionArea } from '../forms/record-form';
import { sender } from '../forms/send';
import { VrmToggleItemComponent } from './toggle-item';

interface Asking {
  params: RequestParams;
}

/** The page events that create and remove a link. */
export interface LinkEvents<New extends object> {
  create: (event: New & Asking) => Action;
  remove: (event: { id: string } & Asking) => Action;
}

/**
 * A switch that creates or removes the link between two records, such as a resident and a group. Every change is saved
 * at once. A change made while the previous one is still being saved is sent afterwards, with the new link's id. If
 * saving fails, the switch moves back and the request reports the error.
 */
@Component({
  selector: 'vrm-link-switch',
  imports: [VrmToggleItemComponent],
  template: `
    <vrm-toggle-item [checked]="isOn()" [disabled]="disabled() || !mayChange()" (vrmChange)="change($event.checked)">
      <ng-content />
    </vrm-toggle-item>
  `,
  styles: `
    :host {
      display: block;
      padding: 0 calc(var(--vrm-gutter) - var(--vrm-4));
    }
  `,
})
export class VrmLinkSwitch<New extends object> {
  /** The id of the record that links them, or `null`. */
  readonly link = input<string | null>();
  /** The page events that create and remove the link, and the record to create: `{ residentGroupMember: { ... } }`. */
  readonly create = input.required<LinkEvents<New>['create']>();
  readonly remove = input.required<LinkEvents<New>['remove']>();
  readonly record = input.required<New>();
  readonly disabled = input(false);
  /** `resident.groups` stands for the permissions to create a link and to delete it. */
  readonly permissionArea = input<PermissionArea>();

  private readonly item = viewChild.required(VrmToggleItemComponent);
  private readonly permissions = inject(PermissionService);
  private readonly send = sender();
  /** The reply to a request can arrive before the store has the change. */
  private readonly known = linkedSignal(() => this.link());
  private readonly wish = signal<boolean | undefined>(undefined);
  protected readonly isOn = computed(() => this.wish() ?? !!this.known());
  protected readonly mayChange = computed(() => {
    const area = this.permissionArea();
    return !area || this.permissions.hasPermission(`${area}.${this.isOn() ? 'delete' : 'create'}`);
  });

  protected async change(isOn: boolean) {
    const isBusy = this.wish() !== undefined;
    this.wish.set(isOn);
    if (isBusy) return;
    while (this.wish() !== !!this.known() && (await this.follow()));
    this.wish.set(undefined);
    // also if the request failed before the switch was redrawn
    this.item().checked.set(this.isOn());
  }

  /** Whether the server has it as the user wants it. A colleague may have removed the link before. */
  private async follow() {
    const id = this.known();
    let isGone = false;
    const shown: RequestParams = {
      onError: (error) => void (isGone = !!id && classOf(error) === 'not-found'),
      errorMessages: { skip: () => isGone },
    };
    const done = await this.send(
      (params) => (id ? this.remove()({ id, params }) : this.create()({ ...this.record(), params })),
      shown,
    );
    if (done || isGone) this.known.set(id ? null : (done!.reply as { id: string }).id);
    return !!done || isGone;
  }
}
