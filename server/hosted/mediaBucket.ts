import { isShownInPlace } from '@/server/common/mediaTypes';
import type { MediaStore } from '@/server/functions/services';
import type { Admin } from './admin';

const BUCKET = 'media';
/** As many as the storage removes in one request. */
const AT_ONCE = 1000;

/** Files in a bucket that serves whoever knows a name, and lists them for nobody. The names are random. */
export function mediaBucket(projectAddress: string, admin: Admin): MediaStore {
  return {
    save: async (path, content, mimeType) => {
      await admin('POST', `/storage/v1/object/${BUCKET}/${path}`, content, {
        'Content-Type': isShownInPlace(mimeType) ? mimeType : 'application/octet-stream',
        'Cache-Control': 'max-age=31536000',
      });
    },
    remove: async (paths) => {
      for (let start = 0; start < paths.length; start += AT_ONCE) {
        await admin('DELETE', `/storage/v1/object/${BUCKET}`, {
          prefixes: paths.slice(start, start + AT_ONCE),
        });
      }
    },
    address: (path) => `${projectAddress}/storage/v1/object/public/${BUCKET}/${path}`,
  };
}
