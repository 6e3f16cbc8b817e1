/** What the windows of one browser settle between them: they share all that is stored. */
export type OtherWindows = {
  /** A lock: does the work while no other window does any of this name. Whoever waits is next when that window closes. */
  alone<Result>(name: string, work: () => Promise<Result>): Promise<Result>;
  /** Calls `heard` whenever another window tells of something by this name. */
  meet(name: string, heard: () => void): { tell(): void; leave(): void };
};

/** A phone has one window. */
export const otherWindows: OtherWindows | undefined = undefined as OtherWindows | undefined;

/** Marks this window as open. Returns a function that tells whether it is the only one on this device. */
export const noteWindow = (): (() => Promise<boolean>) => async () => true;
