import { MIME_EXTENSIONS } from './file-types';

const LONGEST = 120;

/**
 * A file name that is valid on every system. It lacks characters that mean folders, and those that reverse the text, so
 * that "fdp.exe" would read "exe.pdf".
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
