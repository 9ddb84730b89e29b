import { booleanAttribute, Directive, input, output } from '@angular/core';
import { splitAcceptedFiles, SplitFiles } from './file-rules';

/** Takes files that are dropped on its element, and tells which of them may stay. */
@Directive({
  selector: '[vrmDropzone]',
  host: {
    '(dragenter)': '$event.preventDefault(); zoneEntered.emit($event)',
    '(dragleave)': '$event.preventDefault(); zoneExited.emit($event)',
    // without this, the browser opens what is dropped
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
