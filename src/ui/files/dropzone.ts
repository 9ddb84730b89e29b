import { booleanAttribute, Directive, input, output } from '@angular/core';
import { splitAcceptedFiles, SplitFiles } from './file-rules';

/** Accepts files that are dropped on its element, and checks which of them are allowed. */
@Directive({
  selector: '[vrmDropzone]',
  host: {
    '(dragenter)': '$event.preventDefault(); zoneEntered.emit($event)',
    '(dragleave)': '$event.preventDefault(); zoneExited.emit($event)',
    // keeps the browser from opening the dropped file
    '(dragover)': '$event.preventDefault(); $event.stopPropagation()',
    '(drop)': 'drop($event)',
  },
})
export class VrmDropzoneDirective {
  readonly multiple = input(false, { transform: booleanAttribute });
  readonly accept = input<string | null>();
  readonly maxSize = input<number | string | null>();
  readonly zoneEntered = output<DragEvent>();
  readonly zoneExited = output<DragEvent>();
  readonly dropped = output<SplitFiles>();

  protected drop(event: DragEvent) {
    event.preventDefault();
    event.stopPropagation();
    const files = [...(event.dataTransfer?.files ?? [])];
    const limits = { accept: this.accept(), maxSize: this.maxSize() };
    this.dropped.emit(splitAcceptedFiles(this.multiple() ? files : files.slice(0, 1), limits));
  }
}
