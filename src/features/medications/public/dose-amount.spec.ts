/*
 * Opens the two amount components in a form screen and checks what a person sees around the input:
 * label, unit, note and placeholder. The tables pair raw inputs with finished texts, so the dose
 * calculations and lookups run for real. The last block types into one open screen several times
 * and also checks the value behind the text.
 */
import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { amountMask } from '../../../ui/controls/masks';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { FormScreen } from '../../../ui/forms/testing/form-screen';
import { VrmAmountInputComponent } from './amount-input';
import { VrmDoseAmountComponent } from './dose-amount';

describe('an amount that is typed', () => {
  beforeEach(() => TestBed.configureTestingModule({}));
  const textsOf = (screen: FormScreen<unknown>, label: string) => [screen.text('.unit'), screen.note(label)];

  // dose, its measurement, strength, its measurement, form: the text after the dose, and the text below it
  it.each([
    ['10', 'mg', '5', 'mg', 'tablet', 'mg', '2 Tablet(s)'],
    ['0.5', 'mg', '1', 'mg', 'capsule', 'mg', '0.5 Capsule(s)'],
    ['10/650', 'mg', '5/325', 'mg', 'tablet', 'mg', '2 Tablet(s)'],
    ['10/325', 'mg', '5/325', 'mg', 'tablet', 'mg', ''],
    ['1', 'g', '500', 'mg', 'tablet', 'g', '2 Tablet(s)'],
    ['500', 'mcg', '500', 'mg', 'tablet', 'mcg', '0.001 Tablet(s)'],
    ['2', 'unit', '1', 'unit', 'tablet', 'Tablet(s)', '2 Tablet(s)'],
    ['10', 'unit', '100/1', 'unitml', 'injection', 'units', '0.1 mL'],
    ['1', 'unit', '5', 'mg', 'tablet', 'Tablet(s)', '1 Tablet(s)'],
    ['2', 'unit', '90', 'mcgact', 'inhaler', 'Puffs', '2 Puffs'],
    ['9', 'mg', '9', 'mg', 'patch', 'mg', '1 Patch'],
    ['1', 'unit', '0.005', 'pct', 'eyedrops', 'Drop', ''],
    ['10', 'mgml', '100/5', 'mgml', 'liquid', 'mL', '200 mg'],
    ['10', 'ml', '100/5', 'mgml', 'liquid', 'mL', '200 mg'],
    ['1.4286', 'ml', '35/5', 'mgml', 'liquid', 'mL', '10 mg'],
    ['1:1000', 'mg', '5', 'mg', 'tablet', 'mg', ''],
  ])(
    'as a dose, %s %s of %s %s (%s)',
    async (value, measurementId, strength, strengthMeasurement, formId, unit, note) => {
      // The default hint is emptied, so that the note holds nothing but the calculated quantity,
      // or nothing at all.
      const inputs = { value, measurementId, strength, strengthMeasurement, formId, hint: '' };
      const screen = await FormScreen.open(VrmDoseAmountComponent, inputs);
      expect(textsOf(screen, 'Dose')).toEqual([unit, note]);
    },
  );

  // The component offers "5/325" if that passes the check against the strength, and "25"
  // otherwise. A dose in units gets its example before the strength is looked at, so the
  // combination in the third row has no effect.
  it.each([
    ['mg', '25', 'mg', 'e.g. 25'],
    ['mg', '5/325', 'mg', 'e.g. 5/325'],
    ['unit', '5/325', 'mg', 'e.g. 1, 2.5'],
    ['mg', '100/5', 'mgml', 'e.g. 25'],
  ])('in %s of %s %s, has an example that is valid', async (measurementId, strength, strengthMeasurement, example) => {
    const screen = await FormScreen.open(VrmDoseAmountComponent, { measurementId, strength, strengthMeasurement });
    expect(screen.field('Dose').placeholder).toBe(example);
  });

  // Only a value of exactly 1 is singular. The empty value in the third row becomes 0 and
  // therefore expects a plural.
  it.each([
    ['qty', '1', 'patch', 'mg', 'Quantity', 'Patch'],
    ['qty', '0.5', 'tablet', 'mg', 'Quantity', 'Tablets'],
    ['qty', '', 'suppository', 'mg', 'Quantity', 'Suppositories'],
    ['total', '2', 'eyedrops', 'unit', 'Total', 'Eye Drops'],
    ['total', '10', 'liquid', 'mgml', 'Total', 'mL'],
  ])('as %s, %s of a %s in %s', async (amountType, value, form, measurement, label, unit) => {
    const screen = await FormScreen.open(VrmAmountInputComponent, { amountType, value, form, measurement });
    expect(textsOf(screen, label)).toEqual([unit, '']);
  });

  it.each([
    [VrmAmountInputComponent, {}],
    [VrmDoseAmountComponent, {}],
    [VrmTextInput, { mask: amountMask }],
  ])('may have a comma as its point, which is certain once the field is left', async (control: Type<any>, inputs) => {
    const screen = await FormScreen.open(control, { label: 'Amount', ...inputs });
    // One or two digits after the comma make it a decimal point, three make it a thousands
    // separator: "1,12" is 1.12, but "1,125" is 1125. The field keeps the text as typed meanwhile.
    // "0,5" has to stay last, because the check after the loop expects its value.
    for (const [typed, value] of Object.entries({ '1,1': '1.1', '1,12': '1.12', '1,125': '1125', '0,5': '0.5' })) {
      await screen.type('Amount', typed);
      expect([screen.field('Amount').value, screen.fixture.componentInstance.value()]).toEqual([typed, value]);
    }
    screen.field('Amount').dispatchEvent(new Event('change'));
    await screen.fixture.whenStable();
    expect(screen.field('Amount').value).toBe('0.5');
  });
});
