import {
  afterNextRender,
  ApplicationRef,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { VrmIcon } from '../components/icon';

const LIST = '[role=list], [role=table], vrm-form-rows';

/** A copy of the list with one entry moved. */
export function moved<T>(list: readonly T[], from: number, to: number): T[] {
  const others = list.toSpliced(from, 1);
  return others.toSpliced(to, 0, list[from]!);
}

/**
 * Moves a row up or down without dragging. `(moved)` emits its old and its new index, for `moved(list, from, to)`. The
 * focus stays on the row, so that pressing again moves it further.
 */
@Component({
  selector: 'vrm-move-buttons',
  imports: [VrmIcon],
  host: { class: 'own-clicks' },
  template: `
    <button
      type="button"
      class="icon-button"
      [attr.aria-label]="'Move ' + name() + ' up'"
      [disabled]="disabled() || index() === 0"
      (click)="move(-1)"
    >
      <vrm-icon name="arrow-up" />
    </button>
    <button
      type="button"
      class="icon-button"
      [attr.aria-label]="'Move ' + name() + ' down'"
      [disabled]="disabled() || index() >= count() - 1"
      (click)="move(1)"
    >
      <vrm-icon name="arrow-down" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
    }
  `,
})
export class VrmMoveButtons {
  /** The name of the row, for screen readers. */
  readonly name = input.required<string>();
  readonly index = input.required<number>();
  readonly count = input.required<number>();
  readonly disabled = input(false);
  readonly moved = output<{ from: number; to: number }>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyed = inject(DestroyRef);
  private readonly injector = inject(ApplicationRef).injector;

  protected move(by: 1 | -1) {
    const [list, from] = [this.host.closest(LIST), this.index()];
    const buttonsOf = () =>
      [...(list?.querySelectorAll('vrm-move-buttons') ?? [])].filter((one) => one.closest(LIST) === list);
    const place = buttonsOf().indexOf(this.host);
    this.moved.emit({ from, to: from + by });
    // virtual scrolling may have created the row again in its new place
    const follow = () => focusOn(this.destroyed.destroyed ? buttonsOf()[place + by] : this.host, by);
    afterNextRender(follow, { injector: this.injector });
  }
}

/** At an end of the list, only the other button is enabled. */
function focusOn(buttons: Element | undefined, by: 1 | -1) {
  const both = [...(buttons?.querySelectorAll('button') ?? [])];
  const [wanted, other] = by === 1 ? both.toReversed() : both;
  (wanted?.disabled ? other : wanted)?.focus();
}
