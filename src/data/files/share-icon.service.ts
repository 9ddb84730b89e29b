import { inject, Injectable } from '@angular/core';
import { PhoneBridge } from '../../core/device/phone-bridge';

/** Each system has its own icon for sharing. */
const ICONS = {
  ios: { icon: 'export-variant', tooltip: 'Share' },
  android: { icon: 'share-variant', tooltip: 'Share' },
  web: { icon: 'download', tooltip: 'Download' },
} as const;

/** Icon and tooltip of buttons that call `FileService.share`. */
@Injectable({ providedIn: 'root' })
export class ShareIconService {
  private readonly platform = inject(PhoneBridge).platform;
  readonly shareIcon = ICONS[this.platform].icon;
  readonly shareTooltip = ICONS[this.platform].tooltip;
  /** On phones, the share sheet takes the place of printing. */
  readonly canPrint = this.platform === 'web';
}
