import { pathOf } from '../../../data/entities/names';
import { blobToDataUrl } from '../../../data/files/data-url';
import type { FileService } from '../../../data/files/file.service';
import { nestedIn } from '../../../data/loading/withheld';
import type { Query, ServerError, ServiceClient } from '../../../data/server/service';
import { boundPicture } from '../../../ui/files/picture';
import type { Key, Source } from '../print/report-context';

/** Larger pictures would only make the file heavier: they print an inch wide. */
const PICTURE_SIZE = 240;
const FORBIDDEN: ServerError = {
  message: "You don't have permission to view all records of this report",
  className: 'forbidden',
  code: 403,
};

/** The records of reports, as the server gives them to this user. They don't go through the store: a month of forty residents would fill it. */
export function clientSource(client: ServiceClient, files: FileService, signal: AbortSignal): Source {
  const pictures = new Map<string, Promise<string | undefined>>();
  return {
    async find<Type>(key: Key, query: object) {
      signal.throwIfAborted();
      const reply = await client.service(pathOf(key)).find({ query: { ...query, $paginate: false } });
      signal.throwIfAborted();
      // as on paper from the server: a report without the records that it is about would be wrong
      const nested = nestedIn(key, (query as Query).$eager, reply);
      if ([...nested.values()].includes(false)) throw FORBIDDEN;
      return reply as Type[];
    },
    async picture(fileId) {
      if (!fileId) return undefined;
      // a picture that can't be drawn must not stop the report
      const drawn =
        pictures.get(fileId) ??
        files
          .getUrl(fileId)
          .then(async (url) => url && boundPicture(await blobToDataUrl(await (await fetch(url)).blob()), PICTURE_SIZE))
          .catch(() => undefined);
      pictures.set(fileId, drawn);
      return drawn;
    },
  };
}
