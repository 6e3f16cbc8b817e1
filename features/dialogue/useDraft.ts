import { useEffect } from 'react';
import { fields, isText } from '@/domain/base/shapes';
import type { ChatReplyQuote, ChatVoice } from '@/domain/records/dialogue';
import { readDeviceJson, whenRead } from '@/host/device/deviceValues';
import { useLatest } from '@/platform/running/useLatest';
import { validChatVoice } from '@/store/dialogue/voiceMessages';
import { useApp, useDeviceValue } from '@/store/storeContext';

const KEY = 'dialogue-draft';
const REPLY = 'dialogue-reply';
const VOICE = 'dialogue-voice';

const isQuote = fields<ChatReplyQuote>({ id: isText, from: isText, text: isText });

/** What is typed and not sent yet. It is stored on the device, so that it is still there after a restart. */
export function useDraft(): [draft: string, setDraft: (text: string) => void] {
  const { deviceValues } = useApp();
  const draft = useDeviceValue(deviceValues, KEY) ?? '';
  return [draft, useLatest((text: string) => deviceValues.set(KEY, text || null))];
}

/**
 * The message to which the draft replies. It is stored on the device, too, but lasts over a restart only together with
 * words or a recording. Otherwise whatever is written a day later might become the answer to a question.
 */
export function useReplyDraft(): [
  quote: ChatReplyQuote | undefined,
  setQuote: (quote?: ChatReplyQuote) => void,
] {
  const { deviceValues } = useApp();
  const kept = readDeviceJson(useDeviceValue(deviceValues, REPLY));
  const setQuote = useLatest((quote?: ChatReplyQuote) =>
    deviceValues.set(REPLY, quote ? JSON.stringify(quote) : null),
  );
  useEffect(() => {
    const parts = [KEY, VOICE];
    void Promise.all(parts.map((name) => whenRead(deviceValues, name))).then(() => {
      if (parts.every((name) => deviceValues.get(name) === null)) setQuote();
    });
  }, [deviceValues, setQuote]);
  return [isQuote(kept) ? kept : undefined, setQuote];
}

/** A voice message that is recorded and not sent yet. It is stored on the device, too. */
export function useVoiceDraft(): [voice: ChatVoice | undefined, setVoice: (voice?: ChatVoice) => void] {
  const { deviceValues } = useApp();
  const kept = readDeviceJson(useDeviceValue(deviceValues, VOICE));
  const setVoice = useLatest((voice?: ChatVoice) =>
    deviceValues.set(VOICE, voice ? JSON.stringify(voice) : null),
  );
  return [validChatVoice(kept) ? kept : undefined, setVoice];
}
