import type { Params, Work } from '../records/service.ts';
import type { Key } from '../records/record-types.ts';

/** Wholly in the app's store from the start. */
const whole = `organizations facilities facilityUsers facilityUserGroups facilitySettings rooms symptoms
  destructionMethods activities residentGroupMembers`.split(/\s+/) as Key[];

/** All that the app holds from the start, in one answer. */
export const initialization = (work: Work) => ({
  get: async (_: null, { connection }: Params) =>
    work(connection.session!, {}, (call) => {
      const unread = { facilityUserId: call.session.facilityUserId, isRead: false };
      return {
        ...Object.fromEntries(whole.map((key) => [key, call.list(key)])),
        // orders take the fax numbers from here, and ask for them nowhere else
        pharmacies: call.list('pharmacies', { $eager: { pharmacyPhones: true } }),
        // what the user still has to confirm opens over the first page
        announcements: call.list('announcements', {
          'acknowledgements.facilityUserId': unread.facilityUserId,
          'acknowledgements.isRead': false,
        }),
        acknowledgements: call.list('acknowledgements', unread),
        notifications: call.list('notifications', { status: { $in: ['unread', 'read'] } }),
      };
    }),
});
