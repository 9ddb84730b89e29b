import { Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import { isChanged } from '../records/relations.ts';

function refuse(): never {
  throw new Forbidden('Only the operator can change this');
}

export default {
  records: {
    facilities: {
      rule({ session }, before, after) {
        if (session.isServer) return;
        if (isChanged(before, after, 'capacity', 'isDiscounted')) refuse();
        // users see all their facilities, but their permissions are those of the current one
        if (after.id !== session.facilityId) throw new Forbidden('Switch to this facility first');
      },
      removal: ({ session }) => void (session.isServer || refuse()),
    },
    roles: { defaults: { geofence: false } },
  },
} satisfies Area;
