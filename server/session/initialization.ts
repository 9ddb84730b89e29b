import { oldestNotification } from '../../src/core/helpers/oldest-notification.ts';
import type { Params, Work } from '../records/service.ts';
import { everywhere } from '../records/access.ts';
import type { Key } from '../records/record-types.ts';

/** Loaded completely when the app starts. */
const whole = `facilities facilityUsers facilityUserGroups facilitySettings rooms symptoms
  destructionMethods activities residentGroupMembers`.split(/\s+/) as Key[];

/** Everything that the app loads at the start, in one response. */
export const initialization = (work: Work) => ({
  get: async (_: null, { connection }: Params) =>
    work(connection.session!, {}, (call) => {
      const shown = call.shown;
      const unread = { facilityUserId: call.session.facilityUserId, isRead: false };
      return {
        // also those of facilities elsewhere, which the user can switch to
        organizations: call
          .as(everywhere)
          .list('organizations', { id: { $in: shown.list('facilities').map(({ orgId }) => orgId) } }),
        ...Object.fromEntries(whole.map((key) => [key, shown.sees(key) ? shown.list(key) : []])),
        // medication orders need the fax numbers
        pharmacies: shown.sees('pharmacies') ? shown.list('pharmacies', { $eager: { pharmacyPhones: true } }) : [],
        // unconfirmed announcements open over the first page
        announcements: call.list('announcements', {
          'acknowledgements.facilityUserId': unread.facilityUserId,
          'acknowledgements.isRead': false,
        }),
        acknowledgements: call.list('acknowledgements', unread),
        notifications: call.list('notifications', {
          status: { $in: ['unread', 'read'] },
          createdAt: { $gte: oldestNotification(Date.now()) },
        }),
      };
    }),
});
