import { ServerError } from './service';

/** While the line is known to be down, nobody waits long for a call that was not even sent. */
const UNSENT_PATIENCE = 4000;
const ANSWER_PATIENCE = 20_000;
const REPORT_PATIENCE = 30_000;

/**
 * One call on its way. It is sent once or not at all, and it always ends: with the answer, or with an error that says
 * whether the server may have heard it. The socket by itself would keep what is asked while it is offline and send it
 * later, when the user was told long ago that it failed.
 */
export class Call {
  readonly answer: Promise<unknown>;
  isSent = false;
  private isHurried = false;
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
    this.wait(this.patience);
  }

  private get patience() {
    return this.path === 'reports' ? REPORT_PATIENCE : ANSWER_PATIENCE;
  }

  private wait(time: number) {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.lose(), time);
  }

  send(emit: (method: string, path: string, ...rest: unknown[]) => unknown) {
    this.isSent = true;
    this.wait(this.patience);
    void emit(this.method, this.path, ...this.args, this.end);
  }

  /** Every failed attempt to connect calls this; only the first may set the clock, or it would never run out. */
  hurry() {
    if (this.isSent || this.isHurried) return;
    this.isHurried = true;
    this.wait(UNSENT_PATIENCE);
  }

  lose() {
    this.end(this.isSent ? this.noAnswer() : noConnection());
  }

  private noAnswer(): ServerError {
    const { method, path, patience: timeout } = this;
    const message = `The server did not respond (${method} ${path}).`;
    return { name: 'Timeout', className: 'timeout', code: 408, message, data: { timeout, method, path } };
  }
}

const noConnection = (): ServerError => ({
  name: 'NoConnection',
  className: 'no-connection',
  code: 503,
  message: 'No connection to the server. Nothing was changed.',
});
