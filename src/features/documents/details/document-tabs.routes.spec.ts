/*
 * Checks that the guard of the form tab lets users with the feature through and sends others to
 * the info tab, with the query kept.
 */
import { TestBed } from '@angular/core/testing';
import { CanActivateFn, Router } from '@angular/router';
import { PermissionService } from '../../../store/session/permission.service';
import { documentTabs } from './document-tabs.routes';

it.each([
  [true, '/documents/overview/doc-details/d1/form?from=email', 'true'],
  [false, '/documents/overview/doc-details/d1/form?from=email', '/documents/overview/doc-details/d1/info?from=email'],
  [false, '/residents/form/documents/d1/form', '/residents/form/documents/d1/info'],
])('with the feature %s, %s leads to %s', (isOn, url, target) => {
  TestBed.configureTestingModule({
    providers: [{ provide: PermissionService, useValue: { hasFeatureFlags: () => isOn } }],
  });
  // Taken from the real routes, so the test also fails when the form route loses its guard.
  const [guard] = documentTabs(() => '').find(({ path }) => path === 'form')!.canActivate as CanActivateFn[];
  // The guard injects its services when called and reads just the url.
  const result = TestBed.runInInjectionContext(() => guard!({} as never, { url } as never));
  expect(result === true ? 'true' : TestBed.inject(Router).serializeUrl(result as never)).toBe(target);
});
