/** What the windows of one browser need to know of each other, since they share all that is stored. */
export type OtherWindows = {
  id: string;
  /** The ids of all windows that are open, this one included. */
  open(): Promise<string[]>;
  /**
   * A lock: does the work while no other window does work of the same name. If a window closes, its lock
   * goes to the next one that waits.
   */
  alone<Result>(name: string, work: () => Promise<Result>): Promise<Result>;
  isBusy(name: string): Promise<boolean>;
  /** Calls `heard` whenever another window calls `tell` for the same name. What `ids` holds depends on the name. */
  meet(name: string, heard: (ids: string[]) => void): { tell(ids?: string[]): void; leave(): void };
};

/** A phone has one window. */
export const otherWindows: OtherWindows | undefined = undefined as OtherWindows | undefined;

export const isOnlyWindow = async (): Promise<boolean> => true;
