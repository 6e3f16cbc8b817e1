import { speak, stop } from 'expo-speech';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { keepAwake } from './keepAwake';

type Reading = {
  rate: number;
  /** Once. `silent`: there is no voice. */
  onEnd: (silent: boolean) => void;
};

/** Android loads its voice at the first reading. Once it has taken the voice away, it never says so. */
const VOICE_COMES_BY = 6000;

/** Ends the reading that is under way, for whoever asked for it. The phone itself may have nothing more to say. */
let end: ((silent: boolean) => void) | undefined;

/** The phone's own Russian voice. */
export const speech = {
  read(text: string, { rate, onEnd }: Reading): void {
    speech.stop();
    const fail = () => {
      // A browser calls it an error that the next reading has cut this one off.
      if (end !== own) return;
      own(true);
      speech.stop();
    };
    const tooLate = setTimeout(fail, VOICE_COMES_BY);
    const letSleep = keepAwake();
    // It would read on in the pocket.
    const unwatch = watchLifecycle((state) => state !== 'active' && speech.stop());
    const own = (silent: boolean) => {
      if (end !== own) return;
      end = undefined;
      clearTimeout(tooLate);
      letSleep();
      unwatch();
      onEnd(silent);
    };
    end = own;
    const over = () => own(false);
    try {
      speak(text, {
        language: 'ru-RU',
        rate,
        onStart: () => clearTimeout(tooLate),
        onDone: over,
        onStopped: over,
        onError: fail,
      });
    } catch {
      fail();
    }
  },

  stop(): void {
    end?.(false);
    stop().catch(() => {
      // Where there is no voice, nothing was being read.
    });
  },
};
