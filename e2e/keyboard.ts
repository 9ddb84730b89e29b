import { expect, type Locator, type Page } from '@playwright/test';

/** For who has no mouse: what is used is reached with Tab, and after every step something has the focus. */
export class Keyboard {
  constructor(private readonly page: Page) {}

  /** To what is `most` stops away at the most. */
  async reach(target: Locator, { most = 40, back = false } = {}) {
    await expect(target).toBeVisible();
    for (let stops = 0; !(await target.evaluate((one) => one === document.activeElement)); stops++) {
      expect(stops, `stops before ${target}, now at ${await this.place()}`).toBeLessThan(most);
      await this.page.keyboard.press(back ? 'Shift+Tab' : 'Tab');
    }
  }

  async use(target: Locator, options?: { most?: number; back?: boolean }) {
    await this.reach(target, options);
    await this.page.keyboard.press('Enter');
    await this.expectFocus();
  }

  async write(field: Locator, text: string) {
    await this.reach(field);
    await this.page.keyboard.type(text);
  }

  /** From an open menu. */
  async choose(option: string) {
    const item = this.page.getByRole('menuitem', { name: option });
    await expect(async () => {
      await this.page.keyboard.press('ArrowDown');
      await expect(item).toBeFocused({ timeout: 100 });
    }).toPass();
    await this.page.keyboard.press('Enter');
    await this.expectFocus();
  }

  /** Something that can be seen has it, also when all that follows a step is over. */
  async expectFocus() {
    await expect(this.page.locator('ion-loading')).toHaveCount(0);
    await this.page.waitForTimeout(300);
    await expect.poll(() => this.place()).not.toBe('nowhere');
  }

  place() {
    return this.page.evaluate(() => {
      const one = document.activeElement;
      const isSeen = one && one !== document.body && one.checkVisibility({ visibilityProperty: true });
      return isSeen ? `${one.tagName} ${one.getAttribute('aria-label') ?? one.textContent.trim()}` : 'nowhere';
    });
  }
}
