import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { basename, extname, join, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { readFileOf } from '../records/files.ts';
import type { Database } from '../records/database.ts';
import type { Settings } from '../settings.ts';
import type { Switches } from './test-switches.ts';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.pdf': 'application/pdf',
};
const common = { 'X-Content-Type-Options': 'nosniff', 'Referrer-Policy': 'same-origin' };

/** Angular puts the styles of its components into the page: hence the one 'unsafe-inline'. */
const policy = (outside: string) =>
  `default-src 'self'; script-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data: blob: ${outside};
  connect-src 'self' data: blob: ${outside}; worker-src 'self' blob:; frame-src 'self' blob:; object-src 'none';
  base-uri 'self'; form-action 'self'; frame-ancestors 'none'`.replace(/\s+/g, ' ');

/** Browsers apply the security policy of these to all that they load. */
const isProtected = (name: string) => /\.html$|worker|offline-cache/.test(basename(name));

/** Files that the build names by their content: another content has another name. */
const named = /^\/(media\/.+|(main|chunk|polyfills|rolldown-runtime|styles|worker)-[\w-]{8}\.(js|css))$/;
/** How the offline cache finds out that there is a new version: never from a cache itself. */
const fresh = /^\/(ngsw\.json|offline-cache\.js|ngsw-worker\.js|safety-worker\.js|worker-basic\.min\.js)$/;
const caching = (path: string) =>
  named.test(path) ? 'public, max-age=31536000, immutable' : fresh.test(path) ? 'no-store' : 'no-cache';

/** What everybody loads first gets 8 % smaller for half a second, once. For the rest nobody should wait. */
const first = /^(main|styles)-/;
const encodings = {
  br: (text: Buffer, name: string) =>
    promisify<Buffer, object, Buffer>(brotliCompress)(text, {
      params: { [constants.BROTLI_PARAM_QUALITY]: first.test(basename(name)) ? 11 : 8 },
    }),
  gzip: promisify<Buffer, Buffer>(gzip),
};

/** Each file is compressed once, however many servers this process starts. */
const packed = new Map<string, Promise<Buffer>>();

/** What a browser asks for outside the socket: the built client, and files by their signed addresses. */
export function web(settings: Settings, database: Database, switches: Switches) {
  const root = resolve(settings.client);
  const security = policy(settings.outside.join(' '));

  async function page(path: string, { headers }: IncomingMessage, response: ServerResponse) {
    const asked = join(root, path);
    const found = asked.startsWith(root + sep) && (await stat(asked).catch(() => null))?.isFile();
    // the app has pages of its own under any other name
    if (!found && extname(path)) return end(response, 404, 'Not found');
    const name = found ? asked : join(root, 'index.html');
    const content = await readFile(name).catch(() => null);
    if (!content) return end(response, 404, `No build found in ${settings.client}`);

    const type = types[extname(name)] ?? 'application/octet-stream';
    const accepted = String(headers['accept-encoding']).split(/[\s,;]+/);
    const encoding = /text|json|svg|wasm/.test(type) && (['br', 'gzip'] as const).find((one) => accepted.includes(one));
    // not the time of the file, which a copied build may share with the one before
    const tag = `"${createHash('sha1').update(content).digest('base64url')}-${encoding || 'plain'}"`;
    const about = {
      ...common,
      ...(isProtected(name) && { 'Content-Security-Policy': security }),
      'Cache-Control': caching(path),
      Vary: 'Accept-Encoding',
      ETag: tag,
    };
    if (headers['if-none-match'] === tag) return void response.writeHead(304, about).end();

    const id = name + tag;
    if (encoding && !packed.has(id)) packed.set(id, encodings[encoding](content, name));
    const body = encoding ? await packed.get(id)! : content;
    const coded = encoding ? { 'Content-Encoding': encoding } : {};
    response.writeHead(200, { ...about, ...coded, 'Content-Type': type, 'Content-Length': body.length }).end(body);
  }

  function file(path: string, response: ServerResponse) {
    const { contentType, name, bytes } = readFileOf(database, path.split('/')[2]);
    const shown = /^image\/|^application\/pdf$/.test(contentType) ? 'inline' : 'attachment';
    response
      .writeHead(200, {
        ...common,
        'Content-Type': contentType,
        'Content-Length': bytes.length,
        'Content-Disposition': `${shown}; filename*=UTF-8''${encodeURIComponent(name)}`,
        'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
        'Access-Control-Allow-Origin': '*',
        'Cache-Control': 'private, max-age=3600',
      })
      .end(bytes);
  }

  return async (request: IncomingMessage, response: ServerResponse) => {
    try {
      const { pathname, searchParams } = new URL(request.url!, 'http://localhost');
      if (request.method === 'POST' && Object.hasOwn(switches, pathname)) {
        const answer = switches[pathname]!(searchParams);
        return end(response, 200, answer === undefined ? '' : JSON.stringify(answer));
      }
      if (request.method !== 'GET' && request.method !== 'HEAD') return end(response, 405, 'Not allowed');
      if (pathname.startsWith('/files/')) return file(pathname, response);
      await page(decodeURIComponent(pathname), request, response);
    } catch {
      end(response, 404, 'Not found, or no longer');
    }
  };
}

const end = (response: ServerResponse, code: number, text = '') =>
  void response.writeHead(code, { ...common, 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
