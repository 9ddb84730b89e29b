import { inject, Pipe, PipeTransform } from '@angular/core';
import { loaded } from '../../core/helpers/loaded';
import { FileService } from '../../data/files/file.service';

/** The signed address of a file, once the server has given it: `url = fileUrl(() => this.document().fileId)`. */
export function fileUrl(fileId: () => string | null | undefined) {
  const files = inject(FileService);
  return loaded(fileId, (id) => files.getUrl(id));
}

/** The same in a template: `[src]="facility.logoFileId | fileIdToUrl | async"`. */
@Pipe({ name: 'fileIdToUrl' })
export class FileIdToUrlPipe implements PipeTransform {
  private readonly files = inject(FileService);

  transform(fileId: string | null | undefined) {
    return this.files.getUrl(fileId);
  }
}
