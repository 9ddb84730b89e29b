/*
 * Displays a participant of a document with avatar, name and role, and adds a line on the
 * signature where one is expected. The participant comes in as a required input; the signature
 * state is computed from it and picks the line in the template, so a new input value updates the
 * whole chip.
 */
import { Component, computed, input } from '@angular/core';
import type { DocumentParticipantVM } from '../../../store/documents/document-views';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';

/** Somebody who takes part in a document, and whether they have signed. */
@Component({
  selector: 'vrm-document-participant-chip',
  imports: [FacilityDateTimePipe, LookupPipe, PersonNamePipe, VrmAvatarComponent],
  template: `
    @let person = participant();
    <vrm-avatar [name]="person.signerIdentity | personName" />
    <div>
      <b translate="no">{{ person.signerIdentity | personName }}{{ person.isUser ? ' (You)' : '' }}</b>
      <span class="soft">{{ person.role | lookup: 'documentParticipantRoles' }}</span>
      @switch (state()) {
        @case ('signed') {
          <span class="signed">Signed: {{ person.signedAt | facilityDateTime: 'MED_MONTH_DAY_YEAR_TIME' }}</span>
        }
        @case ('open') {
          <span class="open">Has Not Signed</span>
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: var(--vrm-3);
      padding: var(--vrm-2) var(--vrm-4) var(--vrm-2) var(--vrm-2);
      border: 1px solid var(--vrm-edge);
      border-radius: 32px;
      background: var(--vrm-card);
    }
    b,
    span {
      display: block;
    }
    b {
      font: var(--vrm-label);
    }
    span {
      font: var(--vrm-small);
    }
    .signed,
    .open {
      font-weight: 600;
    }
    .signed {
      color: var(--vrm-given-ink);
    }
    .open {
      color: var(--vrm-prepared-ink);
    }
  `,
})
export class VrmDocumentParticipantChip {
  readonly participant = input.required<DocumentParticipantVM>();

  /**
   * Editors have no signature to give, so their state is undefined, no case of the template
   * matches and the line is left out, even if hasSigned is set. For other roles a missing or false
   * hasSigned counts as open, and a true one shows the time of signing.
   */
  protected readonly state = computed(() => {
    const { role, hasSigned } = this.participant();
    return role === 'editor' ? undefined : hasSigned ? 'signed' : 'open';
  });
}
