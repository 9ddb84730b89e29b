import { inject, Injectable } from '@angular/core';
import { ActionsSubject } from '@ngrx/store';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { TtlCache } from '../../core/helpers/ttl-cache';
import { logger } from '../../core/logging/logger';
import { parseDateTime } from '../../core/time/facility-time';
import type { StoredFile } from '../entities/records';
import { ServiceClient } from '../server/service';
import { resetActions } from '../session/reset-actions';
import { blobToDataUrl, dataUrlToBase64 } from './data-url';
import { safeFileName } from './file-name';

export type SignedFile = StoredFile & { url: string; expiresAt: string };
/** What has to be known of a file to fetch it. Without an address there is nothing to fetch. */
export type FileToFetch = Pick<StoredFile, 'id' | 'path' | 'contentType' | 'url'>;
interface SigningOptions {
  /** Asks the server although an address is known. */
  skipCache?: boolean;
}

/** Longer than this, nobody joins a request that is still open. */
const PATIENCE = 60_000;

/** What the server has signed for this session. */
class Signed {
  readonly urls = new TtlCache<string>();
  readonly files = new TtlCache<SignedFile>();
  readonly open = new TtlCache<Promise<SignedFile>>();
}

/** Files lie on the server. The app sees them through signed addresses, which expire. */
@Injectable({ providedIn: 'root' })
export class FileService {
  private readonly client = inject(ServiceClient);
  private readonly phone = inject(PhoneBridge);
  private signed = new Signed();

  constructor() {
    // An answer still on its way lands in what is thrown away here: nobody gets a file of the user before.
    inject(ActionsSubject).subscribe(({ type }) => {
      if (resetActions.includes(type)) this.signed = new Signed();
    });
  }

  /** The address, if it need not be asked for. */
  knownUrl(fileId: string | null | undefined) {
    return fileId ? this.signed.urls.get(fileId) : undefined;
  }

  async getUrl(fileId: string | null | undefined, { skipCache = false }: SigningOptions = {}) {
    if (!fileId) return undefined;
    const known = skipCache ? undefined : this.knownUrl(fileId);
    return known ?? (await this.sign(fileId, { getUrl: true })).url;
  }

  /** The whole record, with its address. */
  async getFileWithSignedUrl(fileId: string | null | undefined, { skipCache = false }: SigningOptions = {}) {
    if (!fileId) return undefined;
    const known = skipCache ? undefined : this.signed.files.get(fileId);
    return known ?? this.sign(fileId, { signFile: { skipCache } });
  }

  /** Hands the file to the browser; on a phone, saves and opens it. */
  async download(fileOrId: FileToFetch | string | null | undefined) {
    const file = typeof fileOrId === 'string' ? await this.getFileWithSignedUrl(fileOrId) : fileOrId;
    if (!file) return logger.warn('No file or fileId provided to download()', { fileOrId });
    if (!file.url) return;
    const data = await this.fetch(file.url);
    if (this.phone.platform === 'web') return saveInBrowser(data, nameOf(file));
    await this.openOnPhone(await this.saveOnPhone(file, data), file.contentType);
  }

  /** For a tap on a file, of which nobody waits for the end. */
  async openFile(file: FileToFetch) {
    try {
      await this.download(file);
    } catch (error) {
      logger.error('openFile error', { error });
    }
  }

  /**
   * Lets the user send the file with another app. A browser has no such apps: there it is saved. `data` is what the user
   * has made of the file since it came from the server.
   */
  async share(file: FileToFetch, data?: Blob) {
    if (this.phone.platform === 'web') return data ? saveInBrowser(data, nameOf(file)) : this.download(file);
    if (!data && !file.url) return;
    const saved = data
      ? await this.writeOnPhone(file, data)
      : await this.saveOnPhone(file, await this.fetch(file.url!));
    const { Share } = await this.phone.share();
    await Share.share({ title: nameOf(file), files: [saved] });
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
    open.set(key, asked, Date.now() + PATIENCE);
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
      // the same file may be there from the last time
      const { Directory, Filesystem } = await this.phone.filesystem();
      const saved = await Filesystem.stat({ path: placeOf(file), directory: Directory.Cache }).catch(() => undefined);
      return saved?.uri ?? logger.throw('Cannot save/open the file', { error });
    }
  }

  /** Among what the phone itself clears away: papers of residents must not pile up there. */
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
    }
  }
}

const nameOf = ({ path, contentType }: FileToFetch) => safeFileName(path.split('/').at(-1)!, contentType);

/** Each file has a folder of its own, so that of two with the same name nobody ever opens the other. */
const placeOf = (file: FileToFetch) => `${file.id}/${nameOf(file)}`;

function saveInBrowser(data: Blob, name: string) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(data);
  link.download = name;
  link.click();
  // not before the browser has begun to read it
  setTimeout(() => URL.revokeObjectURL(link.href), PATIENCE);
}
