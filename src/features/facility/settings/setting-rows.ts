/*
 * Shows a control for each row that is not hidden, chosen by the kind of its field, and saves each
 * answer by itself. At the start the rows become a form and a record through `settingsForm`, and
 * an `AutoSave` is built on both. From then on the template takes controls, states and stored
 * values from that one `saver`. The rows are read just once for this, so the set of settings must
 * stay the same while the component lives.
 */
import { Component, inject, Injector, input, OnInit, runInInjectionContext } from '@angular/core';
import { Field, FormField } from '@angular/forms/signals';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { GeneralSettingsPageActions } from '../../../store/facility/facility-pages';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmNumberInput } from '../../../ui/controls/number-input';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { AutoSave } from '../../../ui/forms/auto-save';
import { fields } from '../../../ui/forms/fields';
import { Answers, SettingRow } from './general-settings';
import { VrmHelp } from './help';
import { VrmSaveState } from './save-state';
import { settingsForm } from './setting-saver';

/** The settings of one panel, each saved by itself. Who may not change them can read them. */
@Component({
  selector: 'vrm-setting-rows',
  imports: [FormField, MatSlideToggle, VrmHelp, VrmNumberInput, VrmSaveState, VrmTextInput],
  template: `
    <ul class="settings">
      @for (row of rows(); track row.name) {
        @let control = controlOf(row);
        @if (!control().hidden()) {
          <li [class.part]="row.isPart" [class.wide]="row.field.kind === 'email'">
            <div class="about">
              <vrm-help [text]="row.help">{{ row.label }}</vrm-help>
              <vrm-save-state [state]="saver.states()[row.name]" [stored]="storedOf(row)" />
            </div>
            @switch (row.field.kind) {
              @case ('checkbox') {
                <mat-slide-toggle
                  hideIcon
                  [aria-label]="row.label"
                  [checked]="control().value()"
                  [disabled]="control().disabled()"
                  (change)="control().value.set($event.checked)"
                />
              }
              @case ('number') {
                <vrm-number-input
                  class="beside-text"
                  [formField]="control"
                  [label]="row.label + ', ' + row.field.unit"
                  [unit]="$any(row.field.unit)"
                />
              }
              @default {
                <vrm-text-input class="beside-text" type="email" [formField]="control" [label]="row.label" />
              }
            }
          </li>
        }
      }
    </ul>
  `,
  styles: `
    /* an email address goes below its text if there is no room */
    .wide > * {
      flex: 1 1 14rem;
    }
  `,
})
export class VrmSettingRows implements OnInit {
  readonly rows = input.required<readonly SettingRow[]>();

  private readonly authorization = inject(PermissionService);
  private readonly injector = inject(Injector);
  /**
   * Filled in `ngOnInit`, because the required `rows` input has no value yet in the constructor.
   * The template is first rendered after that.
   */
  protected saver!: AutoSave<Answers>;

  ngOnInit() {
    // `settingsForm` calls `inject`, and `ngOnInit` runs outside an injection context, so the
    // context has to be given here.
    runInInjectionContext(this.injector, () => {
      const rows = this.rows();
      // Fields and parts must have the same names as keys, since `save` looks up the part by the
      // name of the changed field. A row can serve as its own part because it has `code`, `read`
      // and `write`.
      const { form, record } = settingsForm<Answers>(
        fields<Answers>(Object.fromEntries(rows.map(({ name, field }) => [name, field]))),
        Object.fromEntries(rows.map((row) => [row.name, row])),
        GeneralSettingsPageActions.updateFacilitySetting,
      );
      // Without this permission the rows still show their values, but the user cannot change them.
      const locked = () => !this.authorization.hasPermission('facility.settings.update');
      this.saver = new AutoSave(() => form, record, { locked, pause: () => 500 });
    });
  }

  protected controlOf({ name }: SettingRow): Field<any> {
    // The names are known only at run time, so the type of the form cannot offer them. The lookup
    // finds a control because the form was built from the same rows.
    return (this.saver.draft.tree as unknown as Record<string, Field<any>>)[name]!;
  }

  /** "Not saved, still off" */
  protected storedOf(row: SettingRow): string | number {
    const value: any = this.controlOf(row)().value();
    // Only null and undefined become "empty", so a stored 0 still reads as 0. The result is never
    // undefined, which `VrmSaveState` would take as nothing to tell.
    return row.field.kind === 'checkbox' ? (value ? 'on' : 'off') : (value ?? 'empty');
  }
}
