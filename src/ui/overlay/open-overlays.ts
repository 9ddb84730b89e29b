import { inject, Type } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { beforeRouter } from './back-button';
import { pageOf } from './page-of';
import type { VerimoModal } from './verimo-modal';

/** The page's position in the history of its tab. Not every browser tells. */
const place = () =>
  (globalThis as { navigation?: { currentEntry?: { index: number } } }).navigation?.currentEntry?.index;

/**
 * The open modals and popovers in their order. Back and Escape close the topmost one, and leaving the page closes them
 * all, so that none stays open above a page that it doesn't belong to.
 */
export class OpenOverlays {
  private all: VerimoModal<any>[] = [];
  /** The history position of the current page. */
  private home = place();
  private isReturning = false;
  private hasPageBefore = false;

  constructor() {
    beforeRouter((event) => this.keepPage(event));
    // Ionic would close a modal together with an open select list above it
    document.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape' || !this.all.length) return;
      event.stopImmediatePropagation();
      if (!event.defaultPrevented) this.leaveTop();
    });
    // Ionic reports the Back button of Android phones with this event
    document.addEventListener('ionBackButton', (event) => {
      if (this.all.length) (event as CustomEvent).detail.register(1000, () => this.leaveTop());
    });
    this.followRouter(inject(Router));
  }

  top(kind?: VerimoModal['kind']) {
    return this.all.findLast((overlay) => !kind || overlay.kind === kind);
  }

  shows(component: Type<unknown>) {
    return this.all.some((overlay) => overlay.component === component);
  }

  /** Returns a function that removes it again. */
  add(overlay: VerimoModal<any>) {
    this.keepTab();
    this.all.push(overlay);
    return () => {
      this.all = this.all.filter((other) => other !== overlay);
    };
  }

  closeAll(overlays = this.all) {
    for (const overlay of overlays.toReversed()) overlay.close();
  }

  /**
   * On the first page of a tab, Back would leave the app and lose everything that was typed. So that page gets two
   * history entries.
   */
  private keepTab() {
    if (place() ?? this.hasPageBefore) return;
    this.hasPageBefore = true;
    history.pushState(history.state, '');
    this.home = place();
  }

  private leaveTop() {
    // wait for the loading overlay to close
    if (!document.querySelector('ion-loading')) this.top()?.leave();
  }

  /** The browser has already gone back. This goes forward again before the router notices. */
  private keepPage(event: Event) {
    // not a number if the browser doesn't tell: then it was one step back
    const away = Number(this.home) - Number(place());
    const hasReturned = this.isReturning && !away;
    if (!hasReturned && !this.all.length) return;
    event.stopImmediatePropagation();
    this.isReturning = !hasReturned;
    if (hasReturned) return;
    history.go(away || 1);
    this.leaveTop();
  }

  private followRouter(router: Router) {
    let leaving = { page: pageOf(router.url), overlays: this.all };
    router.events.subscribe((event) => {
      if (event instanceof NavigationStart) {
        leaving = { page: pageOf(router.url), overlays: [...this.all] };
        this.hasPageBefore ||= router.navigated && !router.currentNavigation()?.extras.replaceUrl;
      }
      if (!(event instanceof NavigationEnd)) return;
      this.home = place();
      if (pageOf(event.urlAfterRedirects) !== leaving.page)
        this.closeAll(leaving.overlays.filter(({ stays }) => !stays));
    });
  }
}
