import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, inject, input, output } from '@angular/core';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import { PermissionIds, PermissionService } from '../../store/session/permission.service';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';

export interface MenuOption<Id = string> {
  id: Id;
  label: string;
  description?: string;
  icon?: IconName;
  /** For what takes something away. */
  danger?: boolean;
  /** Shown, so that nobody looks for it, but not to be chosen now. */
  disabled?: boolean;
  hide?: boolean;
  /** Any one of them is enough. */
  permission?: PermissionIds;
  featureFlag?: FeatureFlagId;
}

/** What the user may do here, of all that can be done. Call it where `inject` works. */
export function permittedOptions<Id>(options: () => readonly MenuOption<Id>[]) {
  const authorization = inject(PermissionService);
  return computed(() =>
    options().filter(
      ({ hide, permission, featureFlag }) =>
        !hide &&
        (!permission || authorization.hasPermission(permission)) &&
        (!featureFlag || authorization.hasFeatureFlags(featureFlag)),
    ),
  );
}

/** What else can be done with something. Offers what the user may do here; if that is nothing, there is no button. */
@Component({
  selector: 'vrm-menu-button',
  imports: [CdkMenu, CdkMenuItem, CdkMenuTrigger, VrmIcon],
  template: `
    @if (offered().length) {
      <button
        type="button"
        [attr.aria-label]="label()"
        [attr.data-testid]="testId()"
        [cdkMenuTriggerFor]="menu"
        [class]="floating() ? 'add-button' : 'icon-button'"
        (click)="$event.stopPropagation()"
      >
        <vrm-icon [name]="icon()" />
      </button>
    }
    <ng-template #menu>
      <div cdkMenu class="menu" [attr.aria-label]="label()">
        @for (option of offered(); track option.id) {
          <button
            cdkMenuItem
            type="button"
            [class.danger]="option.danger"
            [cdkMenuItemDisabled]="!!option.disabled"
            (cdkMenuItemTriggered)="optionSelected.emit(option.id)"
          >
            @if (option.icon; as icon) {
              <vrm-icon [name]="icon" />
            }
            <span>
              {{ option.label }}
              @if (option.description) {
                <small>{{ option.description }}</small>
              }
            </span>
          </button>
        }
      </div>
    </ng-template>
  `,
  styleUrl: './menu-button.css',
})
export class VrmMenuButtonComponent<Id = string> {
  readonly options = input<readonly MenuOption<Id>[]>([]);
  readonly icon = input<IconName>('dots-vertical');
  /** What it is about: "More about Harold Lindqvist" */
  readonly label = input('More');
  readonly testId = input<string>();
  /** Makes it the round button above a page, for lists to which several things can be added. */
  readonly floating = input(false);
  readonly optionSelected = output<Id>();

  protected readonly offered = permittedOptions(this.options);
}
