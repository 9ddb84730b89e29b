/*
 * Drives the overlay service in a real document, with the router and the tab's own history, and
 * checks what a user would see: titles, texts and the address. Each test gets a new service and
 * starts on `/staff` with `/residents` behind it; only the reload and the check before it are
 * mocks. Overlays open and close with a delay, so most steps poll the document before they go on.
 * The document and the history are shared by the tests, which is why open overlays are closed
 * after each one.
 */
import { BrowserPlatformLocation, PlatformLocation } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavigationSkipped, provideRouter, Router, RouterStateSnapshot } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { CAN_RELOAD, RELOAD_PAGE } from '../../core/device/reload-page';
import { UnsavedInput } from '../../core/device/unsaved-input';
import { html } from '../components/html';
import { VrmModalFrame } from './modal-frame';
import { OverlayService } from './overlay.service';
import { VerimoModal } from './verimo-modal';

/**
 * Closes with "left" when the user leaves through the frame, so a test can tell that from a result
 * such as "saved" that code has passed.
 */
@Component({
  imports: [VrmModalFrame],
  template: `<vrm-modal-frame [title]="title()" [busy]="busy()" (closeClicked)="shown.close('left')" />`,
})
class Form {
  readonly title = input('Form');
  readonly busy = input(false);
  protected readonly shown = inject(VerimoModal);
}
/**
 * Serves as the page of the routes and as a second kind of modal. It has no heading, so `titles()`
 * doesn't list it.
 */
@Component({ template: 'Another' })
class Another {}

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const textOf = (selector: string) => all(selector).map(({ textContent }) => textContent!.trim().replace(/\s+/g, ' '));
/**
 * Modals have their title in an `h1`, questions and failures in an `h2`. The order is that of the
 * document, so the tests read the latest one with `at(-1)`.
 */
const titles = () => textOf('ion-modal h1, ion-popover h2');
/**
 * Has to be awaited: it calls `see` again and again until the result equals `expected`, and fails
 * when the time is up.
 */
const until = (see: () => unknown, expected: unknown) => expect.poll(see).toEqual(expected);
/**
 * Takes the last button with exactly this text, which is the one in the upper overlay if two have
 * an "Ok". Throws if there is none.
 */
const press = (name: string) =>
  all('button')
    .findLast(({ textContent }) => textContent!.trim() === name)!
    .click();
/**
 * Has to bubble, because the listener for Escape is on the document.
 */
const escape = () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));

const restart = vi.fn();
const canRestart = vi.fn();
let overlay: OverlayService;
let router: Router;

beforeEach(async () => {
  restart.mockClear();
  // Unlike `mockClear`, this also drops the answer that an earlier test has set, such as `false`
  // for a server that doesn't respond.
  canRestart.mockReset().mockResolvedValue(true);
  // The guard sits on the parent route and runs "always", so it also sees navigations that change
  // only the query. `BrowserPlatformLocation` connects the router to the tab's real history, which
  // `history.back()` needs.
  TestBed.configureTestingModule({
    providers: [
      { provide: RELOAD_PAGE, useValue: restart },
      { provide: CAN_RELOAD, useValue: canRestart },
      provideRouter([
        {
          path: '',
          canActivate: [(_: unknown, { url }: RouterStateSnapshot) => inject(OverlayService).mayGoTo(url)],
          runGuardsAndResolvers: 'always',
          children: [
            { path: 'start', canActivate: [() => inject(Router).parseUrl('/documents')], component: Another },
            { path: '**', component: Another },
          ],
        },
      ]),
      { provide: PlatformLocation, useClass: BrowserPlatformLocation },
    ],
  });
  overlay = TestBed.inject(OverlayService);
  router = TestBed.inject(Router);
  // Also makes the router listen to the history; without it, Back would change the address but not
  // the page.
  router.initialNavigation();
  await overlay.ready();
  // Two pages in this order, so that Back on `/staff` has `/residents` to lead to.
  await router.navigateByUrl('/residents');
  await router.navigateByUrl('/staff');
});
afterEach(async () => {
  await overlay.dismissAll();
  // The elements can outlast the closing, and the next test would count them.
  await until(() => all('ion-modal, ion-popover, ion-loading').length, 0);
});

it('closes each indicator with its own request, however fast that ends', async () => {
  const closeFirst = overlay.busy('first');
  const closeSecond = overlay.busy({ message: 'second' });
  await until(() => all('ion-loading').length, 2);
  closeFirst();
  // Closing the first one again must not take the second one with it.
  closeFirst();
  await until(() => all('ion-loading').map((indicator) => (indicator as any).message), ['second']);
  // Closed before it could appear: it must not turn up later and stay.
  overlay.busy('over before it is seen')();
  closeSecond();
  await until(() => all('ion-loading').length, 0);
});

it('closes the topmost modal on Back, and leaves the page only when none is left', async () => {
  const lower = overlay.showModal(Form, { title: 'Lower' });
  await new Promise((resolve) => setTimeout(resolve, 600)); // no double tap
  const upper = overlay.showModal(Form, { title: 'Upper' });
  await until(titles, ['Lower', 'Upper']);
  history.back();
  // "left" proves that Back went through the modal's own `leave`, not through a change of page.
  expect(await upper).toBe('left');
  // The browser has gone back and is sent forward again, which takes a moment. The next Back has
  // to wait for that.
  await until(() => [router.url, location.pathname], ['/staff', '/staff']);
  expect(titles()).toEqual(['Lower']);
  history.back();
  expect(await lower).toBe('left');
  await until(() => location.pathname, '/staff');
  history.back();
  await until(() => [router.url, location.pathname], ['/residents', '/residents']);
});

// A changed `search` is still the same page, but another path or another `residentId` is a new
// one. The failure survives a new page, while the form and the question close.
it('closes what belongs to a page with that page, but not what must be read', async () => {
  void overlay.showModal(Form);
  await until(titles, ['Form']);
  void overlay.showErrorMessage(new Error('Not saved'), { title: 'Failed to add allergy!' });
  await until(titles, ['Form', 'Failed to add allergy!']);
  await router.navigateByUrl('/staff?search=ann');
  expect(titles()).toHaveLength(2);
  await router.navigateByUrl('/documents');
  await until(titles, ['Failed to add allergy!']);
  press('Ok');

  await router.navigateByUrl('/pass?residentId=ann&time=all');
  void overlay.confirm('Undo what was given?', 'Undo?');
  await until(titles, ['Undo?']);
  await router.navigateByUrl('/pass?residentId=ben&time=all');
  await until(titles, []);
});

it('asks once before another page, whatever leads there, and names what there is', async () => {
  const unsaved = TestBed.inject(UnsavedInput);
  // Resolves to `false`, like a save that failed: then the user has to stay on the page.
  const save = vi.fn(async () => false);
  void overlay.showModal(Form);
  await until(titles, ['Form']);
  const ends = [
    unsaved.add({ holds: () => true, name: () => 'New Contact' }),
    unsaved.add({ holds: () => true, name: () => 'LIC 603', save }),
    // a draft waits for its writer, and the session's end would lose it
    unsaved.add({ holds: () => true, endsWithPage: () => false }),
  ];
  // `/start` redirects to `/documents`, so one navigation has two targets. A second question would
  // stay unanswered, and `gone` would never resolve.
  const go = async (answer: string) => {
    const gone = router.navigateByUrl('/start');
    await until(() => titles().at(-1), 'Unsaved Changes');
    // Read before the answer, which closes the question.
    const [question] = textOf('vrm-message');
    press(answer);
    return [question, await gone];
  };
  // Nothing is lost on the same page, so this resolves without a question.
  expect(await router.navigateByUrl('/staff?search=ann')).toBe(true);
  expect(await go('Stay')).toEqual(['You have unsaved changes in New Contact. Leave without saving?', false]);
  // Now only the input that can be saved is left, and the question changes from leaving without
  // saving to saving first.
  ends[0]!();
  expect(await go('Yes')).toEqual(['You have unsaved changes. Save them before leaving?', false]);
  // "Yes" has saved once, and the failed save has kept the page.
  expect([save.mock.calls.length, router.url]).toEqual([1, '/staff?search=ann']);
  expect(await go('No')).toEqual([expect.any(String), true]);
  expect(router.url).toBe('/documents');
  await until(titles, []);
  ends.forEach((end) => end());
});

it('names what would be lost with the session if it is not in sight', async () => {
  const unsaved = TestBed.inject(UnsavedInput);
  // It outlives the page, so leaving the page wouldn't ask about it, but leaving the app does.
  const elsewhere = { holds: () => true, name: () => 'the notes about Ann', endsWithPage: () => false };
  const ends = [unsaved.add(elsewhere), unsaved.add({ holds: () => true, name: () => 'New Contact' })];
  for (const names of ['the notes about Ann, New Contact', 'the notes about Ann']) {
    const asked = overlay.mayLeave('app');
    await until(titles, ['Unsaved Changes']);
    expect(textOf('vrm-message')).toEqual([`You have unsaved changes in ${names}. Leave without saving?`]);
    press('Stay');
    expect(await asked).toBe(false);
    await until(titles, []);
    // Removes "New Contact" after the first round, so that the second one asks about the notes
    // alone.
    ends.pop()!();
  }
  ends.forEach((end) => end());
});

// The agreed Back passes `keepPage` a second time and must not be held again. The router then
// skips it, as the address is the same, and from there on the unsaved input has to count again.
it('asks again after a "Back" that led to the same page, as on the first one since the app has started', async () => {
  const unsaved = TestBed.inject(UnsavedInput);
  const end = unsaved.add({ holds: () => true });
  // Subscribes before Back, or the event could be missed.
  const skipped = firstValueFrom(router.events.pipe(filter((event) => event instanceof NavigationSkipped)));
  // A second entry for the same address, like the one that `keepTab` adds.
  history.pushState(history.state, '');
  history.back();
  await until(() => titles().at(-1), 'Unsaved Changes');
  press('Leave');
  await skipped;
  expect(unsaved.lostWith('page')).toHaveLength(1);
  end();
});

it('lets nobody leave a modal that is waiting for the server', async () => {
  const modal = overlay.showModal(Form, { busy: true });
  await until(titles, ['Form']);
  escape();
  // A fixed wait, because polling for an unchanged title would succeed at once, before a wrong
  // close could show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(titles()).toEqual(['Form']);
  // Being busy only stops the user: code can still close the modal, and its result reaches the
  // caller.
  await overlay.dismissModal('saved');
  expect(await modal).toBe('saved');
});

it('opens a form once for a double tap, and again later', async () => {
  // The second one comes as a loader, so the two can only be recognized as the same form once it
  // has loaded.
  for (const load of [Form, () => Promise.resolve(Form)]) void overlay.showModal(load);
  await until(titles, ['Form']);
  await new Promise((resolve) => setTimeout(resolve, 600));
  void overlay.showModal(Form, { title: 'Another of its kind' });
  await until(titles, ['Form', 'Another of its kind']);
});

describe('the second tap of a finger', () => {
  const pause = () => new Promise((resolve) => setTimeout(resolve, 600));
  const taps = vi.fn();
  let behind: HTMLElement;
  // Says what pressed before the click comes, because the click itself can report a mouse after a
  // touch.
  const pressWith = (pointerType: string) => {
    for (const event of ['pointerdown', 'pointerup']) document.dispatchEvent(new PointerEvent(event, { pointerType }));
  };
  // All taps hit the same point unless `clientX` is given: 90 is 81 pixels beside the usual 9.
  const tap = (on: Element, clientX = 9) => {
    pressWith('touch');
    const click = { bubbles: true, detail: 1, clientX, clientY: 9, pointerType: 'mouse' }; // as in Safari 18.2
    on.dispatchEvent(new PointerEvent('click', click));
  };
  beforeEach(() => {
    taps.mockClear();
    behind = document.body.appendChild(document.createElement('button'));
    behind.addEventListener('click', taps);
  });
  afterEach(() => {
    behind.remove();
    pressWith('mouse'); // later tests click faster than a finger
  });

  it('is ignored on what has just appeared or was behind a closed form, but no later one', async () => {
    void overlay.showModal(Form);
    await until(titles, ['Form']);
    tap(all('ion-modal button')[0]!);
    await until(titles, []);
    // Comes right after the tap that closed the form, at the same point, so it belongs to the same
    // finger.
    tap(behind);
    expect(taps).not.toHaveBeenCalled();
    await pause();
    tap(behind);
    expect(taps).toHaveBeenCalledOnce();

    // Listens before the modal is opened, to catch the moment in which it appears.
    const appears = new Promise((resolve) => document.addEventListener('ionModalWillPresent', resolve, { once: true }));
    void overlay.showModal(Form);
    await appears;
    tap(all('ion-modal button')[0]!);
    await pause();
    // The tap hit the close button while the modal was appearing, and had no effect even after the
    // pause.
    expect(titles()).toEqual(['Form']);
    tap(all('ion-modal button')[0]!);
    await until(titles, []);
  });

  it('is ignored on what was behind a menu or stands on the next page, but not beside it or after a miss', async () => {
    // Plays the option of a menu: another button at the same point, tapped just before `behind`.
    const option = document.body.appendChild(document.createElement('button'));
    await pause(); // this page has just appeared, too
    tap(option);
    for (let time = 0; time < 2; time++) tap(behind);
    expect(taps).not.toHaveBeenCalled();
    tap(behind, 90);
    expect(taps).toHaveBeenCalledOnce();
    // Two quick taps on the same button at the same point both count, such as on a "plus" button.
    tap(behind, 90);
    expect(taps).toHaveBeenCalledTimes(2);

    await pause();
    await router.navigateByUrl('/documents');
    // Long after the last tap, but right after the page has changed: what stands there now is new
    // to the user.
    tap(behind, 90);
    expect(taps).toHaveBeenCalledTimes(2);
    await pause();
    // A tap that hits no control doesn't make the next one a second tap.
    tap(document.body);
    tap(behind);
    expect(taps).toHaveBeenCalledTimes(3);
    option.remove();
  });
});

it('takes neither taps nor keys in a modal that is closing', async () => {
  const modal = overlay.showModal(Form);
  await until(titles, ['Form']);
  // Kept from before the closing, to click the very same element afterwards.
  const button = all('ion-modal button')[0]!;
  const taps = vi.fn();
  button.addEventListener('click', taps);
  const top = (await overlay.getTopModal())!;
  top.close('saved');
  await top.element; // here it doesn't fade, and is gone in a moment
  // Makes sure that the click below meets a modal that is still in the document.
  expect(button.isConnected).toBe(true);
  button.click();
  expect(taps).not.toHaveBeenCalled();
  expect(await modal).toBe('saved');
});

it('opens a single modal once', async () => {
  void overlay.showModalSingleton(Form);
  // The same form as a loader must not open again, while `Another` does: three calls, two modals.
  void overlay.showModalSingleton(() => Promise.resolve(Form));
  void overlay.showModalSingleton(Another);
  await until(() => all('ion-modal').length, 2);
  expect((await overlay.getTopModal())?.component).toBe(Another);
});

it('tells every failure, one after the other, and none twice', async () => {
  const error = new Error('No answer');
  const read: string[] = [];
  const tell = (failure: unknown, title: string) =>
    void overlay.showErrorMessage(failure, { title }).then(() => read.push(title));
  tell(error, 'Failed to give dose!');
  // The very same error object again, as when two places report it: it isn't counted twice.
  tell(error, 'Failed to give dose!');
  // Code 403 replaces the given title, so the dialog says "You don’t have permission".
  tell({ code: 403, message: 'Missing' }, 'Failed to add note!');
  await until(titles, ['Failed to give dose!']);
  expect(textOf('vrm-error-alert-page').join()).not.toContain('times');
  // A new error with the same title and message joins the open dialog and makes the count 2.
  tell(new Error('No answer'), 'Failed to give dose!');
  await expect.poll(() => textOf('vrm-error-alert-page')[0]).toContain('This happened 2 times.');
  press('Ok');
  await until(titles, ['You don’t have permission']);
  // One "Ok" has resolved all three calls for this failure; the one for the note is still open.
  expect(read).toEqual(Array(3).fill('Failed to give dose!'));
  press('Ok');
  await until(titles, []);
  // Once it has been read, the same error is shown anew.
  tell(error, 'Failed to give dose!');
  await until(titles, ['Failed to give dose!']);
  press('Ok');
});

it('reloads the page only if nothing is unsaved, or the user agrees to lose it', async () => {
  const unsaved = TestBed.inject(UnsavedInput);
  await overlay.reloadPage();
  expect(restart).toHaveBeenCalledOnce();
  unsaved.add({ holds: () => true });
  // The counts include the reload above: "Finish Here" leaves it at 1, "Discard" makes it 2 and
  // clears what was unsaved.
  for (const [answer, times] of [
    ['Finish Here', 1],
    ['Discard', 2],
  ] as const) {
    const asked = overlay.reloadPage();
    await until(titles, ['Unsaved Changes']);
    press(answer);
    await asked;
    expect(restart).toHaveBeenCalledTimes(times);
    expect(unsaved.exists()).toBe(times === 1);
    await until(titles, []);
  }
});

it('reloads the page only once the server responds, and discards nothing until then', async () => {
  const unsaved = TestBed.inject(UnsavedInput);
  unsaved.add({ holds: () => true });
  canRestart.mockResolvedValue(false);
  // "Later" comes first, because it changes nothing and the second round can start from the same
  // state.
  for (const answer of ['Later', 'Try Again']) {
    const asked = overlay.reloadPage();
    await until(titles, ['Unsaved Changes']);
    press('Discard');
    await until(titles, ['No Connection']);
    expect([restart.mock.calls.length, unsaved.exists()]).toEqual([0, true]);
    // Set before the button is pressed, since "Try Again" asks the server anew.
    canRestart.mockResolvedValue(answer === 'Try Again');
    press(answer);
    await asked;
  }
  expect([restart.mock.calls.length, unsaved.exists()]).toEqual([1, false]);
});

it('offers a reload for a modal that cannot be loaded', async () => {
  for (const answer of ['Later', 'Reload']) {
    const modal = overlay.showModal(() => Promise.reject(new Error('Failed to fetch')));
    await until(titles, ['This could not be opened']);
    expect(restart).not.toHaveBeenCalled();
    press(answer);
    // The caller gets `undefined` with either answer, as from a modal without a result.
    expect(await modal).toBeUndefined();
    await until(titles, []);
  }
  expect(restart).toHaveBeenCalledOnce();
});

it('asks in the words of the browser while its own questions have not been loaded', async () => {
  // Stands for a failed download of the overlays' code; the service then falls back to `confirm`
  // of the browser.
  vi.spyOn(overlay, 'ready').mockRejectedValue(new Error('Failed to fetch'));
  const asked = vi.fn().mockReturnValueOnce(false).mockReturnValueOnce(true);
  vi.stubGlobal('confirm', asked);
  TestBed.inject(UnsavedInput).add({ holds: () => true, name: () => 'Notes of Ann & Bo' });
  expect([await overlay.mayLeave('app'), await overlay.mayLeave('app')]).toEqual([false, true]);
  expect(asked).toHaveBeenCalledWith('Unsaved Changes\n\nYou have unsaved changes. Leave without saving?');
  await overlay.confirm(html`Delete <b>${'Ann & <Bo>'}</b>?`);
  // The tags of the template are gone, but the characters in the name stay as they are.
  expect(asked).toHaveBeenLastCalledWith('Delete Ann & <Bo>?');
  vi.unstubAllGlobals();
});

it('takes a "Yes" only together with the keyword', async () => {
  const answer = overlay.confirmKeyword('All records go.', 'DELETE RECORDS', 'Deactivate resident?');
  await until(titles, ['Deactivate resident?']);
  const type = (text: string) => {
    const keyword = document.querySelector<HTMLInputElement>('ion-popover input')!;
    keyword.value = text;
    // Setting `value` from code fires no event, so the form would not notice the text.
    keyword.dispatchEvent(new Event('input'));
    press('Yes');
  };
  type('delete records');
  // The wrong case brings an alert above the question, which stays open for another try.
  await until(titles, ['Deactivate resident?', 'Alert']);
  expect(textOf('vrm-alert [role=alert]')).toEqual(['Must match DELETE RECORDS']);
  press('Ok');
  await until(titles, ['Deactivate resident?']);
  type('DELETE RECORDS '); // phones add a space after a word
  expect(await answer).toBe(true);
});

it('takes a question that is left without an answer as "No"', async () => {
  const answer = overlay.confirm('Sure?');
  await until(titles, ['Alert']);
  escape();
  expect(await answer).toBe(false);
  // With `false` there is nothing to ask, and the answer is "Yes" at once.
  expect(await overlay.confirmWhen(false, 'Sure?')).toBe(true);
});

it('shows what records contain as text', async () => {
  const name = '<img src=x onerror=alert(1)>Ann & "Bo"';
  void overlay.confirm(html`<p>Delete <b>${name}</b>?</p>`);
  await until(() => textOf('vrm-message b'), [name]);
  press('No');
  await until(titles, []);
  void overlay.showAlert(`<b>${name}</b>`);
  // A plain string is taken as markup, so the image does appear, but without its `onerror`.
  await until(() => all('vrm-message img').map((image) => image.getAttributeNames()), [['src']]);
  press('Ok');
  await until(titles, []);
  void overlay.confirm(html`Delete ${name}?`);
  await until(() => textOf('vrm-message'), [`Delete ${name}?`]);
  press('No');
  await until(titles, []);
  // A failure's message is shown literally, so the link must be readable as text.
  const refusal = '<a href="https://example.org">Ann</a> gave Lisinopril at 8:05 PM.';
  void overlay.showErrorMessage({ className: 'conflict', message: refusal });
  await until(() => textOf('vrm-error-alert-page .message'), [refusal]);
});
