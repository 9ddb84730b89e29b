/*
 * Keeps the rules for who takes part in a document, and carries out requests to invite, change,
 * remove and remind them. A resident's new status or a document's new due date moves the time to
 * sign, while corrected contacts are passed on to the records of those who sign. The rule for
 * participants makes some checks for everybody, and further ones for users only. Emails wait for
 * the end of the call, so that their links are made after any renewal in it.
 */
import { BadRequest, Conflict } from '@feathersjs/errors';
import type { DurationLikeObject } from 'luxon';
import { hasLeft } from '../../../src/core/helpers/has-left.ts';
import { documentParticipantRoles } from '../../../src/core/lookups/documents.ts';
import type { Area } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import type { Body } from '../../records/query-types.ts';
import type { Records } from '../../records/record-types.ts';
import { isChanged } from '../../records/relations.ts';
import { followContact, forgetContact, personWith, type Identity } from './signers.ts';
import {
  emailSigningLink,
  endTimeToSign,
  firstWindow,
  giveTime,
  isOver,
  followDueDate,
  resumeTimeToSign,
  windowOf,
} from './signing-links.ts';
import { formOf, templateOf } from './versions.ts';

type Participant = Records['documentParticipants'];
interface Changes {
  create?: readonly Body<'documentParticipants'>[];
  patch?: readonly { id: string; documentParticipant: Pick<Participant, 'role'> }[];
  remove?: readonly string[];
}

/** Their link opens nothing else. */
function checkFormerStaff(call: Call, { documentId, facilityUserId }: Participant) {
  const isAbout = call.get('documents', documentId).facilityUserId === facilityUserId;
  if (!isAbout && hasLeft.includes(call.get('facilityUsers', facilityUserId).employmentStatus))
    throw new Conflict('Former staff can only take part in documents about themselves.');
}

/** What is signed because of a death: a list of the belongings that relatives collect, and the report about it. */
function isForDeceased(call: Call, document: Records['documents']) {
  const form = formOf(call, document)?.useFor ?? '';
  return (
    ['personal-properties-and-valuables', 'death-report'].includes(form) ||
    templateOf(call, document)?.requirement === 'residentDeceased'
  );
}

export default {
  records: {
    residents: {
      rule(call, before, after) {
        if (!before || !isChanged(before, after, 'statusId')) return;
        // Back to 'active', time that ended with a death or with a move is given again. From
        // 'deceased' to a status other than 'active', only what the death ended is, and what a
        // move ended stays closed.
        if (after.statusId === 'active') resumeTimeToSign(call, after.id, 'death', 'move');
        else if (before.statusId === 'deceased') resumeTimeToSign(call, after.id, 'death');
        else if (after.statusId === 'deceased')
          endTimeToSign(call, after.id, 'death', (document) => isForDeceased(call, document));
      },
    },
    documents: {
      rule(call, before, after) {
        if (before && isChanged(before, after, 'dueAt')) followDueDate(call, before, after);
      },
    },
    facilityUsers: { fixed: ['linksSince'] },
    residentContacts: { rule: followContact, removal: forgetContact },
    medicalProfessionals: { rule: followContact },
    documentParticipants: {
      unique: ['documentId', 'facilityUserId', 'role'],
      fixed: ['documentId', 'role', 'signerIdentity', 'signingTokenExpirationDate'],
      rule(call, before, after) {
        if (!Object.hasOwn(documentParticipantRoles, after.role)) throw new BadRequest(`Unknown role "${after.role}"`);
        if (before?.signedAt && isOther(before, after))
          throw new Conflict('This person has already signed. Renew the document to have it signed again.');
        // Only an empty date is filled in: for a document due in 30 days with the end of that day,
        // for one due in 3 days with the usual two weeks.
        after.signingTokenExpirationDate ??= firstWindow(call, call.asServer().get('documents', after.documentId));
        // Calls by the server stop here, so they can set signedAt and the signer's identity, which
        // are overwritten below for users.
        if (call.session.isServer) return;
        // whoever can open the document can take part in it; nobody signs for somebody else
        call.get('documents', after.documentId);
        const { firstName, lastName, email } = call.get('facilityUsers', after.facilityUserId);
        // the name below a signature is that of who signs, whatever the client calls them
        if (!before) checkFormerStaff(call, after);
        if (!before) after.signerIdentity = { firstName, lastName, email: email ?? '', schemaVersion: 1 };
        // Users can't mark anything as signed here: what they send gives way to the stored value,
        // or to null for a new participant.
        after.signedAt = before?.signedAt ?? null;
      },
      removal({ session }, { signedAt }) {
        if (signedAt && !session.isServer)
          throw new Conflict("This person has already signed and can't be removed. Renew the document instead.");
      },
      instead: {
        /** People from outside become known here, without a way to sign in. */
        createFacilityUsers(call, { facilityUsers }: { facilityUsers: readonly Identity[] }) {
          for (const { firstName, lastName, email } of facilityUsers)
            if (!personWith(call, { firstName, lastName, email }))
              call.create('facilityUsers', { firstName, lastName, email, userTypeId: 'documentParticipant' });
          return [];
        },
        // Removals go first, so that somebody can be removed and added again with the same role in
        // one request without breaking the unique rule.
        manageParticipants(call, { create = [], patch = [], remove = [] }: Changes) {
          // a colleague may have removed some of them already
          call.removeAll('documentParticipants', { id: { $in: remove } });
          for (const { id, documentParticipant } of patch)
            call.patch('documentParticipants', id, { role: documentParticipant.role });
          // Without a facilityUserId the person is looked up by name and address, so people from
          // outside have to be created before this.
          for (const { documentId, facilityUserId, role, signerIdentity } of create)
            call.create('documentParticipants', {
              documentId,
              role,
              signerIdentity,
              facilityUserId: facilityUserId ?? personWith(call, signerIdentity!)?.id,
            });
          return [];
        },
        notifyParticipants(
          call,
          { participants }: { participants: readonly (Identity & { documentIds: string[] })[] },
        ) {
          for (const { documentIds, ...identity } of participants) {
            const facilityUserId = personWith(call, identity)?.id ?? null;
            const takesPart = { facilityUserId, documentId: { $in: documentIds } };
            // A function, because it is read twice: now, and again at the end of the call, when a
            // renewal may have cleared endedWith.
            const read = () => (facilityUserId ? call.asServer().list('documentParticipants', takesPart) : []);
            const own = read();
            if (!own.length) continue;
            // an email has to open something; the call may also renew the time to sign
            call.atEnd(`time to sign of ${facilityUserId}`, () => {
              // One participation that hasn't ended is enough for the email to go out, even if the
              // others ended with a death or a move.
              if (read().every(({ endedWith }) => endedWith))
                throw new Conflict(
                  `${identity.firstName}'s time to sign ended when the resident died or moved. To ask for it anyway, tap the name, and ` +
                    'choose "Renew signing expiration".',
                );
            });
            for (const one of own) {
              checkFormerStaff(call, one);
              // Time that simply ran out is given anew, but what a death or a move ended stays
              // closed until somebody renews it. While time is left nothing is touched, because
              // giveTime would also end the links sent earlier.
              if (isOver(one) && !one.endedWith)
                giveTime(call, one, firstWindow(call, call.asServer().get('documents', one.documentId)));
            }
            emailSigningLink(call, facilityUserId!);
          }
          return [];
        },
        /** Earlier links end, so the person gets a new one. */
        renewSigningToken(call, { participantRenewals }: { participantRenewals: readonly Renewal[] }) {
          for (const { id, duration } of participantRenewals) {
            const participant = call.get('documentParticipants', id);
            checkFormerStaff(call, participant);
            giveTime(call, participant, windowOf(call, { [duration.units]: duration.value }));
            // Queued by person, so renewing three documents of one person sends a single email.
            // Its link is made after the last giveTime, since openSigningLink refuses links older
            // than linksSince.
            emailSigningLink(call, participant.facilityUserId);
          }
          return [];
        },
      },
    },
  },
} satisfies Area;

interface Renewal {
  id: string;
  duration: { value: number; units: keyof DurationLikeObject };
}

/**
 * Compares only what ties a signature to its place, so other changes to a signed participant, such
 * as a new expiration date, still pass.
 */
const isOther = (before: Participant, after: Participant) =>
  (['documentId', 'facilityUserId', 'role'] as const).some((field) => before[field] !== after[field]);
