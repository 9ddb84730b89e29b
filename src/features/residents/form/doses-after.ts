import { inject } from '@angular/core';
import { counted } from '../../../core/helpers/plural';
import { ServiceClient } from '../../../data/server/service';

/**
 * Says how many recorded doses are deleted when a resident leaves at a time in the past. Empty if there are none. Call it
 * in an injection context.
 */
export function dosesAfter() {
  const client = inject(ServiceClient);
  const count = async (path: string, query: object) =>
    ((await client.service(path).find({ query: { ...query, $limit: 0 } })) as { total: number }).total;
  return async (residentId: string, moment: string) => {
    const later = { $gt: moment };
    const given = { residentId, state: { $in: ['pass', 'omit'] }, performedAt: later };
    try {
      const counts = [
        count('medication-mars', { ...given, 'medicationTask.scheduledFor': later }),
        count('prns', { residentId, givenAt: later }),
      ];
      const total = (await Promise.all(counts)).reduce((sum, one) => sum + one);
      return total && `${counted(total, 'recorded dose')} since then will be deleted.`;
    } catch {
      return 'Recorded doses since then will be deleted. They could not be counted.';
    }
  };
}
