import { Directive } from '@angular/core';

/** For a button in a row that can be clicked itself: only the button acts. */
@Directive({
  selector: '[vrmClickStopPropagation]',
  host: { '(click)': '$event.preventDefault(); $event.stopPropagation()' },
})
export class VrmClickStopPropagationDirective {}
