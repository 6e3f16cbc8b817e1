import { mediaAnswer } from '@/domain/activities/answers';
import { questionPhotoAnswers } from '@/domain/activities/questionSteps';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';

const MESSAGES = 20;

/** The uploaded media in the last messages, newest first. The device fetches copies of these before any others. */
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
