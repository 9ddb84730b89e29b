import { computed, inject, Pipe, PipeTransform, Signal } from '@angular/core';
import { loaded } from '../../core/helpers/loaded';
import { FileService } from '../../data/files/file.service';

/**
 * The signed URL of a file, once the server has returned it: `url = fileUrl(() => this.document().fileId)`. A known URL
 * is available at once, so that rows don't flicker when they scroll back into view.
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

/** The same for templates: `[src]="facility.logoFileId | fileIdToUrl | async"`. */
@Pipe({ name: 'fileIdToUrl' })
export class FileIdToUrlPipe implements PipeTransform {
  private readonly files = inject(FileService);

  transform(fileId: string | null | undefined) {
    return this.files.getUrl(fileId);
  }
}
