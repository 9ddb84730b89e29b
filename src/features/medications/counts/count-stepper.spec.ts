/*
 * Checks what the first button, the minus, makes of a filled and of an empty field.
 */
import { TestBed } from '@angular/core/testing';
import { VrmCountStepper } from './count-stepper';

// An empty field starts from the expected 28, so it becomes 27; 0 stays 0.
it.each([
  [null, 28, 27],
  [null, undefined, null],
  [5, 28, 4],
  [0, 28, 0],
])('with %s in the field and %s expected, one less is %s', async (value, from, result) => {
  const stepper = TestBed.createComponent(VrmCountStepper);
  for (const [name, input] of Object.entries({ label: 'Count Qty', value, from }))
    stepper.componentRef.setInput(name, input);
  await stepper.whenStable();
  stepper.nativeElement.querySelector('button').click();
  expect(stepper.componentInstance.value()).toBe(result);
});
