/*
 * Shows the input that fits a column's kind and reports changes of any kind through the one output
 * `changed`. It keeps no value of its own: the parent has to bind what was reported, and the
 * errors, the unit and the chosen option then follow from that value. Input that can't be used is
 * reported too, with an error beside it, so the parent decides what may be saved. A column of kind
 * 'text' shows nothing.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { hasOwnUnit } from '../../../core/doses/with-units';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmDateInputComponent } from '../../../ui/controls/date-input';
import { VrmSelect } from '../../../ui/controls/select';
import { amountMask } from '../../../ui/controls/masks';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { openPharmacyForm } from '../../contacts/public/open-contacts';
import { ColumnOptions } from './column-options';
import { ColumnValue, isAmount, ReceivingColumn, saysStrength } from './columns';

const BELOW_ZERO = [{ kind: 'amount', message: 'Must be a number above 0' }];
const UNREADABLE = [{ kind: 'strength', message: 'Enter a strength, such as 5 or 5 mg' }];

/** The control of a column, for one message or for several. */
@Component({
  selector: 'vrm-column-control',
  imports: [VrmDateInputComponent, VrmSelect, VrmTextInput],
  template: `
    @let of = column();
    @switch (of.kind) {
      @case ('date') {
        <vrm-date-input
          #date
          [label]="of.label"
          [touched]="true"
          [value]="value() || null"
          (focusout)="readDate(date)"
          (input)="readDate(date)"
        />
      }
      @case ('amount') {
        <vrm-text-input
          inputMode="decimal"
          [mask]="amountMask"
          [errors]="errors()"
          [hint]="hint()"
          [label]="of.label"
          [touched]="true"
          [value]="value()"
          (valueChange)="changed.emit($event)"
        />
      }
      @case ('strength') {
        <vrm-text-input
          [mask]="amountMask"
          [errors]="value() && !saysStrength(value()) ? unreadable : []"
          [hint]="hint()"
          [label]="of.label"
          placeholder="Enter strength"
          [touched]="true"
          [unit]="!value() || hasOwnUnit(value()) ? '' : unit()"
          [value]="value()"
          (valueChange)="changed.emit($event)"
        />
      }
      @case ('select') {
        <vrm-select
          noneLabel="None"
          [addOption]="mayAdd() ? 'Add Pharmacy' : ''"
          [label]="of.label"
          [options]="options()"
          [placeholder]="'Select ' + of.label"
          [required]="!of.isLink"
          [value]="value()"
          (addClicked)="addPharmacy()"
          (valueChange)="changed.emit($event)"
        />
      }
    }
  `,
})
export class VrmColumnControl {
  readonly column = input.required<ReceivingColumn>();
  /**
   * Null means that nothing is set. In a date column '' means that what was typed is no date; the
   * template hands the date input null for both.
   */
  readonly value = input.required<ColumnValue>();
  /** Whose medications can be chosen. */
  readonly residentId = input<string | null>(null);
  readonly hint = input('');
  /** Unit of a strength that is entered without one. */
  readonly unit = input('');
  readonly changed = output<ColumnValue>();

  /**
   * This and the next three are members because a template reaches what its class has, not what
   * the module imports.
   */
  protected readonly amountMask = amountMask;
  protected readonly hasOwnUnit = hasOwnUnit;
  protected readonly saysStrength = saysStrength;
  protected readonly unreadable = UNREADABLE;
  private readonly choices = inject(ColumnOptions);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);

  /**
   * Computed when the template reads it, which is in the 'select' case, so a date or an amount
   * doesn't ask for options.
   */
  protected readonly options = computed(() => this.choices.of(this.column().id, this.residentId(), this.value()));
  /**
   * An empty amount shows no error here, although `isAmount` refuses it as well. The text '0'
   * isn't empty, so it gets the message.
   */
  protected readonly errors = computed(() => (this.value() && !isAmount(this.value()) ? BELOW_ZERO : []));
  /**
   * Tied to the pharmacy column because the click ends in `addPharmacy`, whatever column is shown.
   */
  protected readonly mayAdd = computed(
    () =>
      this.column().id === 'pharmacyId' &&
      this.permissions.meets({ permissions: ['facility.contacts.view', 'facility.contacts.create'] }),
  );

  /** What is no date yet, such as the year 27, counts as ''. Without that, it would empty the date unnoticed. */
  protected readDate({ textErrors, value }: VrmDateInputComponent) {
    const date = textErrors().length ? '' : value();
    // Both `input` and `focusout` lead here, so leaving the field without a change must not report
    // the bound date again. An empty field over a bound null stays silent too.
    if (date !== this.value()) this.changed.emit(date);
  }

  protected async addPharmacy() {
    const pharmacy = await openPharmacyForm(this.overlay);
    // A form that ends without a pharmacy leaves the link as it was. A new pharmacy is reported by
    // its id, as if it had been picked from the list.
    if (pharmacy) this.changed.emit(pharmacy.id);
  }
}
