/** What the windows of one browser settle between them: they share all that is stored. */
export type OtherWindows = {
  /** Of this window. */
  id: string;
  /** The ids of all that are open. One that is open since an earlier version counts as `OLDER_WINDOW`. */
  open(): Promise<string[]>;
  /** A lock: does the work while no other window does any of this name. Whoever waits is next when that window closes. */
  alone<Result>(name: string, work: () => Promise<Result>): Promise<Result>;
  /** Whether a window does work of this name at present. */
  isBusy(name: string): Promise<boolean>;
  /**
   * Calls `heard` whenever another window tells of something by this name. The word may hold some ids. It is empty when that
   * is an `OLDER_WINDOW`, which names none.
   */
  meet(name: string, heard: (ids: string[] | '') => void): { tell(ids?: string[]): void; leave(): void };
};

export const OLDER_WINDOW = '';

/** A phone has one window. */
export const otherWindows: OtherWindows | undefined = undefined as OtherWindows | undefined;

/** Whether no other one is open on this device. */
export const isOnlyWindow = async (): Promise<boolean> => true;
