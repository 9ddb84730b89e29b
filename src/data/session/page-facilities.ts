import { inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { LoginData, UserSelectors } from './user.state';

/** Who had a page open, and in which facility. */
interface Visit {
  userId: string;
  facilityId: string;
}

const pathOf = (url: string) => url.split(/[?#]/)[0]!;

/**
 * Remembers in which facility each page was open. "Back" leads to the page that was left: the same one of another facility
 * looks alike, and what is written there is read by others.
 */
@Injectable({ providedIn: 'root' })
export class PageFacilities {
  private readonly router = inject(Router);
  private readonly session = inject(Store).selectSignal(UserSelectors.selectUserState);
  /** The browser keeps it with each page of its history, also when the app starts again. */
  private readonly atStart = (history.state as { visit?: Visit } | null)?.visit;
  /** The phone app goes back through Ionic's own list, which has each page once. */
  private readonly latest = new Map<string, Visit>();
  private isPhoneBack = false;

  constructor() {
    this.router.events.subscribe((event) => {
      const { user, facilityId } = this.session();
      if (!(event instanceof NavigationEnd) || !user || !facilityId) return;
      const visit: Visit = { userId: user.id, facilityId };
      history.replaceState({ ...history.state, visit }, '');
      this.latest.set(pathOf(event.urlAfterRedirects), visit);
    });
  }

  /** The other facility in which the user has left a page that "Back" leads to, if there is one. */
  toReturnTo(url: string) {
    const { trigger, extras } = this.router.currentNavigation()!;
    const visit = this.isPhoneBack
      ? this.latest.get(pathOf(url))
      : trigger === 'popstate' && (extras.state?.['visit'] as Visit | undefined);
    const { user, facilityId, facilityList } = this.session();
    const isElsewhere = visit && visit.userId === user?.id && visit.facilityId !== facilityId;
    return isElsewhere ? facilityList.find(({ id }) => id === visit.facilityId)?.id : undefined;
  }

  /** Call it with what the "Back" button of a phone does. */
  async phoneBack(goBack: () => Promise<boolean>) {
    this.isPhoneBack = true;
    return goBack().finally(() => (this.isPhoneBack = false));
  }

  /**
   * The same for a "Back" that has started the app again, as after an address was typed. The session resumes in the facility
   * that was used last.
   */
  toReturnToAtStart({ user, facilityUser, facilityList }: LoginData) {
    const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
    const visit = this.atStart;
    const isBack = !this.router.navigated && start?.type === 'back_forward' && visit?.userId === user.id;
    if (!isBack || visit.facilityId === facilityUser.facilityId) return undefined;
    return facilityList.find(({ id }) => id === visit.facilityId)?.id;
  }

  /** Where this page was open before the app has started again, if that was in another facility. */
  leftAtStart(): Visit | undefined {
    const isStart = !this.router.navigated;
    return isStart && this.atStart?.facilityId !== this.session().facilityId ? this.atStart : undefined;
  }
}
