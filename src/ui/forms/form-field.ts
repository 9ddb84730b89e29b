/*
 * Draws one field from its definition: the control bound to it, its options, a template the form
 * supplies for it, and a button label for adding an option. A definition holds plain values or
 * functions of the record, and `say` resolves both. As `say` reads the record only for functions,
 * a field with plain values does not follow each keystroke elsewhere in the form.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, Directive, inject, input, TemplateRef } from '@angular/core';
import { Field as Bound, FormField } from '@angular/forms/signals';
import { PermissionService } from '../../store/session/permission.service';
import { VrmCheckInput } from '../controls/check-input';
import { VrmCheckboxGroupControl } from '../controls/checkbox-group';
import { VrmDateInputComponent } from '../controls/date-input';
import { VrmDatetimeInputComponent } from '../controls/datetime-input';
import { VrmFacilityUserSelectComponent } from '../controls/facility-user-select';
import { phoneMask } from '../controls/masks';
import { VrmNumberInput } from '../controls/number-input';
import { Option } from '../controls/option';
import { VrmSelect } from '../controls/select';
import { VrmTextInput } from '../controls/text-input';
import { VrmTimeInputComponent } from '../controls/time-input';
import { VrmToggleButtonComponent } from '../controls/toggle-button';
import { KeyedField, Dynamic } from './fields';
import { evaluate, Values } from './values';

/**
 * A template that the form draws itself: `custom` fields by their key, `slot`s by their name. It gets the field's
 * state, to bind a control to, and the current record.
 */
@Directive({ selector: 'ng-template[vrmFormTemplate]' })
export class VrmFormTemplate {
  readonly vrmFormTemplate = input.required<string>();
  readonly template = inject(TemplateRef);
}

/** Draws one field with its label, hint and error. */
@Component({
  selector: 'vrm-form-field',
  imports: [
    FormField,
    NgTemplateOutlet,
    VrmCheckInput,
    VrmCheckboxGroupControl,
    VrmDateInputComponent,
    VrmDatetimeInputComponent,
    VrmFacilityUserSelectComponent,
    VrmNumberInput,
    VrmSelect,
    VrmTextInput,
    VrmTimeInputComponent,
    VrmToggleButtonComponent,
  ],
  templateUrl: './form-field.html',
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    .shown {
      padding: var(--vrm-1) 0;
    }
    .shown > span:first-child {
      display: block;
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export class VrmFormField {
  readonly field = input.required<KeyedField>();
  readonly control = input.required<Bound<any>>();
  /**
   * A function, so that only the fields that depend on the record are redrawn at each keystroke, not all 200 of a long
   * form.
   */
  readonly record = input.required<() => Values>();
  readonly templates = input<readonly VrmFormTemplate[]>([]);

  private readonly permissions = inject(PermissionService);
  protected readonly phoneMask = phoneMask;

  /**
   * For `yesNo`, the position decides the id: with the default labels, "Yes" at 0 gets `true` and
   * "No" at 1 gets `false`, so the order of `labels` matters. Other kinds may compute their
   * options from the record and follow it.
   */
  protected readonly options = computed((): readonly Option[] => {
    const { kind, options = [], labels = ['Yes', 'No'] } = this.field();
    if (kind !== 'yesNo') return this.say(options);
    return labels.map((name, at) => ({ id: !at, name }));
  });
  protected readonly template = computed(
    () => this.templates().find(({ vrmFormTemplate }) => vrmFormTemplate() === this.field().key)?.template,
  );
  /**
   * Empty if the field has no `addOption`, or if it names a permission that the user lacks.
   * Without a named permission, the label is there for everybody.
   */
  protected readonly more = computed(() => {
    const { addOption } = this.field();
    return addOption && (!addOption.permission || this.permissions.hasPermission(addOption.permission))
      ? addOption.label
      : '';
  });

  protected say<V>(told: Dynamic<V, Values>): V {
    return evaluate(told, typeof told === 'function' ? this.record()() : {});
  }

  protected async openMore() {
    const id = await this.field().addOption?.open();
    // Only `undefined` means that there is nothing to select; the value then stays as it was.
    if (id === undefined) return;
    const { value } = this.control()();
    // The value is read after the wait, so a choice made meanwhile is kept. A new array is set
    // because a signal ignores the same one changed in place: [3, 5] and a new 8 give [3, 5, 8].
    value.set(this.field().kind === 'multiSelect' ? [...value(), id] : id);
  }
}
