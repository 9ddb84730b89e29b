/*
 * Shows projected content beside an icon, colored by how serious it is. The public type is first
 * translated to a look; the host's class, its alert role and the default icon all follow from that
 * look, so they cannot disagree.
 */
import { Component, computed, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';

const ICONS = {
  info: 'information-outline',
  warning: 'alert-outline',
  danger: 'alert-octagon-outline',
  success: 'check-decagram-outline',
} as const satisfies Record<string, IconName>;
type Look = keyof typeof ICONS;
/**
 * Callers write "error" where the styles and icons say "danger"; the other names are the same.
 */
export type CalloutType = Exclude<Look, 'danger'> | 'error';

/** A permanent notice among fields or above a list. */
@Component({
  selector: 'vrm-callout',
  imports: [VrmIcon],
  host: { class: 'callout', '[class]': "'callout-' + look()", '[attr.role]': "look() === 'danger' ? 'alert' : null" },
  template: `
    @if (sign(); as name) {
      <vrm-icon [name]="name" />
    }
    <div><ng-content /></div>
  `,
  styles: `
    div {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class VrmCalloutComponent {
  readonly type = input<CalloutType>('info');
  readonly icon = input<IconName | 'none'>();
  protected readonly look = computed((): Look => {
    const type = this.type();
    return type === 'error' ? 'danger' : type;
  });
  /**
   * No icon given means the one of the look. "none" becomes undefined, so the template draws
   * nothing.
   */
  protected readonly sign = computed(() => {
    const icon = this.icon() ?? ICONS[this.look()];
    return icon === 'none' ? undefined : icon;
  });
}
