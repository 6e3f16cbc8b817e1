import { Asset } from 'expo-asset';
import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import { fileDisplay, files } from '@/platform/files/files';
import { randomUuid } from '@/platform/running/randomUuid';
import type { OpenMicrophoneFor, OpenSound, OpenSoundOptions, SoundSource } from './soundTypes';

/** A browser has no session to switch. */
export async function setAudioSession(_mode: 'recording' | 'playback'): Promise<void> {}

function giveBack(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}

export const microphonePermission = {
  async current(): Promise<{ granted: boolean }> {
    const answer = await navigator.permissions?.query({ name: 'microphone' }).catch(() => undefined);
    return { granted: answer?.state === 'granted' };
  },
  async request(): Promise<{ granted: boolean }> {
    try {
      giveBack(await navigator.mediaDevices.getUserMedia({ audio: true }));
      return { granted: true };
    } catch {
      return { granted: false };
    }
  },
};

const CHANGES = ['loadeddata', 'durationchange', 'play', 'pause', 'seeked', 'ended'];

export function openSound(source: SoundSource, { interval, report }: OpenSoundOptions): OpenSound {
  const audio = new Audio();
  const open = new AbortController();
  let ticks: ReturnType<typeof setInterval> | undefined;

  function tell() {
    clearInterval(ticks);
    if (!audio.paused) ticks = setInterval(tell, interval);
    report({
      ...(audio.readyState >= audio.HAVE_CURRENT_DATA && { loaded: true }),
      playing: !audio.paused && !audio.ended && !audio.error,
      currentTime: audio.currentTime,
      duration: Number.isFinite(audio.duration) ? audio.duration : 0,
      finished: audio.ended,
    });
  }
  function fail() {
    if (!open.signal.aborted) report({ playing: false, failed: true });
  }
  for (const change of CHANGES) audio.addEventListener(change, tell, { signal: open.signal });
  audio.addEventListener('error', fail);

  const address = typeof source === 'string' ? source : Asset.fromModule(source).uri;
  fileDisplay.findShownAddress(address).then((shown) => {
    if (open.signal.aborted) return;
    // Setting `src` cancels a `play()` that came while the address was looked up, so it has to be repeated.
    const wanted = !audio.paused;
    audio.src = shown;
    if (wanted) play();
  });

  function play() {
    audio.play().catch((failure: Error) => {
      // A pause has come in between, or the browser plays nothing before the first tap. The sound itself is fine.
      if (failure.name !== 'AbortError' && failure.name !== 'NotAllowedError') fail();
    });
  }
  return {
    play,
    pause: () => audio.pause(),
    async seekTo(seconds) {
      audio.currentTime = seconds;
      tell();
    },
    setRate(rate) {
      audio.defaultPlaybackRate = rate;
      audio.playbackRate = rate;
    },
    close() {
      open.abort();
      clearInterval(ticks);
      audio.removeAttribute('src');
      audio.load();
    },
  };
}

/** The first kind of recording that this browser can make. All of them play on a phone. */
export function voiceBrowserMime(): string | undefined {
  return ['audio/webm;codecs=opus', 'audio/mp4', 'audio/ogg;codecs=opus', 'audio/webm'].find((type) =>
    MediaRecorder.isTypeSupported(type),
  );
}

export const openMicrophone: OpenMicrophoneFor = async (options, onLost) => {
  const settings = { mimeType: voiceBrowserMime(), audioBitsPerSecond: options.bitRate };
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { channelCount: options.numberOfChannels, sampleRate: options.sampleRate },
  });
  const recorder = new MediaRecorder(stream, settings);
  const pieces: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data));
  const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  let since: DeviceTime | null = null;
  const asked = new AbortController();
  const lost = () => since !== null && onLost();
  // The recorder stops by itself when the microphone is unplugged or forbidden. A phone call mutes the microphone.
  recorder.addEventListener('stop', lost, { signal: asked.signal });
  for (const track of stream.getTracks()) track.addEventListener('mute', lost, { signal: asked.signal });

  return {
    record() {
      recorder.start();
      since = deviceNow();
    },
    durationMillis: () => (since === null ? 0 : timeSince(since)),
    async stop() {
      asked.abort();
      if (recorder.state !== 'inactive') recorder.stop();
      giveBack(stream);
      if (since === null) return null;
      await stopped;
      const [mimeType = ''] = (pieces[0]?.type || settings.mimeType || 'audio/webm').split(';');
      const made = URL.createObjectURL(new Blob(pieces, { type: mimeType }));
      const uri = `${files.cache}recordings/${randomUuid()}`;
      await files.copy(made, uri).finally(() => URL.revokeObjectURL(made));
      return { uri, mimeType };
    },
  };
};
