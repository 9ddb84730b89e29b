/*
 * Lays out a settings page: links to both parts, a button for all panels at once, and an expander
 * for each panel. The page supplies the panels and one template, which is rendered once per panel
 * with that panel as its context. Which panels are closed is kept in one set of titles, shared by
 * the expanders and the button.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, inject, input, signal, TemplateRef } from '@angular/core';
import { toggled } from '../../../core/helpers/toggled';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPage } from '../../../ui/components/page';
import { VrmSegmentLinks } from '../../../ui/components/segments';
import { VrmExpander } from '../../../ui/lists/expander';

/**
 * A part of the settings, in panels that are all open at first. Its `<ng-template let-panel>` is the inside of each. Anything else stands above them.
 */
@Component({
  selector: 'vrm-settings-frame',
  imports: [NgTemplateOutlet, VrmExpander, VrmIcon, VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page title="Settings">
      <vrm-segment-links page-bar label="Settings" [current]="current()" [segments]="segments()" />
      <div class="column stack">
        <ng-content />
        @let isAllOpen = !closed().size;
        <button type="button" class="button button-quiet" (click)="toggleAll()">
          <vrm-icon [name]="isAllOpen ? 'unfold-less-horizontal' : 'unfold-more-horizontal'" />
          {{ isAllOpen ? 'Collapse All' : 'Expand All' }}
        </button>
        @for (panel of panels(); track panel.title) {
          <vrm-expander class="card" [open]="!closed().has(panel.title)" (openChange)="toggle(panel.title)">
            <span expander-head>{{ panel.title }}</span>
            <ng-template>
              <ng-container [ngTemplateOutlet]="inside()" [ngTemplateOutletContext]="{ $implicit: panel }" />
            </ng-template>
          </vrm-expander>
        }
      </div>
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
    .button-quiet {
      justify-self: end;
    }
  `,
})
export class VrmSettingsFrame {
  readonly current = input.required<'GENERAL' | 'NOTIFICATIONS'>();
  /**
   * The title identifies a panel, in the loop and in the set of closed ones, so no two panels may
   * have the same title.
   */
  readonly panels = input.required<readonly { readonly title: string }[]>();

  private readonly facility = inject(CurrentFacility).record;
  protected readonly inside = contentChild.required(TemplateRef);
  /**
   * Holds the closed panels and not the open ones. An empty set therefore means that all are open,
   * and a panel that is added later starts open.
   */
  protected readonly closed = signal<ReadonlySet<string>>(new Set());
  protected readonly segments = computed(() =>
    ['general', 'notifications'].map((path) => ({
      label: path.toUpperCase(),
      link: ['/facilities', this.facility()?.id, 'settings', path],
    })),
  );

  protected toggle(title: string) {
    this.closed.update((closed) => toggled(closed, title));
  }

  protected toggleAll() {
    // One closed panel is enough for the button to open all. With three panels and one closed, the
    // first click empties the set, and the next one puts all three titles into it.
    this.closed.update((closed) => new Set(closed.size ? [] : this.panels().map(({ title }) => title)));
  }
}
