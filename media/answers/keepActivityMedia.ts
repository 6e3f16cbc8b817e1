import { keepChatFile } from '@/cloud/media/deviceMedia';
import { encodeMediaAnswer, type MediaAnswer } from '@/domain/activities/answers';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { activityMediaName, photoMime } from '@/media/photos/mediaNames';

/** Stores a picture or a recording in `files.documents`, and gives the text of the answer that refers to it. */
export async function keepActivityMedia(
  uri: string,
  kind: MediaAnswer['kind'],
  mimeType: string,
  seconds?: number,
): Promise<string> {
  if (kind === 'photo') {
    const kept = await keepPhoto({ uri, mimeType });
    return encodeMediaAnswer({ kind, uri: kept, mimeType: photoMime(kept, mimeType) });
  }
  const name = activityMediaName(kind, mimeType);
  const kept = await keepChatFile({ uri, name, mimeType });
  return encodeMediaAnswer({ kind, uri: kept.uri, mimeType, ...(seconds ? { seconds } : {}) });
}
