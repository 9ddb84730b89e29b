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
      [attr.aria-disabled]="index() === 0 || null"
      [disabled]="disabled()"
      (click)="move(-1)"
    >
      <vrm-icon name="arrow-up" />
    </button>
    <button
      type="button"
      class="icon-button"
      [attr.aria-label]="'Move ' + name() + ' down'"
      [attr.aria-disabled]="index() === count() - 1 || null"
      [disabled]="disabled()"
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
    /* stays focusable, so that one press too many doesn't move the row back */
    [aria-disabled] {
      opacity: 0.4;
      cursor: default;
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
    const list = this.host.closest(LIST);
    const from = this.index();
    const to = from + by;
    if (to < 0 || to >= this.count()) return;
    const buttonsOf = () =>
      [...(list?.querySelectorAll('vrm-move-buttons') ?? [])].filter((one) => one.closest(LIST) === list);
    const place = buttonsOf().indexOf(this.host);
    this.moved.emit({ from, to });
    // virtual scrolling may have created the row again in its new place
    const follow = () => {
      const row = this.destroyed.destroyed ? buttonsOf()[place + by] : this.host;
      row?.querySelectorAll('button')[by === 1 ? 1 : 0]?.focus();
    };
    afterNextRender(follow, { injector: this.injector });
  }
}
