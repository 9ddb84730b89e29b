/*
 * Shows a person's picture and name, and lets users with the given permission pick another
 * picture. The same avatar is rendered either inside a button or, without the permission, on its
 * own. A click opens a popover, and its result goes to the parent through `pictureTaken`. Nothing
 * is saved here: the avatar goes on showing what `person` says until the parent provides a changed
 * record.
 */
import { Component, inject, input, output } from '@angular/core';
import { PermissionId } from '../../core/permissions/permissions';
import { VrmPermissionDirective } from '../directives/permission';
import type { PictureResult } from '../files/picture';
import { OverlayService } from '../overlay/overlay.service';
import type { Named } from '../../core/helpers/person-names';
import { PersonNamePipe } from '../pipes/text-pipes';
import { Pictured, VrmAvatarComponent } from './avatar';

/** A person at the head of their own page, with a picture that can be changed. More to say stands below the name. */
@Component({
  selector: 'vrm-profile-head',
  imports: [PersonNamePipe, VrmAvatarComponent, VrmPermissionDirective],
  host: { class: 'who' },
  template: `
    <button
      *vrmPermission="permission(); else picture"
      type="button"
      aria-label="Change profile picture"
      (click)="changePicture($event)"
    >
      <vrm-avatar size="96" [of]="person()" [type]="type()" />
    </button>
    <ng-template #picture><vrm-avatar size="96" [of]="person()" [type]="type()" /></ng-template>
    <div>
      <p translate="no" class="who-name">{{ person() | personName: { includeMiddle: true } }}</p>
      <ng-content />
    </div>
  `,
  styles: `
    /* beside the picture, or below it if a name has a longer word */
    :host {
      flex-wrap: wrap;
    }
    div {
      flex: 1 1 8rem;
      max-width: 100%;
    }
    .who-name {
      overflow-wrap: break-word;
    }
    button {
      padding: 0;
      border: 0;
      border-radius: 50%;
      background: none;
      cursor: pointer;
    }
  `,
})
export class VrmProfileHead {
  /**
   * One record serves both the avatar and the name, so it needs the fields of both types.
   */
  readonly person = input.required<Pictured & Named>();
  readonly type = input.required<'employee' | 'resident'>();
  /** Needed to change the picture. */
  readonly permission = input.required<PermissionId>();
  /** The URL of a new picture, to be saved. */
  readonly pictureTaken = output<string>();

  private readonly overlay = inject(OverlayService);

  protected async changePicture(event: Event) {
    // Passed as a function, so the menu's code is imported on demand instead of together with this
    // component.
    const load = () => import('../files/picture-menu');
    const picture = await this.overlay.showPopover<PictureResult>(load, { crop: true }, { event });
    // Closing the popover without a picture gives no URL, and then the parent hears nothing.
    if (picture?.imageUrl) this.pictureTaken.emit(picture.imageUrl);
  }
}
