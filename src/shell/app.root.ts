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
      // on the root element, so that overlays have the colours of the area too
      document.documentElement.dataset['area'] = themeOf(router.routerState.snapshot.root);
      hideSplash();
    });
    // what the whole app listens to waits until the first page is on the screen
    afterNextRender(async () => (await import('./startup/listeners')).listen(injector));
  }
}

/** The deepest route that names a theme decides. */
function themeOf(root: ActivatedRouteSnapshot) {
  let theme = 'dashboard';
  for (let route: ActivatedRouteSnapshot | null = root; route; route = route.firstChild)
    theme = route.data['theme'] ?? theme;
  return theme;
}
