/*
 * Checks RouterUtilityService against a real router: the parts it reads from the address, and the
 * tab signal it derives from the page that is open. Both tests enter through `open`, which routes
 * a `Shell` with child pages and navigates before anything is asserted. The pages are empty, so
 * the shell's text is just the name of its current tab.
 */
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, RouterOutlet } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { RouterUtilityService } from './router-utility.service';

@Component({ selector: 'vrm-mar', template: '' })
class Mar {}
@Component({ selector: 'vrm-orders', template: '' })
class Orders {}
@Component({ selector: 'vrm-detail', template: '' })
class Detail {}
@Component({ imports: [RouterOutlet], template: '{{ tab().name }}<router-outlet />' })
class Shell {
  /**
   * Runs as a field initializer because `toSignal` needs an injection context, which ends its
   * subscription along with the component.
   */
  readonly tab = inject(RouterUtilityService).watchRouteChanges([
    { name: 'MAR', component: Mar },
    { name: 'Orders', component: Orders },
  ]);
}

const open = async (url: string) => {
  // `orders/:id` is a sibling of `orders`, not its child, so an open detail replaces the orders
  // page.
  const pages = { mar: Mar, orders: Orders, 'orders/:id': Detail };
  const children = Object.entries(pages).map(([path, component]) => ({ path, component }));
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: 'residents/:id', component: Shell, children }])],
  });
  return { harness: await RouterTestingHarness.create(url), routes: TestBed.inject(RouterUtilityService) };
};

it('tells the parts of the address', async () => {
  const { routes } = await open('/residents/12/orders/34?from=/a/b#top');
  expect(routes.getPath()).toBe('/residents/12/orders/34');
  expect(routes.getLastPathSegment()).toBe('34');
  expect(routes.getQueryParam('from')).toBe('/a/b');
  // The path has four segments: one level up drops `34`, four drop them all, and nine, more than
  // there are, also end at `/`.
  expect([1, 2, 4, 9].map((levels) => routes.getPreviousRoute(levels))).toEqual([
    '/residents/12/orders',
    '/residents/12',
    '/',
    '/',
  ]);
});

it('follows the tab that is shown, and stays on it over pages that are no tab', async () => {
  const { harness } = await open('/residents/12/orders');
  const shown = async (url: string) => {
    await harness.navigateByUrl(url);
    return harness.routeNativeElement?.textContent;
  };
  expect(harness.routeNativeElement?.textContent).toBe('Orders');
  expect(await shown('/residents/12/mar')).toBe('MAR');
  // The address begins like that of Orders, but `Detail` belongs to no tab, so MAR stays.
  expect(await shown('/residents/12/orders/34')).toBe('MAR');
  expect(await shown('/residents/12/orders')).toBe('Orders');
});
