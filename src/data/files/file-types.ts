/** MIME types by file extension. */
export const EXTENSION_MIME_TYPES: Readonly<Record<string, string>> = {
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  csv: 'text/csv',
  ppt: 'application/vnd.ms-powerpoint',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  zip: 'application/zip',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  mp4: 'video/mp4',
  webm: 'video/webm',
  ogv: 'video/ogg',
  txt: 'text/plain',
};

/** File extensions by MIME type. If a type has two, the first one. */
export const MIME_EXTENSIONS: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(EXTENSION_MIME_TYPES)
    .reverse()
    .map(([extension, type]) => [type, extension]),
);

/** "pdf" for "Report.PDF". `undefined` if the name has no extension. */
export const extensionOf = (name: string) => /\.([^.\s]+)$/.exec(name)?.[1]!.toLowerCase();

/** A name with an ending that belongs to a file, not to a program: "Consent.exe" of a Word file is "Consent.exe.doc". */
export function withKnownExtension(name: string, type: string) {
  const extension = MIME_EXTENSIONS[type];
  return !extension || EXTENSION_MIME_TYPES[extensionOf(name) ?? ''] ? name : `${name}.${extension}`;
}
