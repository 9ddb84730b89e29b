import { Component, computed, inject, Injector, input, output } from '@angular/core';
import { PermissionIds, PermissionService } from '../../store/session/permission.service';
import { VrmIcon } from './icon';
import { IconName } from './icon-names';

/** Shown in place of an empty list. The title says what there is none of, and the content says what to do. */
@Component({
  selector: 'vrm-placeholder',
  imports: [VrmIcon],
  host: { class: 'card placeholder' },
  template: `
    <vrm-icon [name]="icon()" />
    <h2>{{ title() }}</h2>
    @if (isPermitted()) {
      <p><ng-content /></p>
    }
  `,
})
export class VrmPlaceholder {
  readonly icon = input.required<IconName>();
  readonly title = input.required<string>();
  /** Needed to do what the content says. Others don't see it. */
  readonly permission = input<PermissionIds>();

  private readonly injector = inject(Injector);
  protected readonly isPermitted = computed(() => {
    const ids = this.permission();
    return !ids || this.injector.get(PermissionService).hasPermission(ids);
  });
}

/** Shown in place of a list that could not be loaded. */
@Component({
  selector: 'vrm-failed',
  imports: [VrmIcon],
  host: { class: 'card placeholder placeholder-failed', role: 'alert' },
  template: `
    <vrm-icon name="cloud-alert" />
    <h2>{{ title() }}</h2>
    <p><ng-content>The server did not respond. Nothing you recorded is lost.</ng-content></p>
    <button type="button" class="button button-main" (click)="retried.emit()">
      <vrm-icon name="refresh" />Try Again
    </button>
  `,
})
export class VrmFailed {
  /** "The residents could not be loaded" */
  readonly title = input.required<string>();
  readonly retried = output();
}
