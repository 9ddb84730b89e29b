/*
 * Offers the camera and the gallery as rows of a popover and closes it with the picture. A tap
 * hands the row's source to `take`, which waits for `takePicture`, including the cropper if `crop`
 * is set.
 */
import { Component, inject, input } from '@angular/core';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { VrmIcon } from '../components/icon';
import { OverlayService } from '../overlay/overlay.service';
import { VerimoModal } from '../overlay/verimo-modal';
import { PictureResult, takePicture } from './picture';

/** A popover that asks for the source of a picture. Closes with the answer. */
@Component({
  selector: 'vrm-picture-menu',
  imports: [VrmIcon],
  template: `
    <ul class="rows">
      @for (way of ways; track way.source) {
        <li>
          <button type="button" class="row" (click)="take(way.source)">
            <vrm-icon [name]="way.icon" />
            <b>{{ way.label }}</b>
          </button>
        </li>
      }
    </ul>
  `,
})
export default class VrmPictureMenuComponent {
  readonly crop = input(false);
  protected readonly ways = [
    { source: 'CAMERA', icon: 'camera-outline', label: 'Take Picture' },
    { source: 'PHOTOS', icon: 'image-multiple-outline', label: 'Add From Gallery' },
  ] as const;
  private readonly shown = inject<VerimoModal<PictureResult | undefined>>(VerimoModal);
  private readonly tools = { phone: inject(PhoneBridge), overlay: inject(OverlayService) };

  constructor() {
    this.shown.nameBy(() => 'Picture');
  }

  protected async take(source: 'CAMERA' | 'PHOTOS') {
    // `takePicture` starts within the tap, with no `await` before it, as the file input of a
    // browser needs. The popover also closes after a cancel or a reported failure, then with
    // `undefined`.
    this.shown.close(await takePicture(source, this.crop(), this.tools));
  }
}
