import { Component, input } from '@angular/core';
import type { PermissionIds } from '../../store/session/permission.service';
import { VrmIcon } from '../components/icon';
import { VrmPermissionDirective } from '../directives/permission';

/** Adds to the list of a page, in its `page-floating` place: listen to `(click)`. To add several kinds, use a menu button. */
@Component({
  selector: 'vrm-add-button',
  imports: [VrmIcon, VrmPermissionDirective],
  template: `
    <button *vrmPermission="permission()" type="button" class="add-button" [attr.aria-label]="label()">
      <vrm-icon name="plus" />
    </button>
  `,
})
export class VrmAddButton {
  /** "Add group" */
  readonly label = input.required<string>();
  /** Without this permission, there is no button. */
  readonly permission = input<PermissionIds>();
}
