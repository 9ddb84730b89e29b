import { EnvironmentInjector, inject, Injectable, reflectComponentType, Type } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  Router,
} from '@angular/router';
import { filter, firstValueFrom, merge, timeout } from 'rxjs';
import { CAN_RELOAD, RELOAD_PAGE } from '../../core/device/reload-page';
import { type Input, patiently, UnsavedInput } from '../../core/device/unsaved-input';
import { logger } from '../../core/logging/logger';
import { RequestUi } from '../../data/requests/request-ui';
import type { RequestParams } from '../../data/requests/requests';
import { html } from '../components/html';
import './back-button';
import type { FailureTexts } from './failures';
import type {
  AlertOptions,
  ModalOptions,
  PopoverOptions,
  Prompt,
  SafeQuestion,
  SheetOptions,
  Shown,
  ToastOptions,
  ToastType,
} from './options';
import type { Overlays } from './overlays';
import { pageOf } from './page-of';

type Titled<Options> = Options | string;
/** Milliseconds until the user is told that something is loading, and until it counts as failed. */
const SLOW = 300;
const TOO_SLOW = 30_000;
/** After that, screen readers no longer find it: "Saved" would be read beside the next text, which isn't saved yet. */
const ANNOUNCED_FOR = 5_000;
/** The last one is a "Back" on the first page since the app has started, which has two entries in the history. */
const OVER = [NavigationEnd, NavigationError, NavigationSkipped];
const GOES_ON = [NavigationCancellationCode.Redirect, NavigationCancellationCode.SupersededByNewNavigation];

const titled = <Options extends AlertOptions>(options: Titled<Options> = {} as Options) =>
  typeof options === 'string' ? { title: options } : options;

/**
 * Shows everything above the page: messages, questions, loading indicators, toasts, modals and popovers. Their code is
 * loaded when first needed. After that they also work offline.
 */
@Injectable({ providedIn: 'root' })
export class OverlayService extends RequestUi {
  private readonly router = inject(Router);
  private readonly injector = inject(EnvironmentInjector);
  private readonly canRestart = inject(CAN_RELOAD);
  private readonly restart = inject(RELOAD_PAGE);
  private readonly unsaved = inject(UnsavedInput);
  private overlays?: Promise<Overlays>;
  private offersReload = false;
  private leaving?: Promise<boolean>;

  constructor() {
    super();
    this.router.events.subscribe((event) => {
      const isOver = OVER.some((type) => event instanceof type);
      // a redirect goes on with the same step, and is not asked about again
      const isCanceled = event instanceof NavigationCancel && !GOES_ON.includes(event.code!);
      if (isOver || isCanceled) this.unsaved.restore();
    });
  }

  /** Loads the code of the overlays. Call it early, so that a lost connection can be reported. */
  ready() {
    this.overlays ??= import('./overlays')
      .then(({ startOverlays }) => startOverlays(this.injector))
      .catch((error) => {
        this.overlays = undefined;
        throw error;
      });
    return this.overlays;
  }

  /** Shows a loading indicator. Returns a function that closes it, even before it has appeared. */
  busy(loading: NonNullable<RequestParams['loading']>, cancel?: () => void) {
    const options = typeof loading === 'string' ? { message: loading } : loading;
    let hasEnded = false;
    const shown = this.ready()
      .then((overlays) => (hasEnded ? undefined : overlays.showIndicator(options, cancel)))
      .catch((error) => void logger.error('Failed to show loading overlay', { error }));
    return () => {
      hasEnded = true;
      void shown.then((indicator) => indicator?.dismiss());
    };
  }

  async showToast(type: ToastType, message: string, options: ToastOptions = {}) {
    await (await this.ready()).showToast(type, message, options);
  }

  /**
   * Shows a message with one button. Resolves when it is closed: to true by its button. `message` may contain HTML: see
   * `html`.
   */
  showAlert(message: string, options?: Titled<AlertOptions>): Promise<boolean | void> {
    return this.alert({ message }, titled(options));
  }

  /** Resolves to true only for "Yes". */
  async confirm(message: string, options?: Titled<AlertOptions>) {
    return (await this.ask(message, options)) === true;
  }

  /** For questions whose "No" does something, too. Resolves to `undefined` if the user closed it without an answer. */
  ask(message: string, options?: Titled<AlertOptions>) {
    const texts = { primaryButtonText: 'Yes', secondaryButtonText: 'No', ...titled(options) };
    return this.alert({ message, type: 'confirm' }, texts);
  }

  /**
   * Asks before something is lost or recorded that is seldom meant. The filled button, on the right, goes back and changes
   * nothing, so whoever taps it before reading loses nothing. Resolves to true only for `goOn`.
   */
  async mayGoOn(message: string, { goOn, goBack, ...options }: SafeQuestion) {
    const canName = await this.ready().catch(() => undefined);
    // the browser's own questions have "OK" and "Cancel" only, so the text has to name what goes on
    const isNamed = message.slice(message.lastIndexOf('. ') + 2).startsWith(goOn);
    if (!canName) return this.confirm(isNamed ? message : message + html` ${goOn}?`, options);
    return (await this.ask(message, { ...options, primaryButtonText: goBack, secondaryButtonText: goOn })) === false;
  }

  /** Asks only if the condition holds. Otherwise it resolves to true. */
  async confirmWhen(condition: boolean, message: string, options?: Titled<AlertOptions>) {
    return !condition || this.confirm(message, options);
  }

  /** Asks before another page opens, whatever leads there, if something that was entered here would be lost. */
  mayGoTo(url: string) {
    if (pageOf(url) === pageOf(this.router.url)) return true;
    // whoever taps a second link has not answered yet
    this.leaving ??= this.mayLeave('page').finally(() => (this.leaving = undefined));
    return this.leaving;
  }

  /**
   * Asks before something that was entered is lost with the session, with this page, or with an element such as a modal.
   * What can still be saved is saved first if the user wants that. Whoever closes a question without an answer stays.
   */
  async mayLeave(left: 'app' | 'page' | Element, { canSave = true } = {}) {
    if (canSave) await this.finishSaving(left);
    const inputs = this.unsaved.lostWith(left);
    if (!inputs.length) return true;
    const savable = inputs.filter(({ save }) => canSave && save);
    const lost = inputs.filter((input) => !savable.includes(input));
    const title = 'Unsaved Changes';
    const inSight = left === 'app' ? this.unsaved.lostWith('page') : inputs;
    // one question about all that the user sees needs no names
    const changes = (of: readonly Input[]) => {
      const isClear = of.length === inputs.length && of.every((input) => inSight.includes(input));
      const names = isClear ? [] : of.flatMap(({ name }) => name?.() || []);
      return html`You have unsaved changes${names.length ? ` in ${names.join(', ')}` : ''}.`;
    };
    const leave = { title, goOn: 'Leave', goBack: 'Stay' };
    if (lost.length && !(await this.mayGoOn(`${changes(lost)} Leave without saving?`, leave))) return false;
    for (const input of savable) {
      const answer = await this.ask(`${changes([input])} Save them before leaving?`, title);
      if (answer === undefined || (answer && !(await input.save!()))) return false;
    }
    if (!(left instanceof Element)) this.unsaved.discard();
    return true;
  }

  /** A switch that was turned a moment ago is on its way to the server. */
  private async finishSaving(left: 'app' | 'page' | Element) {
    const saving = this.unsaved.lostWith(left).flatMap(({ finish }) => finish?.() ?? []);
    if (!saving.length) return;
    const end = this.busy('Saving...');
    await patiently(Promise.all(saving)).finally(end);
  }

  /** For actions that can't be undone: the user has to type a keyword before "Yes" works. */
  async confirmKeyword(message: string, keyword: string, options?: Titled<AlertOptions>) {
    const texts = { primaryButtonText: 'Yes', danger: true, ...titled(options), secondaryButtonText: 'No' };
    return (await this.alert({ message, type: 'confirm-keyword', keyword }, texts)) === true;
  }

  /** Restarts the app at the same URL, once the server responds. Asks first if something is unsaved. */
  async reloadPage() {
    const texts = { title: 'Unsaved Changes', goOn: 'Discard', goBack: 'Finish Here' };
    const question = 'You have unsaved changes. Reload without saving?';
    if (this.unsaved.exists() && !(await this.mayGoOn(question, texts))) return;
    if (!(await this.waitForServer())) return;
    this.unsaved.discard();
    this.restart();
  }

  /** Resolves to false if the user doesn't want to wait any longer. */
  private async waitForServer(): Promise<boolean> {
    const end = this.busy('Connecting...');
    const isThere = await this.canRestart();
    end();
    if (isThere) return true;
    const texts = { title: 'No Connection', primaryButtonText: 'Try Again', secondaryButtonText: 'Later' };
    const message = 'The server did not respond, so the app was not reloaded. Check your connection, then try again.';
    return (await this.confirm(message, texts)) && this.waitForServer();
  }

  /** Resolves to the chosen value, to a list for checkboxes, or to `undefined` if the user canceled. */
  async prompt<Result extends string | string[]>({ size = 'sm', ...inputs }: Prompt) {
    const load = () => import('./prompt.modal');
    return this.showModal<Result>(load, inputs, { size });
  }

  /**
   * Opens a component in a modal. Resolves to its result, or to `undefined` if the user closed it, or left the page before
   * its code was loaded: it never opens above another page. A double tap opens it once.
   */
  async showModal<Result>(component: Shown, inputs: object = {}, { anywhere, ...options }: ModalOptions = {}) {
    const opened = await this.load(component, anywhere);
    if (opened?.overlays.open.hasJustOpened(opened.type)) return undefined;
    return opened?.overlays.showModal<Result>(opened.type, inputs, options);
  }

  /** Does nothing if the same component is already open. */
  async showModalSingleton<Result>(component: Shown, inputs: object = {}, { anywhere, ...options }: ModalOptions = {}) {
    const opened = await this.load(component, anywhere);
    if (opened?.overlays.open.shows(opened.type)) return undefined;
    return opened?.overlays.showModal<Result>(opened.type, inputs, options);
  }

  /** A modal at the lower edge that can be dragged up and down. */
  async showSheetModal<Result>(component: Shown, inputs: object = {}, options: SheetOptions = {}) {
    const opened = await this.load(component);
    return opened?.overlays.showSheetModal<Result>(opened.type, inputs, options);
  }

  async showPopover<Result>(component: Shown, inputs: object = {}, options: PopoverOptions = {}) {
    const opened = await this.load(component);
    return opened?.overlays.showPopover<Result>(opened.type, inputs, options);
  }

  /** The topmost open modal. To close itself, a modal uses `inject(VerimoModal)` instead. */
  async getTopModal() {
    return (await this.overlays)?.open.top('modal');
  }

  async dismissModal(result?: unknown) {
    (await this.getTopModal())?.close(result);
  }

  /** Closes all modals, popovers and the menu. Loading indicators close with their requests. */
  async dismissAll() {
    await (await this.overlays)?.dismissAll();
  }

  /**
   * Shows an error: `title` and `message` explain what it means, the error itself explains why. Resolves when the user
   * has closed it.
   */
  async showErrorMessage(error: unknown, texts: FailureTexts = {}) {
    const overlays = await this.ready().catch((problem) => void logger.error('Error showing error alert', { problem }));
    if (overlays) return overlays.failures.tell(error, texts);
    // offline, our own popover may not load, and a lost change must still be reported
    const reason = texts.message ?? (error as Error | undefined)?.message;
    alert([texts.title, reason].filter(Boolean).join('\n\n'));
  }

  succeeded(message: string) {
    void this.showToast('success', message);
  }

  announce(message: string) {
    void this.overlays?.then((overlays) => overlays.announcer.announce(message, ANNOUNCED_FOR));
  }

  failed(error: unknown, texts: FailureTexts) {
    return this.showErrorMessage(error, texts);
  }

  here() {
    const page = pageOf(this.router.url);
    return () => {
      // who is on the way to another page has left
      const next = this.router.currentNavigation();
      return page === pageOf(String(next?.finalUrl ?? next?.extractedUrl ?? this.router.url));
    };
  }

  mayRepeat(reason?: string) {
    const message = reason
      ? html`${reason} Do you want to send the file again?`
      : 'The server has not confirmed the file. Send it again? It will be saved only once.';
    return this.confirm(message, {
      title: reason ? 'File Not Saved' : 'No Response',
      primaryButtonText: 'Send Again',
      secondaryButtonText: 'Cancel',
      backdropDismiss: false,
    });
  }

  isMeant(reasons: readonly string[], advice: readonly string[] = []) {
    const isAsked = [...reasons, ...advice].some((text) => text.endsWith('?'));
    const end = isAsked || advice.length ? advice : ['Record this one anyway?'];
    const message = [...reasons, ...end].map((text) => html`<p>${text}</p>`).join('');
    const [goOn, goBack] = [isAsked ? 'Save' : 'Record', 'Go Back'];
    const options = { title: 'Is This Right?', backdropDismiss: false };
    if (advice.length) return this.mayGoOn(message, { ...options, goOn, goBack });
    return this.confirm(message, { ...options, primaryButtonText: goOn, secondaryButtonText: goBack });
  }

  goTo(redirect: NonNullable<RequestParams['redirect']>) {
    // a whole URL may have a query, which would become part of the path if used as a segment
    if (typeof redirect === 'string') return void this.router.navigateByUrl(redirect);
    const { pathSegments, extras, wait } = redirect;
    setTimeout(() => void this.router.navigate(pathSegments, extras), wait);
  }

  private async alert(
    inputs: { message: string; type?: string; keyword?: string },
    { cssClass, backdropDismiss, stays, ...texts }: AlertOptions,
  ) {
    const overlays = await this.ready().catch(() => undefined);
    if (!overlays) {
      // offline, our own popover may not load, and nothing may happen unasked or in silence
      const { body } = new DOMParser().parseFromString(inputs.message, 'text/html');
      const text = [texts.title, body.textContent].filter(Boolean).join('\n\n');
      if (inputs.type === 'confirm') return confirm(text);
      alert(text);
      return undefined;
    }
    return overlays.showAlert({ ...inputs, ...texts }, { cssClass, backdropDismiss, stays });
  }

  /** Reports a form or page whose code could not be loaded. Browsers request it again only after a reload. */
  async notOpened(error: unknown) {
    logger.error('Could not be opened', { error });
    if (this.offersReload) return;
    this.offersReload = true;
    const title = 'This could not be opened';
    const message = 'A part of the app could not be loaded. Please check your connection, then reload the app.';
    const texts = { title, primaryButtonText: 'Reload', secondaryButtonText: 'Later' };
    const agreed = await this.confirm(message, texts);
    this.offersReload = false;
    if (agreed) await this.reloadPage();
  }

  /** Resolves to `undefined` as soon as the user goes to another page: what they asked for belongs to this one. */
  private async load(component: Shown, anywhere = false) {
    const isHere = this.here();
    const hasLeft = () => !anywhere && !isHere();
    const loaded = Promise.all([this.ready(), typeOf(component)]);
    const left = this.router.events.pipe(filter(hasLeft));
    let end: (() => void) | undefined;
    const waiting = setTimeout(() => (end = this.busy('Loading...')), SLOW);
    const stopWaiting = () => {
      clearTimeout(waiting);
      end?.();
    };
    try {
      await firstValueFrom(merge(loaded, left).pipe(timeout(TOO_SLOW)));
      stopWaiting();
      if (hasLeft()) return undefined;
      const [overlays, type] = await loaded;
      return { overlays, type };
    } catch (error) {
      stopWaiting();
      await this.notOpened(error);
      return undefined;
    }
  }
}

async function typeOf(component: Shown): Promise<Type<unknown>> {
  if (reflectComponentType(component as Type<unknown>)) return component as Type<unknown>;
  const loaded = await (component as Exclude<Shown, Type<unknown>>)();
  return 'default' in loaded ? loaded.default : loaded;
}
