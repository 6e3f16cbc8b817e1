import { unexplained } from '@/cloud/client/networkFailure';
import { fieldsOf, isText } from '@/domain/base/shapes';
import type { DeviceFiles } from '@/platform/files/filesTypes';
import type { CloudOperations } from '@/store/functionContract';

export type UploadPlace = CloudOperations['media_upload']['reply'];

/**
 * Milliseconds without any data moving after which an upload is given up. The whole upload has no limit, since a slow
 * connection may need an hour.
 */
const STANDSTILL = 60_000;
/**
 * Milliseconds from the end of `STANDSTILL` until the upload is given up. In the background a phone stops timers, but
 * not the upload. So `STANDSTILL` may end just when the person returns, before the upload can report its progress.
 */
const LAST_WORD = 5000;

/**
 * Uploads a file to the place that the server has given. Fails with the code of a refusal, or "NETWORK_UNAVAILABLE".
 */
export async function sendFile(files: DeviceFiles, file: string, place: UploadPlace): Promise<void> {
  const standstill = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const progressed = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      timer = setTimeout(() => standstill.abort(), LAST_WORD);
    }, STANDSTILL);
  };
  progressed();
  try {
    const { status, body } = await files.send(file, place, progressed, standstill.signal);
    if (status < 200 || status > 299) throw new Error(refusal(status, body));
    if (!hasArrived(body)) throw new Error('NETWORK_UNAVAILABLE');
  } catch (error) {
    const refused = error instanceof Error && /^[A-Z]+_[A-Z]+$/.test(error.message);
    throw refused ? error : new Error('NETWORK_UNAVAILABLE');
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Whether the answer comes from the storage, which names the file in `Key`. The sign-in page of a hotel's network
 * answers with a status of success as well.
 */
function hasArrived(body: string): boolean {
  try {
    return isText(fieldsOf(JSON.parse(body)).Key);
  } catch {
    return false;
  }
}

/** Our own code for a refusal of the storage, which says by a `statusCode` in its text what has gone wrong. */
function refusal(status: number, body: string): string {
  const said = Number(/"statusCode"\s*:\s*"?(\d+)/.exec(body)?.[1] ?? 0);
  if ((said || status) === 413) return 'TOO_LARGE';
  if (!said) return unexplained(status);
  return said >= 500 || said === 408 || said === 429 ? 'NETWORK_UNAVAILABLE' : 'REQUEST_FAILED';
}
