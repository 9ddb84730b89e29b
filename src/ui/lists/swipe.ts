/*
 * Puts the row and its actions side by side in a track that scrolls sideways, so a swipe is plain
 * scrolling with snap points and needs no gesture code. The row takes the full width, which leaves
 * the actions outside until the track is scrolled. They are displayed only for coarse pointers.
 */
import { Component, ElementRef, input, output, viewChild } from '@angular/core';
import { VrmIcon } from '../components/icon';
import { MenuOption, permittedOptions } from './menu-button';

/**
 * A row with actions that appear when it is swiped. The same actions must be in the row's menu, for keyboards, mice and
 * screen readers.
 */
@Component({
  selector: 'vrm-swipe',
  imports: [VrmIcon],
  template: `
    <div #track class="track">
      <div class="face"><ng-content /></div>
      @for (option of offered(); track option.id) {
        <button
          type="button"
          tabindex="-1"
          aria-hidden="true"
          [class.danger]="option.danger"
          [disabled]="option.disabled"
          (click)="choose(option)"
        >
          @if (option.icon; as icon) {
            <vrm-icon [name]="icon" />
          }
          {{ option.label }}
        </button>
      }
    </div>
  `,
  styles: `
    .track {
      display: flex;
      overflow-x: auto;
      scroll-snap-type: x mandatory;
      scrollbar-width: none;
    }
    .face {
      flex: 0 0 100%;
      min-width: 0;
      scroll-snap-align: start;
    }
    button {
      display: none;
    }
    @media (pointer: coarse) {
      button {
        display: grid;
        flex: none;
        place-content: center;
        justify-items: center;
        min-width: 88px;
        padding: 0 var(--vrm-3);
        border: 0;
        background: var(--vrm-accent);
        color: var(--vrm-on-accent);
        font: var(--vrm-small);
        font-weight: 600;
        scroll-snap-align: end;
      }
      .danger {
        background: var(--vrm-danger);
        color: var(--vrm-on-fill);
      }
    }
  `,
})
export class VrmSwipe<Id = string> {
  readonly options = input.required<readonly MenuOption<Id>[]>();
  /**
   * Only the id of the option: the parent knows the record from its own template.
   */
  readonly optionSelected = output<Id>();

  private readonly track = viewChild.required<ElementRef<HTMLElement>>('track');
  /**
   * Takes the signal and not its value, because a required input can't be read yet while the
   * fields are set up.
   */
  protected readonly offered = permittedOptions(this.options);

  protected choose({ id }: MenuOption<Id>) {
    // Brings the row back into view, so that it doesn't stay open if the parent keeps it. The
    // scrolling is smooth and isn't waited for: the id is emitted right away.
    this.track().nativeElement.scrollTo({ left: 0, behavior: 'smooth' });
    this.optionSelected.emit(id);
  }
}
