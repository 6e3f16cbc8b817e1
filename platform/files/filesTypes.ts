import type { DeviceTime } from '@/domain/base/clocks';

/** What to write into a file. Only a browser stores `mimeType`: a phone tells the type by the file's extension. */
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
 * A browser keeps the files in its database, under addresses of the same form.
 */
export type DeviceFiles = {
  /** The address of the folder for what has to stay, with a slash at its end. */
  documents: string;
  /** The same for files that the system may delete at any time. */
  cache: string;
  /** Whether this device keeps copies of the pair's uploaded files. A browser has too little room for them. */
  keepsCopies: boolean;
  exists(address: string): Promise<boolean>;
  /** Like `exists`, but answers at once. A browser can't do that, and always answers false. */
  isThere(address: string): boolean;
  /** The addresses of the files and folders in a folder, if it exists. Those of folders end with a slash. */
  list(folder: string): Promise<string[]>;
  read(address: string): Promise<{ base64: string; mimeType: string }>;
  /** What is known of a file without reading its content. A browser doesn't know `changedAt`. */
  describe(address: string): Promise<{ size: number; mimeType: string; changedAt?: DeviceTime }>;
  /**
   * Uploads the bytes of a file by PUT, and answers what the server says.
   *
   * @param progressed called whenever some of the bytes have been sent
   */
  send(
    address: string,
    to: { address: string; headers: Record<string, string> },
    progressed: () => void,
    signal: AbortSignal,
  ): Promise<{ status: number; body: string }>;
  /** Replaces the file at this address, if there is one. */
  write(address: string, content: FileContent): Promise<void>;
  /** Copies a file. In a browser, `from` may also be an address that begins with "blob:". */
  copy(from: string, to: string): Promise<void>;
  move(from: string, to: string): Promise<void>;
  /** Saves what lies at a web address. Replaces the file at `to`, if there is one. */
  download(url: string, to: string): Promise<void>;
  /** Removes a file, or a folder with everything in it. Does nothing where there is neither. */
  remove(address: string): Promise<void>;
};

/**
 * Finds the address by which the screen can show a file. On a phone it is the file's own. A browser can show a stored
 * file only by a "blob:" address, which is made anew for each page.
 */
export type FileDisplay = {
  /**
   * The address for an image or a player. Any address that isn't a stored file's comes back as it is. "" while a
   * browser still looks the file up.
   */
  shownAddress(address: string): string;
  /** The same, once the file has been looked up. */
  findShownAddress(address: string): Promise<string>;
  /** Calls the listener when such an address was found, or has become invalid. Returns a function that ends that. */
  watchShownAddresses(listener: () => void): () => void;
};
