import { booleanAttribute, Component, computed, inject, input, output, signal } from '@angular/core';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { VrmIcon } from '../components/icon';
import { OverlayService } from '../overlay/overlay.service';
import { FileSizePipe } from '../pipes/text-pipes';
import { VrmDropzoneDirective } from './dropzone';
import { VrmFileBrowserButtonComponent } from './file-browser-button';
import { VrmFileIconComponent } from './file-icon';
import { VrmFileItemComponent } from './file-item';
import { acceptKinds, dataUrlToFile, SplitFiles } from './file-rules';
import { PictureResult } from './picture';
import { VrmTakePictureTriggerDirective } from './take-picture-trigger';

type Files = readonly File[];

/**
 * Lets the user drop, choose or photograph files. Files that are too large or of the wrong type are listed with the
 * reason.
 */
@Component({
  selector: 'vrm-file-dropbox',
  imports: [
    FileSizePipe,
    VrmDropzoneDirective,
    VrmFileBrowserButtonComponent,
    VrmFileIconComponent,
    VrmFileItemComponent,
    VrmIcon,
    VrmTakePictureTriggerDirective,
  ],
  templateUrl: './file-dropbox.html',
  styleUrl: './file-dropbox.css',
})
export class VrmFileDropboxComponent {
  readonly multiple = input(false, { transform: booleanAttribute });
  /** Accepted types: kinds, extensions or MIME types, such as "pdf, image". By default all. */
  readonly accept = input<string | null>();
  readonly maxSize = input<number | string | null>();
  readonly dropboxLabel = input<string>();
  /** Hides the box after the first file, if only one is needed. */
  readonly hideDropboxOnDrop = input(false, { transform: booleanAttribute });
  readonly hideBrowseButton = input(false, { transform: booleanAttribute });
  readonly browseButtonLabel = input('Browse Files');
  readonly showCameraButton = input(false, { transform: booleanAttribute });
  readonly cameraButtonLabel = input('Take Picture');
  /** File name for a picture from the camera. Defaults to the time. */
  readonly defaultPictureFilename = input<string>();
  readonly filesAdded = output<{ files: Files; addedFiles: Files }>();
  readonly filesRemoved = output<{ files: Files; removedFiles: Files }>();
  /** Emits after a file was added or removed. */
  readonly fileChange = output<{ files: Files }>();

  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly chosen = signal<Files>([]);
  readonly files = this.chosen.asReadonly();

  protected readonly kinds = computed(() => acceptKinds(this.accept()));
  /** The types of the files that are being dragged over the box. */
  protected readonly dragged = signal<readonly string[] | null>(null);
  protected readonly label = computed(
    () => this.dropboxLabel() ?? (this.multiple() ? 'Drag one or more files here' : 'Drag a file here'),
  );

  /** Removes all chosen files. */
  clearFiles() {
    const removedFiles = this.chosen();
    this.chosen.set([]);
    this.filesRemoved.emit({ files: [], removedFiles });
  }

  protected hover({ dataTransfer }: DragEvent) {
    const types = [...(dataTransfer?.items ?? [])].filter(({ kind }) => kind === 'file').map(({ type }) => type);
    this.dragged.set(acceptKinds(types.join()));
  }

  protected take({ included, excluded }: SplitFiles) {
    this.dragged.set(null);
    const load = () => import('./excluded-files.page');
    if (excluded.length) void this.overlay.showModal(load, { files: excluded });
    this.add(included);
  }

  protected takePicture({ imageUrl }: PictureResult) {
    const name = this.defaultPictureFilename() || this.ft.createDateTime().toFormat("yyyyMMdd'T'HHmmss");
    const picture = dataUrlToFile(imageUrl, name);
    if (picture) this.add([picture]);
  }

  protected remove(file: File) {
    this.chosen.update((files) => files.filter((other) => other !== file));
    this.filesRemoved.emit({ files: this.chosen(), removedFiles: [file] });
    this.fileChange.emit({ files: this.chosen() });
  }

  private add(addedFiles: Files) {
    if (!addedFiles.length) return;
    this.chosen.update((files) => (this.multiple() ? [...files, ...addedFiles] : addedFiles));
    this.filesAdded.emit({ files: this.chosen(), addedFiles });
    this.fileChange.emit({ files: this.chosen() });
  }
}
