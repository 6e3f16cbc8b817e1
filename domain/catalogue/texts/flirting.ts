/*
 * Supplies the rows of four collections that partners answer mostly in words, with some photos and
 * recordings between them. There is no logic here: each value is a description plus one multi-line
 * string, and `data.ts` turns the rows into catalogue records. Ids hold the parts together: the
 * key ties a block to its collection, and the first word of a row names the material that phones
 * remember. `CollectionTexts` comes in through `import type`, which is erased before the program
 * runs, so this module loads nothing at run time.
 */
import type { CollectionTexts } from '../entries';

/**
 * The block a row stands in decides its collection, not its id: `content-collection-05-16` is
 * listed under `check-in-come-here`, and `collection-17` holds ids that begin with `activity-` and
 * `content-appreciation-`. A row may therefore change blocks, but its id has to stay. Leave gaps
 * such as 07 and 09 in `collection-08` open and give a new row an unused id, because a reused one
 * could attach saved answers to a different text. Before the first `|` stand the id, the kind and
 * sometimes a flag, as in `voice> +text`; the text follows, then hints where a row has them.
 */
export const flirting: Record<string, CollectionTexts> = {
  // Ближе
  'check-in-come-here': {
    description: '',
    entries: `
content-check-in-come-here-02 text |
content-check-in-come-here-03 text |
content-check-in-come-here-05 text |
content-check-in-come-here-06 text |  | подсказка | подсказка
content-check-in-come-here-07 text |
content-check-in-come-here-08 text |
content-check-in-come-here-10 text |
content-check-in-come-here-11 text |
content-check-in-come-here-13 voice> |
content-check-in-come-here-15 text |
content-check-in-come-here-17 text |
content-collection-05-16 text |
review-20261206-p2-11 text |  | подсказка | подсказка
review-20261206-p2-12 text |
review-20261206-p2-13 text |
review-20261206-p2-14 text> |
review-20261206-p2-15 text |
review-20261206-p2-16 text |
review-20261206-p2-18 text |
review-20261206-p2-19 text |
review-20261206-p2-20 text |
review-20261206-p2-21 text |
review-20261206-p2-22 photo> |
review-20261206-p2-23 text |
review-20261206-p2-24 text |
review-20261206-p2-25 text |
review-20261206-p2-26 text |
review-20261207-p3-01 text |
review-20261207-p3-02 voice> |
review-20261207-p3-03 text |
review-20261207-p3-04 text |
`,
  },
  // Думаю о тебе
  'collection-05': {
    description: '',
    entries: `
content-collection-05-01 text> |
content-collection-05-02 text> |
content-collection-05-03 photo> |
content-collection-05-04 voice> |
content-collection-05-05 text> |
content-collection-05-06 photo> |
content-collection-05-07 text> |
content-collection-05-09 voice> |
content-collection-05-10 text> |
content-collection-05-11 photo> |
content-collection-05-14 text |
content-collection-05-15 text |
actions-20261205-collection-05-01 text> |
review-20261207-p3-05 text> |
review-20261207-p3-07 text |
review-20261207-p3-08 voice> +text |
review-20261207-p3-09 text> |
review-20261207-p3-10 text |
review-20261207-p3-11 text> |
review-20261207-p3-12 photo> |
`,
  },
  // Влюбиться заново
  'collection-08': {
    description: '',
    entries: `
content-collection-08-01 text |
content-collection-08-02 text |
content-collection-08-03 text |
content-collection-08-04 text |
content-collection-08-05 text |
content-collection-08-06 text |
content-collection-08-08 text |
content-collection-08-10 text |
content-collection-08-11 text |
actions-20261205-collection-08-01 voice> | (голосовое)
actions-20261205-collection-08-02 text> |
review-20261207-p3-13 text |
review-20261207-p3-14 voice> |
review-20261207-p3-15 text |
review-20261207-p3-16 photo> +drawing |
review-20261209-p5-01 text |
review-20261209-p5-02 text |
review-20261209-p5-04 text> |
review-20261209-p5-05 text |
review-20261209-p5-06 text> |
review-20261209-p5-07 text |
review-20261209-p5-08 text |
review-20261209-p5-09 text> |
`,
  },
  // Ты мне нравишься
  'collection-17': {
    description: '',
    entries: `
content-collection-17-01 text |
content-collection-17-04 text |
content-collection-17-05 text> |
content-collection-17-06 text |
content-collection-17-07 text |
content-collection-17-08 voice> |
content-collection-17-09 text |
content-collection-17-10 text |
content-collection-17-11 text |
content-collection-17-13 text> |
content-collection-17-14 text |
activity-17-2 text |
content-appreciation-unnoticed-strength text |
actions-20261205-collection-17-01 photo> |
actions-20261205-collection-17-02 text> |
actions-20261205-collection-17-03 voice> |
actions-20261205-collection-17-04 text> |
review-20261207-p3-17 text |
review-20261207-p3-18 text> |
review-20261210-p8-01 text |
review-20261210-p8-02 text> |
review-20261210-p8-03 text |
review-20261210-p8-04 text |
review-20261210-p8-05 voice> +text |
review-20261210-p8-06 text |
review-20261210-p8-07 photo> |
review-20261210-p8-08 text |
review-20261210-p8-09 text> |
review-20261210-p8-11 text |
review-20261210-p8-12 text |
review-20261210-p8-13 text> |
`,
  },
};
