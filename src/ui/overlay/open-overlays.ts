import { inject, Type } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { beforeRouter } from './back-button';
import type { VerimoModal } from './verimo-modal';

/** Another resident makes another page, also where only the query names him: a question about one is none about the next. */
function pageOf(url: string) {
  const [path, query] = url.split(/[?#]/);
  return `${path} ${new URLSearchParams(query).get('residentId')}`;
}

/** Where the page stands in the history of its tab. Not every browser tells. */
const place = () =>
  (globalThis as { navigation?: { currentEntry?: { index: number } } }).navigation?.currentEntry?.index;

/**
 * The modals and popovers that are open, in their order. None of them is left behind above a page that it does not
 * belong to: the Back button and Escape close the topmost one first, and another page closes them all.
 */
export class OpenOverlays {
  private all: VerimoModal<any>[] = [];
  /** The place in the history to which the page belongs that is in sight. */
  private home = place();
  private isReturning = false;
  private hasPageBefore = false;

  constructor() {
    beforeRouter((event) => this.keepPage(event));
    // Ionic would close a modal together with an open list of choices above it
    document.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape' || !this.all.length) return;
      event.stopImmediatePropagation();
      if (!event.defaultPrevented) this.leaveTop();
    });
    // the button of an Android phone, where Ionic listens to it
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

  /** Returns what takes it off again. */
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

  /** On the first page of a tab, Back would leave the app, with all that is typed in it. So that page gets two places. */
  private keepTab() {
    if (place() ?? this.hasPageBefore) return;
    this.hasPageBefore = true;
    history.pushState(history.state, '');
    this.home = place();
  }

  private leaveTop() {
    // what is on its way has to arrive first
    if (!document.querySelector('ion-loading')) this.top()?.leave();
  }

  /** The browser has gone back already: it goes forward again, and the router never learns of it. */
  private keepPage(event: Event) {
    // not a number where the browser does not tell: then it was one step back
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
