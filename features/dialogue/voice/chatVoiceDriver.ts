import { deviceNow, timeSince } from '@/domain/base/clocks';
import { createWatchedState } from '@/domain/base/watchedState';
import type { ChatVoice } from '@/domain/records/dialogue';
import { acquireVoiceCapture } from '@/media/voice/voiceCapture';
import { discardVoiceCache, keepChatVoice, removeVoice } from '@/media/voice/voiceFiles';
import { pauseVoicePlayback } from '@/media/voice/voicePlayback';
import { ensureRecordingPermission, type VoiceRecorder } from '@/media/voice/voiceRecorder';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { setAudioSession } from '@/platform/sound/sound';
import { SHORTEST_VOICE } from '@/store/dialogue/voiceMessages';
import { ChatVoiceError, ChatVoiceRecording, HOLD, type VoiceState } from '@/store/dialogue/voiceRecording';

/** As they are at the moment of a call. */
type Surroundings = {
  active: boolean;
  onSend(voice: ChatVoice): void;
  onDraft(voice: ChatVoice | undefined): void;
};

/**
 * Connects the recording's machine to the device. Keeping a recording takes a moment after the finger has lifted:
 * a message that is on its way then is sent, even if the dialogue is covered or gone meanwhile.
 */
export function createChatVoiceDriver(recorder: VoiceRecorder, around: () => Surroundings) {
  const view = createWatchedState<{ state: VoiceState }>({ state: { phase: 'idle' } });
  let prepared = false;
  let startedAt = deviceNow();
  let releaseMicrophone: (() => void) | undefined;

  const recording: ChatVoiceRecording = new ChatVoiceRecording({
    canUse: () => around().active,
    onChange: (state) => view.change({ state }),
    onSend: (voice) => around().onSend(voice),
    onDraft: (voice) => around().onDraft(voice),

    async prepare(isCurrent) {
      pauseVoicePlayback();
      releaseMicrophone = await acquireVoiceCapture();
      if (!isCurrent()) return false;
      const { granted, asked } = await ensureRecordingPermission();
      // The system's question has taken the finger off the button, so either answer needs a word.
      if (!granted) throw new ChatVoiceError('Разреши микрофон в настройках, чтобы записать голосовое.');
      if (!isCurrent() && asked) throw new ChatVoiceError(HOLD);
      if (!isCurrent()) return false;
      await setAudioSession('recording');
      if (!isCurrent()) return false;
      // Nobody should go on talking to a microphone that is gone.
      await recorder.prepare(() => recording.cover());
      prepared = true;
      return isCurrent();
    },

    start() {
      startedAt = deviceNow();
      recorder.record();
    },

    async stop() {
      const seconds = (recorder.durationMillis() || timeSince(startedAt)) / 1000;
      const sound = await recorder.stop();
      prepared = false;
      // Android makes no file of a sound that is too short.
      if (!sound && seconds < SHORTEST_VOICE) throw new ChatVoiceError(HOLD);
      return sound && { ...sound, seconds };
    },

    save: keepChatVoice,
    discard: discardVoiceCache,
    remove: removeVoice,

    async close() {
      const release = releaseMicrophone;
      releaseMicrophone = undefined;
      try {
        if (prepared) {
          prepared = false;
          const sound = await recorder.stop().catch(() => null);
          if (sound) await discardVoiceCache(sound).catch(() => {});
        }
        if (release) await setAudioSession('playback');
      } finally {
        release?.();
      }
    },
  });

  return {
    view,
    recording,

    /** Until the returned function is called, which is the end of the machine. */
    connect(): () => void {
      const stop = watchLifecycle((state) =>
        state === 'active' ? recording.resume() : recording.background(),
      );
      return async () => {
        stop();
        // Somebody may have been speaking when a new partner has come, which brings another dialogue.
        await (recording.sending ? recording.finish('send') : recording.cover());
        await recording.dispose();
      };
    },
  };
}
