import { speak, stop } from 'expo-speech';

type Reading = {
  rate: number;
  /** The text is read, or was stopped, or could not be read. It may come after the next reading has begun. */
  onEnd: () => void;
};

/** The phone's own Russian voice. */
export const speech = {
  read(text: string, { rate, onEnd }: Reading): void {
    try {
      speak(text, { language: 'ru-RU', rate, onDone: onEnd, onStopped: onEnd, onError: onEnd });
    } catch {
      onEnd();
    }
  },

  stop(): void {
    stop().catch(() => {
      // Where there is no voice, nothing was being read.
    });
  },
};
