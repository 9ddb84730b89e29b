/*
 * Shows the entries of release notes, each marked with a badge for its kind of change. The kind is
 * the only thing an entry passes on: the badge looks up colour, icon and tooltip in one table and
 * takes its text from the kind's own name. Titles and descriptions come from the page that uses
 * the entries.
 */
import { Component, computed, input } from '@angular/core';
import type { IconName } from '../components/icon-names';
import { PillColor, VrmPillComponent } from '../states/pill';

/**
 * `as const` keeps the exact keys for the type below, while `satisfies` checks each colour and
 * icon name. A new entry here is at once a valid `ChangeType`.
 */
const CHANGES = {
  feature: {
    color: 'success',
    icon: 'check-decagram-outline',
    tooltip: 'A feature is a brand new capability or functionality that was not previously available.',
  },
  improvement: {
    color: 'primary',
    icon: 'arrow-up',
    tooltip:
      'An improvement is a modification, or minor addition, to an "existing" feature that improves the user experience.',
  },
  change: {
    color: 'warning',
    icon: 'swap-horizontal',
    tooltip:
      "A change is a modification that doesn't have a significant impact to user experience, but is still important to know about. Things like adding/removing items to lookup lists (i.e. items that appear in dropdowns), form validation rule changes, renaming/rephrasing, etc.",
  },
  bugfix: {
    color: 'danger',
    icon: 'hammer-wrench',
    tooltip: 'A bugfix fixes a problem or issue that was causing a feature to not work as expected.',
  },
} as const satisfies Record<string, { color: PillColor; icon: IconName; tooltip: string }>;
export type ChangeType = keyof typeof CHANGES;

/**
 * Not exported, as only the two components below use it.
 */
@Component({
  selector: 'vrm-change-badge',
  imports: [VrmPillComponent],
  template: `<vrm-pill
    [color]="look().color"
    [icon]="look().icon"
    [text]="type().toUpperCase()"
    [title]="look().tooltip"
  />`,
})
class ChangeBadge {
  readonly type = input.required<ChangeType>();
  /**
   * Follows `type`, so colour, icon and tooltip change together.
   */
  protected readonly look = computed(() => CHANGES[this.type()]);
}

/** One of the main changes of a version, with a title. */
@Component({
  selector: 'vrm-release-highlight',
  imports: [ChangeBadge],
  host: { '[attr.title]': 'null' },
  template: `
    <vrm-change-badge [type]="type()" />
    <h4>{{ title() }}</h4>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: flex-start;
      gap: var(--vrm-2);
      padding: var(--vrm-3) 0;
    }
    h4 {
      margin: 0;
      font: var(--vrm-label);
    }
  `,
})
export class VrmReleaseHighlightComponent {
  readonly type = input.required<ChangeType>();
  /**
   * Shares its name with the HTML attribute. The host binding to null removes that attribute, or
   * the browser would show the heading again as a tooltip.
   */
  readonly title = input.required<string>();
}

/** A smaller change, in a sentence or two. */
@Component({
  selector: 'vrm-release-item',
  imports: [ChangeBadge],
  template: `
    <vrm-change-badge [type]="type()" />
    <p><ng-content /></p>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--vrm-2) 0;
    }
    p {
      margin: var(--vrm-1) 0 0;
    }
  `,
})
export class VrmReleaseItemComponent {
  readonly type = input.required<ChangeType>();
}
