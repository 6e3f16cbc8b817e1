/**
 * The words of "С полуслова": one set of ten a line, explained in this order. Everyday things come first,
 * the last two are notions and feelings.
 *
 * A game picks its sets by their place in this list, so a new word takes the place of an old one.
 */
const sets = `
чайник, варежка, наушники, пельмени, самокат, балкон, пингвин, почтальон, упрямство, нежность
подушка, сгущёнка, удлинитель, гамак, коньки, вокзал, суслик, дирижёр, привычка, азарт
`;

export const aliasWordSets: readonly (readonly string[])[] = sets
  .trim()
  .split('\n')
  .map((line) => line.split(',').map((word) => word.trim()));
