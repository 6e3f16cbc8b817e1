import type { MediaAnswer } from '@/domain/activities/answers';
import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import { photoProblem } from '@/media/photos/photoKeeping';
import { acquireVoiceCapture } from '@/media/voice/voiceCapture';
import { pauseVoicePlayback, registerVoicePlayback } from '@/media/voice/voicePlayback';
import type { VoiceRecorder } from '@/media/voice/voiceRecorder';
import type { photoPicker } from '@/platform/files/photoPicker';
import type { Lifecycle } from '@/platform/running/lifecycle';
import type { SoundPlayer } from '@/platform/sound/soundPlayer';
import { SHORTEST_VOICE } from '@/store/dialogue/voiceMessages';
import { createAnswerPlayback } from './answerPlayback';

export type ActivityMediaServices = {
  recorder: Pick<VoiceRecorder, 'prepare' | 'record' | 'stop'>;
  player: SoundPlayer;
  picker: Pick<typeof photoPicker, 'allowCamera' | 'pick'>;
  /** `asked`: the person had to answer a question of the system's. */
  allowMicrophone(): Promise<{ granted: boolean; asked?: boolean }>;
  setAudioSession(mode: 'recording' | 'playback'): Promise<void>;
  keep(uri: string, kind: MediaAnswer['kind'], mimeType: string, seconds?: number): Promise<string>;
  /** Removes a file, if it lies in the cache. */
  discard(file: { uri: string }): Promise<void>;
  watchLifecycle(listener: (state: Lifecycle) => void): () => void;
};

export type ActivityMediaView = { busy: boolean; recording: boolean; error: string };

type Owner<Key> = {
  isActive(): boolean;
  /** Called with "" when a recording begins, since it takes the place of the answer before. */
  onAnswer(key: Key, value: string): void;
  /** An answer that is ready only after the person has left its card. */
  onLateAnswer(key: Key, value: string): void;
  onChange(view: ActivityMediaView): void;
};

const errors = {
  camera: 'Разреши камеру в настройках телефона или выбери фото из галереи.',
  photo: 'Не удалось открыть фото. Попробуй ещё раз.',
  microphone: 'Разреши микрофон в настройках устройства, чтобы записать голос.',
  start: 'Не удалось начать запись. Проверь разрешение на микрофон.',
  short: 'Запись слишком короткая. Попробуй ещё раз.',
  save: 'Не удалось сохранить запись. Запиши ещё раз.',
  play: 'Не удалось прослушать запись. Попробуй ещё раз.',
};

type Recording<Key> = { key: Key; since: DeviceTime; release: () => void };

/** Only one photo or recording is made at a time: unless the phase is "idle", `pick` and `record` do nothing. */
type Phase<Key> =
  | { name: 'idle' | 'picking' | 'starting' }
  | ({ name: 'recording' } & Recording<Key>)
  | { name: 'stopping'; over: Promise<void> };

const ignore = () => {};

/**
 * Picks a photo or records a voice, and makes an answer of it. The owner gets the answer with the `Key` that it has
 * passed to `pick` or `record`, and so knows which card it is for.
 */
export function createActivityMedia<Key>(services: ActivityMediaServices, owner: Owner<Key>) {
  const { recorder, player, picker, setAudioSession } = services;
  let phase: Phase<Key> = { name: 'idle' };
  let error = '';
  let mounted = false;
  let inFront = true;
  /** Rises whenever everything that is under way is cancelled. */
  let generation = 0;
  /** True while the system is asked whether the microphone may be used. */
  let asking = false;
  let letGoMeanwhile = false;
  /** Files in the cache that are no longer needed once the answer has its own copy. `disposeOwned` removes them. */
  const owned = new Set<string>();

  const open = () => mounted && owner.isActive();
  const idle = () => open() && phase.name === 'idle';
  /** Returns a check to call after every wait: whether to go on. */
  function begin(): () => boolean {
    const mine = generation;
    return () => open() && generation === mine;
  }
  function cancelPending() {
    generation += 1;
  }
  /**
   * True if nothing has been cancelled since the generation `since`. The owner then gets the answer, even if the person
   * has left the card in the meantime.
   */
  const counts = (since: number) => generation === since;
  function answerWith(key: Key, value: string) {
    if (open()) owner.onAnswer(key, value);
    else owner.onLateAnswer(key, value);
  }

  function show(next: Phase<Key>, text = error) {
    phase = next;
    error = text;
    const recording = phase.name === 'recording';
    if (mounted) owner.onChange({ busy: !recording && phase.name !== 'idle', recording, error });
  }
  const say = (text: string) => show(phase, text);

  const dispose = (uri: string) => services.discard({ uri }).catch(ignore);
  async function disposeOwned() {
    const uris = [...owned];
    owned.clear();
    await Promise.all(uris.map(dispose));
  }

  const playback = createAnswerPlayback({
    player,
    toPlayback: () => setAudioSession('playback'),
    mayPlay: () => open() && inFront,
    onFailure: () => say(errors.play),
  });

  async function pick(key: Key, camera: boolean) {
    if (!idle()) return;
    const current = begin();
    const since = generation;
    show({ name: 'picking' }, '');
    playback.pause();
    try {
      const allowed = !camera || (await picker.allowCamera());
      if (!current()) return;
      if (!allowed) return say(errors.camera);
      const photo = await picker.pick(camera ? 'camera' : 'library');
      if (!photo) return;
      if (!counts(since)) return await dispose(photo.uri);
      owned.add(photo.uri);
      const answer = await services.keep(photo.uri, 'photo', photo.mimeType || 'image/jpeg');
      if (counts(since)) answerWith(key, answer);
    } catch (error) {
      if (current()) say(photoProblem(error, errors.photo));
    } finally {
      show({ name: 'idle' });
      if (!mounted) await disposeOwned();
    }
  }

  /** Gives the microphone back: at the end of a recording, and when one couldn't be started. */
  async function giveBack(release: () => void) {
    await setAudioSession('playback').catch(ignore);
    release();
    show({ name: 'idle' });
    if (!mounted) await disposeOwned();
  }

  /** Starts the recorder. Returns false if the person has stopped before that, or doesn't allow the microphone. */
  async function startRecorder(wanted: () => boolean): Promise<boolean> {
    if (!wanted()) return false;
    asking = true;
    letGoMeanwhile = false;
    const { granted, asked } = await services.allowMicrophone();
    asking = false;
    // When the system asks for the permission, the finger has to leave the button. That doesn't mean that the person
    // wants to stop.
    if (letGoMeanwhile && !asked) cancelPending();
    if (wanted() && !granted) say(errors.microphone);
    if (!wanted() || !granted) return false;
    await setAudioSession('recording');
    if (!wanted()) return false;
    // When the system takes the microphone away, `stop` ends the recording, so that nobody goes on talking in vain.
    await recorder.prepare(stop);
    if (!wanted()) return false;
    recorder.record();
    return true;
  }

  async function record(key: Key) {
    if (!idle()) return;
    const current = begin();
    asking = false;
    show({ name: 'starting' }, '');
    pauseVoicePlayback();
    const release = await acquireVoiceCapture();
    const wanted = () => current() && inFront;
    const started = await startRecorder(wanted).catch(() => {
      if (current()) say(errors.start);
      return false;
    });
    if (started && wanted()) {
      show({ name: 'recording', key, since: deviceNow(), release });
      owner.onAnswer(key, '');
      return;
    }
    const leftOver = await recorder.stop().catch(ignore);
    if (leftOver) await dispose(leftOver.uri);
    await giveBack(release);
  }

  async function finish({ key, since, release }: Recording<Key>, keep: boolean) {
    const current = begin();
    const asked = generation;
    const seconds = Math.max(0, timeSince(since)) / 1000;
    try {
      const file = await recorder.stop();
      if (!keep || !counts(asked) || seconds < SHORTEST_VOICE) {
        if (file) await dispose(file.uri);
        if (keep && current()) say(errors.short);
        return;
      }
      if (!file) throw new Error('Nothing was written');
      owned.add(file.uri);
      const answer = await services.keep(file.uri, 'voice', file.mimeType, seconds);
      if (counts(asked)) answerWith(key, answer);
    } catch {
      if (current()) say(errors.save);
    } finally {
      await giveBack(release);
    }
  }

  /** Can be called several times for one recording. The first call decides whether the recording is kept. */
  function stop(keep = true): Promise<void> {
    if (phase.name === 'starting') {
      if (asking) letGoMeanwhile = true;
      else cancelPending();
    }
    if (phase.name === 'recording') show({ name: 'stopping', over: finish(phase, keep) });
    return phase.name === 'stopping' ? phase.over : Promise.resolve();
  }

  function abandon() {
    cancelPending();
    playback.pause();
    return stop(false);
  }

  /** The person has turned to something else. What has been said until now is kept. */
  function leave() {
    playback.pause();
    return stop();
  }

  return {
    /** What `useActivityMedia` passes on to the component that calls it. */
    operations: {
      pick,
      record,
      stop,
      cancelPending,
      pause: playback.pause,
      clearError: () => say(''),
      /** Plays the recording, or pauses it when it is playing. */
      async play(uri: string) {
        say('');
        if (uri && idle()) await playback.toggle(uri);
      },
      async reset() {
        playback.unload();
        await abandon();
        await disposeOwned();
        say('');
      },
    },
    leave,
    /**
     * Has to be called first: nothing can be picked, recorded or played before, nor after the returned function was
     * called.
     */
    mount(): () => void {
      mounted = true;
      const stops = [
        registerVoicePlayback(playback.pause),
        player.watch(({ failed }) => {
          if (!failed) return;
          playback.unload();
          if (open()) say(errors.play);
        }),
        services.watchLifecycle((state) => {
          inFront = state === 'active';
          if (inFront) return;
          playback.pause();
          // Ends a recording, and keeps what the person has said so far.
          stop();
        }),
      ];
      return () => {
        mounted = false;
        for (const end of stops) end();
        // An answer that is still being made needs its files. `disposeOwned` is called once it is finished.
        if (phase.name === 'idle') disposeOwned();
        else leave();
      };
    },
  };
}
