/**
 * For a header or a composer that lies over the content. Android reads views by where they are, whatever their order in
 * the code: in the same corner the larger one comes first, and before both whatever begins further to the left.
 */
export const readFirst = { left: -1, paddingLeft: 1 } as const;
