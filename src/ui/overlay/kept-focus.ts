import { afterEveryRender, Injectable } from '@angular/core';

/** What takes the focus when it opens. */
const TAKING = 'ion-modal, ion-popover, ion-loading';
/** What opens above pages. On wide windows the main menu is beside them. */
const ABOVE = `${TAKING}, ion-menu:not(.menu-pane-visible), ion-toast, .cdk-overlay-pane`;
const PAGE = '.ion-page';
/** What is worth to be read as a whole. */
const GROUPS = 'li, section, fieldset, footer, .card, [role="listitem"], [role="row"]';
const CONTROLS = 'a, button, input, select, textarea, [tabindex]';
/** On phones, the focus opens a keyboard for these. */
const TYPED = 'input:not([type="checkbox"], [type="radio"]), textarea, [contenteditable]';
/** Milliseconds. Most buttons are disabled only while their request is on its way. */
const PATIENCE = 1000;
const CLOSED = [
  'ionDidClose',
  'ionModalDidDismiss',
  'ionPopoverDidDismiss',
  'ionLoadingDidDismiss',
  'ionToastDidDismiss',
];

const isShown = (element: Element) =>
  element.isConnected && element.getClientRects().length > 0 && getComputedStyle(element).visibility === 'visible';

const canBeRead = (element: Element) => isShown(element) && !!element.textContent.trim();

const layerOf = (element: Element) => element.closest(ABOVE) ?? element.closest(PAGE) ?? document.body;

/** Where the focus was. It can be found again when the element is gone. */
class Place {
  private readonly layer: Element;
  private readonly around: { inner: Element; neighbors: (Element | null)[]; outer: Element }[] = [];
  readonly isOnPage: boolean;

  constructor(readonly element: HTMLElement) {
    this.layer = layerOf(element);
    this.isOnPage = this.layer.matches(PAGE);
    for (let inner: Element = element; inner.parentElement && inner.parentElement !== this.layer;) {
      const { nextElementSibling, previousElementSibling, parentElement } = inner;
      this.around.push({ inner, neighbors: [nextElementSibling, previousElementSibling], outer: parentElement });
      inner = parentElement;
    }
  }

  /**
   * The element, or the row after or before the one that it was in, or what these rows are in, or the heading. Never another
   * control: who presses Enter twice would do something else with it.
   */
  find(): HTMLElement | undefined {
    if (isShown(this.element) && !this.element.matches(':disabled')) return this.element;
    for (const { inner, neighbors, outer } of this.around) {
      const rows = isShown(inner) ? [] : neighbors.filter((one) => one?.tagName === inner.tagName);
      if (outer.matches(GROUPS)) rows.push(outer);
      const near = rows.find((one) => one && canBeRead(one) && !one.matches(CONTROLS));
      if (near) return near as HTMLElement;
    }
    return [...this.layer.querySelectorAll<HTMLElement>('h1, h2')].find(canBeRead);
  }
}

/**
 * Keeps the focus from getting lost when what had it closes, is removed, moved or disabled for a moment: then who uses a
 * keyboard or a screen reader would start again at the top.
 */
@Injectable({ providedIn: 'root' })
export class KeptFocus {
  /** The latest place in each page and in what is above them. The last one is the current one. */
  private readonly places = new Map<Element, Place>();
  private disabled?: Element;
  /** By a click beside all controls, or with Tab into the browser's own ones. */
  private hasLeft = false;

  constructor() {
    const leave = ({ target }: Event) => (this.hasLeft = !this.latest?.element.contains(target as Node));
    document.addEventListener('pointerdown', leave, true);
    document.addEventListener('keydown', ({ key }) => (this.hasLeft ||= key === 'Tab'), true);
    document.addEventListener('focusin', ({ target }) => this.remember(target as HTMLElement));
    // they are removed after they have said so
    for (const event of CLOSED) document.addEventListener(event, () => setTimeout(() => this.keep()));
    // the last Tab in an open menu would leave it, and Ionic would send it back to the last button
    const cover = (isCovered: boolean) => () =>
      document
        .querySelectorAll('ion-router-outlet#main-content')
        .forEach((page) => ((page as HTMLElement).inert = isCovered));
    document.addEventListener('ionWillOpen', cover(true));
    document.addEventListener('ionDidClose', cover(false));
    afterEveryRender({ read: () => this.keep() });
  }

  /** A page has opened: its heading gets the focus. After "Back" it is what had it before, such as the link that was used. */
  async enter(frame: Element) {
    // Ionic shows the page a moment after it has said so
    await new Promise((resolve) => requestAnimationFrame(resolve));
    const page = frame.closest<HTMLElement>(PAGE);
    const heading = frame.querySelector('h1');
    const current = document.activeElement as HTMLElement;
    // after a reload, browsers begin at the top by themselves
    if (!page || !heading || !isShown(heading) || !navigator.userActivation?.hasBeenActive) return;
    if (page.contains(current) && isShown(current)) return;
    const before = this.places.get(page)?.find();
    const target = before && !before.matches(TYPED) ? before : heading;
    if (!current.closest(ABOVE) || !isShown(current)) return this.focus(target);
    // gets it when what is above has closed
    this.remember(target);
    this.remember(current);
  }

  private get latest() {
    return [...this.places.values()].at(-1);
  }

  private remember(element: HTMLElement) {
    const layer = layerOf(element);
    this.disabled = undefined;
    this.hasLeft = false;
    this.places.delete(layer);
    this.places.set(layer, new Place(element));
    for (const other of this.places.keys()) if (!other.isConnected) this.places.delete(other);
  }

  private keep(isPatient = true) {
    const current = document.activeElement;
    const latest = this.latest?.element;
    const isDisabled = !!latest?.matches(':disabled');
    if (isDisabled && latest !== this.disabled) {
      this.disabled = latest;
      setTimeout(() => this.keep(false), PATIENCE);
    }
    if (current && current !== document.body && (isPatient || !isDisabled)) return;
    if (latest && isShown(latest)) {
      if (this.hasLeft || (isDisabled && isPatient)) return;
      if (!isDisabled) {
        const above = [...document.querySelectorAll(TAKING)].at(-1);
        // it was disabled for a moment, or was moved and may be out of view
        if (!above || above.contains(latest)) this.focus(latest, false);
        return;
      }
    }
    for (const place of [...this.places.values()].reverse()) {
      const target = place.find();
      if (target) return this.focus(target);
      // the next page takes the focus when it opens
      if (place.isOnPage) return;
    }
  }

  private focus(place: HTMLElement, preventScroll = true) {
    // Ionic's buttons have the real one in them
    const target = place.shadowRoot?.querySelector<HTMLElement>('button') ?? place;
    if (!target.matches(CONTROLS)) {
      target.tabIndex = -1;
      target.addEventListener('blur', () => target.removeAttribute('tabindex'), { once: true });
    }
    // pages keep their place
    target.focus({ preventScroll });
  }
}
