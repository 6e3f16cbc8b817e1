/*
 * Supplies the rows of six playful collections, which differ mainly in how they are answered.
 * `collection-09` leans on recordings, each row of `collection-10` wants a photo, `collection-11`
 * opens with choices between two options, and the three `fun-` blocks rest mostly on text. Nothing
 * is computed here; the rows become records only when `data.ts` expands them. To TypeScript each
 * `entries` value is just a string, so it checks the shape of a block but not its content: a
 * misspelt kind or an id written twice passes the type check and can only be noticed when the rows
 * are read.
 */
import type { CollectionTexts } from '../entries';

/**
 * The order of fields matters most in `choice` rows: `content-collection-11-01 choice |  | вариант
 * | вариант` splits at `|` into four parts, the head with id and kind, a blank text and two
 * options. The blank field has to stay, or the first option would slide into the place of the
 * text. Where a row ends in `(голосовое)`, that word is the text, since it follows the first bar
 * directly. No text may contain `|`, nor an unescaped backtick or `${`, which would end the
 * template literal or start an interpolation. `collection-11` also lists an id that names
 * `check-in-come-here`; keep it so.
 */
export const fun: Record<string, CollectionTexts> = {
  // Драмкружок
  'collection-09': {
    description: '',
    entries: `
content-collection-09-01 voice> |
content-collection-09-02 text |
content-collection-09-03 voice> |
content-collection-09-04 voice> |
content-collection-09-05 voice> |
content-collection-09-06 text |
content-collection-09-07 voice> |
content-collection-09-08 voice> |
content-collection-09-09 voice> |
content-collection-09-10 text |
content-collection-09-11 voice> |
content-collection-09-12 voice> |
content-collection-09-13 voice> |
content-collection-09-14 text |
content-collection-09-15 voice> |
content-collection-09-16 voice> |
actions-20261205-collection-09-01 voice> | (голосовое)
actions-20261205-collection-09-02 voice> |
actions-20261205-collection-09-03 voice> | (голосовое)
actions-20261205-collection-09-04 voice> |
review-20261207-p4-03 voice> |
review-20261207-p4-04 voice> |
review-20261207-p4-05 voice> |
`,
  },
  // Фотомодель
  'collection-10': {
    description: '',
    entries: `
content-collection-10-01 photo> |
content-collection-10-02 photo> |
content-collection-10-03 photo> |
content-collection-10-04 photo> |
content-collection-10-05 photo> |
content-collection-10-06 photo> |
content-collection-10-07 photo> |
content-collection-10-08 photo> |
content-collection-10-09 photo> |
content-collection-10-10 photo> |
content-collection-10-11 photo> |
content-collection-10-12 photo> |
content-collection-10-13 photo> |
content-collection-10-14 photo> |
content-collection-10-15 photo> |
content-collection-10-16 photo> |
actions-20261205-collection-10-01 photo> |
actions-20261205-collection-10-02 photo> |
actions-20261205-collection-10-03 photo> |
actions-20261205-collection-10-04 photo> |
review-20261207-p4-06 photo> |
review-20261207-p4-07 photo> |
review-20261207-p4-08 photo> |
`,
  },
  // Оба странные
  'collection-11': {
    description: '',
    entries: `
content-collection-11-01 choice |  | вариант | вариант
content-collection-11-02 choice |  | вариант | вариант
content-collection-11-03 choice |  | вариант | вариант
content-collection-11-04 choice |  | вариант | вариант
content-collection-11-05 choice |  | вариант | вариант
content-collection-11-06 choice |  | вариант | вариант
content-collection-11-07 choice |  | вариант | вариант
content-collection-11-08 choice |  | вариант | вариант
content-collection-11-09 choice |  | вариант | вариант
content-collection-11-10 choice |  | вариант | вариант
content-collection-11-11 choice |  | вариант | вариант
content-collection-11-12 choice |  | вариант | вариант
content-collection-11-13 choice |  | вариант | вариант
content-collection-11-14 choice |  | вариант | вариант
content-collection-11-15 choice |  | вариант | вариант
content-collection-11-16 choice |  | вариант | вариант
actions-20261205-collection-11-01 action |
actions-20261205-collection-11-02 text |
actions-20261205-collection-11-03 photo> +drawing |
actions-20261205-collection-11-04 voice> | (голосовое)
actions-20261205-check-in-come-here-01 text> |
review-20261207-p4-09 text |
review-20261207-p4-10 text |
review-20261207-p4-11 text |
review-20261207-p4-13 text |
`,
  },
  // Убеди меня
  'fun-convince': {
    description: '',
    entries: `
content-fun-convince-01 text |
content-fun-convince-02 text |
content-fun-convince-03 text |
content-fun-convince-04 text |
content-fun-convince-05 voice> |
content-fun-convince-06 text |
content-fun-convince-07 text |
content-fun-convince-08 text |
content-fun-convince-09 text |
content-fun-convince-10 text |
content-fun-convince-11 text |
content-fun-convince-12 text |
content-fun-convince-13 voice> |
content-fun-convince-14 text |
content-fun-convince-15 text |
content-fun-convince-16 text |
actions-20261205-fun-convince-01 photo> |
actions-20261205-fun-convince-02 text> |
actions-20261205-fun-convince-03 voice> |
actions-20261205-fun-convince-04 text> |
`,
  },
  // Вы точно психолог?
  'fun-advice': {
    description: '',
    entries: `
content-fun-advice-01 text |
content-fun-advice-02 text |
content-fun-advice-03 text |
content-fun-advice-04 text |
content-fun-advice-05 voice> |
content-fun-advice-06 text |
content-fun-advice-07 text |
content-fun-advice-08 text |
content-fun-advice-09 text |
content-fun-advice-10 text |
content-fun-advice-11 text |
content-fun-advice-12 text |
content-fun-advice-13 voice> |
content-fun-advice-14 text |
content-fun-advice-15 text |
content-fun-advice-16 text |
actions-20261205-fun-advice-01 photo> |
actions-20261205-fun-advice-02 text> |
actions-20261205-fun-advice-03 voice> | (голосовое)
actions-20261205-fun-advice-04 text> |
`,
  },
  // Куда ещё хуже
  'fun-twist': {
    description: '',
    entries: `
content-fun-twist-01 text |
content-fun-twist-02 text |
content-fun-twist-03 text |
content-fun-twist-04 text |
content-fun-twist-05 text> |
content-fun-twist-06 text |
content-fun-twist-07 text |
content-fun-twist-08 text |
content-fun-twist-09 text |
content-fun-twist-10 text |
content-fun-twist-11 text |
content-fun-twist-12 text |
content-fun-twist-13 voice> |
content-fun-twist-14 text |
content-fun-twist-15 text |
content-fun-twist-16 text |
actions-20261205-fun-twist-01 voice> |
actions-20261205-fun-twist-02 text> |
actions-20261205-fun-twist-03 photo> |
actions-20261205-fun-twist-04 text> |
`,
  },
};
