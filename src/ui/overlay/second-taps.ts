import { CLOSING } from './verimo-modal';

/** Milliseconds in which a second tap belongs to the first. */
export const DOUBLE_TAP = 500;
/** Pixels. */
const FINGER = 24;
/** What a tap can hit. A finger that has missed them all may try again at once. */
const CONTROLS = 'a, button, input, label, select, textarea, [role=combobox], [role=option], .cdk-overlay-backdrop';

interface Tap {
  event: PointerEvent;
  time: number;
  control?: Element | null;
  overlay: Element | null;
}

const controlOf = (target: Element) => {
  const found = target.closest(CONTROLS);
  // the browser reports a tap on a label once more for its field
  return found instanceof HTMLLabelElement ? (found.control ?? found) : found;
};

/**
 * A second tap in the same place belongs to the first, and must not hit what has come there in the meantime: the button
 * below a form that "Save" has closed, a dose behind a menu, or on the page of the resident who was tapped. What is closing
 * takes no taps at all. Call `changed` when another page has appeared.
 */
export function ignoreSecondTaps() {
  let last: Tap | undefined;
  /** What the user pressed with. Safari 18.2 calls it "mouse" in the click that follows a finger. */
  let pointer = 'mouse';
  /** When something has appeared in the place of the first tap. */
  let changedAt = -Infinity;
  const changed = () => void (changedAt = performance.now());
  const closed = ({ target }: Event) => {
    if (target === last?.overlay) changed();
  };
  for (const kind of ['Modal', 'Popover']) {
    document.addEventListener(`ion${kind}WillPresent`, changed);
    document.addEventListener(`ion${kind}DidDismiss`, closed);
  }
  /** Browsers recognize the double click of a mouse, but not the second tap of a finger. */
  const isSecond = ({ clientX, clientY, detail }: PointerEvent, { event }: Tap) =>
    pointer === 'mouse' ? detail > 1 : Math.hypot(clientX - event.clientX, clientY - event.clientY) < FINGER;
  const ignore = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const hear = (event: PointerEvent) => {
    const target = event.target as Element;
    const overlay = target.closest('ion-modal, ion-popover');
    if (overlay?.hasAttribute(CLOSING)) return ignore(event);
    // keys and scripts click, too, without a place
    if (!event.detail) return;
    const [time, control] = [performance.now(), controlOf(target)];
    const hitsOther = !!last?.control && last.control !== control && time - last.time < DOUBLE_TAP;
    if (last && isSecond(event, last) && (hitsOther || time - changedAt < DOUBLE_TAP)) ignore(event);
    else last = { event, time, control, overlay };
  };
  document.addEventListener('pointerdown', ({ pointerType }) => void (pointer = pointerType), true);
  document.addEventListener('click', hear as (event: Event) => void, true);
  return { changed };
}
