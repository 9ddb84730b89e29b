/*
 * Lists states as buttons inside a modal and closes that modal with the tapped one. The state
 * button loads it on demand, hence the default export, and waits for the result. Nothing is
 * changed here: the caller decides what to do with the choice.
 */
import { Component, inject, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';
import { VerimoModal } from '../overlay/verimo-modal';
import type { PaletteColor } from './palette';

export interface StateOption<Id = string> {
  /**
   * Has to be unique within a list: it tracks the rows and decides which one is marked as current.
   */
  id: Id;
  label: string;
  color: PaletteColor;
  /** For a state in which nothing has been done yet. */
  outlined?: boolean;
  /**
   * A check mark is drawn if there is none.
   */
  icon?: IconName;
}

/** Lists the states of a record. Closes with the chosen one. */
@Component({
  selector: 'vrm-state-picker',
  imports: [VrmIcon],
  template: `
    <ul class="rows">
      @for (state of states(); track state.id) {
        <li>
          <button
            type="button"
            class="row"
            [attr.aria-current]="state.id === selected()?.id"
            [class]="'ion-color-' + state.color"
            (click)="shown.close(state)"
          >
            <span class="disc" [class.filled]="!state.outlined"><vrm-icon [name]="state.icon ?? 'check'" /></span>
            <b>{{ state.label }}</b>
          </button>
        </li>
      }
    </ul>
  `,
  styles: `
    .disc {
      display: grid;
      place-items: center;
      width: 32px;
      height: 32px;
      border: 1px solid var(--vrm-ink);
      border-radius: 50%;
      color: var(--vrm-ink);
    }
    .disc vrm-icon {
      width: 20px;
      height: 20px;
    }
    .filled {
      border-color: var(--ion-color-base);
      background: var(--ion-color-base);
      color: var(--ion-color-contrast);
    }
    [aria-current='true'] {
      background: var(--vrm-sunken);
    }
  `,
})
export default class VrmStatePicker {
  /**
   * The ids may be of any type, as they are only compared with each other.
   */
  readonly states = input.required<readonly StateOption<any>[]>();
  /**
   * If undefined, as for a record whose value matches no state, no row is marked.
   */
  readonly selected = input<StateOption<any>>();
  /**
   * The modal around this list. It is closed with the whole option, not just its id.
   */
  protected readonly shown = inject<VerimoModal<StateOption<any>>>(VerimoModal);

  constructor() {
    this.shown.nameBy(() => 'Change state');
  }
}
