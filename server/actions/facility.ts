/*
 * Decides who may change a facility and its settings, and checks and completes the values before
 * they are stored. Sessions of the server pass the rules unchecked; for others, some fields and
 * settings are left to the operator. The logo is handled here as well, so that a replaced or
 * removed picture doesn't leave its file behind. The result is exported together with two other
 * areas, as a list.
 */
import { isDeepStrictEqual } from 'node:util';
import { BadRequest, Forbidden } from '@feathersjs/errors';
import { isWithinLimits } from '../../src/core/lookups/setting-limits.ts';
import { isOperatorStaff } from '../../src/core/permissions/operator-staff.ts';
import { everywhere } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { storeFile } from '../records/files.ts';
import { isChanged, type Fields } from '../records/relations.ts';
import { removeUnused } from './documents/unused-files.ts';
import operator from './facility/operator.ts';
import timezone from './facility/timezone.ts';

/**
 * The session has just the user's id, so the email that decides this is looked up, and across all
 * facilities. Without such a user there is no email to check.
 */
const isOperator = (call: Call) =>
  isOperatorStaff(call.as(everywhere).list('users', { id: call.session.userId })[0]?.email);

/** Settings that only the operator changes. */
const operators = ['general.featureFlags', 'general.location.timezone'];

/** Whether each part of a setting is still of its kind: the server relies on them. */
const isAlike = (before: unknown, after: unknown) =>
  before === null ||
  after === null ||
  (typeof before === typeof after && Array.isArray(before) === Array.isArray(after));

const facility = {
  records: {
    facilities: {
      rule(call, before, after) {
        const { session } = call;
        if (session.isServer) return;
        // The operator passes this check but not the next one: also for them, the facility has to
        // be the current one.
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
          // Runs while the facility still names the old file, which is the one use that
          // `removeUnused` allows. Without a logo so far, it does nothing.
          removeUnused(call, logoFileId);
          call.patch('facilities', id, { logoFileId: storeFile(call, url, filename).id });
        },
      },
      instead: {
        removeFile(call, { fileId }: { fileId: string }, { id }) {
          // The filter ties the file to this facility's logo, so that the id of some other file
          // can't be sent here to have it removed.
          const facility = call.get('facilities', id, { logoFileId: fileId });
          removeUnused(call, fileId);
          return call.patch('facilities', facility.id, { logoFileId: null });
        },
      },
    },
    facilitySettings: {
      fixed: ['code'],
      rule({ session }, before, setting) {
        const { code, jsonValue: after } = setting;
        // A setting that is only now being created has nothing to be compared with.
        if (session.isServer || !before) return;
        if (operators.includes(code)) throw new Forbidden('Only the operator can change this');
        const stored: Fields = before.jsonValue ?? {};
        const isSetting = after && typeof after === 'object' && !Array.isArray(after);
        // Parts that are stored have to keep their kind: where `{ value: 3 }` is stored, `{ value:
        // '3' }` is refused. Null may replace a value and be replaced, as `enabledOn` needs for
        // switching on and off. Names that are not stored yet are not checked here.
        if (
          !isSetting ||
          !Object.entries(after).every(([name, value]) => !(name in stored) || isAlike(stored[name], value))
        )
          throw new BadRequest('Invalid setting');
        // Limits apply to what really changes, so a stored value that is sent back as it was can't
        // block the rest. Lists and objects arrive as new ones, hence the deep comparison.
        const changed = Object.entries(after).filter(([name, value]) => !isDeepStrictEqual(stored[name], value));
        if (!isWithinLimits(Object.fromEntries(changed))) throw new BadRequest('This number is too small or too large');
        // parts that were not sent stay: without its place, a geofence would keep everybody out
        setting.jsonValue = { ...stored, ...after };
        // an alert that is on has the time of its latest change
        if (code.startsWith('notification.') && stored.enabledOn && after.enabledOn)
          setting.jsonValue.enabledOn = new Date().toISOString();
      },
    },
    diets: { defaults: { archived: false } },
    roles: { defaults: { geofence: false } },
  },
} satisfies Area;

export default [operator, timezone, facility];
