import { EnvironmentInjector, inject, Injectable, reflectComponentType, Type } from '@angular/core';
import { Router } from '@angular/router';
import { logger } from '../../core/logging/logger';
import { RequestUi } from '../../data/requests/request-ui';
import type { RequestParams } from '../../data/requests/requests';
import './back-button';
import type { FailureTexts } from './failures';
import type {
  AlertOptions,
  ModalOptions,
  PopoverOptions,
  Prompt,
  SheetOptions,
  Shown,
  ToastOptions,
  ToastType,
} from './options';
import type { Overlays } from './overlays';

type Titled<Options> = Options | string;
const titled = <Options extends AlertOptions>(options: Titled<Options> = {} as Options) =>
  typeof options === 'string' ? { title: options } : options;

/**
 * All that stands above the page: messages, questions, indicators, toasts, modals and popovers. What draws them is
 * loaded when it is first needed; then they work without a line, too.
 */
@Injectable({ providedIn: 'root' })
export class OverlayService extends RequestUi {
  private readonly router = inject(Router);
  private readonly injector = inject(EnvironmentInjector);
  private overlays?: Promise<Overlays>;

  /** Loads what draws overlays. To be called early, so that a lost line can be told of. */
  ready() {
    this.overlays ??= import('./overlays')
      .then(({ startOverlays }) => startOverlays(this.injector))
      .catch((error) => {
        this.overlays = undefined;
        throw error;
      });
    return this.overlays;
  }

  /** Shows an indicator and returns what closes this one, also while it is still on its way to the screen. */
  busy(loading: NonNullable<RequestParams['loading']>) {
    const options = typeof loading === 'string' ? { message: loading } : loading;
    let hasEnded = false;
    const shown = this.ready()
      .then((overlays) => (hasEnded ? undefined : overlays.showIndicator(options)))
      .catch((error) => void logger.error('Failed to show loading overlay', { error }));
    return () => {
      hasEnded = true;
      void shown.then((indicator) => indicator?.dismiss());
    };
  }

  async showToast(type: ToastType, message: string, options: ToastOptions = {}) {
    await (await this.ready()).showToast(type, message, options);
  }

  /** A message with one button. Resolves when it is closed. `message` may be HTML: see `html`. */
  async showAlert(message: string, options?: Titled<AlertOptions>) {
    await this.alert({ message }, titled(options));
  }

  /** Answers true for "Yes" only. */
  async confirm(message: string, options?: Titled<AlertOptions>) {
    const texts = { primaryButtonText: 'Yes', secondaryButtonText: 'No', ...titled(options) };
    return (await this.alert({ message, type: 'confirm' }, texts)) === true;
  }

  /** Asks only if there is a reason to; without one the answer is yes. */
  async confirmWhen(condition: boolean, message: string, options?: Titled<AlertOptions>) {
    return !condition || this.confirm(message, options);
  }

  /** For what cannot be undone: "Yes" counts once the keyword has been typed. */
  async confirmKeyword(message: string, keyword: string, options?: Titled<AlertOptions>) {
    const texts = { primaryButtonText: 'Yes', danger: true, ...titled(options), secondaryButtonText: 'No' };
    return (await this.alert({ message, type: 'confirm-keyword', keyword }, texts)) === true;
  }

  /** Answers with the chosen value, with a list of them for check boxes, or with nothing. */
  async prompt<Result extends string | string[]>({ size = 'sm', ...inputs }: Prompt) {
    const load = () => import('./prompt.modal').then(({ VrmPromptModal }) => VrmPromptModal);
    return this.showModal<Result>(load, inputs, { size });
  }

  /** Opens a component in a modal. Answers with what it closes with: nothing, when the user left it. */
  async showModal<Result>(component: Shown, inputs: object = {}, options: ModalOptions = {}) {
    const opened = await this.load(component);
    return opened?.overlays.showModal<Result>(opened.type, inputs, options);
  }

  /** Does nothing while the same component is open. */
  async showModalSingleton<Result>(component: Shown, inputs: object = {}, options: ModalOptions = {}) {
    const opened = await this.load(component);
    if (opened?.overlays.open.shows(opened.type)) return undefined;
    return opened?.overlays.showModal<Result>(opened.type, inputs, options);
  }

  /** A modal from the lower edge, which can be drawn up and down. */
  async showSheetModal<Result>(component: Shown, inputs: object = {}, options: SheetOptions = {}) {
    const opened = await this.load(component);
    return opened?.overlays.showSheetModal<Result>(opened.type, inputs, options);
  }

  async showPopover<Result>(component: Shown, inputs: object = {}, options: PopoverOptions = {}) {
    const opened = await this.load(component);
    return opened?.overlays.showPopover<Result>(opened.type, inputs, options);
  }

  /** The topmost modal, if one is open. A modal that closes itself uses `inject(VerimoModal)` instead. */
  async getTopModal() {
    return (await this.overlays)?.open.top('modal');
  }

  async dismissModal(result?: unknown) {
    (await this.getTopModal())?.close(result);
  }

  /** Closes modals, popovers and the menu. An indicator belongs to its request and closes with that. */
  async dismissAll() {
    await (await this.overlays)?.dismissAll();
  }

  /** Tells a failure: `title` and `message` say what it means, the error why. Resolves when the user has read it. */
  async showErrorMessage(error: unknown, texts: FailureTexts = {}) {
    const overlays = await this.ready().catch((problem) => void logger.error('Error showing error alert', { problem }));
    if (overlays) return overlays.failures.tell(error, texts);
    // without a line not even our own popover can be loaded, and a lost change must not be lost silently
    const reason = texts.message ?? (error as Error | undefined)?.message;
    alert([texts.title, reason].filter(Boolean).join('\n\n'));
  }

  succeeded(message: string) {
    void this.showToast('success', message);
  }

  failed(error: unknown, texts: FailureTexts) {
    return this.showErrorMessage(error, texts);
  }

  told(message: string, title: string) {
    return this.showAlert(message, title);
  }

  goTo(redirect: NonNullable<RequestParams['redirect']>) {
    // a whole address may have a query, which as a segment would become part of the path
    if (typeof redirect === 'string') return void this.router.navigateByUrl(redirect);
    const { pathSegments, extras, wait } = redirect;
    setTimeout(() => void this.router.navigate(pathSegments, extras), wait);
  }

  private async alert(inputs: object, { cssClass, backdropDismiss, ...texts }: AlertOptions) {
    const overlays = await this.ready();
    return overlays.showAlert({ ...inputs, ...texts }, { cssClass, backdropDismiss });
  }

  /** A form or a page whose code has not come yet, and cannot come now, must not just stay away. */
  notOpened(error: unknown) {
    return this.showErrorMessage(error, {
      title: 'This could not be opened',
      message: 'A part of the app could not be loaded. Please check your connection and try again.',
    });
  }

  private async load(component: Shown) {
    try {
      const overlays = await this.ready();
      return { overlays, type: await typeOf(component) };
    } catch (error) {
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
