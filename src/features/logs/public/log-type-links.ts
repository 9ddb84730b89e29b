/*
 * Shows a grid of links, one for each given type, with its icon and short label. A tap leads to
 * the history of that type, on the dashboard or below the resident as onDashboard says, and takes
 * the days along as query parameters. A long press opens the form for a new log of the same
 * resident.
 */
import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { VrmLongPress } from '../../../ui/lists/long-press';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmLogIconComponent } from './log-icon';
import { openLogForm } from './open-log-form';

/** Links to a resident's logs, by type. A long press records a new one; offer that in a menu or button as well. */
@Component({
  selector: 'vrm-log-type-links',
  imports: [RouterLink, VrmLogIconComponent, VrmLongPress],
  template: `
    <nav [attr.aria-label]="label()">
      @for (type of types(); track type) {
        <a
          [queryParams]="days()"
          [routerLink]="
            onDashboard() ? details[type].getDashboardUrl(residentId()) : details[type].getResidentUrl(residentId())
          "
          (vrmLongPress)="record(type)"
        >
          <vrm-log-icon [logId]="type" />
          {{ details[type].baseDisplayLabel }}
        </a>
      }
    </nav>
  `,
  styles: `
    nav {
      display: grid;
      /* wide windows have space between the longest names */
      grid-template-columns: repeat(auto-fill, minmax(max(4.75rem, min(5.5rem, 22%)), 1fr));
      gap: var(--vrm-1);
      padding: var(--vrm-2) var(--vrm-1);
    }
    a {
      display: grid;
      justify-items: center;
      align-content: start;
      gap: var(--vrm-1);
      padding: var(--vrm-2) 0;
      border-radius: var(--vrm-round-s);
      font: 500 0.875rem/1.125rem var(--vrm-font);
      text-align: center;
    }
    a:hover {
      background: var(--vrm-page);
    }
  `,
})
export class VrmLogTypeLinks {
  readonly residentId = input.required<string>();
  /**
   * The links appear in this order. The loop tracks them by the type itself, so a type should be
   * listed once.
   */
  readonly types = input.required<readonly LogTypeId[]>();
  readonly label = input('Types of logs');
  /** The same days for the URL of the history. */
  readonly days = input<object>();
  readonly onDashboard = input(false);

  private readonly overlay = inject(OverlayService);
  /**
   * A template reads members of its class, not imports, so the map needs this field.
   */
  protected readonly details = logDetails;

  /**
   * Passes no log, which makes the form record a new one. The template ignores the returned
   * promise, so canceling needs no handling here.
   */
  protected record(type: LogTypeId) {
    return openLogForm(this.overlay, type, { residentId: this.residentId() });
  }
}
