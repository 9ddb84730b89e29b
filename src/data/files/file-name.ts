import { withKnownExtension } from './file-types';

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
  const named = withKnownExtension(clean, contentType);
  const [ending = ''] = /\.[a-z0-9]{1,8}$/i.exec(named) ?? [];
  return `${named.slice(0, named.length - ending.length).slice(0, LONGEST) || 'file'}${ending}`;
}
