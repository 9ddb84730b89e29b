import { Component, computed, input, model, numberAttribute, signal } from '@angular/core';
import { fullName } from '../../core/helpers/person-names';
import { LookupId } from '../../core/lookups/lookups';
import { logger } from '../../core/logging/logger';
import { VrmIcon } from '../components/icon';
import { fileUrl } from '../files/file-url';
import { nameColor } from './name-color';
import { parsePersonName } from './person-name';

type Gender = LookupId<'genders'>;
/** The fields of a resident or staff member that an avatar uses. */
export interface Pictured {
  readonly firstName?: string | null;
  readonly lastName?: string | null;
  readonly genderId?: Gender | null;
  readonly imageFileId?: string | null;
}

/**
 * A person's picture: `<vrm-avatar type="resident" [of]="resident" />`. Without a picture it shows a drawn figure, or a
 * staff member's initials. Screen readers skip it, because the name is beside it.
 */
@Component({
  selector: 'vrm-avatar',
  imports: [VrmIcon],
  host: { 'aria-hidden': 'true', '[style.--size.px]': 'width()' },
  template: `
    @if (src(); as src) {
      <img alt="" loading="lazy" [src]="src" (error)="giveUp(src)" />
    } @else if (fullName() && !sex()) {
      <span [style.background-color]="color()">{{ initials() }}</span>
    } @else {
      <vrm-icon name="account-circle" />
    }
  `,
  styleUrl: './avatar.css',
})
export class VrmAvatarComponent {
  readonly type = input<'employee' | 'resident'>('employee');
  readonly of = input<Pictured | null>();
  readonly gender = input<Gender | null>();
  readonly url = model<string | null>();
  readonly name = input<string | null>();
  readonly size = input(40, { transform: numberAttribute });

  private readonly picture = fileUrl(() => this.of()?.imageFileId);
  private readonly broken = signal<readonly string[]>([]);

  protected readonly sex = computed(() => this.gender() ?? this.of()?.genderId);
  /** Residents never get initials: many share them, and two residents must not be confused. */
  protected readonly fullName = computed(() => this.name() || (this.type() === 'employee' ? fullName(this.of()) : ''));
  protected readonly src = computed(() => {
    const drawn = this.sex() && `assets/images/avatars/avatar-${this.sex()}-${this.type()}.svg`;
    return [this.url(), this.picture(), drawn].find((url) => url && !this.broken().includes(url));
  });
  protected readonly initials = computed(() => parsePersonName(this.fullName()).initials);
  protected readonly color = computed(() => nameColor(this.fullName())());
  protected readonly width = computed(() => {
    logger.assert(Number.isFinite(this.size()), 'Size must be a number');
    return this.size();
  });

  protected giveUp(url: string) {
    this.broken.update((broken) => [...broken, url]);
    if (url === this.url()) this.url.set(null);
  }
}
