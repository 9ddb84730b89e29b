/*
 * Renders the help guide for notifications from three constant lists: types, sources and a
 * reference of single notifications. The component has no inputs and loads nothing, so changing
 * the guide mostly means changing those lists, while headings and the section on resolved alerts
 * are written in the template. An entry's type doubles as the CSS class of its sign, and areaOf
 * adds a data-area attribute for messages; for other types it returns null, which makes Angular
 * leave the attribute out.
 */
import { Component } from '@angular/core';
import { VrmIcon } from '../../ui/components/icon';
import { NotificationType, REFERENCE, SOURCES, TYPES } from './notification-help.texts';

/** Explains what each notification means, when it is sent and what it opens. */
@Component({
  selector: 'vrm-notification-help',
  imports: [VrmIcon],
  template: `
    <h3>Notifications Help Guide</h3>
    <p>This guide explains what each notification means, when it is sent, how it is configured and what it opens.</p>

    <h4>Notification Types</h4>
    <ul>
      @for (entry of types; track entry.name) {
        <li>
          <i class="sign" [class]="entry.type" [attr.data-area]="areaOf(entry)"></i>
          <p>
            <b>{{ entry.name }}</b>
            @if (entry.isComing) {
              (coming soon!)
            }
            <br />{{ entry.text }}
          </p>
        </li>
      }
    </ul>

    <h4>Notification Sources</h4>
    <p>The source of a notification is what it relates to.</p>
    <ul>
      @for (source of sources; track source.name) {
        <li>
          <vrm-icon [name]="source.icon" />
          <p>{{ source.name }} {{ source.isComing ? '(Coming Soon!)' : '' }}</p>
        </li>
      }
    </ul>

    <h4>Resolving Alerts (Coming Soon)</h4>
    <p>Once the issue is resolved, the icon of an alert carries a green check mark at its upper right corner.</p>
    <ul>
      <li>
        <span class="sign alert"><vrm-icon name="pill-check" /><vrm-icon class="resolved" name="check-circle" /></span>
        <p>Missed Medication Task</p>
      </li>
    </ul>

    <h4>Notification Reference</h4>
    @for (entry of reference; track entry.title) {
      <h5>
        <span class="sign" [class]="entry.type" [attr.data-area]="areaOf(entry)"><vrm-icon [name]="entry.icon" /></span>
        {{ entry.title }} {{ entry.isComing ? '(Coming Soon!)' : '' }}
      </h5>
      <p><b>Summary</b><br />{{ entry.summary }}</p>
      <p><b>Timing &amp; Configuration</b><br />{{ entry.timing }}</p>
      <p><b>Click Action</b><br />{{ entry.click }}</p>
    }
  `,
  styleUrls: ['./notification-sign.css', './notification-help.component.css'],
})
export class NotificationHelpComponent {
  /**
   * Tracked by name in the template, so two types must not share one.
   */
  protected readonly types = TYPES;
  /**
   * Also tracked by name. These have an icon but no type, hence no colored sign.
   */
  protected readonly sources = SOURCES;
  /**
   * Tracked by title, which therefore has to stay unique among the entries.
   */
  protected readonly reference = REFERENCE;
  /** Messages use the color of the communication area. */
  protected readonly areaOf = ({ type }: { type: NotificationType }) => (type === 'message' ? 'communication' : null);
}
