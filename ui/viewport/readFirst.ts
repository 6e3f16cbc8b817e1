/**
 * The style of a header or a composer that lies over the content, so that Android's screen reader reads it first. The
 * reader goes by the place of views, not by their order in the code: the one that begins further to the left comes
 * first.
 */
export const readFirst = { left: -1, paddingLeft: 1 } as const;
