import { BadRequest, Conflict } from '@feathersjs/errors';
import type { DurationLikeObject } from 'luxon';
import { hasLeft } from '../../../src/core/helpers/has-left.ts';
import { isSameName } from '../../../src/core/helpers/person-names.ts';
import { documentParticipantRoles } from '../../../src/core/lookups/documents.ts';
import type { Area } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import type { Body } from '../../records/query-types.ts';
import type { Records } from '../../records/record-types.ts';
import { emailSigningLink, firstWindow, windowOf } from './signing-links.ts';

type Participant = Records['documentParticipants'];
interface Identity {
  firstName: string;
  lastName: string;
  email: string;
}
interface Changes {
  create?: readonly Body<'documentParticipants'>[];
  patch?: readonly { id: string; documentParticipant: Pick<Participant, 'role'> }[];
  remove?: readonly string[];
}

/** Couples, and doctors of one practice, share an email address. */
const personWith = (call: Call, identity: Identity) =>
  call
    .list('facilityUsers', { email: String(identity.email).trim().toLowerCase() })
    .find((one) => isSameName(one, identity));

/** Their link opens nothing else. */
function checkFormerStaff(call: Call, { documentId, facilityUserId }: Participant) {
  const isAbout = call.get('documents', documentId).facilityUserId === facilityUserId;
  if (!isAbout && hasLeft.includes(call.get('facilityUsers', facilityUserId).employmentStatus))
    throw new Conflict('Former staff can only take part in documents about themselves.');
}

export default {
  records: {
    documentParticipants: {
      unique: ['documentId', 'facilityUserId', 'role'],
      fixed: ['documentId', 'role', 'signerIdentity', 'signingTokenExpirationDate'],
      rule(call, before, after) {
        if (!Object.hasOwn(documentParticipantRoles, after.role)) throw new BadRequest(`Unknown role "${after.role}"`);
        if (before?.signedAt && isOther(before, after))
          throw new Conflict('This person has already signed. Renew the document to have it signed again.');
        after.signingTokenExpirationDate ??= firstWindow(call.asServer(), after.documentId);
        if (call.session.isServer) return;
        // whoever can open the document can take part in it; nobody signs for somebody else
        call.get('documents', after.documentId);
        const { firstName, lastName, email } = call.get('facilityUsers', after.facilityUserId);
        // the name below a signature is that of who signs, whatever the client calls them
        if (!before) checkFormerStaff(call, after);
        if (!before) after.signerIdentity = { firstName, lastName, email: email ?? '', schemaVersion: 1 };
        Object.assign(after, { signedAt: before?.signedAt ?? null, linksSince: before?.linksSince ?? null });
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
        manageParticipants(call, { create = [], patch = [], remove = [] }: Changes) {
          // a colleague may have removed some of them already
          call.removeAll('documentParticipants', { id: { $in: remove } });
          for (const { id, documentParticipant } of patch)
            call.patch('documentParticipants', id, { role: documentParticipant.role });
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
            if (facilityUserId && call.count('documentParticipants', takesPart)) emailSigningLink(call, facilityUserId);
          }
          return [];
        },
        /** Earlier links end, so the person gets a new one. */
        renewSigningToken(call, { participantRenewals }: { participantRenewals: readonly Renewal[] }) {
          const linksSince = new Date().toISOString();
          for (const { id, duration } of participantRenewals) {
            const signingTokenExpirationDate = windowOf(call, { [duration.units]: duration.value });
            const changes = { signingTokenExpirationDate, linksSince };
            const { facilityUserId } = call.asServer().patch('documentParticipants', id, changes);
            emailSigningLink(call, facilityUserId);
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

const isOther = (before: Participant, after: Participant) =>
  (['documentId', 'facilityUserId', 'role'] as const).some((field) => before[field] !== after[field]);
