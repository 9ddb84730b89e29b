/*
 * Checks that the tab stop follows the content as a button appears, is enabled or is disabled. The
 * schema lets `ion-content` be used here without its real component.
 */
import { Component, CUSTOM_ELEMENTS_SCHEMA, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ScrollByKeyboard } from './scroll-by-keyboard';

const scroller = document.createElement('main');

@Component({
  imports: [ScrollByKeyboard],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <ion-content [getScrollElement]="find">
      <p>A long text</p>
      @if (button(); as state) {
        <button [disabled]="state === 'disabled'">More</button>
      }
    </ion-content>
  `,
})
class Page {
  /**
   * Hands the directive a detached element as the scroller, which the test can inspect directly.
   */
  readonly find = async () => scroller;
  readonly button = signal<'' | 'disabled' | 'enabled'>('');
}

it('the Tab key stops at the content itself only while there is nothing in it to press', async () => {
  const fixture = TestBed.createComponent(Page);
  for (const [button, tabIndex] of [
    ['', 0],
    ['enabled', -1],
    ['disabled', 0],
  ] as const) {
    fixture.componentInstance.button.set(button);
    // Waits for the asynchronous scroller lookup and the render that updates `tabIndex`.
    await fixture.whenStable();
    expect(scroller.tabIndex).toBe(tabIndex);
  }
});
