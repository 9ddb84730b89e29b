import { pathOf } from '../../../data/entities/names';
import type { FileService } from '../../../data/files/file.service';
import type { ServiceClient } from '../../../data/server/service';
import type { Source } from '../print/report-context';

/** Larger pictures would only make the file heavier: they print an inch wide. */
const PICTURE_SIZE = 240;

/** The records of reports, as the server gives them to this user. They don't go through the store: a month of forty residents would fill it. */
export function clientSource(client: ServiceClient, files: FileService, signal: AbortSignal): Source {
  const pictures = new Map<string, Promise<string | undefined>>();
  return {
    async find<Type>(key: string, query: object) {
      signal.throwIfAborted();
      const reply = await client.service(pathOf(key)).find({ query: { ...query, $paginate: false } });
      signal.throwIfAborted();
      return reply as Type[];
    },
    async picture(fileId) {
      if (!fileId) return undefined;
      // a picture that can't be drawn must not stop the report
      const drawn =
        pictures.get(fileId) ??
        files
          .getUrl(fileId)
          .then(pictureOf)
          .catch(() => undefined);
      pictures.set(fileId, drawn);
      return drawn;
    },
  };
}

/** Any picture that the browser can show, as a small JPEG. */
async function pictureOf(url: string | undefined) {
  if (!url) return undefined;
  const local = URL.createObjectURL(await (await fetch(url)).blob());
  try {
    const image = new Image();
    image.src = local;
    await image.decode();
    const canvas = document.createElement('canvas');
    const scale = PICTURE_SIZE / (Math.max(image.naturalWidth, image.naturalHeight) || PICTURE_SIZE);
    canvas.width = Math.round((image.naturalWidth || PICTURE_SIZE) * scale);
    canvas.height = Math.round((image.naturalHeight || PICTURE_SIZE) * scale);
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#fff'; // a JPEG has no transparency
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/jpeg', 0.85);
  } finally {
    URL.revokeObjectURL(local);
  }
}
