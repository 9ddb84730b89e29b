const ENDINGS: Readonly<Record<string, string>> = {
  'application/msword': 'doc',
  'application/pdf': 'pdf',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'image/gif': 'gif',
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/svg+xml': 'svg',
  'image/webp': 'webp',
  'text/csv': 'csv',
  'text/plain': 'txt',
};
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
  const [, ending = ENDINGS[contentType]] = /\.([a-z0-9]{1,8})$/i.exec(clean) ?? [],
    stem = clean.replace(/\.[a-z0-9]{1,8}$/i, '').slice(0, LONGEST);
  return [stem || 'file', ending].filter(Boolean).join('.');
}
