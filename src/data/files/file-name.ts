import { MIME_EXTENSIONS } from './file-types';

const LONGEST = 120;

/**
 * A name under which every system keeps a file, and shows the ending that it has: a name may bring signs that mean
 * folders, or that turn the text around so that "fdp.exe" reads "exe.pdf".
 */
export function safeFileName(name: string, contentType = '') {
  const clean = name
    .normalize()
    .replace(/[\p{C}\p{Zl}\p{Zp}]/gu, '')
    .replace(/[\\/:*?"<>|]+/g, '-')
    .replace(/\s+/g, ' ')
    .replace(/^[\s.]+|[\s.]+$/g, '');
  const [, ending = MIME_EXTENSIONS[contentType]] = /\.([a-z0-9]{1,8})$/i.exec(clean) ?? [];
  const stem = clean.replace(/\.[a-z0-9]{1,8}$/i, '').slice(0, LONGEST);
  return [stem || 'file', ending].filter(Boolean).join('.');
}
