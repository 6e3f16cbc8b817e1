/**
 * Dates that need no more than a title and a sentence, by collection:
 *
 *     id | title | the idea
 */
export const dateIdeas: Record<string, string> = {
  'collection-21': `
date-tuvora-collection-21-01 |  |
date-tuvora-collection-21-02 |  |
date-tuvora-collection-21-03 |  |
date-tuvora-collection-21-05 |  |
date-tuvora-collection-21-06 |  |
date-tuvora-collection-21-07 |  |
date-tuvora-collection-21-08 |  |
date-tuvora-collection-21-09 |  |
date-tuvora-collection-21-10 |  |
date-tuvora-collection-21-11 |  |
date-tuvora-collection-21-12 |  |
date-tuvora-collection-21-13 |  |
date-tuvora-collection-21-14 |  |
date-tuvora-collection-21-15 |  |
date-tuvora-collection-21-16 |  |
date-tuvora-collection-21-17 |  |
date-tuvora-collection-21-18 |  |
date-tuvora-collection-21-19 |  |
`,
  'collection-23': `
date-tuvora-collection-23-01 |  |
date-tuvora-collection-23-04 |  |
date-tuvora-collection-23-05 |  |
date-tuvora-collection-23-06 |  |
date-tuvora-collection-23-12 |  |
date-tuvora-collection-23-14 |  |
date-tuvora-collection-23-16 |  |
date-tuvora-collection-23-17 |  |
date-tuvora-collection-23-18 |  |
date-tuvora-collection-23-19 |  |
date-tuvora-collection-23-20 |  |
`,
  'dates-travel': `
date-tuvora-dates-travel-01 |  |
date-tuvora-dates-travel-02 |  |
date-tuvora-dates-travel-03 |  |
date-tuvora-dates-travel-04 |  |
date-tuvora-dates-travel-05 |  |
date-tuvora-dates-travel-06 |  |
date-tuvora-dates-travel-07 |  |
date-tuvora-dates-travel-08 |  |
date-tuvora-dates-travel-09 |  |
date-tuvora-dates-travel-10 |  |
date-tuvora-dates-travel-11 |  |
date-tuvora-dates-travel-12 |  |
date-tuvora-dates-travel-13 |  |
date-tuvora-dates-travel-14 |  |
date-tuvora-dates-travel-15 |  |
date-tuvora-dates-travel-16 |  |
date-tuvora-dates-travel-17 |  |
date-tuvora-dates-travel-18 |  |
date-tuvora-dates-travel-19 |  |
date-tuvora-dates-travel-20 |  |
`,
  'dates-nature': `
date-tuvora-dates-nature-02 |  |
date-tuvora-dates-nature-03 |  |
date-tuvora-dates-nature-04 |  |
date-tuvora-dates-nature-05 |  |
date-tuvora-dates-nature-06 |  |
date-tuvora-dates-nature-07 |  |
date-tuvora-dates-nature-10 |  |
date-tuvora-dates-nature-11 |  |
date-tuvora-dates-nature-12 |  |
date-tuvora-dates-nature-13 |  |
date-tuvora-dates-nature-14 |  |
date-tuvora-dates-nature-15 |  |
date-tuvora-dates-nature-16 |  |
date-tuvora-dates-nature-17 |  |
date-tuvora-dates-nature-18 |  |
date-tuvora-dates-nature-19 |  |
`,
  'dates-new': `
date-tuvora-dates-new-02 |  |
date-tuvora-dates-new-05 |  |
date-tuvora-dates-new-06 |  |
date-tuvora-dates-new-09 |  |
date-tuvora-dates-new-10 |  |
date-tuvora-dates-new-11 |  |
date-tuvora-dates-new-13 |  |
date-tuvora-dates-new-14 |  |
date-tuvora-dates-new-16 |  |
date-tuvora-dates-new-17 |  |
date-tuvora-dates-new-18 |  |
`,
};

/** Ideas that need more than one line. */
export type LongerIdea = { id: string; title: string; prompt: string; preview?: string };

/**
 * Holds one idea for a collection, not a list, so a second one under the same key would need
 * another type. An idea stands here when a row of dateIdeas cannot carry it: there a line break
 * ends the row, while the prompt of collection-23 is three numbered lines joined by line breaks.
 * Title and prompt are fields of their own, so a bar inside them separates nothing. Just two
 * collections have an entry. For another one, such as dates-new, the lookup gives undefined
 * although the type says LongerIdea, so check before use.
 */
export const longerDateIdeas: Record<string, LongerIdea> = {
  'collection-23': { id: 'review-20261206-p2-27', title: '', prompt: ['1. ', '2. ', '3. '].join('\n') },
  'collection-21': { id: 'review-20261207-p4-28', title: '', prompt: '', preview: '' },
};
