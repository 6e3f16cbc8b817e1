/**
 * The style of a header or a composer that lies over the content, so that Android's screen reader reads it first. That
 * goes by the place of views, not by their order in the code: whatever begins further to the left comes first, and in
 * the same corner the larger one, which would be the content.
 */
export const readFirst = { left: -1, paddingLeft: 1 } as const;
