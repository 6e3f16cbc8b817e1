import type { ChatVoice } from '@/domain/records/dialogue';
import { SHORTEST_VOICE } from './voiceMessages';

/**
 * A voice message is recorded while a finger holds the microphone. Letting go sends it, sliding left drops
 * it, sliding up locks it so that the finger can go; a locked recording ends in a preview.
 *
 * This state machine knows neither the microphone nor the screen. Each call to the device takes time, and the finger
 * may cancel the recording meanwhile. So after every wait it checks whether the recording is still wanted.
 */

export type VoicePhase =
  | 'idle'
  /** Getting hold of the microphone. */
  | 'preparing'
  | 'holding'
  | 'locked'
  /** The recording is being kept or dropped. */
  | 'stopping'
  | 'preview';

export type VoiceState = {
  phase: VoicePhase;
  /** To be shown until the next change. */
  error?: string;
  /** The finished recording, in the phase "preview". */
  voice?: ChatVoice;
};

export type VoiceBackend = {
  /** Whether the dialogue is open and uncovered. Asked before a recording begins, and before a preview is sent. */
  canUse(): boolean;
  onChange(state: VoiceState): void;
  onSend(voice: ChatVoice): void;
  /** Called with every new preview, and with nothing when it is gone. The preview has to survive a restart. */
  onDraft(voice: ChatVoice | undefined): void;
  /** Gets the microphone ready. That takes several steps, and after each it asks `isCurrent` whether to go on. */
  prepare(isCurrent: () => boolean): Promise<boolean>;
  start(): void;
  /** Ends the recording. Gives nothing if the device couldn't write a file. */
  stop(): Promise<ChatVoice | null | undefined>;
  /** Keeps the recording as a file of the application. */
  save(recording: ChatVoice): Promise<ChatVoice>;
  /** Deletes what the recorder wrote. */
  discard(recording: ChatVoice): Promise<unknown>;
  /** Deletes what `save` has kept. */
  remove(voice: ChatVoice): Promise<unknown>;
  /** Gives the microphone back, if it is held. */
  close(): Promise<unknown>;
};

/** An error whose `message` is shown to the person. */
export class ChatVoiceError extends Error {}

export const HOLD = 'Удерживай микрофон, чтобы записать сообщение.';

export type VoiceGesture = 'cancel' | 'lock';

/** The gesture of a finger that is this far from where it came down. */
export function voiceGesture(dx: number, dy: number): VoiceGesture | undefined {
  const across = Math.abs(dx);
  const along = Math.abs(dy);
  if (dx <= -72 && across > along) return 'cancel';
  return dy <= -64 && along >= across ? 'lock' : undefined;
}

const settled = (work: Promise<unknown>) => work.catch(() => {});

export class ChatVoiceRecording {
  private current: VoiceState = { phase: 'idle' };
  private live = true;
  private foreground = true;

  /** Raised by every start and every cancel. What was begun under an earlier number isn't wanted any more. */
  private generation = 0;
  private starts = 0;
  private preparing = false;
  private locked = false;
  private capturing = false;
  private intent: 'send' | 'preview' | 'discard' = 'discard';
  private letGo = false;
  private finishing: Promise<void> | undefined;
  private closing: Promise<unknown> | undefined;

  constructor(private readonly backend: VoiceBackend) {}

  get state(): VoiceState {
    return this.current;
  }

  /** The finger has been lifted to send the message. So it is sent even if the person leaves the dialogue now. */
  get sending(): boolean {
    return this.letGo;
  }

  async begin(locked = false): Promise<void> {
    const { backend } = this;
    if (this.current.phase !== 'idle' || this.finishing || this.preparing) return;
    if (!this.live || !this.foreground || !backend.canUse()) return;

    this.generation += 1;
    this.starts += 1;
    const { generation, starts } = this;
    const isWanted = () => this.isCurrent(generation) && this.foreground && backend.canUse();
    this.preparing = true;
    this.locked = locked;
    this.publish({ phase: 'preparing' });
    let started = false;
    try {
      // After a failure the microphone may not be released yet.
      if (this.closing) await this.closing;
      if (isWanted() && (await backend.prepare(isWanted)) && isWanted()) {
        backend.start();
        started = true;
        this.capturing = true;
        this.publish({ phase: this.locked ? 'locked' : 'holding' });
      }
    } catch (error) {
      const text = 'Не удалось начать запись. Проверь доступ к микрофону.';
      // The text of a `ChatVoiceError` shows even if the person has lifted the finger before the recording began.
      if (error instanceof ChatVoiceError) this.publish({ phase: 'idle', error: error.message });
      else if (this.isCurrent(generation)) this.publish({ phase: 'idle', error: text });
    }
    this.preparing = false;
    if (started) return;
    this.closing = settled(backend.close());
    await this.closing;
    this.closing = undefined;
    // The next recording may have begun by now.
    if (starts === this.starts) this.settle('preparing', 'stopping');
  }

  /** Locks the recording: it goes on after the finger is lifted. */
  lock(): void {
    const { phase } = this.current;
    if (phase !== 'preparing' && phase !== 'holding') return;
    this.locked = true;
    if (this.capturing) this.publish({ phase: 'locked' });
  }

  /** Cancels or locks the recording if the finger has slid far enough, and gives that gesture. */
  move(dx: number, dy: number): VoiceGesture | undefined {
    const { phase } = this.current;
    if (phase !== 'preparing' && phase !== 'holding') return undefined;
    const gesture = voiceGesture(dx, dy);
    if (gesture === 'cancel') void this.cancel();
    if (gesture !== 'lock') return gesture;
    // The finger has locked the recording already and goes on sliding, while the microphone is still being prepared.
    if (this.locked) return undefined;
    this.lock();
    return gesture;
  }

  /** Called when the finger is lifted. Sends the recording, unless it is locked. Cancels one that hasn't begun yet. */
  async release(): Promise<void> {
    if (this.locked) return;
    if (this.preparing) return this.cancel();
    if (this.current.phase !== 'holding') return;
    this.letGo = true;
    return this.finish('send');
  }

  async stop(): Promise<void> {
    return this.finish('preview');
  }

  async cancel(): Promise<void> {
    this.generation += 1;
    this.intent = 'discard';
    this.locked = false;
    this.letGo = false;
    const { phase, voice } = this.current;
    if (phase === 'preview') {
      this.publish({ phase: 'idle' });
      if (voice && this.live) await settled(this.backend.remove(voice));
      await this.finishing;
    } else if (this.preparing) {
      // `begin` is still waiting for the microphone. It will see that the recording isn't wanted, and release it.
      this.publish({ phase: 'stopping' });
    } else if (this.capturing || this.finishing) {
      await this.finish('discard');
    } else {
      this.publish({ phase: 'idle' });
    }
  }

  /** Ends the recording. Another call while it is ending only changes what happens to it: see `intent`. */
  async finish(intent: 'send' | 'preview' | 'discard'): Promise<void> {
    this.intent = intent;
    if (!this.finishing && this.capturing) {
      this.capturing = false;
      this.publish({ phase: 'stopping' });
      this.finishing = this.finishCapture(this.generation);
    }
    await this.finishing;
  }

  private async finishCapture(generation: number): Promise<void> {
    const { backend } = this;
    let recording: ChatVoice | null | undefined;
    try {
      recording = await backend.stop();
      if (!recording) throw new Error('Nothing was written');
      if (this.isWanted(generation)) await this.keep(recording, generation);
    } catch (failure) {
      const text = 'Не удалось сохранить запись. Попробуй ещё раз.';
      const error = failure instanceof ChatVoiceError ? failure.message : text;
      if (this.isWanted(generation)) this.publish({ phase: 'idle', error });
    }
    this.letGo = false;
    if (recording) await settled(backend.discard(recording));
    await settled(backend.close());
    this.finishing = undefined;
    this.locked = false;
    this.settle('stopping');
  }

  private async keep(recording: ChatVoice, generation: number): Promise<void> {
    if (recording.seconds < SHORTEST_VOICE) {
      this.publish({ phase: 'idle', error: HOLD });
      return;
    }
    const voice = await this.backend.save(recording);
    if (!this.isWanted(generation)) {
      await settled(this.backend.remove(voice));
      return;
    }
    if (this.intent === 'send' && this.foreground) {
      this.publish({ phase: 'idle' });
      this.backend.onSend(voice);
    } else {
      this.publish({ phase: 'preview', voice });
    }
  }

  /** Shows the preview again that was neither sent nor deleted when the application last ended. */
  recall(voice: ChatVoice): void {
    if (this.live && this.current.phase === 'idle') this.publish({ phase: 'preview', voice });
  }

  sendPreview(): void {
    const { phase, voice } = this.current;
    if (phase !== 'preview' || !voice) return;
    if (!this.live || !this.foreground || !this.backend.canUse()) return;
    this.publish({ phase: 'idle' });
    this.backend.onSend(voice);
  }

  /** Nothing is sent while nobody is looking: what was being said waits as a preview. */
  async background(): Promise<void> {
    this.foreground = false;
    if (this.preparing) await this.cancel();
    else if (this.capturing || this.finishing) await this.finish('preview');
  }

  /** Something lies over the composer, or the microphone is gone. What was being said waits as a preview. */
  async cover(): Promise<void> {
    if (this.letGo) return;
    if (this.preparing) await this.cancel();
    else if (this.capturing) await this.finish('preview');
    // The recording has ended already, and may still be on its way into a file.
    else await this.finishing;
  }

  resume(): void {
    this.foreground = true;
  }

  async dispose(): Promise<void> {
    this.live = false;
    await this.cancel();
  }

  private isCurrent(generation: number): boolean {
    return this.live && generation === this.generation;
  }

  private isWanted(generation: number): boolean {
    return this.isCurrent(generation) && this.intent !== 'discard';
  }

  private publish(state: VoiceState): void {
    const draft = this.current.voice;
    this.current = state;
    if (!this.live) return;
    if (state.voice !== draft) this.backend.onDraft(state.voice);
    this.backend.onChange(state);
  }

  private settle(...phases: VoicePhase[]): void {
    if (phases.includes(this.current.phase)) this.publish({ phase: 'idle' });
  }
}
