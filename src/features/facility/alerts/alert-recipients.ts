/*
 * Shows the recipients of an alert as a row of names and lets the user change them in a picker.
 * `named` turns the stored ids into names with the help of the roles and staff in the store.
 * `edit` opens the picker and emits the new list through `changed`; the component never alters
 * `value` itself, so the parent has to store the result and pass it back in.
 */
import { booleanAttribute, Component, computed, DestroyRef, inject, input, output } from '@angular/core';
import { Store } from '@ngrx/store';
import { merged } from '../../../core/helpers/merged';
import type { Loader } from '../../../data/loading/loader';
import { staffName } from '../../../core/helpers/person-names';
import { lookupValue } from '../../../core/lookups/lookups';
import type { FacilityUser } from '../../../data/entities/records';
import { FacilityUsersSelectors } from '../../../store/staff/staff';
import { RolesSelectors } from '../../../store/staff/roles';
import { VrmIcon } from '../../../ui/components/icon';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import type { AlertRecipient } from './alert-setting';

/** An alert that names only people who have left reaches nobody. */
const nameWithStatus = (person: FacilityUser) =>
  person.employmentStatus === 'active'
    ? staffName(person)
    : `${staffName(person)} (${lookupValue('employmentStatuses', person.employmentStatus)})`;

/** Who is alerted, and a button that changes it. */
@Component({
  selector: 'vrm-alert-recipients',
  imports: [VrmAvatarComponent, VrmIcon],
  template: `
    <ul aria-label="Recipients">
      @for (one of named(); track one.id) {
        <li>
          @if (one.person) {
            <vrm-avatar size="24" [of]="one.person" />
          } @else {
            <vrm-icon [name]="one.type === 'role' ? 'shield-account' : 'account'" />
          }
          <span [attr.translate]="one.person ? 'no' : null">{{ one.name }}</span>
        </li>
      }
    </ul>
    @if (!disabled() && (!value().length || !hideEdit())) {
      <button type="button" class="button button-outline" (click)="edit()">
        <vrm-icon [name]="value().length ? 'pencil' : 'plus'" />
        Recipients
      </button>
    }
  `,
  styles: `
    :host,
    ul {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--vrm-2);
    }
    ul:empty {
      display: none;
    }
    li {
      display: inline-flex;
      align-items: center;
      gap: 6px;
      max-width: 100%;
      min-height: 32px;
      padding: 4px 12px 4px 4px;
      border-radius: var(--vrm-round-full);
      background: var(--vrm-sunken);
      font: 500 0.875rem/1.25rem var(--vrm-font);
      overflow-wrap: anywhere;
    }
    li > vrm-icon {
      width: 24px;
      height: 24px;
      padding: 2px;
      color: var(--vrm-text-soft);
    }
  `,
})
export class VrmAlertRecipients {
  readonly value = input.required<readonly AlertRecipient[]>();
  /** Loads the roles. */
  readonly loader = input.required<Loader>();
  readonly disabled = input(false);
  /** For rows whose menu edits the recipients. Without any, the button is there in any case. */
  readonly hideEdit = input(false, { transform: booleanAttribute });
  readonly changed = output<readonly AlertRecipient[]>();

  private readonly overlay = inject(OverlayService);
  /**
   * Tells `edit` whether this component still exists once the picker has closed.
   */
  private readonly shown = inject(DestroyRef);
  private readonly store = inject(Store);
  private readonly roles = this.store.selectSignal(RolesSelectors.selectEntities);
  private readonly staff = this.store.selectSignal(FacilityUsersSelectors.selectEntities);
  /**
   * Gives each recipient a name even if its record can't be found, so that it stays visible and
   * can be removed.
   */
  protected readonly named = computed(() =>
    this.value().map(({ id, type }) => {
      const [role, person] = [this.roles()[id], this.staff()[id]];
      // Only roles wait for the loader. A missing role reads "Loading..." until the state is ready
      // and "Deleted role" from then on, so a slow request does not look like a deletion.
      const isLoading = type === 'role' && this.loader().state() !== 'ready';
      const unknown = isLoading ? 'Loading...' : type === 'role' ? 'Deleted role' : 'Former user';
      // The name of a role comes first, then that of a person, and the substitute text only if
      // neither is found. Somebody who is not active gets the employment status in brackets.
      return { id, type, person, name: role?.name ?? (person && nameWithStatus(person)) ?? unknown };
    }),
  );

  async edit() {
    // Kept from before the picker opens, because `value()` may be another list by the time it
    // closes, and the merge needs both.
    const before = this.value();
    const recipients = await this.overlay.showModal<readonly AlertRecipient[]>(
      () => import('./recipients.picker'),
      { recipients: before, loader: this.loader() },
      { size: 'sm-tall' },
    );
    // Stops if the picker gives back no list. An empty list is truthy and goes on, so removing the
    // last recipient works.
    if (!recipients) return;
    // Has to come before the emit, since Angular throws when an output of a destroyed component
    // emits. The alert belongs to the overlay service and can still be shown.
    if (this.shown.destroyed)
      return this.overlay.showAlert('A colleague has deleted this rule. Its recipients were not saved.', 'Not Saved');
    // colleagues may have chosen others since
    this.changed.emit(merged(before, recipients, this.value()));
  }
}
