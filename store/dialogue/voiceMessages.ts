/*
 * Turns a length in seconds into text, and checks whether a value of unknown shape is a voice
 * message with a local file, an audio type and sufficient length.
 */
import { minutesAndSeconds } from '@/domain/base/numbers';
import { fieldsOf } from '@/domain/base/shapes';
import type { ChatVoice } from '@/domain/records/dialogue';

/** In seconds. Anything shorter was only a tap on the microphone. */
export const SHORTEST_VOICE = 0.35;

export function voiceTime(seconds: number): string {
  // Rounds down, so 59.9 counts as 59; NaN and infinity become 0.
  return minutesAndSeconds(Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0);
}

export function validChatVoice(voice: unknown): voice is ChatVoice {
  const { uri, seconds, mimeType } = fieldsOf(voice);
  return (
    typeof uri === 'string' &&
    /^(?:file:\/\/|brenta-file:)./s.test(uri) &&
    Number.isFinite(seconds) &&
    Number(seconds) >= SHORTEST_VOICE &&
    typeof mimeType === 'string' &&
    mimeType.startsWith('audio/')
  );
}
