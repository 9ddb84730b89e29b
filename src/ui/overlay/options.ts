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
  /** What it asks for cannot be undone. */
  danger?: boolean;
  /** Whether a tap beside it closes it. */
  backdropDismiss?: boolean;
  cssClass?: string;
}

interface OverlayOptions {
  backdropDismiss?: boolean;
  cssClass?: string;
  /** Outlives the page over which it was opened. All others close when another page comes. */
  stays?: boolean;
  /** For a component that asks for something that only the route of its page provides. */
  injector?: Injector;
}
export interface ModalOptions extends OverlayOptions {
  /** On wide windows. Narrow ones give every modal the whole page. */
  size?: 'sm' | 'sm-tall' | 'md' | 'md-tall' | 'lg' | 'xl' | 'fullscreen';
}
export interface SheetOptions extends OverlayOptions {
  /** Where it rests, as fractions of the screen's height. */
  breakpoints?: number[];
  initialBreakpoint?: number;
}
export interface PopoverOptions extends OverlayOptions {
  /** The click that opens it: it stands beside what was clicked. Without one it stands in the middle. */
  event?: Event;
  showBackdrop?: boolean;
  /** Answers while it still fades: only for callers who then neither open anything nor move the focus. */
  answersAtOnce?: boolean;
}

/** A component, or how to load it, as the router's `loadComponent` wants it. */
export type Shown = Type<unknown> | (() => Promise<Type<unknown> | { default: Type<unknown> }>);

export interface PromptConfig {
  type: 'checkbox' | 'radio';
  options: readonly { value: string; label: string; selected?: boolean }[];
  /** What is chosen from the outset, with "radio". */
  selected?: string;
}
export interface Prompt {
  title?: string;
  message?: string;
  config: PromptConfig;
  submitText?: string;
  size?: ModalOptions['size'];
}
