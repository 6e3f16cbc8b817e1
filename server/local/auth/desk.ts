import type { Services } from '@/server/functions/services';
import type { Grants } from './grants';
import type { MailedCodes } from './mailedCodes';
import type { Sessions } from './sessions';
import type { TokenHolder } from './tokens';

/** What all routes of the sign-in work with. */
export type SignInDesk = Pick<Services, 'database' | 'now'> & {
  codes: MailedCodes;
  grants: Grants;
  sessions: Sessions;
  /** Who sent the request. Throws for a token that is missing, wrong or expired. */
  callerOf: (request: Request) => TokenHolder;
};
