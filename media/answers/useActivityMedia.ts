import { useEffect, useState } from 'react';
import { usePhotoPicker } from '@/media/photos/usePhotoPicker';
import { discardVoiceCache } from '@/media/voice/voiceFiles';
import { ensureRecordingPermission, useVoiceRecorder } from '@/media/voice/voiceRecorder';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { setAudioSession } from '@/platform/sound/sound';
import { useSoundPlayer } from '@/platform/sound/soundPlayer';
import { type ActivityMediaView, createActivityMedia } from './activityMedia';
import { keepActivityMedia } from './keepActivityMedia';

const REFRESH = 200;

const device = {
  allowMicrophone: ensureRecordingPermission,
  setAudioSession,
  keep: keepActivityMedia,
  discard: discardVoiceCache,
  watchLifecycle,
};

/**
 * The camera, the microphone and the player behind one answer. Its functions are the same at every render.
 *
 * @param onAnswer gets the key that `pick` or `record` was given, and the answer, which is "" when a recording begins
 * @param draftKey the key of the draft in which the unfinished answer is kept
 * @param active when false, a recording ends and nothing new can be begun
 * @param onLate gets an answer that is ready only after its card was left
 */
export function useActivityMedia<Key>(
  onAnswer: (key: Key, value: string) => void,
  draftKey: string,
  active = true,
  onLate: (key: Key, value: string) => void = () => {},
) {
  const picker = usePhotoPicker('answer', draftKey);
  const { recorder, status: recorded } = useVoiceRecorder(REFRESH);
  const { player, status: heard } = useSoundPlayer(REFRESH);
  const [view, onChange] = useState<ActivityMediaView>({ busy: false, recording: false, error: '' });
  const answer = useLatest(onAnswer);
  const late = useLatest(onLate);
  const isActive = useLatest(() => active);
  const [engine] = useState(() =>
    createActivityMedia(
      { ...device, picker, recorder, player },
      { isActive, onAnswer: answer, onLateAnswer: late, onChange },
    ),
  );

  useEffect(() => engine.mount(), [engine]);
  useEffect(() => {
    if (!active) engine.leave();
  }, [engine, active]);

  return {
    ...engine.operations,
    ...view,
    playing: heard.playing,
    currentTime: heard.currentTime,
    seconds: recorded.durationMillis / 1000,
  };
}
