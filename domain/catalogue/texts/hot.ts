/*
 * Supplies the rows of six collections about desire, role play and intimate stories, which
 * `data.ts` expands into records. Rows answered by text, voice or photo stand for a single
 * question or task, whereas `role` and `story` rows also depend on the wording in `stepTexts`,
 * which is shared by all activities of their kind. A change there reaches each of those activities
 * at once, while a change to a row here touches one. Nothing in this object sets the `adult` field
 * that categories, collections and materials have, so that mark has to be set where the records
 * are built.
 */
import type { CollectionTexts } from '../entries';

/**
 * `role` and `story` are not members of `MaterialFormat`, and `action` exists only as a
 * `CardAnswerFormat`, so the kind in a row cannot simply be copied into `format`: the expansion
 * has to translate it, and a new kind needs support there first. The trailing `>` is part of the
 * kind. Photo and voice carry it in each row here, but text occurs both ways, so keep the mark
 * when copying a row. `content-collection-25-10` splits at `|` into four parts, as many as a
 * `choice` row with two options; only the kind tells that its last two are hints.
 */
export const hot: Record<string, CollectionTexts> = {
  // Хочу. А ты?
  'collection-25': {
    description: '',
    entries: `
content-collection-25-01 text |
content-collection-25-02 text |
content-collection-25-04 text |
content-collection-25-05 text> |
content-collection-25-06 text |
content-collection-25-07 text |
content-collection-25-08 text |
content-collection-25-09 text |
content-collection-25-10 text |  | подсказка | подсказка
content-collection-25-11 text |
content-collection-25-12 text |
content-collection-25-13 text |
content-collection-25-14 text |
content-collection-25-15 voice> |
content-collection-25-16 text |
actions-20261205-collection-25-01 voice> | (голосовое)
actions-20261205-collection-25-02 text> |
actions-20261205-collection-25-03 photo> |
actions-20261205-collection-25-04 text> |
review-20261207-p4-14 text |
`,
  },
  // Разогрев
  'collection-26': {
    description: '',
    entries: `
content-collection-26-01 text |
content-collection-26-02 text> |
content-collection-26-03 text |
content-collection-26-04 text |
content-collection-26-05 voice> |
content-collection-26-06 text |
content-collection-26-07 text |
content-collection-26-08 text> |
content-collection-26-09 text |
content-collection-26-11 text |
content-collection-26-13 photo> |
content-collection-26-14 text |
content-collection-26-15 text |
content-collection-26-16 voice> |
content-collection-26-17 text |
actions-20261205-collection-26-01 voice> |
actions-20261205-collection-26-02 photo> |
actions-20261205-collection-26-03 text> |
actions-20261205-collection-26-04 voice> | (голосовое)
review-20261207-p4-15 text |
review-20261207-p4-16 text |
review-20261207-p4-17 text |
`,
  },
  // Моя фантазия…
  'collection-27': {
    description: '',
    entries: `
content-collection-27-01 text |
content-collection-27-02 text |
content-collection-27-03 text |
content-collection-27-04 text |
content-collection-27-05 text> |
content-collection-27-06 text |
content-collection-27-07 text |
content-collection-27-08 text |
content-collection-27-09 text |
content-collection-27-10 text |
content-collection-27-11 text |
content-collection-27-12 text |
content-collection-27-13 voice> |
content-collection-27-14 text |
content-collection-27-15 text |
actions-20261205-collection-27-01 text> |
actions-20261205-collection-27-02 photo> |
actions-20261205-collection-27-03 text> |
actions-20261205-collection-27-04 voice> |
review-20261207-p4-18 text |
review-20261207-p4-19 text |
review-20261207-p4-20 text |
review-20261207-p4-21 text |
review-20261209-p5-10 text |
`,
  },
  // Другие роли
  'hot-roles': {
    description: '',
    entries: `
content-hot-roles-01 role |
content-hot-roles-02 role |
content-hot-roles-03 role |
content-hot-roles-04 role |
content-hot-roles-05 role |
content-hot-roles-06 role |
content-hot-roles-07 role |
content-hot-roles-08 role |
content-hot-roles-09 role |
content-hot-roles-10 role |
content-hot-roles-11 role |
content-hot-roles-12 role |
content-hot-roles-13 role |
content-hot-roles-14 role |
content-hot-roles-15 role |
actions-20261205-hot-roles-01 text> |
actions-20261205-hot-roles-02 photo> |
actions-20261205-hot-roles-03 text> |
actions-20261205-hot-roles-04 voice> | (голосовое)
actions-20261205-hot-roles-05 text> |
`,
  },
  // Полный разврат
  'hot-play': {
    description: '',
    entries: `
content-hot-play-01 text |
content-hot-play-02 voice> |
content-hot-play-03 voice> |
content-hot-play-04 text |
content-hot-play-05 photo> |
content-hot-play-06 text |
content-hot-play-07 text> |
content-hot-play-08 photo> |
content-hot-play-09 text |
content-hot-play-10 voice> |
content-hot-play-11 text |
content-hot-play-12 text> |
content-hot-play-13 text> |
content-hot-play-14 text |
content-hot-play-15 text> |
actions-20261205-hot-play-01 photo> |
actions-20261205-hot-play-02 text> |
actions-20261205-hot-play-03 voice> |
actions-20261205-hot-play-04 text> |
review-20261207-p4-22 text |
`,
  },
  // За гранью 🌶️
  'hot-stories': {
    description: '',
    entries: `
content-hot-stories-01 story |
content-hot-stories-02 story |
content-hot-stories-03 story |
content-hot-stories-04 story |
content-hot-stories-05 story |
content-hot-stories-06 story |
content-hot-stories-07 story |
content-hot-stories-08 story |
content-hot-stories-09 story |
content-hot-stories-10 story |
content-hot-stories-11 story |
content-hot-stories-12 story |
content-hot-stories-13 story |
content-hot-stories-14 story |
content-hot-stories-15 story |
actions-20261205-hot-stories-01 voice> | (голосовое)
actions-20261205-hot-stories-02 photo> |
actions-20261205-hot-stories-03 text> |
actions-20261205-hot-stories-04 text> |
actions-20261205-hot-stories-05 action |
`,
  },
};
