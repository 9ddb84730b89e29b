import { inject, Injectable } from '@angular/core';
import { PhoneBridge } from '../../core/device/phone-bridge';

/** Every system has its own sign for handing on a file. */
const SIGNS = {
  ios: { icon: 'export-variant', tooltip: 'Share' },
  android: { icon: 'share-variant', tooltip: 'Share' },
  web: { icon: 'download', tooltip: 'Download' },
} as const;

/** What the button says that calls `FileService.share`. */
@Injectable({ providedIn: 'root' })
export class ShareIconService {
  private readonly platform = inject(PhoneBridge).platform;
  readonly shareIcon = SIGNS[this.platform].icon;
  readonly shareTooltip = SIGNS[this.platform].tooltip;
  /** On phones, the share sheet takes the place of printing. */
  readonly canPrint = this.platform === 'web';
}
