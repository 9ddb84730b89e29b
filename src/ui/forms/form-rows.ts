import { afterNextRender, Component, computed, ElementRef, forwardRef, inject, Injector, input } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { VrmIcon } from '../components/icon';
import { Item, KeyedField } from './fields';
import { VrmFormTemplate } from './form-field';
import { VrmFormFields } from './form-fields';
import { evaluate, Values, valuesOf } from './values';

/** Draws a list whose rows have their own fields. The focus moves into a new row, and back after a row was removed. */
@Component({
  selector: 'vrm-form-rows',
  imports: [VrmIcon, forwardRef(() => VrmFormFields)],
  template: `
    @for (row of tree(); track row; let at = $index) {
      <fieldset [class.single]="isSingle()" [class.divided]="isDivided()">
        @if (!field().fixedRows) {
          @if (!isSingle()) {
            <legend>{{ label() }} {{ at + 1 }}</legend>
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
        }
        <vrm-form-fields [items]="items()[at]!" [templates]="templates()" [tree]="row" />
      </fieldset>
    }
    @if (!field().fixedRows && count() < (field().maxLength ?? 100)) {
      <button type="button" class="button button-outline add" [disabled]="tree()().disabled()" (click)="add()">
        <vrm-icon name="plus" />Add {{ label() }}
      </button>
    }
    @if (error(); as error) {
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
  protected readonly count = computed(() => this.tree()().value().length);
  protected readonly isSingle = computed(() => this.field().row!.length === 1);
  protected readonly isDivided = computed(() => this.field().row!.some(({ kind }) => kind === 'section'));
  /** A single field is labeled with the name of its row. */
  protected readonly items = computed(() => {
    const row = this.field().row!;
    const numbered = (at: number) => row.map((item) => ({ ...item, label: `${this.label()} ${at + 1}` }) as Item);
    return Array.from({ length: this.count() }, (_, at) => (this.isSingle() ? numbered(at) : row));
  });
  protected readonly error = computed(() => {
    const state = this.tree()();
    return state.touched() ? state.errors()[0]?.message : undefined;
  });

  protected add() {
    this.change((rows) => [...rows, valuesOf(this.field().row!, this.field().newRow?.() ?? {})]);
    this.focus(':scope > fieldset:last-of-type vrm-form-fields :is(input, textarea, button)');
  }

  protected async remove(at: number) {
    const row = this.tree()().value()[at]!;
    if ((await this.field().confirmRemove?.(row)) === false) return;
    this.change((rows) => rows.filter((other) => other !== row));
    this.focus(':scope > .add');
  }

  private change(to: (rows: Values[]) => Values[]) {
    this.tree()().value.update(to);
    this.tree()().markAsDirty();
  }

  private focus(what: string) {
    afterNextRender(() => this.host.querySelector<HTMLElement>(what)?.focus(), { injector: this.injector });
  }
}
