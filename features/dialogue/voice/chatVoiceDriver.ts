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

/** What the dialogue gives the driver. It is read anew for every use, so that it is never outdated. */
type Surroundings = {
  active: boolean;
  onSend(voice: ChatVoice): void;
  onDraft(voice: ChatVoice | undefined): void;
};

/**
 * Connects `ChatVoiceRecording` to the microphone and the files of the device. Once the finger has let go, the message
 * is sent even if the dialogue is closed before the recording is stored.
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
      // To answer the system's question about the microphone, the person had to let go of the button, which ends the
      // recording. So they are told what to do next, whether they have allowed it or not.
      if (!granted) throw new ChatVoiceError('Разреши микрофон в настройках, чтобы записать голосовое.');
      if (!isCurrent() && asked) throw new ChatVoiceError(HOLD);
      if (!isCurrent()) return false;
      await setAudioSession('recording');
      if (!isCurrent()) return false;
      // If the system takes the microphone away, the recording ends at once, so that the person doesn't go on talking.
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

    /** Follows whether the application is in the foreground. The returned function ends that and the recording. */
    connect(): () => void {
      const stop = watchLifecycle((state) =>
        state === 'active' ? recording.resume() : recording.background(),
      );
      return async () => {
        stop();
        // The recording isn't lost: it is sent if the finger has let go already, and otherwise it waits as a preview.
        await (recording.sending ? recording.finish('send') : recording.cover());
        await recording.dispose();
      };
    },
  };
}
