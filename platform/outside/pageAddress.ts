/** The address of the web page that the application runs in. */
export type PageAddress = {
  address: string;
  /** Puts another one in its place, so that neither the back key nor a reload leads to the old one. */
  replace(address: string): void;
  /** Has the person decide before the application is there. */
  ask?(question: string): boolean;
};

/** A phone has none. */
export const pageAddress: PageAddress | undefined = undefined as PageAddress | undefined;
