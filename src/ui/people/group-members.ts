/*
 * Shows the people it is given as rows with avatar and name, below a heading with a button for
 * managing them. It changes nothing itself: the button only emits `manageClicked`, and the rows
 * change when the parent passes other `people`. The loader decides what an empty list means,
 * because the text about a group without members waits until loading is complete.
 */
import { Component, input, output } from '@angular/core';
import type { Loader } from '../../data/loading/loader';
import type { PermissionIds } from '../../store/session/permission.service';
import { VrmIcon } from '../components/icon';
import { VrmLoadState } from '../components/load-state';
import { VrmPermissionDirective } from '../directives/permission';
import { PersonNamePipe } from '../pipes/text-pipes';
import { VrmAvatarComponent } from './avatar';
import type { Person } from './member-picker';
import { VrmBirthdayRoomLabelComponent } from './resident-avatar';

/** Who is in a group, for the form of the group. They are saved separately: the button opens another form. */
@Component({
  selector: 'vrm-group-members',
  imports: [
    PersonNamePipe,
    VrmAvatarComponent,
    VrmBirthdayRoomLabelComponent,
    VrmIcon,
    VrmLoadState,
    VrmPermissionDirective,
  ],
  template: `
    <div class="section-head">
      <h2>Group Members</h2>
      <button
        *vrmPermission="permission()"
        type="button"
        class="icon-button"
        aria-label="Manage members"
        (click)="manageClicked.emit()"
      >
        <vrm-icon name="account-multiple-check" />
      </button>
    </div>
    <vrm-load-state [hasRecords]="people().length > 0" [loader]="loader()" />
    <ul class="card rows">
      @for (person of people(); track person.id) {
        <li>
          <vrm-avatar [of]="person" [type]="type()" />
          <span class="row-text">
            <b translate="no">{{ person | personName }}</b>
            @if (type() === 'resident') {
              <vrm-birthday-room-label class="soft" [resident]="person" />
            }
          </span>
        </li>
      } @empty {
        @if (loader().isComplete()) {
          <li class="placeholder">
            <h3>This group has no members!</h3>
            <p *vrmPermission="permission()">
              Tap the <vrm-icon name="account-multiple-check" /> button to add members to this group.
            </p>
          </li>
        }
      }
    </ul>
  `,
  styles: `
    ul:empty {
      display: none;
    }
    /* centered, unlike the rows of people */
    li.placeholder {
      display: grid;
    }
    p vrm-icon {
      vertical-align: -6px;
    }
  `,
})
export class VrmGroupMembers {
  /**
   * The rows are tracked by `id`, so nobody should be in here twice.
   */
  readonly people = input.required<readonly Person[]>();
  /**
   * Applies to all the rows. For residents, it adds the label with birthday and room, and keeps
   * the avatar from falling back to initials.
   */
  readonly type = input.required<'employee' | 'resident'>();
  /**
   * Rows appear as soon as there are people, whatever the loader says. Without people,
   * `isComplete` must be true before the placeholder appears, so that a group still loading is not
   * called empty.
   */
  readonly loader = input.required<Loader>();
  /** Needed to change who is in the group. */
  readonly permission = input<PermissionIds>();
  /**
   * Emitted by the button in the heading, which depends on `permission`. So does the hint in the
   * placeholder, since it would otherwise point to a button that the user does not have.
   */
  readonly manageClicked = output();
}
