/*
 * A form control whose value is a list of chosen people and groups. The typed text and the current
 * value narrow the store's options down to `groups`; `offered` flattens these for the keyboard,
 * and `step` is the position in it that `active` reads. Adding a recipient resets the search,
 * which starts the cycle again. Leaving the whole control closes the list and marks it as touched.
 */
import { Component, computed, ElementRef, inject, model, signal, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { textFinder } from '../../core/matcher/contains-text';
import { VrmIcon } from '../../ui/components/icon';
import { Control } from '../../ui/controls/control';
import { VrmField, VrmInput } from '../../ui/controls/field';
import { VrmAvatarComponent } from '../../ui/people/avatar';
import { RecipientOption, selectRecipientOptions } from './announcement-views';

/** Selects people and groups by typing parts of their names. */
@Component({
  selector: 'vrm-recipients',
  imports: [VrmAvatarComponent, VrmField, VrmIcon, VrmInput],
  host: { '(focusout)': 'leave($event)' },
  templateUrl: './recipients.control.html',
  styleUrl: './recipients.control.css',
})
export class RecipientsControl extends Control<readonly RecipientOption[]> {
  readonly value = model<readonly RecipientOption[]>([]);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly all = inject(Store).selectSignal(selectRecipientOptions);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');
  protected readonly isOpen = signal(false);
  protected readonly typed = signal('');

  protected readonly groups = computed(() => {
    const isNamed = textFinder(this.typed());
    // Compared by id, because the selector builds new option objects whenever it runs again.
    const chosen = new Set(this.value().map(({ id }) => id));
    const fits = ({ id, name }: RecipientOption) => !chosen.has(id) && isNamed(name);
    const { users, groups } = this.all();
    return [
      { name: 'Users', options: users.filter(fits) },
      { name: 'Groups', options: groups.filter(fits) },
    ].filter(({ options }) => options.length);
  });
  /** The options for the arrow keys. Groups without members are skipped. */
  private readonly offered = computed(() =>
    this.groups()
      .flatMap(({ options }) => options)
      .filter(({ disabled }) => !disabled),
  );
  /** Nothing is chosen before something is typed or the arrow keys are used. */
  private readonly step = signal(-1);
  /**
   * Undefined at -1 and when the list has become shorter than `step`. `addRecipient` accepts that
   * and does nothing.
   */
  protected readonly active = computed(() => this.offered()[this.step()]);

  protected search(typed: string) {
    this.typed.set(typed);
    // Typing preselects the first match, so Enter adds it. With blank text Enter adds nothing.
    this.step.set(typed.trim() ? 0 : -1);
    this.isOpen.set(true);
  }

  protected addRecipient(option: RecipientOption | undefined) {
    // Disabled groups are still part of `groups`, though the arrow keys skip them, so they have to
    // be refused here too.
    if (!option || option.disabled) return;
    this.value.update((chosen) => [...chosen, option]);
    this.search('');
    const { nativeElement: field } = this.field();
    field.value = ''; // cleared directly, because the latest keystrokes may not have been rendered yet
    field.focus();
  }

  protected removeRecipient(option: RecipientOption) {
    this.value.update((chosen) => chosen.filter(({ id }) => id !== option.id));
    this.field().nativeElement.focus();
  }

  protected press(event: KeyboardEvent) {
    const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // On a closed list the first arrow key only opens it, and the position stays.
    if (by && this.isOpen()) this.move(by);
    else if (by) this.isOpen.set(true);
    else if (event.key === 'Enter' && this.isOpen()) this.addRecipient(this.active());
    else if (event.key === 'Escape' && this.isOpen()) this.isOpen.set(false);
    else return;
    // Reached only by keys handled above. It keeps Enter from submitting a form and the arrows
    // from moving the cursor, while other keys returned earlier and work as usual.
    event.preventDefault();
  }

  protected leave({ relatedTarget }: FocusEvent) {
    // `relatedTarget` is where the focus goes. Moving within the control changes nothing; null, as
    // when the focus leaves the page, counts as leaving.
    if (this.element.contains(relatedTarget as Node | null)) return;
    this.isOpen.set(false);
    this.touch.emit();
  }

  private move(by: number) {
    const count = this.offered().length;
    // Wraps around at both ends. With 3 options, down from -1 gives (-1 + 1 + 3) % 3 = 0, and down
    // from 2 gives 0 again. Up from -1 is first raised to 0, giving (0 - 1 + 3) % 3 = 2, the last.
    // Without the check, a count of 0 would give NaN.
    if (count) this.step.update((at) => (Math.max(at, by < 0 ? 0 : -1) + by + count) % count);
    // Delayed so that the `active` class has moved to the new option before it is looked up.
    setTimeout(() => this.list()?.nativeElement.querySelector('.active')?.scrollIntoView({ block: 'nearest' }));
  }
}
