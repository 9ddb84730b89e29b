import { afterNextRender, Component, inject, Injector } from '@angular/core';
import { ActivatedRouteSnapshot, NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { filter } from 'rxjs';
import { hideSplash, setSplashText } from './startup/splash';

@Component({
  selector: 'vrm-app-root',
  imports: [RouterOutlet],
  template: `<router-outlet />`,
})
export class AppRoot {
  constructor() {
    const router = inject(Router);
    const injector = inject(Injector);
    setSplashText('Loading page...');
    router.events.pipe(filter((event) => event instanceof NavigationEnd)).subscribe(() => {
      // on the root element, so that overlays get the area's colors, too
      document.documentElement.dataset['area'] = themeOf(router.routerState.snapshot.root);
      hideSplash();
    });
    // the app's global listeners start after the first page is visible
    afterNextRender(async () => (await import('./startup/listeners')).listen(injector));
  }
}

/** The theme of the deepest route that has one. */
function themeOf(root: ActivatedRouteSnapshot) {
  let theme = 'dashboard';
  for (let route: ActivatedRouteSnapshot | null = root; route; route = route.firstChild)
    theme = route.data['theme'] ?? theme;
  return theme;
}
