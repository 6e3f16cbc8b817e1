/** What the windows of one browser settle between them: they share all that is stored. */
export type OtherWindows = {
  /** Of this window. */
  id: string;
  /** The ids of all that are open. */
  open(): Promise<string[]>;
  /** A lock: does the work while no other window does any of this name. Whoever waits is next when that window closes. */
  alone<Result>(name: string, work: () => Promise<Result>): Promise<Result>;
  /** Whether a window does work of this name at present. */
  isBusy(name: string): Promise<boolean>;
  /** Calls `heard` whenever another window tells of something by this name. The word may hold some ids, or the reason. */
  meet(name: string, heard: (ids: string[]) => void): { tell(ids?: string[]): void; leave(): void };
};

/** A phone has one window. */
export const otherWindows: OtherWindows | undefined = undefined as OtherWindows | undefined;

/** Whether no other one is open on this device. */
export const isOnlyWindow = async (): Promise<boolean> => true;
