import { useEffect, useState, useSyncExternalStore } from 'react';
import type { ChatVoice } from '@/domain/records/dialogue';
import { useVoiceDraft } from '@/features/dialogue/useDraft';
import { useVoiceRecorder } from '@/media/voice/voiceRecorder';
import { useLatest } from '@/platform/running/useLatest';
import { createChatVoiceDriver } from './chatVoiceDriver';

/** The recording of voice messages, for as long as the composer is there. */
export function useChatVoice(active: boolean, onSend: (voice: ChatVoice) => void) {
  const { recorder, status } = useVoiceRecorder(150);
  const [draft, onDraft] = useVoiceDraft();
  const around = useLatest(() => ({ active, onSend, onDraft }));
  const [driver] = useState(() => createChatVoiceDriver(recorder, around));
  const { state } = useSyncExternalStore(driver.view.subscribe, driver.view.get);

  useEffect(() => driver.connect(), [driver]);
  useEffect(() => {
    if (draft) driver.recording.recall(draft);
  }, [draft, driver]);
  useEffect(() => {
    if (!active) void driver.recording.cover();
  }, [active, driver]);

  return { state, recording: driver.recording, seconds: status.durationMillis / 1000 };
}
