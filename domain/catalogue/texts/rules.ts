/*
 * Supplies the rows of four collections in which a pair talks over personal space, limits, balance
 * and quarrels, and each collection also asks once for a rule. The text, voice and photo rows
 * gather what the two think. The single `rule` row relies on the shared `ruleAgreement` wording in
 * `stepTexts`, which asks for one exact phrase that each partner signs, so editing that wording
 * changes the step in all four collections.
 */
import type { CollectionTexts } from '../entries';

/**
 * In each block the `rule` row stands after the other `content-` and `activity-` rows and before
 * the `actions-` rows, even where its number is lower: in `collection-32`, 13 follows 15. Sorting
 * the rows by id would lose that place, and `materialIds` is meant to hold the display order. The
 * blocks are not in numerical order either. JavaScript walks string keys like these in the order
 * they are written, so a loop over this object meets `collection-30` before `collection-29`.
 */
export const rules: Record<string, CollectionTexts> = {
  // Личное пространство
  'collection-30': {
    description: '',
    entries: `
content-collection-30-01 text |
content-collection-30-02 text |
content-collection-30-03 text |
content-collection-30-04 text |
content-collection-30-05 text |
content-collection-30-06 text |
content-collection-30-07 text |
content-collection-30-08 text |
content-collection-30-09 text> |
content-collection-30-10 text |
content-collection-30-11 text |
content-collection-30-12 text |
content-collection-30-13 text |
content-collection-30-14 text |
content-collection-30-15 rule |
actions-20261205-collection-30-01 voice> |
actions-20261205-collection-30-02 photo> +drawing |
actions-20261205-collection-30-03 text> |
actions-20261205-collection-30-04 voice> | (голосовое)
`,
  },
  // У нас так можно?
  'collection-29': {
    description: '',
    entries: `
content-collection-29-01 text |
content-collection-29-02 text |
content-collection-29-03 text |
content-collection-29-04 text |
content-collection-29-05 text |
content-collection-29-06 text |
content-collection-29-07 text |
content-collection-29-08 text> |
content-collection-29-09 text |
content-collection-29-10 text |
content-collection-29-11 text |
content-collection-29-12 text |
content-collection-29-14 text |
activity-29-3 text |
content-collection-29-13 rule |
actions-20261205-collection-29-01 text |
actions-20261205-collection-29-02 text> |
actions-20261205-collection-29-03 photo> |
actions-20261205-collection-29-04 text> |
`,
  },
  // Наш баланс
  'collection-31': {
    description: '',
    entries: `
content-collection-31-01 text |
content-collection-31-02 text |
content-collection-31-03 text |
content-collection-31-04 text> |
content-collection-31-05 text |
content-collection-31-06 text |
content-collection-31-07 text |
content-collection-31-08 text |
content-collection-31-09 text |
content-collection-31-10 text |
content-collection-31-11 text |  | подсказка | подсказка
content-collection-31-12 text |
content-collection-31-14 text |
activity-31-2 text |
content-collection-31-13 rule |
actions-20261205-collection-31-01 voice> |
actions-20261205-collection-31-02 text> |
actions-20261205-collection-31-03 photo> |
actions-20261205-collection-31-04 text> |
review-20261207-p4-23 text |
`,
  },
  // Ссоримся и миримся
  'collection-32': {
    description: '',
    entries: `
content-collection-32-01 text |
content-collection-32-02 text |
content-collection-32-03 text |
content-collection-32-04 text |
content-collection-32-05 text |
content-collection-32-06 text |
content-collection-32-07 text |
content-collection-32-08 text |
content-collection-32-09 voice> |
content-collection-32-10 text |
content-collection-32-11 text |
content-collection-32-12 text |
content-collection-32-14 text |
content-collection-32-15 text |
content-collection-32-13 rule |
actions-20261205-collection-32-01 voice> | (голосовое)
actions-20261205-collection-32-02 text> |
actions-20261205-collection-32-03 photo> |
actions-20261205-collection-32-04 text> |
`,
  },
};
