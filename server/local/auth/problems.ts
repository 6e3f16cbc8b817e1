import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** A refusal as the cloud client understands it: the application finds its own words for the code. */
export class SignInProblem extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const malformed = (message: string) => new SignInProblem(400, 'validation_failed', message);

export const wrongCode = () => new SignInProblem(403, 'otp_expired', 'The code is wrong or has expired');
