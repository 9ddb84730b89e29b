/*
 * Runs the file service against a fake server and, for phones, a fake disk, and checks the helpers
 * for data URLs and file names directly. `start` sets up a new service for each test. A test then
 * calls the service without awaiting it, lets `answer` reply to the request, and awaits the result
 * last; awaiting it first would wait forever.
 */
import { TestBed } from '@angular/core/testing';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { logger } from '../../core/logging/logger';
import { AppActions } from '../session/user.state';
import { settled } from '../testing/fake-server';
import { startStore } from '../testing/store';
import { blobToDataUrl } from './data-url';
import { safeFileName } from './file-name';
import { FileService } from './file.service';

/**
 * Worked out at each call, so that it also lies ahead of the clock once a test has moved that.
 */
const inAnHour = () => new Date(Date.now() + 3_600_000).toISOString();
const report = { id: 'f1', path: 'a/b/Report.pdf', contentType: 'application/pdf', url: 'https://files/1' };

/**
 * The provider must be registered before anything is injected, because the test module can't be
 * changed afterwards.
 */
function start(phone: object = { platform: 'web' }) {
  TestBed.configureTestingModule({ providers: [{ provide: PhoneBridge, useValue: phone }] });
  const { server, store } = startStore();
  const files = TestBed.inject(FileService);
  /** Waits until the server is asked, and lets it answer. */
  const answer = async (url: string, expiresAt = inAnHour()) => {
    // The request goes out only after some asynchronous steps. Without this wait, `last` could
    // still be an earlier request.
    await settled();
    await server.last.answer({ ...report, url, expiresAt });
  };
  return { answer, files, server, store };
}

// Done here rather than in the tests, so that a failing test can't leave its clock, spies or
// `fetch` to the next one.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

// The extension decides only if the reported type is missing or unknown. A known type wins, even
// over a name that contradicts it. "eA==" is "x" in Base64.
it.each([
  ['SCAN.PDF', '', 'application/pdf'],
  ['scan.pdf', 'application/octet-stream', 'application/pdf'],
  ['photo.jpg', 'image/png', 'image/png'],
])('%s of type "%s" is sent as %s', async (name, type, sent) => {
  expect(await blobToDataUrl(new File(['x'], name, { type }))).toBe(`data:${sent};base64,eA==`);
});

it('asks once for a URL, for everybody who needs it, until it expires', async () => {
  const { answer, files, server } = start();
  // Both calls start before the answer, so they have to share one request.
  const both = Promise.all([files.getUrl('f1'), files.getUrl('f1')]);
  await answer('first');
  expect(await both).toEqual(['first', 'first']);
  expect(server.calls).toMatchObject([{ id: 'f1', params: { query: { $actions: [{ getUrl: true }] } } }]);

  // This asks the server although a valid URL is held, and its answer replaces that URL. The two
  // calls of `getUrl` after it add no request, which the count of 2 confirms.
  const signed = files.getFileWithSignedUrl('f1');
  await answer('signed', inAnHour());
  await signed;
  expect(await files.getUrl('f1')).toBe('signed');
  expect(await files.getUrl('')).toBeUndefined();
  expect(server.calls).toHaveLength(2);

  // 100 seconds after the hour for which the URLs were valid. Only `Date` is faked, so real timers
  // still run while the test waits.
  vi.useFakeTimers({ now: Date.now() + 3_700_000, toFake: ['Date'] });
  const later = files.getUrl('f1');
  await answer('second');
  expect(await later).toBe('second');
});

it('asks again after a failure', async () => {
  const { answer, files, server } = start();
  // The handler is attached at once, as the rejection would otherwise count as unhandled.
  const failed = files.getUrl('f1').catch((error) => error.message);
  await settled();
  await server.last.fail(new Error('down'));
  expect(await failed).toBe('down');
  const next = files.getUrl('f1');
  await answer('fine');
  expect(await next).toBe('fine');
});

it('forgets what was signed for the user before, also when the answer comes late', async () => {
  const { answer, files, server, store } = start();
  const early = files.getUrl('f1');
  // The request must be on its way before the store is cleared, or the answer wouldn't be a late
  // one.
  await settled();
  store.dispatch(AppActions.clearStore());
  await answer('of somebody else');
  await early;
  // Never answered, as only the request matters. Had the late answer been kept, the count would
  // stay at 1.
  void files.getUrl('f1');
  await settled();
  expect(server.calls).toHaveLength(2);
});

// An unknown ending such as "exe" gets that of the content type added, while a known one such as
// "png" stays. "..." loses all its characters, so "file" takes their place. The limit of 120
// doesn't include the ending.
it.each([
  ['Report.pdf', 'Report.pdf'],
  ['../../etc/passwd', '-..-etc-passwd.pdf'],
  ['invoice\u202Efdp.exe', 'invoicefdp.exe.pdf'],
  ['a:b?"c".png', 'a-b-c-.png'],
  ['  Ärztlicher   Bericht ', 'Ärztlicher Bericht.pdf'],
  ['...', 'file.pdf'],
  ['x'.repeat(300) + '.docx', 'x'.repeat(120) + '.docx'],
])('keeps %j as %j', (name, safe) => expect(safeFileName(name, 'application/pdf')).toBe(safe));

describe('on a phone', () => {
  /** A disk on which nothing new finds room once it is full. */
  function disk() {
    const saved = new Set<string>();
    const opened: string[] = [];
    // An object, so that a test can fill the disk after the phone was handed over.
    const state = { isFull: false };
    const Filesystem = {
      writeFile: async ({ path }: { path: string }) => {
        if (state.isFull) throw new Error('No space');
        saved.add(path);
        return { uri: path };
      },
      stat: async ({ path }: { path: string }) => {
        if (!saved.has(path)) throw new Error('Not there');
        return { uri: path };
      },
    };
    const FileOpener = {
      async open({ filePath, contentType }: { filePath: string; contentType: string }) {
        // Stands for a phone whose only app for files is one for PDF.
        if (contentType !== 'application/pdf') throw new Error('Activity not found');
        opened.push(filePath);
      },
    };
    const phone = {
      platform: 'ios',
      filesystem: async () => ({ Filesystem, Directory: { Cache: 'CACHE' } }),
      fileOpener: async () => ({ FileOpener }),
    };
    // Creates a new response for each download, since a body can be read only once.
    vi.stubGlobal('fetch', async () => new Response(new Blob(['x'])));
    return { opened, phone, state };
  }

  it('never opens another file of the same name, and says if it can open none', async () => {
    const { opened, phone, state } = disk();
    const { files } = start(phone);
    vi.spyOn(logger, 'error').mockReturnValue();
    await files.download(report);
    state.isFull = true;
    await files.download(report);
    // `f2` has the same file name as `f1`, but no saved copy. Opening the one of `f1` would show
    // the wrong document.
    await expect(files.download({ ...report, id: 'f2' })).rejects.toThrow('Cannot save/open the file');
    expect(opened).toEqual(['f1/Report.pdf', 'f1/Report.pdf']);
    // With room on the disk again, only the missing app can be the reason for the failure.
    state.isFull = false;
    const table = { ...report, contentType: 'application/vnd.ms-excel' };
    await expect(files.download(table)).rejects.toThrow('This phone has no app that can open the file.');
  });
});
