import { inject, Pipe, PipeTransform, resource, ResourceRef } from '@angular/core';
import { FileService } from '../../data/files/file.service';

/** The signed address of a file, once the server has given it: `url = fileUrl(() => this.document().fileId)`. */
export function fileUrl(fileId: () => string | null | undefined): ResourceRef<string | undefined> {
  const files = inject(FileService);
  return resource({ params: () => fileId() ?? undefined, loader: ({ params }) => files.getUrl(params) });
}

/** The same in a template: `[src]="facility.logoFileId | fileIdToUrl | async"`. */
@Pipe({ name: 'fileIdToUrl' })
export class FileIdToUrlPipe implements PipeTransform {
  private readonly files = inject(FileService);

  transform(fileId: string | null | undefined) {
    return this.files.getUrl(fileId);
  }
}
