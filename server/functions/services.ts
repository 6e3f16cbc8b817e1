import type { NotificationChannel } from '@/domain/dialogue/notifications';

/**
 * What the functions get from the service around them: `server/local/` on one machine, and `server/hosted/` on the
 * hosted service. Only by this do functions reach the database, the stored files and the phones.
 */
export type Services = {
  database: Database;
  media: MediaStore;
  push: (notice: PushNotice) => Promise<void>;
  /** Milliseconds since 1970. */
  now: () => number;
  /**
   * Whose bearer token the request has; null if that is missing, wrong or expired. Its session may have ended since:
   * see `accounts.ts`. With `evenExpired`, an expired token counts as well, as long as its signature is right.
   */
  holderOf: (request: Request, options?: { evenExpired: boolean }) => Promise<Caller | null>;
  /** Makes a text that signs this person in once. The caller must have checked that it is them. */
  signInToken: (userId: string) => Promise<string>;
  /** Makes a user who can sign in only with Telegram, and answers their id. `email` is a made-up address. */
  newTelegramUser: (email: string) => Promise<string>;
  /** For what the people who run the server should see. Never a secret, never what a person wrote. */
  log: (text: string) => void;
  settings: FunctionSettings;
  /** The network address that the request came from, where it is known. */
  place?: string;
};

export type Caller = { id: string; sessionId: string };

export type FunctionSettings = {
  /** Whether pairs are offered selections of cards, made from what the two have shared. */
  aiSelections: boolean;
  /** For testers: whether people can look up from what the cards of a selection were made. */
  aiExplanations?: boolean;
  /** The outside service that writes the cards. Without one they are made from texts that come with the server. */
  aiWriter?: { address: string; key: string; ordersADay?: number };
  /** The bot by which people sign in with Telegram. */
  telegram?: { bot: string; token: string };
  /** Bytes that a request may have, where the server has too little memory for the usual number. */
  longestBody?: number;
  /** For trying things out and for tests: people may put any state in place of their pair's. */
  trials: boolean;
};

export type Statement = [sql: string, values?: unknown[]];

/**
 * PostgreSQL. Values travel as `$1`, `$2` …, never inside the text. Whole numbers come back as numbers, and
 * times are milliseconds since 1970 in a `bigint`.
 */
export type Database = {
  query<Row = Record<string, unknown>>(sql: string, values?: unknown[]): Promise<Row[]>;
  /**
   * All of it happens or nothing. `work` may only use the `database` that it is given: a query to the outer one could
   * wait for the end of the transaction, which would never come.
   */
  transaction<Result>(work: (database: Database) => Promise<Result>): Promise<Result>;
  /**
   * A transaction for statements of which none needs the answer to another. They travel together, so that all of them
   * take as long as one. Answers the rows of each. If one fails in the database, all are undone.
   */
  atOnce(statements: Statement[]): Promise<unknown[][]>;
  /**
   * Calls `heard` for every `pg_notify` on the channel, once its transaction has ended well. Calls `missed` after a
   * broken connection, when some may not have been heard. Answers a function that ends the listening.
   */
  listen(
    channel: string,
    heard: (payload: string) => void,
    missed?: () => void,
  ): Promise<() => Promise<void>>;
};

/** Paths are what follows "brenta-file:remote/" in a reference. */
export type MediaStore = {
  save(path: string, content: Uint8Array, mimeType: string): Promise<void>;
  /** Answers an address to which a phone can send this one file, for a while and as often as it takes. */
  upload(path: string, mimeType: string): Promise<UploadPlace>;
  remove(paths: string[]): Promise<void>;
  /** An absolute address that works without headers, cannot be guessed and is the same every time. */
  address(path: string): string;
};

/** Where the bare bytes of a file go, by PUT and with these headers. */
export type UploadPlace = { address: string; headers: Record<string, string> };

export type PushNotice = {
  token: string;
  title: string;
  body: string;
  channel: NotificationChannel;
  data: Record<string, string>;
  /**
   * Names what the notice is about. It takes the place of an earlier notice with the same tag, if that is still there.
   */
  tag?: string;
  /** In milliseconds since 1970: from then on the notice is out of date, and isn't delivered any more. */
  until?: number;
};
