import {
  AudioModule,
  createAudioPlayer,
  getRecordingPermissionsAsync,
  type RecorderState,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';
import { files } from '@/platform/files/files';
import { whileAsked } from '@/platform/running/lifecycle';
import type { OpenMicrophoneFor, OpenSound, OpenSoundOptions, SoundSource } from './soundTypes';

/** The application has one audio session. It sounds on a silenced phone too, and never in the background. */
export function setAudioSession(mode: 'recording' | 'playback'): Promise<void> {
  return setAudioModeAsync({
    allowsRecording: mode === 'recording',
    playsInSilentMode: true,
    shouldPlayInBackground: false,
    allowsBackgroundRecording: false,
  });
}

export const microphonePermission = {
  current: (): Promise<{ granted: boolean }> => getRecordingPermissionsAsync(),
  request: (): Promise<{ granted: boolean }> => whileAsked(requestRecordingPermissionsAsync),
};

export function openSound(source: SoundSource, { interval, report }: OpenSoundOptions): OpenSound {
  const player = createAudioPlayer(source, { updateInterval: interval });
  let wanted = false;
  const pause = () => {
    wanted = false;
    player.pause();
  };
  const subscription = player.addListener('playbackStatusUpdate', (status) => {
    // If a sound was playing when the person left the application, the system plays it on when they return, even if it
    // was paused here in the meantime.
    if (status.playing && !wanted) return pause();
    // Only one status says that the sound has just ended or has failed, and the next one must not undo that. So the end
    // is also read from `playbackState`, which keeps it, and `failed` is never set to false here.
    const finished = Boolean(status.didJustFinish) || status.playbackState === 'ended';
    report({
      loaded: status.isLoaded,
      playing: status.playing && !finished,
      currentTime: status.currentTime,
      duration: Math.max(0, status.duration),
      finished,
      ...(status.error ? { failed: true } : {}),
    });
    // Without this pause, the sound would play on by itself after a seek.
    if (status.didJustFinish) pause();
  });
  if (player.isLoaded) report({ loaded: true, duration: player.duration });
  return {
    play() {
      wanted = true;
      player.play();
    },
    pause,
    seekTo: (seconds) => player.seekTo(seconds),
    setRate: (rate) => player.setPlaybackRate(rate, 'high'),
    close() {
      subscription.remove();
      player.pause();
      player.remove();
      player.release();
    },
  };
}

/** One second of silence: the head of a WAV file, and then the same sample again and again. */
const SILENCE = `data:audio/wav;base64,UklGRmMfAABXQVZFZm10IBAAAAABAAEAQB8AAEAfAAABAAgAZGF0YT8fAACA${'gICA'.repeat(2666)}`;

/**
 * Silences the music of other applications, which would get into a recording, until the returned function is called.
 * Android pauses it only for an application that plays something itself, so this plays silence.
 */
function hush(): () => void {
  const player = createAudioPlayer(SILENCE);
  player.loop = true;
  player.volume = 0;
  player.play();
  return () => {
    player.pause();
    player.remove();
    player.release();
  };
}

export const openMicrophone: OpenMicrophoneFor = async ({ android, ...common }, onLost) => {
  const letOthersPlay = hush();
  // The library's native class expects Android's options and the common ones in one object.
  const recorder = new AudioModule.AudioRecorder({ ...common, ...android });
  try {
    await recorder.prepareToRecordAsync();
  } catch (failure) {
    letOthersPlay();
    recorder.release();
    throw failure;
  }
  const subscription = recorder.addListener('recordingStatusUpdate', (status) => {
    if (status.isFinished) onLost();
  });
  return {
    record: () => recorder.record(),
    durationMillis: () => recorder.getStatus().durationMillis,
    async stop() {
      subscription.remove();
      const { uri } = recorder;
      try {
        // `uri` names the file also when the system couldn't finish it.
        const { url } = (await recorder.stop()) as unknown as Partial<RecorderState>;
        if (url) return { uri: url, mimeType: 'audio/mp4' };
        if (uri) await files.remove(uri);
        return null;
      } finally {
        letOthersPlay();
        recorder.release();
      }
    },
  };
};
