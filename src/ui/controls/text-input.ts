import { Component, computed, input, model, signal } from '@angular/core';
import { MaskitoDirective } from '@maskito/angular';
import { Control } from './control';
import { VrmField, VrmInput } from './field';
import { Mask, masked } from './masks';

/** A text field. With `lines`, it has several lines and grows with its text. */
@Component({
  selector: 'vrm-text-input',
  imports: [MaskitoDirective, VrmField, VrmInput],
  template: `
    <vrm-field [of]="this" [count]="countTo() ? length() + ' / ' + countTo() : ''">
      @if (lines(); as rows) {
        <textarea
          [vrmInput]="this"
          autocomplete="off"
          [style.min-height.lh]="rows"
          [placeholder]="placeholder()"
          [attr.maxlength]="characterLimit()"
          [value]="value() ?? ''"
          (input)="write($any($event.target).value)"
        ></textarea>
      } @else {
        <input
          [vrmInput]="this"
          autocomplete="off"
          [type]="type() === 'email' ? 'text' : type()"
          [attr.inputmode]="type() === 'email' ? 'email' : inputMode()"
          [placeholder]="placeholder()"
          [attr.maxlength]="characterLimit()"
          [attr.list]="suggestions().length ? id + '-list' : null"
          [maskito]="mask() ?? null"
          [value]="shown()"
          (input)="write($any($event.target).value, $any($event).isComposing)"
          (compositionend)="write($any($event.target).value)"
          (change)="finish()"
        />
      }
      @if (unit()) {
        <span class="unit">{{ unit() }}</span>
      }
      <ng-content />
    </vrm-field>
    @if (suggestions().length) {
      <datalist [id]="id + '-list'">
        @for (suggestion of suggestions(); track suggestion) {
          <option [value]="suggestion"></option>
        }
      </datalist>
    }
  `,
  styleUrl: './input.css',
})
export class VrmTextInput extends Control<string | null> {
  readonly value = model<string | null>(null);
  readonly type = input<'text' | 'email' | 'tel' | 'password'>('text');
  /** The keyboard of phones, where it doesn't follow from the type. */
  readonly inputMode = input<'decimal'>();
  readonly lines = input<number>();
  readonly placeholder = input('');
  /** Shown behind the text. */
  readonly unit = input('');
  /** More characters than this cannot be typed, and a pasted text is cut without a word. Forms refuse it instead. */
  readonly characterLimit = input<number>();
  /** Shows how many of so many characters are used. */
  readonly countTo = input<number>();
  readonly mask = input<Mask>();
  /** Suggested while typing. Any other text is allowed, too. */
  readonly suggestions = input<readonly string[]>([]);

  protected readonly length = computed(() => this.value()?.length ?? 0);
  protected readonly shown = computed(() => {
    const [value, mask, typed] = [this.value() ?? '', this.mask(), this.typed()];
    if (!mask) return value;
    if (this.isComposing()) return typed;
    // "1,1" is 1.1, but may go on as "1,125"
    return mask.keep?.(typed) === value && masked(typed, mask) === typed ? typed : masked(value, mask);
  });
  private readonly typed = signal('');
  /** Many phones go on changing what was typed until the next word. A text that was replaced meanwhile repeats its digits. */
  private readonly isComposing = signal(false);

  protected finish() {
    this.typed.set('');
    // browsers would trim an address while it is typed, and lose the cursor
    if (this.type() === 'email') this.value.update((text) => text?.trim() ?? text);
  }

  protected write(shown: string, isComposing = false) {
    // a single-line text may wrap, but must not contain line breaks
    const text = this.lines() === 1 ? shown.replace(/\s*\n\s*/g, ' ') : shown;
    const mask = this.mask();
    this.isComposing.set(isComposing);
    this.typed.set(text);
    this.value.set(mask?.keep?.(text) ?? (mask && isComposing ? masked(text, mask) : text));
  }
}
