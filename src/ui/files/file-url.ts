import { computed, inject, Pipe, PipeTransform, Signal } from '@angular/core';
import { loaded } from '../../core/helpers/loaded';
import { FileService } from '../../data/files/file.service';

/**
 * The signed address of a file, once the server has given it: `url = fileUrl(() => this.document().fileId)`. One that is
 * known is there at once, so that a row scrolled back into sight does not show its figure before its picture.
 */
export function fileUrl(fileId: () => string | null | undefined): Signal<string | undefined> {
  const files = inject(FileService);
  const known = computed(() => files.knownUrl(fileId()));
  const asked = loaded(
    () => (known() ? undefined : fileId()),
    (id) => files.getUrl(id),
  );
  return computed(() => known() ?? asked.value());
}

/** The same in a template: `[src]="facility.logoFileId | fileIdToUrl | async"`. */
@Pipe({ name: 'fileIdToUrl' })
export class FileIdToUrlPipe implements PipeTransform {
  private readonly files = inject(FileService);

  transform(fileId: string | null | undefined) {
    return this.files.getUrl(fileId);
  }
}
