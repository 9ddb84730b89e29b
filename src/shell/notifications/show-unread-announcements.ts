import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { Actions, ofType } from '@ngrx/effects';
import { ROUTER_NAVIGATED } from '@ngrx/router-store';
import { Store } from '@ngrx/store';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { UnsavedInput } from '../../core/device/unsaved-input';
import { actionTypes } from '../../data/entities/action-types';
import { UserSelectors } from '../../data/session/user.state';
import { AnnouncementsSelectors } from '../../store/communication/announcements';
import { BEHIND_LIST } from '../../ui/overlay/behind-list';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { ReleaseNotes } from '../layout/release-notes';

/** Milliseconds without a keystroke after which a user is no longer typing. */
const PAUSE = 3000;
const INITIALIZED = '[Initialization] Get Initialization Data Success';

/**
 * Shows unread announcements above the page: when the facility opens, when the app returns to the foreground, after a
 * lost connection, and when a new or corrected announcement arrives. After an update, the release notes follow the first
 * ones. Call it in the frame behind the sign-in.
 */
export function showUnreadAnnouncements() {
  const store = inject(Store);
  const overlays = inject(OverlayService);
  const notes = inject(ReleaseNotes);
  const unread = store.selectSignal(AnnouncementsSelectors.selectAnnouncementsCards);
  const facilityId = store.selectSignal(UserSelectors.selectFacilityId);
  const isTyping = typingHere();
  let later: ReturnType<typeof setTimeout>;
  let greetedIn: string | null = null;
  let hasNewVersion = false;
  /** The acknowledgements that the user was asked for. A corrected announcement has a new one. */
  let asked: readonly unknown[] = [];
  const destroyed = inject(DestroyRef);
  const show = async () => {
    clearTimeout(later);
    if (!unread().length && !hasNewVersion) return;
    if (isTyping()) {
      later = setTimeout(show, PAUSE);
      return;
    }
    const showNotes = hasNewVersion;
    hasNewVersion = false;
    asked = unread().map(({ acknowledgementId }) => acknowledgementId);
    const load = () => import('../../features/communication/unread-announcements.modal');
    if (unread().length) await overlays.showModalSingleton(load, {}, { cssClass: 'stacked', anywhere: true });
    // signing out closes the announcements, too
    if (showNotes && !destroyed.destroyed && greetedIn === facilityId()) await notes.show('automatic');
  };

  /** What was put off doesn't come back because of a change that doesn't concern the user. */
  const showNews = () => {
    if (unread().some(({ acknowledgementId }) => !asked.includes(acknowledgementId))) void show();
  };

  destroyed.onDestroy(() => clearTimeout(later));
  const on = (type: string, react: () => void) =>
    inject(Actions).pipe(ofType(type), takeUntilDestroyed(destroyed)).subscribe(react);
  const greet = () => {
    if (greetedIn === facilityId()) return;
    greetedIn = facilityId();
    hasNewVersion = notes.takeDue();
    void show();
  };
  // not before the first page is there: the change of pages would close it
  if (!inject(Router).currentNavigation()) greet();
  on(ROUTER_NAVIGATED, greet);
  // after the records have reached the store
  on(INITIALIZED, () => greetedIn === facilityId() && queueMicrotask(show));
  on(actionTypes.announcements.created, showNews);
  on(actionTypes.announcements.patched, showNews);
  onAppResume(show);
}

/** Whether an announcement would come between the user and what they are typing. */
function typingHere() {
  const unsaved = inject(UnsavedInput);
  let last = -Infinity;
  const remember = () => (last = performance.now());
  document.addEventListener('input', remember, true);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('input', remember, true));
  // what was left unfinished on another page must not hold them back for good
  const isWriting = () => !!document.activeElement?.closest('textarea')?.value;
  // it would open behind the list, and a tap on "Confirm" would choose what lies above
  const isChoosing = () => !!document.querySelector(BEHIND_LIST);
  return () => unsaved.lostWith('page').length > 0 || isWriting() || isChoosing() || performance.now() - last < PAUSE;
}

function onAppResume(callback: () => void) {
  const phone = inject(PhoneBridge);
  const destroyed = inject(DestroyRef);
  if (phone.platform !== 'web') {
    const listener = phone.app().then(({ App }) => App.addListener('resume', callback));
    destroyed.onDestroy(() => void listener.then((one) => one.remove()));
    return;
  }
  const look = () => document.hidden || callback();
  document.addEventListener('visibilitychange', look);
  destroyed.onDestroy(() => document.removeEventListener('visibilitychange', look));
}
