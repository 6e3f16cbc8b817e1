import { unexplained } from '@/cloud/client/networkFailure';
import { fieldsOf, isText } from '@/domain/base/shapes';
import type { DeviceFiles } from '@/platform/files/filesTypes';
import type { CloudOperations } from '@/store/functionContract';

export type UploadPlace = CloudOperations['media_upload']['reply'];

/** How long no data may move. There is no limit for the whole: a thin line needs an hour for what others send in a second. */
const STANDSTILL = 60_000;
/** In the background a phone stops timers, but not the upload. After its return, progress has this long to be reported. */
const LAST_WORD = 5000;

/** Brings a file to where the server wants it. Fails with the code of a refusal, or "NETWORK_UNAVAILABLE". */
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

/** The storage names what it has taken. The sign-in page of a hotel's network answers with success as well. */
function hasArrived(body: string): boolean {
  try {
    return isText(fieldsOf(JSON.parse(body)).Key);
  } catch {
    return false;
  }
}

/** The storage answers in its own words, and says in the text what kind of failure it is. */
function refusal(status: number, body: string): string {
  const said = Number(/"statusCode"\s*:\s*"?(\d+)/.exec(body)?.[1] ?? 0);
  if ((said || status) === 413) return 'TOO_LARGE';
  if (!said) return unexplained(status);
  return said >= 500 || said === 408 || said === 429 ? 'NETWORK_UNAVAILABLE' : 'REQUEST_FAILED';
}
