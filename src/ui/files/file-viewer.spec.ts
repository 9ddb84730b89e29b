/*
 * Renders the file viewer modal with stubbed services and checks what it offers for files that
 * aren't PDFs. The helper open builds the modal for one content type, waits for loading to finish,
 * and returns the rendered buttons with the stubs, so that each case can press buttons by their
 * text and inspect the calls.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FileService } from '../../data/files/file.service';
import { settled } from '../../data/testing/fake-server';
import { OverlayService } from '../overlay/overlay.service';
import { VerimoModal } from '../overlay/verimo-modal';
import VrmFileViewerModal from './file-viewer.modal';

async function open(contentType: string) {
  const close = vi.fn();
  // Has no URL, so the one expected below can only come from getUrl.
  const file = { id: 'f1', path: 'a/b/Scan', contentType };
  const files = { getUrl: async () => 'https://files/1', getFileWithSignedUrl: async () => file, share: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: FileService, useValue: files },
      { provide: OverlayService, useValue: { mayLeave: async () => true } },
      { provide: VerimoModal, useValue: { close, nameBy() {} } },
    ],
  });
  // The outer function is the binding's getter. The inner one is the save function that the modal
  // receives.
  const bindings = [inputBinding('fileId', () => 'f1'), inputBinding('save', () => async () => true)];
  const fixture = TestBed.createComponent(VrmFileViewerModal, { bindings });
  fixture.detectChanges();
  await settled();
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  // Collected once after loading. A button rendered later wouldn't be found by press.
  const buttons = [...element.querySelectorAll('button')];
  const press = async (text: string) => {
    buttons.find(({ textContent }) => textContent.trim() === text)!.click();
    await fixture.whenStable();
  };
  return { buttons: buttons.map(({ textContent }) => textContent.trim()), close, element, files, press };
}

// The last column is the expected src of the picture. It is undefined for text/plain, which gets a
// placeholder instead of an img.
it.each([
  ['image/png', 'Download image', 'https://files/1'],
  ['text/plain', 'Download file', undefined],
])('offers for %s: %s', async (type, download, picture) => {
  const { buttons, close, element, files, press } = await open(type);
  expect(element.querySelector('h1')!.textContent).toBe('Scan');
  expect(buttons).toEqual(['', download, 'Close', 'Save']);
  expect(element.querySelector('img')?.src).toBe(picture);
  await press(download);
  expect(files.share).toHaveBeenCalledWith(expect.objectContaining({ id: 'f1', url: 'https://files/1' }));
  await press('Save');
  // Save is shown but disabled, since no PDF viewer ever reported ready, so the click has no
  // effect.
  expect(close).not.toHaveBeenCalled();
  await press('Close');
  expect(close).toHaveBeenCalledWith();
});
