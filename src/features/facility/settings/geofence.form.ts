/*
 * Asks for a center and a radius in a modal and hands them to the save event given by the caller.
 * The stored geofence is turned into initial values, leaving out what was never entered. A paste
 * anywhere in the modal is first tried as a pair of coordinates and otherwise left to the browser.
 */
import { Component, computed, input, viewChild } from '@angular/core';
import { settingLimits } from '../../../core/lookups/setting-limits';
import { fields, number } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { type RecordForm, recordForm } from '../../../ui/forms/record-form';
import { Point, readCoordinates } from './coordinates';
import type { Geofence } from './geofence';

/**
 * Unlike a stored geofence, a finished form has all three numbers.
 */
export type Area = Point & { radius: number };

/**
 * Makes a rule that returns a message, or false if the value is fine. With a limit of 90, 95 is
 * refused, and 90 itself passes. Zero is refused because it stands for a missing coordinate.
 */
const within = (limit: number) => (degrees: number) => {
  if (degrees < -limit) return `Value must be greater than -${limit}`;
  if (degrees > limit) return `Value must be less than ${limit}`;
  return degrees === 0 && 'Value must not be 0';
};
const items = fields<Area>({
  latitude: number('Latitude', { required: true, rule: within(90) }),
  longitude: number('Longitude', { required: true, rule: within(180) }),
  radius: number('Radius', {
    required: true,
    integer: true,
    max: settingLimits.radius.max,
    unit: 'meters',
    hint: '1 meter = 3 feet; 1,610 meters = 1 mile',
    // Works together with `integer`, so 1 meter is the smallest radius.
    rule: (radius) => radius < 1 && 'Value must be greater than 0',
  }),
});

/** Asks for the center and the radius of the area. A pair of coordinates can be pasted as maps copy it. */
@Component({
  selector: 'vrm-geofence-settings-modal',
  imports: [VrmFormModal],
  host: { '(paste)': 'paste($event)' },
  template: '<vrm-form-modal [form]="form()" [initialValues]="area()" />',
})
export default class VrmGeofenceForm {
  /**
   * May be missing or partial, when no area was set up yet.
   */
  readonly config = input<Partial<Geofence>>();
  /** The page event that saves the area. */
  readonly save = input.required<NonNullable<RecordForm<Area>['create']>>();

  /**
   * Computed rather than built at once, because a required input cannot be read before the caller
   * has set it.
   */
  protected readonly form = computed(() =>
    recordForm<Area>({ title: 'Configure Geofence', submit: 'Save', fields: items, create: this.save() }),
  );
  private readonly frame = viewChild.required<VrmFormModal<Area>>(VrmFormModal);
  /**
   * Only coordinates other than zero are passed on, so a missing one leaves its field empty. A
   * radius that is missing, null or 0 becomes 30 meters.
   */
  protected readonly area = computed((): Partial<Area> => {
    const { point, radius } = this.config() ?? {};
    // a zero stands for a coordinate that was never entered
    return {
      ...(point?.latitude && { latitude: point.latitude }),
      ...(point?.longitude && { longitude: point.longitude }),
      radius: radius || 30,
    };
  });

  /**
   * Listens on the host, so it does not matter which field has the focus.
   */
  protected paste(event: ClipboardEvent) {
    const point = readCoordinates(event.clipboardData?.getData('text') ?? '');
    // Other text, such as a single number, is pasted into the field as usual.
    if (!point) return;
    // Keeps the raw pair from also landing in the focused field.
    event.preventDefault();
    // The point carries latitude and longitude, without a radius.
    this.frame().draft.set(point);
  }
}
