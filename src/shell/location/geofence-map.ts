/*
 * Draws the facility and the user with Leaflet, each as a pin within a circle: the permitted area
 * for one, the accuracy of the location for the other. The drawing starts after the first render
 * and is removed with the component. If it fails, the element is hidden and the error logged, so
 * the text beside it remains usable.
 */
import { afterNextRender, Component, DestroyRef, ElementRef, inject, input, ViewEncapsulation } from '@angular/core';
import { circle, divIcon, latLng, latLngBounds, map, marker, tileLayer } from 'leaflet';
import { logger } from '../../core/logging/logger';
import { settings } from '../../core/settings';
import type { IconName } from '../../ui/components/icon-names';
import type { Place } from './distance';

/** A map with the facility, its permitted area and the user. Drawn once: a user who has moved tries again. */
@Component({
  selector: 'vrm-geofence-map',
  template: '',
  host: { class: 'card', role: 'group', 'aria-label': 'Map of the facility and of your location' },
  encapsulation: ViewEncapsulation.None,
  styleUrl: './geofence-map.css',
})
export class GeofenceMap {
  readonly fence = input.required<{ point: Place; radius: number }>();
  readonly user = input.required<Place & { accuracy: number }>();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const destroyed = inject(DestroyRef);
    // Leaflet needs the element in the document to measure it, and the required inputs can't be
    // read yet in the constructor.
    afterNextRender(() => {
      try {
        const drawn = this.draw(nativeElement);
        // Frees the map's listeners; Angular knows nothing of them.
        destroyed.onDestroy(() => drawn.remove());
      } catch (error) {
        logger.error('Error creating map', { error });
        nativeElement.hidden = true;
      }
    });
  }

  /**
   * Reads the inputs outside a reactive context, so later changes don't draw again.
   */
  private draw(element: HTMLElement) {
    const fence = this.fence();
    const user = this.user();
    const drawn = map(element, { keyboard: false });
    const places = [
      { name: 'Facility Location', icon: 'home', className: 'facility', place: fence.point, radius: fence.radius },
      { name: 'User Location', icon: 'account', className: 'user', place: user, radius: user.accuracy },
    ] as const satisfies { icon: IconName; [more: string]: unknown }[];
    // Starts empty and grows with each place, so that both circles fit into the view.
    const bounds = latLngBounds([]);
    for (const { name, icon, className, place, radius } of places) {
      const at = latLng(place.latitude, place.longitude);
      // `toBounds` takes the full width of the box, hence twice the radius: 150 meters need a box
      // of 300. The circle's own bounds would require a map that already has a view.
      bounds.extend(at.toBounds(2 * radius));
      circle(at, { radius, className: `area-of-${className}`, weight: 2 }).addTo(drawn);
      const html = `<svg aria-hidden="true"><use href="#icon-${icon}" /></svg>`;
      // With a size given, Leaflet centers the sign on the place.
      const sign = divIcon({ html, className: `pin pin-${className}`, iconSize: [36, 36] });
      marker(at, { title: name, icon: sign, keyboard: false, interactive: false }).addTo(drawn);
    }
    // Gives the map its first view; the layers added above wait for it. The zoom limit keeps two
    // small circles close together from filling the window.
    drawn.fitBounds(bounds, { maxZoom: 17, padding: [16, 16] });
    tileLayer(settings.mapTileUrl, { attribution: settings.mapAttribution }).addTo(drawn);
    // Drops Leaflet's own prefix and leaves the attribution from the settings.
    drawn.attributionControl.setPrefix(false);
    return drawn;
  }
}
