/*
 * Edits a list of rows inside a form, drawing each row with the same component that draws the
 * whole form. The rows themselves live in the form tree: adding, moving and removing all go
 * through `change`, and the counts, limits and errors are computed from the tree. If a field must
 * be unique among the rows, its values are collected in `taken`, which marks options in the other
 * rows and clears a default that is in use.
 */
import { afterNextRender, Component, computed, ElementRef, forwardRef, inject, Injector, input } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { v4 as uuid } from 'uuid';
import { isEqual } from '../../core/helpers/is-equal';
import { VrmIcon } from '../components/icon';
import type { Option } from '../controls/option';
import { moved, VrmMoveButtons } from '../lists/move-buttons';
import { isField, Item, KeyedField } from './fields';
import { VrmFormTemplate } from './form-field';
import { VrmFormFields } from './form-fields';
import { evaluate, Values, valuesOf } from './values';

/** Draws a list whose rows have their own fields. The focus moves into a new row, and back after a row was removed. */
@Component({
  selector: 'vrm-form-rows',
  imports: [VrmIcon, VrmMoveButtons, forwardRef(() => VrmFormFields)],
  template: `
    @if (surplus() > 0) {
      <!-- colleagues have added rows, too -->
      <p role="alert">There is room for {{ most() }}. Remove {{ surplus() }} to save.</p>
    }
    @for (row of tree(); track row; let at = $index) {
      <fieldset [class.single]="isSingle()" [class.divided]="isDivided()">
        @if (!field().fixedRows) {
          @if (!isSingle()) {
            <legend>{{ label() }} {{ at + 1 }}</legend>
          }
          <div class="tools">
            @if (field().movable) {
              <vrm-move-buttons
                [count]="count()"
                [disabled]="tree()().disabled()"
                [index]="at"
                [name]="label() + ' ' + (at + 1)"
                (moved)="move($event)"
              />
            }
            @if (count() > least()) {
              <button
                type="button"
                class="icon-button"
                [attr.aria-label]="'Remove ' + label() + ' ' + (at + 1)"
                [disabled]="tree()().disabled()"
                (click)="remove(at)"
              >
                <vrm-icon name="delete" />
              </button>
            }
          </div>
        }
        <vrm-form-fields [items]="items()[at]!" [templates]="templates()" [tree]="row" />
      </fieldset>
    }
    @if (!field().fixedRows && surplus() < 0) {
      <button type="button" class="button button-outline add" [disabled]="tree()().disabled()" (click)="add()">
        <vrm-icon name="plus" />Add {{ label() }}
      </button>
    }
    @if (surplus() <= 0 && error(); as error) {
      <p role="alert">{{ error }}</p>
    }
  `,
  styleUrl: './form-rows.css',
})
export class VrmFormRows {
  readonly field = input.required<KeyedField>();
  readonly tree = input.required<FieldTree<Values[]>>();
  readonly templates = input<readonly VrmFormTemplate[]>([]);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  protected readonly label = computed(() => evaluate(this.field().label, {}));
  protected readonly least = computed(() => this.field().minLength ?? 0);
  /**
   * Without limits of its own, a list may have 0 to 100 rows.
   */
  protected readonly most = computed(() => this.field().maxLength ?? 100);
  protected readonly count = computed(() => this.tree()().value().length);
  /**
   * Above zero, rows must go; at zero, the list is full; below zero, there is room and the add
   * button is shown. With room for 10, 12 rows give 2 and 9 rows give -1.
   */
  protected readonly surplus = computed(() => this.count() - this.most());
  protected readonly isSingle = computed(() => this.field().row!.length === 1);
  protected readonly isDivided = computed(() => this.field().row!.some(({ kind }) => kind === 'section'));
  /**
   * Depends on the number of rows but not on their values, so typing in a row does not build the
   * items again.
   */
  protected readonly items = computed(() => {
    const row = this.field().row!;
    return Array.from({ length: this.count() }, (_, at) => row.map((item) => this.inRow(item, at)));
  });
  /** The values of `uniqueBy`, by row. */
  private readonly taken = computed(
    () => {
      // Collected anew whenever a value in the list changes, but `isEqual` keeps the former result
      // if these values are the same. Typing in another field of a row therefore does not
      // recompute the options.
      const { uniqueBy } = this.field();
      return uniqueBy
        ? this.tree()()
            .value()
            .map((row) => row[uniqueBy])
        : [];
    },
    { equal: isEqual },
  );
  /**
   * Only the first error is told, and not before the list has been touched.
   */
  protected readonly error = computed(() => {
    const state = this.tree()();
    return state.touched() ? state.errors()[0]?.message : undefined;
  });

  protected add() {
    const { row, newRow, uniqueBy = '' } = this.field();
    // The `id` comes last, so it replaces one from `newRow`. Rows with a single field get none.
    const fresh: Values = { ...valuesOf(row!, newRow?.() ?? {}), ...(!this.isSingle() && { id: uuid() }) };
    // A default that another row already uses would be a duplicate at once, so the new row starts
    // with `null` there. Without `uniqueBy`, `taken` is empty and the row stays as it is.
    const isTaken = this.taken().includes(fresh[uniqueBy]);
    this.change((rows) => [...rows, isTaken ? { ...fresh, [uniqueBy]: null } : fresh]);
    this.focus(':scope > fieldset:last-of-type vrm-form-fields :is(input, textarea, button)');
  }

  protected move({ from, to }: { from: number; to: number }) {
    this.change((rows) => moved(rows, from, to));
  }

  protected async remove(at: number) {
    // The row itself is kept, not its index, because the list may shift while the question is
    // open.
    const row = this.tree()().value()[at]!;
    if ((await this.field().confirmRemove?.(row)) === false) return;
    this.change((rows) => rows.filter((other) => other !== row));
    // The button that was clicked disappears with its row, so the focus needs another place. If
    // the list was full, the add button only appears with the next rendering.
    this.focus(':scope > .add');
  }

  private inRow(item: Item, at: number): Item {
    // a single field is labeled with the name of its row
    if (this.isSingle()) return { ...item, label: `${this.label()} ${at + 1}` } as Item;
    if (!isField(item) || item.key !== this.field().uniqueBy || !item.options) return item;
    // A function, so that `taken` is read when the field evaluates its options, not when the items
    // are built. The row's own value is left out of the comparison: with A in row 0 and B in row
    // 1, row 0 has B marked as `unlisted` but not A. Marked options stay in the array.
    const options = (record: Values) =>
      evaluate<readonly Option[], Values>(item.options!, record).map((option) =>
        this.taken().some((id, row) => row !== at && id === option.id) ? { ...option, unlisted: true } : option,
      );
    return { ...item, options };
  }

  /**
   * `to` must return a new array, as the signal would not notice one changed in place. Setting a
   * value in code does not make the field dirty, so that is done here.
   */
  private change(to: (rows: Values[]) => Values[]) {
    this.tree()().value.update(to);
    this.tree()().markAsDirty();
  }

  private focus(what: string) {
    // Waits for the rendering because a new row is not in the page yet. The injector is passed
    // since this runs in event handlers, outside an injection context.
    afterNextRender(() => this.host.querySelector<HTMLElement>(what)?.focus(), { injector: this.injector });
  }
}
