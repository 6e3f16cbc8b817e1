/** The address of the web page that the application runs in. */
export type PageAddress = {
  address: string;
  /** Puts another one in its place, so that neither the back key nor a reload leads to the old one. */
  replace(address: string): void;
  /** Asks a question in the browser's own dialogue box, for when the application can't show one yet. True for yes. */
  ask?(question: string): boolean;
};

/** Undefined on a phone, where the application doesn't run in a web page. */
export const pageAddress: PageAddress | undefined = undefined as PageAddress | undefined;
