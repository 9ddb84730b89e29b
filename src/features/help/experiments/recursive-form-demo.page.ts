/*
 * Builds a form from an outline of typed fields and checks it on submit. The outline in items
 * serves twice: the draft derives the form state from it, and the form-fields component draws its
 * controls. The password is the exception, as its input comes from a template on this page.
 * Submitting either leads to the first error or logs the field names.
 */
import { Component, inject, viewChildren } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { logger } from '../../../core/logging/logger';
import { lookups } from '../../../core/lookups/lookups';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { Draft } from '../../../ui/forms/draft';
import { custom, email, fields, number, rows, section, select, text } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormFields } from '../../../ui/forms/form-fields';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmDemoFrame } from './demo-frame';

/**
 * The type ties the outline to the record: fields<Sample>() and the draft both work on these keys.
 */
interface Sample {
  name: string;
  age: number;
  gender: string;
  email: string;
  password: string;
  array: { phone: string; address: string }[];
}

/** A form from an outline, with a list whose rows have fields of their own. */
@Component({
  selector: 'vrm-dynamic-form-demo-page',
  imports: [FormField, VrmDemoFrame, VrmFormFields, VrmFormTemplate, VrmTextInput],
  host: { class: 'ion-page' },
  template: `
    <vrm-demo-frame button="Submit" title="Recursive Form" (started)="submit()">
      <div class="card"><vrm-form-fields [items]="items" [templates]="templates()" [tree]="draft.tree" /></div>
      <ng-template vrmFormTemplate="password" let-control>
        <vrm-text-input label="Password" type="password" [formField]="control" />
      </ng-template>
    </vrm-demo-frame>
  `,
  styles: `
    .card {
      padding: var(--vrm-4);
      container-type: inline-size;
    }
  `,
})
export default class VrmDynamicFormDemoPage {
  private readonly overlay = inject(OverlayService);
  /**
   * Collects the templates declared in the view, which are passed on to the form fields. The one
   * named "password", like the key of the custom field, supplies its input.
   */
  protected readonly templates = viewChildren(VrmFormTemplate);
  /**
   * Sections are only headings between groups of fields; the record stays flat except for array,
   * whose rows each hold a phone and an address. Ages from 0 to 140 are accepted.
   */
  protected readonly items = fields<Sample>(
    section('Section 1'),
    {
      name: text('Name', { required: true, half: true }),
      age: number('Age', { required: true, min: 0, max: 140, half: true }),
      gender: select('Gender', lookups.genders, { required: true }),
    },
    section('Section 2'),
    { email: email('Email', { required: true }), password: custom('Password', { required: true }) },
    section('Section 3'),
    {
      array: rows('Array', {
        phone: text('Phone', { required: true }),
        address: text('Address', { required: true }),
      }),
    },
  );
  /**
   * Must come after items, which its initializer reads. The callback supplies no starting values.
   */
  protected readonly draft = new Draft<Sample>(this.items, () => ({}));

  protected async submit() {
    // An invalid form ends here, before anything is logged: the first error is shown first, then
    // the alert.
    if (this.draft.tree().invalid()) {
      this.draft.goToFirstError();
      await this.overlay.showAlert('Form is invalid');
      return;
    }
    // what was typed may be secret: the log gets the names of the fields only
    logger.debug('Form Value', { fields: Object.keys(this.draft.record()) });
    await this.overlay.showAlert('Form is valid - check the console for the result');
  }
}
