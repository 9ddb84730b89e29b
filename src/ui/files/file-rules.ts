import { parseSize } from '../../core/helpers/sizes';
import { logger } from '../../core/logging/logger';
import type { StoredFile } from '../../data/entities/records';
import type { SignedFile } from '../../data/files/file.service';
import { EXTENSION_MIME_TYPES, extensionOf, MIME_EXTENSIONS, withKnownExtension } from '../../data/files/file-types';

/** Kinds of files with the extensions that belong to them. */
const KINDS = {
  pdf: ['pdf'],
  doc: ['doc', 'docx'],
  excel: ['xls', 'xlsx'],
  powerpoint: ['ppt', 'pptx'],
  image: ['jpeg', 'jpg', 'png', 'gif', 'svg', 'webp'],
  audio: ['mp3', 'wav', 'ogg'],
  video: ['mp4', 'webm', 'ogv'],
} as const;
export type FileKind = keyof typeof KINDS | 'file';

const WORDS: Readonly<Record<string, readonly string[]>> = {
  ...KINDS,
  word: KINDS.doc,
  spreadsheet: [...KINDS.excel, 'csv'],
};
/** Extensions with the same meaning. Accepting one accepts the other. */
const TWINS = [KINDS.doc, KINDS.excel, KINDS.powerpoint, ['jpeg', 'jpg']] as const;

const entriesOf = (accept: string) =>
  accept
    .toLowerCase()
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean);
/** An entry is a kind ("image"), an extension with or without a dot, or a MIME type. */
function extensionsOf(entry: string): readonly string[] {
  const extension = MIME_EXTENSIONS[entry] ?? entry.replace(/^\./, '');
  return WORDS[entry] ?? TWINS.find((twins) => (twins as readonly string[]).includes(extension)) ?? [extension];
}

/** Translates "image, .pdf" for browsers: ".jpeg,.jpg,image/jpeg,..." */
export function expandAccept(accept: string | null | undefined) {
  const expanded = entriesOf(accept ?? '').flatMap((entry) =>
    extensionsOf(entry).flatMap((extension) =>
      extension.includes('/') ? extension : [`.${extension}`, EXTENSION_MIME_TYPES[extension] ?? []].flat(),
    ),
  );
  return [...new Set(expanded)].join();
}

const ANY: readonly FileKind[] = ['pdf', 'doc', 'excel', 'image', 'file'];
/** The kinds of files that a list accepts, without repetition. */
export function acceptKinds(accept: string | null | undefined): readonly FileKind[] {
  const kindOf = (extension = '') =>
    (Object.keys(KINDS) as (keyof typeof KINDS)[]).find((kind) =>
      (KINDS[kind] as readonly string[]).includes(extension),
    ) ?? 'file';
  return accept ? [...new Set(entriesOf(accept).map((entry) => kindOf(extensionsOf(entry)[0])))] : ANY;
}

export interface ExcludedFile {
  file: File;
  reasons: readonly string[];
}
export interface SplitFiles {
  included: readonly File[];
  excluded: readonly ExcludedFile[];
}
export interface FileLimits {
  accept?: string | null;
  /** In bytes, or as "10mb". */
  maxSize?: number | string | null;
}

/** Separates files that are allowed from those that aren't, with the reasons. */
export function splitAcceptedFiles(files: Iterable<File>, { accept, maxSize }: FileLimits): SplitFiles {
  const accepted = expandAccept(accept).split(',');
  const reasonsAgainst = ({ name, size, type }: File) => {
    const extension = extensionOf(name);
    // browsers report no type for a folder, nor for a file that no program on the device can open
    if (!type && !extension) return ['Folders not supported'];
    const isAccepted = accept ? accepted.includes(type) || accepted.includes(`.${extension}`) : !!type;
    return [
      isAccepted ? [] : `File type '${type || `.${extension}`}' is not supported.`,
      maxSize && size > parseSize(maxSize) ? `File exceeds max size of ${maxSize}.` : [],
    ].flat();
  };
  const judged = Array.from(files, (file) => ({ file, reasons: reasonsAgainst(file) }));
  return {
    included: judged.filter(({ reasons }) => !reasons.length).map(({ file }) => file),
    excluded: judged.filter(({ reasons }) => reasons.length),
  };
}

/** Adds the extension for the content type, unless the name has one. */
export function ensureFileExtension(name: string, type: string) {
  if (!name) {
    logger.warn('Filename is empty');
    return '';
  }
  const named = withKnownExtension(name, type);
  if (!EXTENSION_MIME_TYPES[extensionOf(named) ?? '']) logger.throw(`Unsupported mime type: ${type}.`, { name, type });
  return named;
}

/** Converts a picture from the camera to a file. */
export function dataUrlToFile(dataUrl: string | null | undefined, name: string) {
  const [, type, content] = /^data:([^;,]*)[^,]*,(.*)$/s.exec(dataUrl ?? '') ?? [];
  if (type === undefined || !content) return undefined;
  const bytes = Uint8Array.from(atob(content), (letter) => letter.charCodeAt(0));
  return new File([bytes], ensureFileExtension(name, type), { type });
}

/** Whether the file has a signed URL from the server. */
export const isSignedUrl = (file: Partial<StoredFile> | null | undefined): file is SignedFile =>
  !!file?.url && 'expiresAt' in file && !!file.expiresAt;
