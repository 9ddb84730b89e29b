/*
 * Checks what `openPictureOrPdf` gives the overlay for each kind of file. Both fake overlay
 * methods write to one list, so comparing the whole list also proves that nothing else was shown.
 */
import { TestBed } from '@angular/core/testing';
import { FileService } from '../../data/files/file.service';
import { OverlayService } from '../overlay/overlay.service';
import { ImageViewerService } from './image-viewer';

it.each([
  ['a picture', { contentType: 'image/png', url: '/script.png' }, { imgUrl: '/script.png', alt: 'Script' }],
  ['a PDF', { contentType: 'application/pdf' }, { file: { contentType: 'application/pdf' } }],
  ['nothing without a connection, and says so', undefined, 'The file could not be opened'],
])('a script is shown as %s', async (_, file, expected) => {
  const shown: unknown[] = [];
  const getFileWithSignedUrl = async () => {
    // A case without a file plays the lost connection. The service has to catch this error, or the
    // awaited call below would fail the test.
    if (!file) throw new Error('No connection');
    return file;
  };
  const overlay = {
    showModal: async (_: unknown, inputs: object) => void shown.push(inputs),
    showErrorMessage: async (_: unknown, { title }: { title: string }) => void shown.push(title),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: FileService, useValue: { getFileWithSignedUrl } },
      { provide: OverlayService, useValue: overlay },
    ],
  });
  await TestBed.inject(ImageViewerService).openPictureOrPdf('f1', 'Script');
  expect(shown).toEqual([expected]);
});
