import { fieldsOf, isText } from '@/domain/base/shapes';
import { servedType } from '@/server/common/mediaTypes';
import type { MediaStore } from '@/server/functions/services';
import type { Admin } from './admin';

const BUCKET = 'media';
const STORAGE = '/storage/v1';
/** As many as the storage removes in one request. */
const AT_ONCE = 1000;

/** The bucket takes only the types that `servedType` answers: see the migrations. */
const headersFor = (mimeType: string) => ({
  'Content-Type': servedType(mimeType),
  // So a deleted file has gone from the service's caches a day later.
  'Cache-Control': 'max-age=86400',
});

/**
 * Files in a bucket of the hosted service. Whoever knows a file's path can open it, so the paths are random and not
 * listed.
 */
export function mediaBucket(publicAddress: string, admin: Admin): MediaStore {
  return {
    save: async (path, content, mimeType) => {
      await admin('POST', `${STORAGE}/object/${BUCKET}/${path}`, content, headersFor(mimeType));
    },
    upload: async (path, mimeType) => {
      // Lets a file be sent twice: the phone may not have heard that it has arrived.
      const upsert = { 'x-upsert': 'true' };
      const { url } = fieldsOf(
        await admin('POST', `${STORAGE}/object/upload/sign/${BUCKET}/${path}`, {}, upsert),
      );
      if (!isText(url)) throw new Error("The project's storage answered without an address");
      return { address: publicAddress + STORAGE + url, headers: headersFor(mimeType) };
    },
    remove: async (paths) => {
      for (let start = 0; start < paths.length; start += AT_ONCE) {
        await admin('DELETE', `${STORAGE}/object/${BUCKET}`, {
          prefixes: paths.slice(start, start + AT_ONCE),
        });
      }
    },
    address: (path) => `${publicAddress}${STORAGE}/object/public/${BUCKET}/${path}`,
  };
}
