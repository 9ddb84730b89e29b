import { BadRequest, Forbidden } from '@feathersjs/errors';
import { isOperatorStaff } from '../../src/core/permissions/operator-staff.ts';
import { everywhere } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { storeFile } from '../records/files.ts';
import { isChanged } from '../records/relations.ts';

const isOperator = (call: Call) =>
  isOperatorStaff(call.as(everywhere).list('users', { id: call.session.userId })[0]?.email);

export default {
  records: {
    facilities: {
      rule(call, before, after) {
        const { session } = call;
        if (session.isServer) return;
        if (isChanged(before, after, 'capacity', 'isDiscounted') && !isOperator(call))
          throw new Forbidden('Only the operator can change this');
        // users see all their facilities, but their permissions are those of the current one
        if (after.id !== session.facilityId) throw new Forbidden('Switch to this facility first');
      },
      removal({ session }) {
        if (!session.isServer) throw new Forbidden('Only the operator can change this');
      },
      actions: {
        uploadAttachedFile(call, { id, logoFileId }, { url, filename }: { url: string; filename: string }) {
          if (!String(url).startsWith('data:image/')) throw new BadRequest('A logo has to be a picture');
          call.patch('facilities', id, { logoFileId: storeFile(call, url, filename).id });
          if (logoFileId) call.remove('files', logoFileId);
        },
      },
      instead: {
        removeFile(call, { fileId }: { fileId: string }, { id }) {
          const facility = call.get('facilities', id, { logoFileId: fileId });
          const changed = call.patch('facilities', facility.id, { logoFileId: null });
          call.remove('files', fileId);
          return changed;
        },
      },
    },
    facilitySettings: {
      rule({ session }, before, after) {
        const isOperators = [before, after].some((one) => one?.code === 'general.featureFlags');
        if (isOperators && !session.isServer) throw new Forbidden('Only the operator can change this');
      },
    },
    roles: { defaults: { geofence: false } },
  },
} satisfies Area;
