/*
 * Lets a user switch the geofence of the current facility on and off, edit its center and radius
 * and copy its coordinates, and shows the time zone. The geofence counts as on while `enabledOn`
 * holds a time, and as off when it is null. Both the switch and the edit dialog end in `change`,
 * which gives `SettingSaver` a function that lays the changed fields over the latest value, so
 * fields that are not named survive. The dialog brings its own request params, while the switch
 * gets them from `send`.
 */
import { Component, computed, inject } from '@angular/core';
import { copyText } from '../../../core/device/copy-text';
import { merged } from '../../../core/helpers/merged';
import { nowText } from '../../../core/time/clock';
import { US_TIME_ZONES } from '../../../core/time/us-time-zones';
import type { RequestParams } from '../../../data/requests/requests';
import { GeofenceSettingsComponentActions } from '../../../store/facility/facility-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmToggleItemComponent } from '../../../ui/controls/toggle-item';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { Geofence, hasPlace } from './geofence';
import type { Area } from './geofence.form';
import { VrmHelp } from './help';
import { SettingSaver } from './setting-saver';

const CODE = 'general.location.geofence';

/** The area in which some roles can use the app, and the facility's time zone, which only the operator changes. */
@Component({
  selector: 'vrm-location-settings',
  imports: [FacilityDateTimePipe, VrmHelp, VrmIcon, VrmInfoCardItemComponent, VrmToggleItemComponent],
  templateUrl: './location-settings.html',
  styles: `
    .text {
      padding: 0 var(--vrm-4) var(--vrm-3);
      text-wrap: pretty;
    }
    .actions {
      display: flex;
      flex-wrap: wrap;
      justify-content: flex-end;
      gap: var(--vrm-2);
      padding: var(--vrm-3) var(--vrm-4);
    }
    small {
      display: block;
    }
    .settings {
      border-top: 1px solid var(--vrm-edge);
    }
  `,
})
export class VrmLocationSettings {
  private readonly overlay = inject(OverlayService);
  private readonly saver = inject(SettingSaver);
  private readonly send = sender();
  private readonly settings = inject(CurrentFacility).settings;
  private readonly authorization = inject(PermissionService);
  /**
   * A function, so the permission is asked at each call and not just once when the component is
   * built.
   */
  protected readonly mayChange = () => this.authorization.hasPermission('facility.settings.update');
  /**
   * While nothing is stored this is an empty object, so every field can be undefined for its
   * readers.
   */
  protected readonly geofence = computed((): Partial<Geofence> => this.settings()[CODE] ?? {});
  /**
   * A zone from the list shows as its name with the abbreviation in brackets. An id that is not in
   * the list shows as it is, and without a stored zone this is undefined.
   */
  protected readonly timezone = computed(() => {
    const zone: string | undefined = this.settings()['general.location.timezone']?.value;
    const known = US_TIME_ZONES.find(({ id }) => id === zone);
    return known ? `${known.name} (${known.abbr})` : zone;
  });

  /** Its answer moves the switch back. */
  protected readonly refuseSwitch = async ({ checked }: { checked: boolean }) =>
    !(checked ? await this.switchOn() : await this.switchOff());

  /**
   * A geofence without a place cannot be switched on as it stands, so the form opens instead, and
   * saving there sets `enabledOn` too.
   */
  private switchOn() {
    return hasPlace(this.geofence()) ? this.save({ enabledOn: nowText() }) : this.edit();
  }

  private async switchOff() {
    const message =
      'Geofence restrictions will be disabled. Users will have access to resident information even when outside the ' +
      'facility.';
    const texts = { title: 'Disable geofence?', primaryButtonText: 'Disable', secondaryButtonText: 'Cancel' };
    // If the user declines, nothing is sent and the falsy answer makes `refuseSwitch` true. Only
    // `enabledOn` is cleared, so the center and radius are still there when the geofence is
    // switched on again.
    return (await this.overlay.confirm(message, { ...texts, danger: true })) && this.save({ enabledOn: null });
  }

  protected async edit() {
    // Taken when the dialog opens. `save` compares with these values later, so they must not be
    // read again there.
    const { point, radius } = this.geofence();
    const save = ({ latitude, longitude, ...area }: Area, params: RequestParams) => {
      // The form holds latitude and longitude side by side with the radius, while the setting
      // nests them in `point`.
      const edited = { point: { latitude, longitude }, radius: area.radius };
      // a colleague may have moved the center while this user changed the radius
      const now = { point: this.geofence().point, radius: this.geofence().radius };
      // `enabledOn` stands after the merged fields, so saving the form always switches the
      // geofence on, with a new time even if it was on before.
      return this.change({ ...merged({ point, radius }, edited, now), enabledOn: nowText() }, params);
    };
    const load = () => import('./geofence.form');
    return !!(await this.overlay.showModal(load, { config: this.geofence(), save }, { size: 'sm' }));
  }

  private async save(changes: Partial<Geofence>) {
    return !!(await this.send((params) => this.change(changes, params)));
  }

  private change(changes: Partial<Geofence>, params: RequestParams) {
    // `stored` is the value that `SettingSaver` sent last, if one is still on its way, and so can
    // be newer than `geofence()`.
    const write = (stored: Geofence) => ({ ...stored, ...changes });
    return GeofenceSettingsComponentActions.updateGeofenceSetting(this.saver.change(CODE, write, params));
  }

  protected async copy() {
    const { latitude, longitude } = this.geofence().point ?? {};
    const text = [latitude, longitude].filter(Boolean).join(', ');
    // Without a point the text is empty, and neither the clipboard nor a toast is touched.
    if (!text) return;
    await copyText(text);
    await this.overlay.showToast('success', `${text} Copied!`);
  }
}
