import { randomUUID } from 'node:crypto';
import { BadRequest } from '@feathersjs/errors';
import { withKnownExtension } from '../../src/data/files/file-types.ts';
import { Tokens } from '../session/tokens.ts';
import type { Call } from './call.ts';
import type { Database } from './database.ts';
import type { Entry } from './relations.ts';

/** Attachments: pictures and office documents. */
const allowed = new Set(
  `image/png image/jpeg image/gif image/webp image/svg+xml application/pdf text/plain text/csv application/msword
  application/vnd.ms-excel application/vnd.ms-powerpoint
  application/vnd.openxmlformats-officedocument.wordprocessingml.document
  application/vnd.openxmlformats-officedocument.spreadsheetml.sheet
  application/vnd.openxmlformats-officedocument.presentationml.presentation`.split(/\s+/),
);
const dataUrl = /^data:([\w.+-]+\/[\w.+-]+)(?:;[\w=-]+)*?;base64,([A-Za-z0-9+/=]+)$/;
const megabytes = 25;
const hour = 3600;

/** Stores a file from a `data:` URL. Other URLs are refused: the server must not fetch what a client names. */
export function storeFile(call: Call, url: unknown, name: string, neededRight: string | null = null): Entry {
  const [, contentType = '', base64 = ''] = dataUrl.exec(String(url)) ?? [];
  if (!allowed.has(contentType)) throw new BadRequest('Only pictures, PDF and office files can be stored');
  const bytes = Buffer.from(base64, 'base64');
  if (bytes.length > megabytes * 1_000_000) throw new BadRequest(`The file is larger than ${megabytes} MB`);
  return keepFile(call, bytes, name, contentType, neededRight);
}

/** Stores a file that the server created. With `neededRight`, it takes this permission to open it. */
export function keepFile(
  call: Call,
  bytes: Uint8Array,
  name: string,
  contentType: string,
  neededRight: string | null = null,
): Entry {
  const id = randomUUID();
  call.database.keepContents(id, bytes);
  // a long name loses its end, but not its ending
  const clean = withKnownExtension(name.replace(/[^\p{L}\p{N}._-]+/gu, '-'), contentType);
  const [ending = ''] = /\.\w{1,8}$/.exec(clean) ?? [];
  return call.create('files', {
    id,
    path: `${id}/${clean.slice(0, clean.length - ending.length).slice(0, 80)}${ending}`,
    contentType,
    neededRight,
  });
}

/** Adds a URL that opens the file for an hour, without signing in. */
export function signFile(call: Call, file: Entry): Entry {
  const expiresAt = new Date(Date.now() + hour * 1000).toISOString();
  return { ...file, url: signedUrl(call, file.id, fileName(file)), expiresAt };
}

function signedUrl(call: Call, id: string, name: string) {
  const token = call.tokens.make('file', hour, { sub: id });
  return `${call.session.serverUrl ?? ''}/files/${token}/${encodeURIComponent(name)}`;
}

interface Contents {
  contentType: string;
  name: string;
  bytes: Uint8Array;
}
/** Files that nobody but their URL knows, by id. */
const passing = new Map<string, Contents>();

/** A URL for what was made for one user. It is no record, or colleagues with fewer permissions could open it. */
export function offerFile(call: Call, contents: Contents): string {
  const id = randomUUID();
  passing.set(id, contents);
  setTimeout(() => passing.delete(id), hour * 1000).unref();
  return signedUrl(call, id, contents.name);
}

const fileName = (file: Entry): string => file.path.split('/').at(-1);

/** The file behind a signed URL. */
export function readFileOf(database: Database, token: unknown): Contents {
  const id = new Tokens(database).open('file', token).sub;
  const passed = passing.get(id);
  if (passed) return passed;
  const file: Entry = JSON.parse(database.read('select json from "files" where id = $id', { id })[0]!.json);
  return { contentType: file.contentType, name: fileName(file), bytes: database.contents(id)! };
}
