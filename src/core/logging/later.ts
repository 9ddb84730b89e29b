const whenIdle = (work: () => void) =>
  'requestIdleCallback' in window ? requestIdleCallback(work, { timeout: 2000 }) : setTimeout(work, 500);

/** Loads something that the first page doesn't need. It is loaded when there is work for it and the browser is idle. */
export class Later<Thing> {
  private thing?: Thing;
  /**
   * Calls that are waiting. The list is limited, because a device may stay offline; it keeps the first ones, which show
   * how a problem began.
   */
  private waiting: ((thing: Thing) => void)[] = [];
  private asked = false;

  constructor(
    private readonly load: () => Promise<Thing>,
    private readonly limit = 500,
  ) {}

  do(work: (thing: Thing) => void) {
    if (this.thing) return work(this.thing);
    if (this.waiting.length < this.limit) this.waiting.push(work);
    if (!this.asked) whenIdle(() => this.fetch(5000));
    this.asked = true;
  }

  private async fetch(pause: number) {
    try {
      this.thing = await this.load();
    } catch {
      setTimeout(() => this.fetch(pause * 2), pause);
      return;
    }
    for (const work of this.waiting.splice(0)) work(this.thing);
  }
}
