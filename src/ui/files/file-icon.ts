/*
 * Picks an icon and a colour for a file from its type and hands both to vrm-icon. The computed
 * look finds the type in LOOKS, which takes short kinds such as "pdf" as well as MIME types, and
 * falls back to a general document icon. The name and color inputs are applied later, in the
 * template, and each replaces just its own half of the look.
 */
import { Component, computed, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';
import type { PaletteColor } from '../states/palette';

interface Look {
  icon: IconName;
  color: PaletteColor;
}
/**
 * The constants from here to image enter LOOKS by shorthand, so their names are also the kinds
 * that callers can pass.
 */
const pdf: Look = { icon: 'file-pdf-box', color: 'danger' };
const doc: Look = { icon: 'microsoft-word', color: 'dashboard-primary' };
const excel: Look = { icon: 'microsoft-excel', color: 'success' };
const powerpoint: Look = { icon: 'microsoft-powerpoint', color: 'warning' };
const image: Look = { icon: 'image-outline', color: 'documents-primary' };
/**
 * Has no entry in LOOKS, because look falls back to it for a missing or unlisted type, for
 * instance "audio".
 */
const file: Look = { icon: 'file-document-outline', color: 'medium-dark' };

/** By kind of file or by MIME type. */
const LOOKS: Readonly<Record<string, Look>> = {
  pdf,
  'application/pdf': pdf,
  doc,
  'application/msword': doc,
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': doc,
  excel,
  'application/vnd.ms-excel': excel,
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': excel,
  powerpoint,
  'application/vnd.ms-powerpoint': powerpoint,
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': powerpoint,
  image,
  'image/jpeg': image,
  'image/png': image,
  'image/gif': image,
  'image/svg+xml': image,
  'image/webp': image,
};

/** An icon for the type of a file. */
@Component({
  selector: 'vrm-file-icon',
  imports: [VrmIcon],
  template: `<vrm-icon [class]="'ion-color-' + (color() ?? look().color)" [name]="name() ?? look().icon" />`,
  styles: `
    vrm-icon {
      color: var(--vrm-ink);
    }
  `,
})
export class VrmFileIconComponent {
  readonly type = input<string | null>();
  readonly name = input<IconName>();
  readonly color = input<PaletteColor>();
  protected readonly look = computed(() => LOOKS[this.type() ?? ''] ?? file);
}
