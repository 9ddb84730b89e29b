import { inject, Injectable } from '@angular/core';
import { ActionsSubject } from '@ngrx/store';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { TtlCache } from '../../core/helpers/ttl-cache';
import { now } from '../../core/time/clock';
import { logger } from '../../core/logging/logger';
import { parseDateTime } from '../../core/time/facility-time';
import type { StoredFile } from '../entities/records';
import { ServiceClient } from '../server/service';
import { resetActions } from '../session/reset-actions';
import { blobToDataUrl, dataUrlToBase64 } from './data-url';
import { safeFileName } from './file-name';

export type SignedFile = StoredFile & { url: string; expiresAt: string };
/** The fields that are needed to fetch a file. Without a URL there is nothing to fetch. */
export type FileToFetch = Pick<StoredFile, 'id' | 'path' | 'contentType' | 'url'>;
interface SigningOptions {
  /** Asks the server even if a URL is known. */
  skipCache?: boolean;
}

/** After this time, an unanswered request is not shared any more, and a new one is sent. */
const PATIENCE = 60_000;

/** URLs that the server has signed for this session. */
class Signed {
  readonly urls = new TtlCache<string>();
  readonly files = new TtlCache<SignedFile>();
  readonly open = new TtlCache<Promise<SignedFile>>();
}

/** Files are stored on the server. The app gets them by signed URLs, which expire. */
@Injectable({ providedIn: 'root' })
export class FileService {
  private readonly client = inject(ServiceClient);
  private readonly phone = inject(PhoneBridge);
  private signed = new Signed();

  constructor() {
    // A reply that arrives later is stored in the old object, so nobody gets a file of the previous user.
    inject(ActionsSubject).subscribe(({ type }) => {
      if (resetActions.includes(type)) this.signed = new Signed();
    });
  }

  /** The URL, if it is known. Sends no request. */
  knownUrl(fileId: string | null | undefined) {
    return fileId ? this.signed.urls.get(fileId) : undefined;
  }

  async getUrl(fileId: string | null | undefined, { skipCache = false }: SigningOptions = {}) {
    if (!fileId) return undefined;
    const known = skipCache ? undefined : this.knownUrl(fileId);
    return known ?? (await this.sign(fileId, { getUrl: true })).url;
  }

  /** The whole record, with its URL. */
  async getFileWithSignedUrl(fileId: string | null | undefined, { skipCache = false }: SigningOptions = {}) {
    if (!fileId) return undefined;
    const known = skipCache ? undefined : this.signed.files.get(fileId);
    return known ?? this.sign(fileId, { signFile: { skipCache } });
  }

  /** Downloads the file in a browser. On a phone, saves and opens it. */
  async download(fileOrId: FileToFetch | string | null | undefined) {
    const file = typeof fileOrId === 'string' ? await this.getFileWithSignedUrl(fileOrId) : fileOrId;
    if (!file) return logger.warn('No file or fileId provided to download()', { fileOrId });
    if (!file.url) return;
    const data = await this.fetch(file.url);
    if (this.phone.platform === 'web') return saveInBrowser(data, fileName(file));
    await this.openOnPhone(await this.saveOnPhone(file, data), file.contentType);
  }

  /**
   * Lets the user send the file with another app. In a browser it is downloaded instead. `data` is the content if the
   * user has changed it, for example by filling in a form.
   */
  async share(file: FileToFetch, data?: Blob) {
    if (this.phone.platform === 'web') return data ? saveInBrowser(data, fileName(file)) : this.download(file);
    if (!data && !file.url) return;
    const saved = data
      ? await this.writeOnPhone(file, data)
      : await this.saveOnPhone(file, await this.fetch(file.url!));
    const { Share } = await this.phone.share();
    await Share.share({ title: fileName(file), files: [saved] });
  }

  private sign(fileId: string, action: { getUrl: true } | { signFile: object }) {
    const { urls, files, open } = this.signed;
    const key = `${Object.keys(action)[0]} ${fileId}`;
    const ask = async () => {
      const query = { $actions: [action] };
      const file = (await this.client.service('files').get(fileId, { query })) as SignedFile;
      const end = parseDateTime(file.expiresAt);
      urls.set(fileId, file.url, end);
      if ('signFile' in action) files.set(fileId, file, end);
      return file;
    };
    const joined = open.get(key);
    if (joined) return joined;
    const asked = ask().finally(() => open.get(key) === asked && open.delete(key));
    open.set(key, asked, now() + PATIENCE);
    return asked;
  }

  private async fetch(url: string) {
    const reply = await fetch(url);
    if (!reply.ok) throw new Error(`The file could not be loaded (${reply.status})`);
    return reply.blob();
  }

  private async saveOnPhone(file: FileToFetch, data: Blob) {
    try {
      return await this.writeOnPhone(file, data);
    } catch (error) {
      logger.error('Download error', { error });
      // it may have been saved there before
      const { Directory, Filesystem } = await this.phone.filesystem();
      const saved = await Filesystem.stat({ path: placeOf(file), directory: Directory.Cache }).catch(() => undefined);
      return saved?.uri ?? logger.throw('Cannot save/open the file', { error });
    }
  }

  /** Uses the cache folder, which the phone clears by itself: residents' documents must not pile up there. */
  private async writeOnPhone(file: FileToFetch, data: Blob) {
    const { Directory, Filesystem } = await this.phone.filesystem();
    const content = dataUrlToBase64(await blobToDataUrl(data));
    const place = { path: placeOf(file), directory: Directory.Cache };
    return (await Filesystem.writeFile({ ...place, data: content, recursive: true })).uri;
  }

  private async openOnPhone(filePath: string, contentType: string) {
    try {
      await (await this.phone.fileOpener()).FileOpener.open({ filePath, contentType });
    } catch (error) {
      logger.error('File open error', { error });
      throw new Error('This phone has no app that can open the file.');
    }
  }
}

const fileName = ({ path, contentType }: FileToFetch) => safeFileName(path.split('/').at(-1)!, contentType);

/** Each file has its own folder, so that two files with the same name are never mixed up. */
const placeOf = (file: FileToFetch) => `${file.id}/${fileName(file)}`;

function saveInBrowser(data: Blob, name: string) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(data);
  link.download = name;
  link.click();
  // the browser may begin to read it later
  setTimeout(() => URL.revokeObjectURL(link.href), PATIENCE);
}
