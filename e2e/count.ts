import type { Reporter, Suite } from '@playwright/test/reporter';

/** Closes the report with one line that says how many tests passed and failed. */
export default class Count implements Reporter {
  private suite?: Suite;

  onBegin(_: unknown, suite: Suite) {
    this.suite = suite;
  }

  onEnd() {
    const outcomes = this.suite?.allTests().map((test) => test.outcome()) ?? [];
    const count = (outcome: string) => outcomes.filter((one) => one === outcome).length;
    const skipped = count('skipped') ? `, ${count('skipped')} skipped` : '';
    // the report above names those that passed at the second try
    const passed = count('expected') + count('flaky');
    console.log(`\nBrowser: ${passed} passed, ${count('unexpected')} failed${skipped}`);
  }
}
