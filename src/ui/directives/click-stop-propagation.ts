import { Directive } from '@angular/core';

/** For a button in a clickable row: keeps the click from the row. */
@Directive({
  selector: '[vrmClickStopPropagation]',
  host: { '(click)': '$event.preventDefault(); $event.stopPropagation()' },
})
export class VrmClickStopPropagationDirective {}
