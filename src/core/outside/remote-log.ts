import { appInfo } from '../device/app-info';
import { LoggerConfig, LogLevel, LogRecord, LogTransport } from '../logging/config';
import { Later } from '../logging/later';
import { logger } from '../logging/logger';
import { maskText } from '../logging/masker';
import { outline } from './outline';

export interface RemoteLogClient {
  /** Rejects if the record could not be delivered. */
  log(message: string, level: LogLevel, context: object): Promise<unknown>;
}

/** Marks the report of a failed delivery, so that it isn't reported again. */
const SENTINEL = 'REMOTE_LOG_SENTINEL';

/** How the different browsers report a lost connection. */
const OFFLINE = /failed to fetch|networkerror|load failed/i;

/** Sends every record to the log service, without the contents of residents' records, with the current URL and the device. */
export class RemoteLogTransport extends LogTransport {
  private readonly client: Later<RemoteLogClient>;

  constructor(connect: () => Promise<RemoteLogClient>) {
    super();
    this.client = new Later(connect);
  }

  log(level: LogLevel, message: string, record: LogRecord) {
    const metadata = outline(record.metadata);
    const currentUrl = outline(maskText(location.href), 'currentUrl');
    const context = { ...record, metadata, currentUrl, appInfo };
    this.client.do(async (client) => {
      try {
        await client.log(message, level, context);
      } catch (error) {
        const isReport = (record.metadata as { SENTINEL?: string })?.SENTINEL === SENTINEL;
        if (isReport || LoggerConfig.activeEnvironment === 'develop' || OFFLINE.test(String(error))) return;
        logger.error('Failed to send to the remote log', { error, level, message, SENTINEL });
      }
    });
  }
}
