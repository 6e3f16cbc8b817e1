import type { DeviceTime } from '@/domain/base/clocks';

/** A phone goes by the file's extension, and a browser by the type given here. */
export type FileContent = { mimeType: string } & (
  | { text: string }
  | { base64: string }
  | { bytes: Uint8Array<ArrayBuffer> }
);

/**
 * What the system is told of a file that is handed to it. `name` is the one that people know it by, and `uti` Apple's
 * name for the type.
 */
export type SharedFile = { title: string; name?: string; mimeType?: string; uti?: string };

/**
 * The application's own files. Their addresses begin with "file://", and folders are made as they are needed.
 * The browser has no disk: there the same names stand for what its database keeps.
 */
export type DeviceFiles = {
  /** The address of the folder for what has to stay, with a slash at its end. */
  documents: string;
  /** The same for what may be gone tomorrow. */
  cache: string;
  /** Whether there is room for copies of all that the pair has uploaded. */
  keepsCopies: boolean;
  exists(address: string): Promise<boolean>;
  /** The same at once. A browser can't say, and answers false. */
  isThere(address: string): boolean;
  /** The addresses of what lies in a folder, if there is one. Those of further folders end with a slash. */
  list(folder: string): Promise<string[]>;
  read(address: string): Promise<{ base64: string; mimeType: string }>;
  /** The same without reading it. A browser doesn't know `changedAt`. */
  describe(address: string): Promise<{ size: number; mimeType: string; changedAt?: DeviceTime }>;
  /**
   * Sends the bare bytes by PUT, and answers what the server says.
   *
   * @param progressed called whenever some of them have left
   */
  send(
    address: string,
    to: { address: string; headers: Record<string, string> },
    progressed: () => void,
    signal: AbortSignal,
  ): Promise<{ status: number; body: string }>;
  /** Takes the place of what is there. */
  write(address: string, content: FileContent): Promise<void>;
  /** In a browser also from an address that begins with "blob:". */
  copy(from: string, to: string): Promise<void>;
  move(from: string, to: string): Promise<void>;
  /** Takes the place of what is there. */
  download(url: string, to: string): Promise<void>;
  /** A file, or a folder with everything in it. There may be nothing. */
  remove(address: string): Promise<void>;
};

/** How files get onto the screen: a browser shows none of its names, only addresses made for the moment. */
export type FileDisplay = {
  /** What an image or player can show; any other address as it came. "" while it is being looked up. */
  shownAddress(address: string): string;
  /** The same, waited for. */
  findShownAddress(address: string): Promise<string>;
  /** Calls the listener after every look-up. Returns how to stop that. */
  watchShownAddresses(listener: () => void): () => void;
};
