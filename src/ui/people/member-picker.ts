/*
 * Lists candidates as switches in an active and an inactive section, and shows them only when the
 * loader is ready. A switch gets the candidate's `membership` as its link and `record` as what to
 * create, along with the two handlers from `events`. The parent owns the data: `parts` is derived
 * from `candidates` and changes only when the parent passes new ones.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { Resident } from '../../data/entities/records';
import type { Loader } from '../../data/loading/loader';
import { VrmLoadState } from '../components/load-state';
import { LinkEvents, VrmLinkSwitch } from '../controls/link-switch';
import type { PermissionArea } from '../forms/record-form';
import { VrmModalFrame } from '../overlay/modal-frame';
import { VerimoModal } from '../overlay/verimo-modal';
import { PersonNamePipe } from '../pipes/text-pipes';
import { Pictured, VrmAvatarComponent } from './avatar';
import { VrmBirthdayRoomLabelComponent } from './resident-avatar';

/** Of residents also what tells two of one name apart. */
export type Person = Pictured & Partial<Pick<Resident, 'birthDate' | 'roomId'>> & { readonly id: string };

/** Somebody who is or could be a member of a group. */
export interface Candidate<New> {
  person: Person;
  /**
   * Decides the section. If false, the person is listed only with a `membership`.
   */
  isActive: boolean;
  /** The id of the record that makes this person a member. */
  membership?: string;
  /** The one to create. */
  record: New;
}

/**
 * Selects the members of a group. Each switch is saved at once. Those who left the facility are listed only while they
 * are members.
 */
@Component({
  selector: 'vrm-member-picker',
  imports: [
    PersonNamePipe,
    VrmAvatarComponent,
    VrmBirthdayRoomLabelComponent,
    VrmLinkSwitch,
    VrmLoadState,
    VrmModalFrame,
  ],
  template: `
    <vrm-modal-frame title="Manage Members" [subtitle]="groupName()" (closeClicked)="frame.close()">
      <vrm-load-state [hasRecords]="loader().state() === 'ready'" [loader]="loader()" />
      @if (loader().state() === 'ready') {
        @for (part of parts(); track part.title) {
          <h2>{{ part.title }}</h2>
          @for (candidate of part.candidates; track candidate.person.id) {
            <vrm-link-switch
              [create]="events().create"
              [link]="candidate.membership"
              [permissionArea]="permissionArea()"
              [record]="candidate.record"
              [remove]="events().remove"
            >
              <span translate="no" class="pictured">
                <vrm-avatar [of]="candidate.person" [type]="type()" />
                <span class="row-text">
                  {{ candidate.person | personName }}
                  @if (type() === 'resident') {
                    <vrm-birthday-room-label class="soft" [resident]="candidate.person" />
                  }
                </span>
              </span>
            </vrm-link-switch>
          }
        }
      }
      <button frame-action type="button" class="button button-outline" (click)="frame.close()">Close</button>
    </vrm-modal-frame>
  `,
  styles: `
    h2 {
      padding: var(--vrm-4) var(--vrm-gutter) var(--vrm-1);
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      font-weight: 600;
    }
  `,
})
export class VrmMemberPicker<New extends object> {
  /**
   * Sets the wording of the headings, the kind of avatar, and whether birthday and room are shown.
   */
  readonly type = input.required<'employee' | 'resident'>();
  readonly groupName = input.required<string>();
  /**
   * Both sections track by the person's id, so a person should be in here only once, even when
   * already a member.
   */
  readonly candidates = input.required<readonly Candidate<New>[]>();
  /** Loads the members. */
  readonly loader = input.required<Loader>();
  /**
   * Shares the type `New` with the `record` of the candidates, so that the compiler rejects
   * handlers made for another kind of membership.
   */
  readonly events = input.required<LinkEvents<New>>();
  readonly permissionArea = input.required<PermissionArea>();
  /**
   * Closed without a result by both close buttons: the switches have saved already, so there is
   * nothing to hand over.
   */
  protected readonly frame = inject(VerimoModal);

  /**
   * Take three people: one active without a membership, one inactive with a membership, one
   * inactive without. The first goes to the active section, the second to the inactive one, and
   * the third is left out. If the second loses the membership and the parent passes new
   * candidates, that person disappears as well and cannot be added again here.
   */
  protected readonly parts = computed(() => {
    const all = this.candidates();
    const who = this.type() === 'resident' ? 'Residents' : 'Users';
    // The filter at the end drops a section without candidates, so that no heading stands above
    // nothing. If both are empty, only the frame remains.
    return [
      { title: `Active ${who}`, candidates: all.filter(({ isActive }) => isActive) },
      { title: `Inactive ${who}`, candidates: all.filter(({ isActive, membership }) => !isActive && membership) },
    ].filter(({ candidates }) => candidates.length);
  });
}
