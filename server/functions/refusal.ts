import type { RefusalCode } from '@/store/functionContract';

/** Thrown anywhere in an operation: the request was understood and is refused. Anything else is a fault of ours. */
export class Refusal extends Error {
  constructor(
    readonly code: RefusalCode,
    readonly status = 400,
  ) {
    super(code);
  }
}
