import { inject, Injectable, Signal, Type } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationEnd, NavigationExtras, Router } from '@angular/router';
import { filter, map } from 'rxjs';

/** Answers questions about the current URL, for back buttons and tabs. */
@Injectable({ providedIn: 'root' })
export class RouterUtilityService {
  private readonly router = inject(Router);

  navigate(commands: readonly unknown[], extras?: NavigationExtras) {
    void this.router.navigate(commands, extras);
  }

  getUrl() {
    return this.router.url;
  }

  /** The URL's path, without query and fragment. */
  getPath() {
    return this.router.url.replace(/[?#].*/, '');
  }

  getQueryParam(name: string): string | undefined {
    return this.router.routerState.snapshot.root.queryParams[name];
  }

  getLastPathSegment() {
    return this.getPath().split('/').at(-1)!;
  }

  /** The target of a back button without history: this many levels up. */
  getPreviousRoute(levels = 1) {
    return `/${this.getPath().split('/').slice(1, -levels).join('/')}`;
  }

  /**
   * The tab whose page is shown. While a page is open that is no tab, it stays the last one. Call it in a constructor.
   */
  watchRouteChanges<Tab extends { component: Type<unknown> }>(tabs: readonly Tab[]): Signal<Tab> {
    const current = () => {
      const page = innermost(this.router.routerState.root).component;
      return tabs.find(({ component }) => component === page);
    };
    const changes = this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(current),
      filter((tab) => !!tab),
    );
    return toSignal(changes, { initialValue: current() ?? tabs[0]! });
  }
}

const innermost = (route: ActivatedRoute): ActivatedRoute => (route.firstChild ? innermost(route.firstChild) : route);
