import { BreakpointObserver } from '@angular/cdk/layout';
import { Directive, inject, input, TemplateRef } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BREAKPOINT_NAMES, BREAKPOINT_QUERIES, BreakpointName } from '../../core/constants/breakpoints';
import { chooseTemplate } from './choose-template';

type Operator = '<' | '<=' | '>' | '>=';
/** `<lg` means below 992 px, `>=md` means 768 px and up. */
export type WindowCondition = `${Operator}${BreakpointName}`;

/** Whether a window class meets the condition. -1 is narrower than all breakpoints. */
export function meets(condition: WindowCondition, current: number) {
  const [, operator, name] = /^([<>]=?)(.+)$/.exec(condition) as unknown as [string, Operator, BreakpointName];
  const wanted = BREAKPOINT_NAMES.indexOf(name);
  if (current === wanted) return operator.endsWith('=');
  return operator.startsWith('<') === current < wanted;
}

/**
 * Shows one of two templates by window width: `<nav *vrmWhenWindow="'<lg'; else rail">`. Use it where CSS isn't enough
 * because only one of them may exist.
 */
@Directive({ selector: '[vrmWhenWindow]' })
export class VrmWhenWindowDirective {
  readonly vrmWhenWindow = input.required<WindowCondition>();
  readonly vrmWhenWindowElse = input<TemplateRef<unknown> | null>();

  constructor() {
    const queries = BREAKPOINT_NAMES.map((name) => BREAKPOINT_QUERIES[name]);
    const state = toSignal(inject(BreakpointObserver).observe(queries));
    chooseTemplate(() => {
      const current = queries.findLastIndex((query) => state()?.breakpoints[query]);
      return meets(this.vrmWhenWindow(), current);
    }, this.vrmWhenWindowElse);
  }
}
