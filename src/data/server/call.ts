import { ServerError } from './service';

/** How long an unsent call waits while the connection is known to be lost. */
const UNSENT_PATIENCE = 4000;
const ANSWER_PATIENCE = 20_000;
const REPORT_PATIENCE = 30_000;
/** Signing in and changing a password have no id by which the server would know them again. */
const UNREPEATABLE = ['authentication', 'auth-management'];
/** A line that breaks again and again carries no long message to its end. */
const ATTEMPTS = 5;
/** Bytes per millisecond that even a slow line carries. */
const SLOWEST = 50;

/** Roughly the length of a message: only its texts can be long. */
const lengthOf = (value: unknown): number => {
  if (typeof value === 'string') return value.length;
  return value && typeof value === 'object' ? Object.values(value).reduce((sum, one) => sum + lengthOf(one), 0) : 0;
};

/**
 * One call to the server. It always ends: with the reply, or with an error that says whether the server may have received
 * it. If the connection is lost, it is sent again over the next one; the server carries out a write only once. The socket
 * alone would keep calls while offline and send them later, long after the user was told that they failed.
 */
export class Call {
  readonly answer: Promise<unknown>;
  /** Milliseconds that the message may need to arrive: files are long. */
  readonly timeOnLine: number;
  isSent = false;
  private attempts = 0;
  private isHurried = false;
  private readonly usual: number;
  private patience: number;
  private timer?: ReturnType<typeof setTimeout>;
  private end!: (error: unknown, reply?: unknown) => void;

  constructor(
    readonly method: string,
    readonly path: string,
    readonly args: readonly unknown[],
    private readonly ended: (call: Call) => void,
  ) {
    this.answer = new Promise((resolve, reject) => {
      this.end = (error, reply) => {
        clearTimeout(this.timer);
        this.ended(this);
        if (error) reject(error);
        else resolve(reply);
      };
    });
    this.timeOnLine = lengthOf(args) / SLOWEST;
    this.usual = path === 'reports' ? REPORT_PATIENCE : ANSWER_PATIENCE;
    this.patience = this.usual;
    this.wait(this.patience);
  }

  /** Whether the server may have received it, over this connection or an earlier one. */
  get wasSent() {
    return this.attempts > 0;
  }

  private wait(time: number) {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.lose(), time);
  }

  /** `delay` is the time that earlier messages on the line may still need. */
  send(delay: number, emit: (method: string, path: string, ...rest: unknown[]) => unknown) {
    this.isSent = true;
    this.attempts++;
    this.patience = this.usual + delay + this.timeOnLine;
    this.wait(this.patience);
    void emit(this.method, this.path, ...this.args, this.end);
  }

  /** Its response would come over a connection that is gone. */
  sendAgain() {
    if (!this.isSent) return;
    if (UNREPEATABLE.includes(this.path) || this.attempts === ATTEMPTS) return this.lose();
    this.isSent = this.isHurried = false;
    this.wait(this.patience);
  }

  /** Ends it in another way than by the server's answer. */
  settle(error: unknown, reply?: unknown) {
    this.end(error, reply);
  }

  /**
   * Shortens the wait of an unsent call. Every failed attempt to connect calls this, but only the first one sets the
   * timer, or it would never run out.
   */
  hurry() {
    if (this.isSent || this.isHurried) return;
    this.isHurried = true;
    this.wait(UNSENT_PATIENCE);
  }

  lose() {
    this.end(this.wasSent ? this.noAnswer() : noConnection());
  }

  noAnswer(): ServerError {
    const { method, path, patience: timeout } = this;
    const message = `The server did not respond (${method} ${path}).`;
    return { name: 'Timeout', className: 'timeout', code: 408, message, data: { timeout, method, path } };
  }
}

export const canceled = (): ServerError => ({
  name: 'Canceled',
  className: 'canceled',
  code: 499,
  message: 'The upload was canceled.',
});

const noConnection = (): ServerError => ({
  name: 'NoConnection',
  className: 'no-connection',
  code: 503,
  message: 'No connection to the server. Nothing was changed.',
});
