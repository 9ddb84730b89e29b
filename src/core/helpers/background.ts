import { logger } from '../logging/logger';

/** Runs work that nobody waits for, after the current task. A failure is logged under the label. */
export function runInBackground(label: string, work: () => unknown): void {
  setTimeout(async () => {
    try {
      await work();
    } catch (error) {
      logger.error('Error in background task', { msg: label, error });
    }
  });
}
