/*
 * Tells users how far they are from the facility and how large the permitted area is, both as text
 * and on a map. All texts are computed from the inputs, so they follow a new location, while the
 * map is deferred and appears later than the text.
 */
import { Component, computed, input } from '@angular/core';
import { settings } from '../../core/settings';
import { GeofenceMap } from './geofence-map';
import { distance, Place } from './distance';

const inMeters = new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 });
/**
 * Rounds to whole meters and groups thousands: 1234.6 becomes "1,235 meters".
 */
const meters = (value: number) => `${inMeters.format(value)} meters`;

/** The distance between the user and the facility, with a map if the installation has one. */
@Component({
  selector: 'vrm-geofence-facts',
  imports: [GeofenceMap],
  template: `
    @if (hasMap) {
      @defer {
        <vrm-geofence-map [fence]="fence()" [user]="user()" />
      }
    }
    <dl class="card facts">
      <div>
        <dt>Facility Location</dt>
        <dd>{{ facility() }}, and {{ around() }} around it</dd>
      </div>
      <div>
        <dt>User Location</dt>
        <dd>{{ away() }} away, give or take {{ accuracy() }}</dd>
      </div>
    </dl>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-3);
      width: 100%;
    }
    dl {
      padding-block: 0;
      text-align: start;
    }
    dl > :first-child {
      border: 0;
    }
  `,
})
export class GeofenceFacts {
  /** Name of the facility. */
  readonly facility = input.required<string>();
  readonly fence = input.required<{ point: Place; radius: number }>();
  readonly user = input.required<Place & { accuracy: number }>();

  /**
   * Without a tile URL the deferred block is never created, and the text has to do.
   */
  protected readonly hasMap = !!settings.mapTileUrl;
  protected readonly around = computed(() => meters(this.fence().radius));
  /**
   * Measured to the center of the fence, not to its edge: 250 meters away with a radius of 200
   * means 50 meters outside.
   */
  protected readonly away = computed(() => meters(distance(this.fence().point, this.user())));
  protected readonly accuracy = computed(() => meters(this.user().accuracy));
}
