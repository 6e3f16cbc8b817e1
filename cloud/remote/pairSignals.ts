import type { Revision } from '@/domain/records/account';

/**
 * Which revisions of the pair the server has announced, and which of them this device has seen. An announced
 * one is asked for once, and not while a request is running: its reply may hold it already.
 */
export function createPairSignals(refresh: () => void) {
  let announced = 0;
  let covered = 0;
  let requests = 0;

  return {
    announce(revision: unknown): void {
      const number = Number(revision);
      if (!Number.isSafeInteger(number) || number <= Math.max(announced, covered)) return;
      announced = number;
      if (!requests) refresh();
    },

    /** To be asked before a request: its reply covers this much, whatever it says. */
    announced: () => announced,

    requestBegins(): void {
      requests += 1;
    },

    /** Takes in what a reply covers. */
    cover(revision: Revision | undefined, atLeast = 0): void {
      const number = Number(revision ?? Number.NaN);
      covered = Math.max(covered, Number.isSafeInteger(number) && number >= 0 ? number : atLeast);
    },

    /**
     * Whoever made a request that failed tries it again in its own time. Asking at once would mean asking a
     * server in trouble without a pause.
     */
    requestEnds(answered: boolean): void {
      requests -= 1;
      if (!requests && answered && announced > covered) refresh();
    },
  };
}
