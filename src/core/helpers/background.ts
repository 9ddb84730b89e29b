import { logger } from '../logging/logger';

/** Work that nobody waits for. It starts after the present task, and its failure goes into the log, under the label. */
export function runInBackground(label: string, work: () => unknown): void {
  setTimeout(async () => {
    try {
      await work();
    } catch (error) {
      logger.error('Error in background task', { msg: label, error });
    }
  });
}
