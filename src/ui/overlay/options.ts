import type { Injector, Type } from '@angular/core';

export type ToastType = 'success' | 'warning' | 'failure' | 'info';

export interface ToastOptions {
  /** Milliseconds. */
  duration?: number;
}

export interface AlertOptions {
  title?: string;
  subtitle?: string;
  primaryButtonText?: string;
  secondaryButtonText?: string;
  /** For actions that can't be undone. */
  danger?: boolean;
  /** Whether a tap outside closes it. */
  backdropDismiss?: boolean;
  cssClass?: string;
  /** Stays open when the user moves to another page. */
  stays?: boolean;
}

/** What the two buttons say: the outlined one goes on, the filled one goes back. */
export interface SafeQuestion extends Omit<AlertOptions, 'primaryButtonText' | 'secondaryButtonText' | 'danger'> {
  goOn: string;
  goBack: string;
}

interface OverlayOptions {
  backdropDismiss?: boolean;
  cssClass?: string;
  /** Stays open when the user moves to another page. All others close. */
  stays?: boolean;
  /** Opens even if the user has gone to another page before its code was loaded. For what concerns no page. */
  anywhere?: boolean;
  /** For components that need providers of the page's route. */
  injector?: Injector;
}
export interface ModalOptions extends OverlayOptions {
  /** Size on wide windows. On narrow ones, every modal fills the screen. */
  size?: 'sm' | 'sm-tall' | 'md' | 'md-tall' | 'lg' | 'xl' | 'fullscreen';
}
export interface SheetOptions extends OverlayOptions {
  /** Resting positions, as fractions of the screen's height. */
  breakpoints?: number[];
  initialBreakpoint?: number;
}
export interface PopoverOptions extends OverlayOptions {
  /** The click that opens it. The popover appears beside the clicked element, or without an event in the middle. */
  event?: Event;
  /** "cover": as wide as what it belongs to. */
  size?: 'cover';
  showBackdrop?: boolean;
  /**
   * Resolves before the closing animation ends. Only for callers that then neither open another overlay nor move the
   * focus.
   */
  answersAtOnce?: boolean;
}

/** Loads a component, as for the router's `loadComponent`: `() => import('./allergy.form')`. */
export type LazyComponent = () => Promise<Type<unknown> | { default: Type<unknown> }>;
export type Shown = Type<unknown> | LazyComponent;

export interface PromptConfig {
  type: 'checkbox' | 'radio';
  options: readonly { value: string; label: string; selected?: boolean }[];
  /** The initially selected option, for "radio". */
  selected?: string;
}
export interface Prompt {
  title?: string;
  message?: string;
  config: PromptConfig;
  submitText?: string;
  size?: ModalOptions['size'];
}
