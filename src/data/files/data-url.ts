/** A data URL contains the whole file. Pictures and documents are sent to the server in this form. */
export const blobToDataUrl = (data: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(data);
  });

export function dataUrlToBase64(dataUrl: string) {
  if (!dataUrl.startsWith('data:')) throw new Error('Invalid data url');
  return dataUrl.slice(dataUrl.indexOf(',') + 1);
}
