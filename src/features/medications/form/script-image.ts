import { Component, computed, inject, input, model, signal } from '@angular/core';
import { loaded } from '../../../core/helpers/loaded';
import { blobToDataUrl } from '../../../data/files/data-url';
import { FileService } from '../../../data/files/file.service';
import { VrmIcon } from '../../../ui/components/icon';
import { Control } from '../../../ui/controls/control';
import { VrmFileItemComponent } from '../../../ui/files/file-item';
import { boundPicture, PictureResult } from '../../../ui/files/picture';
import { VrmTakePictureTriggerDirective } from '../../../ui/files/take-picture-trigger';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { NewScript } from './prescription';

const PDF = 'application/pdf';
const TYPES = ['image/jpeg', 'image/png', PDF];

/** The script as the prescriber wrote it. Its value is what takes the place of the stored picture, if anything does. */
@Component({
  selector: 'vrm-script-image',
  imports: [VrmFileItemComponent, VrmIcon, VrmTakePictureTriggerDirective],
  template: `
    @if (shown(); as script) {
      <section class="card">
        <div class="card-head">
          <h3>Script Image</h3>
          <button
            type="button"
            class="icon-button"
            aria-label="Remove Script Image"
            (click)="value.set({ imageUrl: null })"
          >
            <vrm-icon name="delete" />
          </button>
        </div>
        @if (script.isPdf) {
          <vrm-file-item name="Script" [type]="pdf">
            @if (stored.value(); as file) {
              <button type="button" class="button button-quiet" (click)="files.openFile(file)">Open</button>
            }
          </vrm-file-item>
        } @else {
          <img alt="Medication Script" [src]="script.url" />
        }
      </section>
    } @else {
      <div
        class="drop"
        [class.over]="isOver()"
        (dragenter)="hover($event, true)"
        (dragover)="hover($event, true)"
        (dragleave)="hover($event, false)"
        (drop)="drop($event)"
      >
        <p>Drag script image or pdf here</p>
        <input #chosen hidden type="file" [accept]="types" (change)="add(chosen.files?.[0])" />
        <button type="button" class="button button-outline" (click)="chosen.click()">
          <vrm-icon name="file-document-outline" />Browse Files
        </button>
        <button type="button" class="button button-outline" vrmTakePictureTrigger (vrmPictureTaken)="take($event)">
          <vrm-icon name="camera-outline" />Take Picture
        </button>
      </div>
    }
  `,
  styleUrl: './script-image.css',
})
export class VrmScriptImage extends Control<NewScript | null> {
  readonly value = model<NewScript | null>(null);
  readonly fileId = input<string | null>();

  protected readonly files = inject(FileService);
  private readonly overlay = inject(OverlayService);
  protected readonly pdf = PDF;
  protected readonly types = TYPES.join();
  protected readonly isOver = signal(false);
  protected readonly stored = loaded(this.fileId, (id) => this.files.getFileWithSignedUrl(id));
  protected readonly shown = computed(() => {
    const script = this.value();
    if (script) return script.imageUrl && { url: script.imageUrl, isPdf: script.imageUrl.startsWith(`data:${PDF}`) };
    const file = this.stored.value();
    return file && { url: file.url, isPdf: file.contentType === PDF };
  });

  protected hover(event: Event, isOver: boolean) {
    event.preventDefault();
    this.isOver.set(isOver);
  }

  protected drop(event: DragEvent) {
    this.hover(event, false);
    void this.add(event.dataTransfer?.files[0]);
  }

  protected take({ imageUrl }: PictureResult) {
    if (imageUrl) this.value.set({ imageUrl });
  }

  protected async add(file: File | undefined) {
    if (!file) return;
    if (!TYPES.includes(file.type))
      return this.overlay.showAlert(`"${file.name}" is neither a picture (JPG, PNG) nor a PDF.`, 'Files Excluded');
    const content = await blobToDataUrl(file);
    this.value.set({ imageUrl: file.type === PDF ? content : await boundPicture(content) });
  }
}
