import type { Revision } from '@/domain/records/account';

/**
 * Calls `refresh` when the server has announced a revision of the pair that this device doesn't have. While a request
 * is running, it waits for the reply, which may already bring that revision.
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

    /** The newest revision that was announced. It is read before a request, and given to `cover` with the reply. */
    announced: () => announced,

    requestBegins(): void {
      requests += 1;
    },

    /** To be called with the revision that a reply covers. A reply that names none covers `atLeast`. */
    cover(revision: Revision | undefined, atLeast = 0): void {
      const number = Number(revision ?? Number.NaN);
      covered = Math.max(covered, Number.isSafeInteger(number) && number >= 0 ? number : atLeast);
    },

    /** After a failed request nothing is asked for here, since its caller tries again after a pause. */
    requestEnds(answered: boolean): void {
      requests -= 1;
      if (!requests && answered && announced > covered) refresh();
    },
  };
}
