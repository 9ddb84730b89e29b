/** A data address holds the whole file in its text: the form in which pictures and documents go to the server. */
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
