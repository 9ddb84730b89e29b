/*
 * Turns a click on the host element into a camera request through `takePicture` and emits the
 * picture.
 */
import { booleanAttribute, Directive, inject, input, output } from '@angular/core';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { OverlayService } from '../overlay/overlay.service';
import { PictureResult, takePicture } from './picture';

/** Makes a button open the camera: `<button vrmTakePictureTrigger (vrmPictureTaken)="add($event)">`. */
@Directive({ selector: '[vrmTakePictureTrigger]', host: { '(click)': 'take()' } })
export class VrmTakePictureTriggerDirective {
  /** Lets the user crop the picture. */
  readonly crop = input(false, { transform: booleanAttribute });
  readonly vrmPictureTaken = output<PictureResult>();
  private readonly tools = { phone: inject(PhoneBridge), overlay: inject(OverlayService) };

  protected async take() {
    const picture = await takePicture('CAMERA', this.crop(), this.tools);
    // A canceled or failed picture emits nothing. The result's `imageUrl` is optional, so
    // listeners have to expect it to be missing, as after a canceled crop.
    if (picture) this.vrmPictureTaken.emit(picture);
  }
}
