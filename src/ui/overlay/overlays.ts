/*
 * Creates Ionic's modals, popovers, toasts and loading indicators, and tracks the open modals and
 * popovers in one shared registry. `startOverlays` builds the single entry object inside an
 * injector that also provides Ionic. Alerts, error messages, modals and sheets all end in the
 * private `show`, which registers a handle, presents the element and resolves to the data it was
 * closed with. Toasts and indicators bypass the registry, so `dismissAll` does not touch them.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  createEnvironmentInjector,
  EnvironmentInjector,
  inject,
  Injector,
  runInInjectionContext,
  Type,
} from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';
import { MenuController } from '@ionic/angular/menu-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { ToastController } from '@ionic/angular/toast-controller';
import { iconUrl, loadIcons } from '../components/icon';
import type { IconName } from '../components/icon-names';
import { VrmAlert } from './alert';
import { VrmErrorAlertPage } from './error-alert.page';
import { Failures } from './failures';
import { provideIonic } from './ionic';
import { KeptFocus } from './kept-focus';
import { OpenOverlays } from './open-overlays';
import type { ModalOptions, PopoverOptions, SheetOptions, ToastType } from './options';
import { VerimoModal } from './verimo-modal';

/** Every toast has a color, an icon and words. */
const TOASTS: Record<ToastType, { color: string; icon: IconName }> = {
  success: { color: 'dark', icon: 'check' },
  info: { color: 'dark', icon: 'information-outline' },
  warning: { color: 'warning', icon: 'alert' },
  failure: { color: 'danger', icon: 'alert-circle' },
};

/** Draws everything above the page. `OverlayService` loads it when first needed. */
export class Overlays {
  readonly open = new OpenOverlays();
  /**
   * The callback runs only when a failure is shown, so it may use `showPopover` although the
   * controllers below are not injected yet.
   */
  readonly failures = new Failures((failure) =>
    this.showPopover(VrmErrorAlertPage, { failure }, { role: 'alertdialog', stays: true }),
  );
  readonly announcer = inject(LiveAnnouncer);
  private readonly indicators = inject(LoadingController);
  private readonly injector = inject(Injector);
  private readonly menus = inject(MenuController);
  private readonly modal = inject(ModalController);
  private readonly popover = inject(PopoverController);
  private readonly toasts = inject(ToastController);

  constructor() {
    // Injected only so that it gets created; nothing here uses the instance.
    inject(KeptFocus);
  }

  async showIndicator(options: object, cancel?: () => void) {
    const indicator = await this.indicators.create({ spinner: 'circles', showBackdrop: false, ...options });
    // Added between `create` and `present`, so the button is there as soon as the indicator
    // appears.
    if (cancel) addCancel(indicator, cancel);
    await indicator.present();
    return indicator;
  }

  async showToast(type: ToastType, message: string, options: object) {
    const { color, icon } = TOASTS[type];
    // icons may still be loading at the first toast, which waits only briefly for them
    await Promise.race([loadIcons(), new Promise((resolve) => setTimeout(resolve, 500))]);
    // Without a URL for the cross, the button falls back to the word "Close", so the toast can
    // still be closed.
    const cross = iconUrl('close');
    const close = cross ? { icon: cross, htmlAttributes: { 'aria-label': 'Close' } } : { text: 'Close' };
    const toast = await this.toasts.create({
      color,
      icon: iconUrl(icon),
      message,
      duration: 2000,
      position: 'bottom',
      buttons: [{ ...close, role: 'cancel' }],
      ...options,
    });
    await toast.present();
  }

  showAlert(inputs: object, options: PopoverOptions) {
    return this.showPopover<boolean>(VrmAlert, inputs, { role: 'alertdialog', ...options });
  }

  showModal<Result>(component: Type<unknown>, inputs: object, { size = 'md', ...options }: ModalOptions) {
    return this.show<Result>('modal', component, inputs, {
      // an accidental tap beside the modal must not discard what was typed
      backdropDismiss: false,
      ...options,
      cssClass: [`${size}-modal`, this.open.top('modal') ? 'stacked' : '', options.cssClass ?? ''].filter(Boolean),
    });
  }

  showSheetModal<Result>(component: Type<unknown>, inputs: object, options: SheetOptions) {
    // Breakpoint 0 lets the user drag the sheet away to close it. It opens at half height unless
    // `options` says otherwise.
    const rests = { breakpoints: [0, 0.25, 0.5, 0.75, 1], initialBreakpoint: 0.5 };
    return this.show<Result>('modal', component, inputs, { ...rests, ...options });
  }

  showPopover<Result>(
    component: Type<unknown>,
    inputs: object,
    { role = 'dialog', ...options }: PopoverOptions & { role?: string },
  ) {
    return this.show<Result>('popover', component, inputs, { ...options, htmlAttributes: { role } });
  }

  async dismissAll() {
    this.open.closeAll();
    await this.menus.close();
  }

  /**
   * Resolves to `undefined` if the overlay was closed without data, and rejects if it could not be
   * created or presented.
   */
  private async show<Result>(
    kind: VerimoModal['kind'],
    component: Type<unknown>,
    inputs: object,
    {
      stays,
      answersAtOnce,
      injector: parent = this.injector,
      ...options
    }: { stays?: boolean; answersAtOnce?: boolean; injector?: Injector; [option: string]: unknown },
  ): Promise<Result | undefined> {
    const shown = new VerimoModal<Result>(kind, component, stays);
    // Inputs that are `undefined` are not passed on, so the component's own defaults stand: `{
    // message: 'Hi', title: undefined }` sets only `message`.
    const given = Object.entries(inputs).filter(([, value]) => value !== undefined);
    // `kind` doubles as the name of the controller field, so `modal` and `popover` must keep their
    // names. The promise is stored without awaiting it, so the handle is registered below before
    // anything else can run.
    shown.element = this[kind].create({
      ...options,
      component,
      componentProps: Object.fromEntries(given),
      injector: Injector.create({ providers: [{ provide: VerimoModal, useValue: shown }], parent }),
    });
    // May run twice, once on closing and again in `finally`, which also covers a failed `create`
    // or `present`.
    const forget = this.open.add(shown);
    try {
      const element = (await shown.element) as HTMLIonModalElement | HTMLIonPopoverElement;
      void element.onWillDismiss().then(forget);
      void element.onDidDismiss().then(() => this.revealPage());
      // Requested before `present`, so that closing during the opening animation is not missed.
      // `answersAtOnce` resolves before the closing animation, otherwise after it.
      const answer = answersAtOnce ? element.onWillDismiss<Result>() : element.onDidDismiss<Result>();
      await element.present();
      // a message with one button: Enter answers it
      element.querySelector<HTMLElement>('footer > button:only-child')?.focus();
      return (await answer).data;
    } finally {
      forget();
    }
  }

  /** Ionic leaves the page hidden from screen readers if two overlays close at the same moment. */
  private revealPage() {
    // While any other modal or popover is open, the page has to stay hidden.
    if (this.open.top()) return;
    document.querySelectorAll('ion-router-outlet[aria-hidden]').forEach((page) => page.removeAttribute('aria-hidden'));
  }
}

/** Ionic's indicators have no buttons. */
function addCancel(indicator: HTMLIonLoadingElement, cancel: () => void) {
  const button = Object.assign(document.createElement('button'), { type: 'button', textContent: 'Cancel' });
  button.className = 'button button-outline';
  // Focus moves to the indicator before the button goes, or it would be lost with it. The
  // indicator stays open until the caller dismisses it.
  button.addEventListener('click', () => {
    indicator.message = 'Canceling...';
    indicator.focus();
    button.remove();
    cancel();
  });
  indicator.querySelector('.loading-wrapper')!.append(button);
}

export function startOverlays(parent: EnvironmentInjector) {
  void loadIcons();
  // `Overlays` calls `inject` in its fields and constructor, which works only in an injection
  // context. The child injector adds Ionic to what `parent` provides.
  return runInInjectionContext(createEnvironmentInjector([provideIonic()], parent), () => new Overlays());
}
