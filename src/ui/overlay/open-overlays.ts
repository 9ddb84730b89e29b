import { inject, Type } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { UnsavedInput } from '../../core/device/unsaved-input';
import { beforeRouter } from './back-button';
import { BEHIND_LIST } from './behind-list';
import { OverlayService } from './overlay.service';
import { pageOf } from './page-of';
import { DOUBLE_TAP, ignoreSecondTaps } from './second-taps';
import type { VerimoModal } from './verimo-modal';

interface Visited {
  index: number;
  sameDocument: boolean;
}
/** The history of the tab. Not every browser tells. */
const visited = () =>
  (globalThis as { navigation?: { currentEntry?: Visited; entries(): readonly Visited[] } }).navigation;
/** The page's position in it. */
const place = () => visited()?.currentEntry?.index;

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
  private readonly taps = ignoreSecondTaps();
  private readonly overlay = inject(OverlayService);
  private readonly unsaved = inject(UnsavedInput);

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
      if (this.isCovered()) (event as CustomEvent).detail.register(1000, () => this.leaveTop());
    });
    this.followRouter(inject(Router));
  }

  top(kind?: VerimoModal['kind']) {
    return this.all.findLast((overlay) => !kind || overlay.kind === kind);
  }

  shows(component: Type<unknown>) {
    return this.all.some((overlay) => overlay.component === component);
  }

  /** Later, a form may open another one of its kind. */
  hasJustOpened(component: Type<unknown>) {
    return this.all.some((one) => one.component === component && performance.now() - one.openedAt < DOUBLE_TAP);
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
   * On the first page since the app has started, Back would leave the app and lose everything that was typed. So that page
   * gets two history entries.
   */
  private keepTab() {
    // a new entry would replace the one that the browser is returning to
    if (this.isReturning) return;
    const here = place();
    if (here === undefined ? this.hasPageBefore : visited()!.entries()[here - 1]?.sameDocument) return;
    this.hasPageBefore = true;
    history.pushState(history.state, '');
    this.home = place();
  }

  private leaveTop() {
    // a menu or a list of options is above everything, and closes by a tap beside it
    const aside = [...document.querySelectorAll<HTMLElement>(BEHIND_LIST)].at(-1);
    if (aside) aside.click();
    // wait for the loading overlay to close
    else if (!document.querySelector('ion-loading')) this.top()?.leave();
  }

  private isCovered() {
    return this.all.length > 0 || !!document.querySelector(BEHIND_LIST);
  }

  /**
   * The browser has already gone back. This goes forward again before the router notices, and stays there until the user
   * has answered: another "Back" could leave the app.
   */
  private keepPage(event: Event) {
    // not a number if the browser doesn't tell: then it was one step back
    const away = Number(this.home) - Number(place()) || 1;
    const hasReturned = this.isReturning && this.home === place();
    const isCovered = this.isCovered();
    if (!hasReturned && !isCovered && !this.unsaved.lostWith('page').length) return;
    event.stopImmediatePropagation();
    this.isReturning = !hasReturned;
    if (hasReturned) return;
    history.go(away);
    if (isCovered) this.leaveTop();
    else void this.overlay.mayLeave('page').then((mayLeave) => mayLeave && history.go(-away));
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
      if (pageOf(event.urlAfterRedirects) === leaving.page) return;
      this.taps.changed();
      this.closeAll(leaving.overlays.filter(({ stays }) => !stays));
    });
  }
}
