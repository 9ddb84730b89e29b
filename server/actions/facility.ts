import { Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';

const operators = ['capacity', 'isDiscounted'];

export default {
  records: {
    facilities: {
      rule({ session }, before, after) {
        if (session.isServer) return;
        if (!before || !after || operators.some((name) => before[name] !== after[name]))
          throw new Forbidden('Only the operator can change this');
        // the others can be seen, to change to them, but here the roles of this one count
        if (before.id !== session.facilityId) throw new Forbidden('Change to this facility first');
      },
    },
    roles: {
      rule(_, __, after) {
        if (after) after['geofence'] ??= false;
      },
    },
  },
} satisfies Area;
