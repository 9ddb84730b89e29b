import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { ConnectedPosition, STANDARD_DROPDOWN_BELOW_POSITIONS } from '@angular/cdk/overlay';
import { booleanAttribute, Component, computed, ElementRef, inject, input, output, viewChild } from '@angular/core';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import { PermissionIds, PermissionService } from '../../store/session/permission.service';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';

export interface MenuOption<Id = string> {
  id: Id;
  label: string;
  description?: string;
  icon?: IconName;
  /** A line above sets it apart from the options before. */
  isApart?: boolean;
  /** For options that delete something. */
  danger?: boolean;
  /** Shown but disabled, so that nobody searches for it. */
  disabled?: boolean;
  hide?: boolean;
  /** Of several permissions, any one is enough. */
  permission?: PermissionIds;
  featureFlag?: FeatureFlagId;
}

/** The options that the user is permitted to use. Call it in an injection context. */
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

/** Above the round button, whose menu would cover the tabs below it. */
const ABOVE: ConnectedPosition[] = [
  { originX: 'end', originY: 'top', overlayX: 'end', overlayY: 'bottom' },
  { originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top' },
];

/** A menu with more actions. It shows only permitted options, and is hidden if there are none. */
@Component({
  selector: 'vrm-menu-button',
  imports: [CdkMenu, CdkMenuItem, CdkMenuTrigger, VrmIcon],
  template: `
    @if (offered().length) {
      <button
        type="button"
        [attr.aria-label]="label()"
        [attr.data-testid]="testId()"
        [cdkMenuPosition]="places()"
        [cdkMenuTriggerFor]="menu"
        [class]="floating() ? 'add-button' : 'icon-button'"
        (cdkMenuClosed)="trapFocus(true)"
        (cdkMenuOpened)="trapFocus(false)"
        (click)="$event.stopPropagation()"
      >
        <vrm-icon [name]="icon()" />
      </button>
    }
    <ng-template #menu>
      <div
        aria-hidden="true"
        class="cdk-overlay-backdrop behind"
        (click)="trigger()?.close()"
        (mousedown)="$event.preventDefault()"
      ></div>
      <div cdkMenu class="menu" [attr.aria-label]="label()" [class.distant]="floating()">
        @for (option of offered(); track option.id) {
          <button
            cdkMenuItem
            type="button"
            [class.apart]="option.isApart"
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
  /** The label for screen readers: "More options for Harold Lindqvist" */
  readonly label = input('More');
  readonly testId = input<string>();
  /** For a `page-floating` place: the round button adds more than one thing. */
  readonly floating = input(false, { transform: booleanAttribute });
  readonly optionSelected = output<Id>();

  protected readonly places = computed(() => (this.floating() ? ABOVE : STANDARD_DROPDOWN_BELOW_POSITIONS));
  protected readonly offered = permittedOptions(this.options);
  protected readonly trigger = viewChild(CdkMenuTrigger);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** A menu is outside the modal that it was opened in. Ionic would take the focus away from it, and so close it. */
  protected trapFocus(isOn: boolean) {
    this.host.closest('ion-modal')?.classList.toggle('ion-disable-focus-trap', !isOn);
  }
}
