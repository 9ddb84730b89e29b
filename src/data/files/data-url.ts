import { EXTENSION_MIME_TYPES, extensionOf, MIME_EXTENSIONS } from './file-types';

/** Devices without a program for PDF files report no type for them. Their names tell it. */
function withType(data: Blob) {
  const type =
    data instanceof File && !MIME_EXTENSIONS[data.type] && EXTENSION_MIME_TYPES[extensionOf(data.name) ?? ''];
  return type ? data.slice(0, data.size, type) : data;
}

/** A data URL contains the whole file. Pictures and documents are sent to the server in this form. */
export const blobToDataUrl = (data: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(withType(data));
  });

export function dataUrlToBase64(dataUrl: string) {
  if (!dataUrl.startsWith('data:')) throw new Error('Invalid data url');
  return dataUrl.slice(dataUrl.indexOf(',') + 1);
}
