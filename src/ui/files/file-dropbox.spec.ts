/*
 * Drives the dropbox through a host component with real drop events and clicks, and tests the file
 * rules directly. `start` builds the fixture and replaces the overlay, so that excluded files are
 * recorded in `told` instead of opening a modal. The host collects the names from each
 * `fileChange`, which is what the tests compare.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { logger } from '../../core/logging/logger';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { OverlayService } from '../overlay/overlay.service';
import { VrmFileDropboxComponent } from './file-dropbox';
import { acceptKinds, dataUrlToFile, ensureFileExtension, ExcludedFile, expandAccept } from './file-rules';

/**
 * The content is one-byte characters, so `size` is also the file's size in bytes.
 */
const fileOf = (name: string, type = '', size = 1) => new File(['x'.repeat(size)], name, { type });
const [sheet, slides, letter] = ['spreadsheetml.sheet', 'presentationml.presentation', 'wordprocessingml.document'].map(
  (kind) => `application/vnd.openxmlformats-officedocument.${kind}`,
);

@Component({
  imports: [VrmFileDropboxComponent],
  template: `
    <vrm-file-dropbox
      accept="pdf, image"
      maxSize="1kb"
      [hideDropboxOnDrop]="!multiple"
      [multiple]="multiple"
      (fileChange)="names = namesOf($event.files)"
    />
  `,
})
class Host {
  /**
   * Also decides whether the box hides: with `false`, it disappears after the first file.
   */
  multiple = true;
  names: string[] = [];
  namesOf = (files: readonly File[]) => files.map(({ name }) => name);
}

function start(multiple: boolean) {
  const told: ExcludedFile[][] = [];
  // Ignores the page loader and keeps only the files, one entry per opened modal.
  const overlay = { showModal: async (_: unknown, { files }: { files: ExcludedFile[] }) => void told.push(files) };
  TestBed.configureTestingModule({ providers: [{ provide: OverlayService, useValue: overlay }] });
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  const fixture = TestBed.createComponent(Host);
  // Must be set before the first change detection, so that the dropbox starts with the wanted
  // mode.
  fixture.componentInstance.multiple = multiple;
  const element: HTMLElement = fixture.nativeElement;
  fixture.detectChanges();
  return {
    element,
    host: fixture.componentInstance,
    told,
    async drop(...files: File[]) {
      // A plain event with `dataTransfer` attached is enough for the drop handler. It must be
      // cancelable, or `defaultPrevented` would stay false.
      const event = Object.assign(new Event('drop', { cancelable: true }), { dataTransfer: { files } });
      element.querySelector('.box')!.dispatchEvent(event);
      await fixture.whenStable();
      return event;
    },
    async remove(name: string) {
      element.querySelector<HTMLElement>(`[aria-label="Remove ${name}"]`)!.click();
      await fixture.whenStable();
    },
  };
}

it('of a good, an oversized and an unknown file, lists one and explains two', async () => {
  const { drop, element, host, told } = start(true);
  // One file passes. The picture is only too large, at 1025 bytes for a limit of 1kb, the notes
  // have an unknown type, the table fails on both counts, and the folder has neither type nor
  // extension.
  const event = await drop(
    fileOf('script.pdf', 'application/pdf'),
    fileOf('scan.png', 'image/png', 1025),
    fileOf('notes.xyz'),
    fileOf('table.xlsx', sheet, 1025),
    fileOf('Folder'),
  );
  expect(event.defaultPrevented).toBe(true);
  expect(host.names).toEqual(['script.pdf']);
  expect(element.querySelector('vrm-file-item')!.textContent).toContain('script.pdf');
  // All four excluded files share one modal.
  expect(told).toHaveLength(1);
  // Keyed by name, so the order of the files doesn't matter, but the order of the reasons does.
  expect(Object.fromEntries(told[0]!.map(({ file, reasons }) => [file.name, reasons]))).toEqual({
    'scan.png': ['File exceeds max size of 1kb.'],
    'notes.xyz': ["File type '.xyz' is not supported."],
    'table.xlsx': [`File type '${sheet}' is not supported.`, 'File exceeds max size of 1kb.'],
    Folder: ['Folders not supported'],
  });

  // A second drop adds to the list, and without excluded files no further modal opens.
  await drop(fileOf('photo.jpg', 'image/jpeg'));
  expect(host.names).toEqual(['script.pdf', 'photo.jpg']);
  expect(told).toHaveLength(1);
});

it('where one file is wanted, takes the first, and makes room again when it is removed', async () => {
  const { drop, element, host, remove } = start(false);
  // The dropzone keeps only the first of several files when `multiple` is off.
  await drop(fileOf('one.pdf', 'application/pdf'), fileOf('two.pdf', 'application/pdf'));
  expect(host.names).toEqual(['one.pdf']);
  expect(element.querySelector('.box')).toBeNull();
  await remove('one.pdf');
  expect(host.names).toEqual([]);
  expect(element.querySelector('.box')).not.toBeNull();
});

// The first case covers spaces, capitals and a leading dot. An extension or MIME type of a known
// kind brings in that whole kind: `.xlsx` gives the same as `excel`. Types without a kind of their
// own count as `file`, and an empty text stands for all kinds.
it.each([
  ['jpg, PNG ,.pdf', '.jpeg,image/jpeg,.jpg,.png,image/png,.pdf,application/pdf', ['image', 'pdf']],
  ['excel', `.xls,application/vnd.ms-excel,.xlsx,${sheet}`, ['excel']],
  ['.xlsx', `.xls,application/vnd.ms-excel,.xlsx,${sheet}`, ['excel']],
  [
    `${slides}, .docx`,
    `.ppt,application/vnd.ms-powerpoint,.pptx,${slides},.doc,application/msword,.docx,${letter}`,
    ['powerpoint', 'doc'],
  ],
  ['application/json,zip', 'application/json,.zip,application/zip', ['file']],
  ['', '', ['pdf', 'doc', 'excel', 'image', 'file']],
])('takes %j for %s', (accept, expanded, kinds) => {
  expect(expandAccept(accept)).toBe(expanded);
  // Expanding twice adds nothing new. Both sides are sorted because only the set of entries has to
  // match.
  expect(expandAccept(expanded).split(',').sort()).toEqual(expanded.split(',').sort());
  expect(acceptKinds(accept)).toEqual(kinds);
});

it('names a picture by what it is', async () => {
  // An extension that is already there is kept, even if the MIME type says otherwise.
  expect(ensureFileExtension('script.png', 'image/jpeg')).toBe('script.png');
  // Keeps the expected error out of the test output.
  vi.spyOn(logger, 'error').mockReturnValue();
  expect(() => ensureFileExtension('script', 'image/unheard-of')).toThrow('Unsupported mime type: image/unheard-of.');
  // The name has no extension, so `.jpg` is derived from the MIME type in the data URL.
  const picture = dataUrlToFile(`data:image/jpeg;base64,${btoa('picture')}`, '20240310T083000')!;
  expect([picture.name, picture.type, await picture.text()]).toEqual(['20240310T083000.jpg', 'image/jpeg', 'picture']);
  // A missing URL and one without data after the type both give undefined instead of throwing.
  for (const broken of [undefined, 'data:image/jpeg;base64']) expect(dataUrlToFile(broken, 'script')).toBeUndefined();
});
