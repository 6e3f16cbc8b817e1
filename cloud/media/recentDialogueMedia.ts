import { mediaAnswer } from '@/domain/activities/answers';
import { questionPhotoAnswers } from '@/domain/activities/questionSteps';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';

const MESSAGES = 20;

/** What the end of the dialogue shows, newest first: copies of it are fetched before anything else. */
export function recentDialogueMedia(messages: readonly ChatMessage[], state?: PairState): string[] {
  const addresses = messages
    .slice(-MESSAGES)
    .reverse()
    .flatMap((message) => [
      ...(state && message.scenarioSessionId
        ? questionPhotoAnswers(state, message).map((answer) => mediaAnswer(answer)?.uri)
        : []),
      message.imageUri,
      message.voice?.uri,
      message.replyTo?.imageUri,
      message.file?.mimeType?.startsWith('image/') ? message.file.uri : undefined,
    ]);
  return [...new Set(addresses.filter(isRemoteMedia))];
}
