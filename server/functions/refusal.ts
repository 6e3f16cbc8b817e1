import type { RefusalCode } from '@/store/functionContract';

/**
 * Thrown anywhere in an operation: the request was understood and is refused. Any other error is a fault of the server.
 */
export class Refusal extends Error {
  constructor(
    readonly code: RefusalCode,
    readonly status = 400,
  ) {
    super(code);
  }
}
