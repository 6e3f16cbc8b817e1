import { speak, stop } from 'expo-speech';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { keepAwake } from './keepAwake';

type Reading = {
  rate: number;
  /** Called once, when the reading has ended. `silent`: nothing could be read, since there is no voice. */
  onEnd: (silent: boolean) => void;
};

/**
 * If a reading hasn't begun after so many milliseconds, there is no voice. Android needs some time to load its voice
 * for the first reading. It can lose the voice later, and then reads nothing and reports no error.
 */
const VOICE_COMES_BY = 6000;

/**
 * Ends the reading that is under way and calls its `onEnd`: the phone may not report the end of one that was stopped.
 */
let end: ((silent: boolean) => void) | undefined;

/** Reads texts aloud in Russian, by the voice that the phone or the browser has. */
export const speech = {
  read(text: string, { rate, onEnd }: Reading): void {
    speech.stop();
    const fail = () => {
      // A browser reports an error when the next reading cuts this one off.
      if (end !== own) return;
      own(true);
      speech.stop();
    };
    const tooLate = setTimeout(fail, VOICE_COMES_BY);
    const letSleep = keepAwake();
    // Otherwise the phone would go on reading aloud in the person's pocket.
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
      // This fails where there is no voice, and nothing was being read then.
    });
  },
};
