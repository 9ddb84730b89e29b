import { BreakpointObserver } from '@angular/cdk/layout';
import { Directive, inject, input, TemplateRef } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BREAKPOINT_NAMES, BREAKPOINT_QUERIES, BreakpointName } from '../../core/constants/breakpoints';
import { chooseTemplate } from './choose-template';

type Operator = '<' | '<=' | '>' | '>=';
/** `<lg` is below 992 px, `>=md` from 768 px on. */
export type WindowCondition = `${Operator}${BreakpointName}`;

/** Whether a window of this class (-1: narrower than all) meets the condition. */
export function meets(condition: WindowCondition, current: number) {
  const [, operator, name] = /^([<>]=?)(.+)$/.exec(condition) as unknown as [string, Operator, BreakpointName];
  const wanted = BREAKPOINT_NAMES.indexOf(name);
  if (current === wanted) return operator.endsWith('=');
  return operator.startsWith('<') === current < wanted;
}

/** `<nav *vrmWhenWindow="'<lg'; else rail">`: for what CSS cannot do, because only one of both may exist. */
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
