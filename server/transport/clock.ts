import { everywhere, serverIn } from '../records/access.ts';
import { areas, runOnTime } from '../records/areas.ts';
import type { Work } from '../records/service.ts';
import type { Settings } from '../settings.ts';

const minute = 60_000;

/** Runs the timed work of all areas. A failure in one facility does not stop the others. */
export function startClock(work: Work, log: Settings['log']) {
  const tick = () => {
    const facilities = work(everywhere, {}, (call) => call.list('facilities'));
    for (const area of areas.filter(({ everyMinute, everyDay }) => everyMinute ?? everyDay))
      for (const { id, orgId } of facilities)
        try {
          work(serverIn(orgId, id), {}, (call) => runOnTime(call, area));
        } catch (error) {
          log(`The clock of ${id} failed: ${(error as Error).stack}`);
        }
  };
  tick();
  const timer = setInterval(tick, minute);
  return () => clearInterval(timer);
}
