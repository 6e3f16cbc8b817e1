/*
 * Keeps the cards of six further collections in the same row format as attention.ts: id and answer
 * format, then the text, then optional hints, parted by bars. The record only stores the tables as
 * strings, so ids, formats and the number of fields are not checked by the compiler. Five of the
 * collections also have a series in series.ts that names some of these rows by id, and
 * discover-risk-ask has none. Before removing or renaming a row, search for its id there.
 */
import type { CollectionTexts } from '../entries';

/**
 * Ids cannot be built from the key: discover-risk-ask has rows such as content-risk-ask-01, and
 * collection-34 also holds activity-34-1, which its series uses as third card. The word after the
 * id is the format, and marks belong to that row alone: the sign > is written onto the format
 * without a space, while a word with a plus follows after one, as in photo> +caption. Do not infer
 * one from the other: collection-34 has both voice and voice> rows, and its
 * content-collection-34-13 is the one row here with the format person.
 */
export const discover: Record<string, CollectionTexts> = {
  // До нашего знакомства
  'collection-16': {
    description: '',
    entries: `
content-collection-16-01 text |
content-collection-16-02 text |
content-collection-16-03 text |
content-collection-16-04 text |
content-collection-16-05 photo> |
content-collection-16-06 text |
content-collection-16-07 text |
content-collection-16-08 text |
content-collection-16-10 text |
content-collection-16-11 text |
content-collection-16-12 text |
content-collection-16-13 text |
content-collection-16-14 text> |
content-collection-16-15 text |
content-collection-16-16 text |
content-collection-16-17 text |
content-collection-16-18 text |
content-collection-16-19 text |
content-collection-16-20 text |
content-collection-16-21 text |
content-collection-16-22 voice> |
content-collection-16-23 text |
content-collection-16-24 text |
content-collection-16-25 text |
actions-20261205-collection-16-01 photo> |
actions-20261205-collection-16-02 text> |
actions-20261205-collection-16-03 voice> | (голосовое)
actions-20261205-collection-16-04 text> |
review-20261206-p2-07 text |
review-20261210-p9-06 text |
review-20261210-p9-07 photo> +caption |
review-20261210-p9-10 text |
review-20261210-p9-11 text |
review-20261210-p9-12 text |
review-20261210-p9-13 voice> |
review-20261210-p9-14 text |
review-20261210-p9-15 text |
review-20261210-p9-16 text> |
review-20261210-p9-17 text |
review-20261210-p9-18 text |
review-20261210-p9-19 text |
review-20261210-p9-20 photo> |
review-20261210-p9-21 text |
`,
  },
  // Наше начало
  'collection-34': {
    description: '',
    entries: `
content-collection-34-01 text |
content-collection-34-02 text |
content-collection-34-03 text |
content-collection-34-04 text |
content-collection-34-05 text> |
content-collection-34-06 text |
content-collection-34-07 text |
content-collection-34-08 text |
content-collection-34-09 text |
content-collection-34-10 text |
content-collection-34-11 text |
content-collection-34-13 person |
content-collection-34-14 text |
content-collection-34-15 text |
content-collection-34-16 text |
content-collection-34-17 text |
content-collection-34-18 text |
content-collection-34-19 text |
content-collection-34-20 voice> |
content-collection-34-21 text |
content-collection-34-22 text |
activity-34-1 text |
activity-34-5 text |
content-beginning-without-us text |
actions-20261205-collection-34-01 photo> |
actions-20261205-collection-34-02 voice |
actions-20261205-collection-34-03 voice> | (голосовое)
actions-20261205-collection-34-04 text> |
review-20261209-p6-01 text |
review-20261209-p6-02 text> |
review-20261209-p6-03 text |
review-20261209-p6-04 photo> +caption |
review-20261209-p6-05 text> |
review-20261209-p6-06 text |
review-20261209-p6-07 photo> +caption |
review-20261209-p6-08 text |
review-20261209-p6-09 photo> +drawing |
review-20261209-p6-10 text |
review-20261209-p6-11 photo> |
review-20261209-p6-12 text |
review-20261209-p6-13 text> |
review-20261209-p6-14 text |
review-20261209-p6-15 text> |
review-20261209-p6-17 text |
review-20261209-p6-18 voice> |
review-20261209-p6-20 text |
review-20261209-p6-21 voice> |
`,
  },
  // Твои странности
  'collection-15': {
    description: '',
    entries: `
content-collection-15-01 text |
content-collection-15-03 text |
content-collection-15-04 text |
content-collection-15-05 text |
content-collection-15-07 voice> |
content-collection-15-08 text |
content-collection-15-09 text |
content-collection-15-10 text |
content-collection-15-11 text |
content-collection-15-12 text |
content-collection-15-13 text |
content-collection-15-14 text |
content-collection-15-15 text> |
content-collection-15-16 text |
content-collection-15-17 text |
content-collection-15-18 text |
check-in-question-108 text |
actions-20261205-collection-15-01 text> |
actions-20261205-collection-15-02 photo> +drawing |
actions-20261205-collection-15-03 voice> |
review-20261206-p2-08 text |  | подсказка | подсказка
review-20261209-p7-01 text |
review-20261209-p7-02 voice> |
review-20261209-p7-03 text |
review-20261209-p7-04 text |
review-20261209-p7-05 text> +male |
review-20261209-p7-06 text |
review-20261209-p7-08 text |
review-20261209-p7-09 text |
review-20261209-p7-10 photo> +caption |
review-20261209-p7-11 text |
review-20261209-p7-12 text |
review-20261209-p7-13 text |
review-20261209-p7-14 text> |
review-20261209-p7-15 text |
review-20261209-p7-16 text |
review-20261209-p7-18 text> |
review-20261209-p7-19 text |
review-20261209-p7-20 text |
review-20261209-p7-21 text |
review-20261209-p7-22 photo> +text |
review-20261209-p7-23 text |
review-20261209-p7-24 text |
review-20261209-p7-25 text> |
review-20261209-p7-26 text |
review-20261209-p7-27 text |
review-20261209-p7-28 text |
review-20261209-p7-29 photo> |
review-20261209-p7-30 text |
`,
  },
  // Мои приоритеты
  'collection-38': {
    description: '',
    entries: `
content-collection-38-01 text |
content-collection-38-02 text |
content-collection-38-03 text |
content-collection-38-04 text |  | подсказка | подсказка
content-collection-38-05 text |
content-collection-38-06 text |
content-collection-38-07 text |
content-collection-38-08 text |
content-collection-38-09 text |
content-collection-38-10 voice> |
content-collection-38-11 text |
content-collection-38-12 text |
content-collection-38-13 text |
content-collection-38-14 text |
content-collection-38-15 text |
content-collection-38-16 text> |
content-collection-38-17 text |
content-collection-38-18 text |
content-values-unsaid-story text |
actions-20261205-collection-38-01 text> |
actions-20261205-collection-38-02 voice> | (голосовое)
actions-20261205-collection-38-03 text> |
actions-20261205-collection-38-04 photo> |
review-20261206-p2-09 text> |
`,
  },
  // Хватит откладывать
  'collection-37': {
    description: '',
    entries: `
content-collection-37-01 text |
content-collection-37-02 text |
content-collection-37-04 text> |
content-collection-37-05 text |
content-collection-37-06 text |
content-collection-37-08 text |
content-collection-37-09 text |
content-collection-37-10 photo> |
content-collection-37-11 text |
content-collection-37-12 text |
content-collection-37-13 text |
content-collection-37-14 voice> |
content-collection-37-15 text |
content-collection-37-16 text |
content-collection-37-17 text |
content-collection-37-18 text |
content-collection-37-19 text |  | подсказка | подсказка
content-collection-37-20 text |
actions-20261205-collection-37-01 text> |
actions-20261205-collection-37-02 voice> |
actions-20261205-collection-37-03 text> |
actions-20261205-collection-37-04 photo> +text |
review-20261206-p2-10 text |
`,
  },
  // Рискни спросить 🔥
  'discover-risk-ask': {
    description: '',
    entries: `
content-risk-ask-01 text |
content-risk-ask-02 text |
content-risk-ask-03 text |
content-risk-ask-04 text |
content-risk-ask-05 text |
content-risk-ask-06 text |
content-risk-ask-07 text |
content-risk-ask-08 text |
content-risk-ask-09 text |
content-risk-ask-10 text |
content-risk-ask-11 text |
content-risk-ask-12 text |
content-risk-ask-13 text |
content-risk-ask-14 text |
content-risk-ask-15 text |
content-risk-ask-16 text |
content-risk-ask-17 text |
content-risk-ask-18 text |
content-risk-ask-19 text |
content-risk-ask-20 text |
content-risk-ask-21 text |
content-risk-ask-22 text |
content-risk-ask-23 text |
content-risk-ask-24 text |
content-risk-ask-25 text |
content-risk-ask-26 text |
content-risk-ask-27 text |
content-risk-ask-28 text |
content-risk-ask-29 text |
content-risk-ask-30 text |
content-risk-ask-31 text |
content-risk-ask-32 text |
content-risk-ask-33 text |
actions-20261205-discover-risk-ask-01 voice> |
actions-20261205-discover-risk-ask-02 text> |
actions-20261205-discover-risk-ask-03 photo> |
actions-20261205-discover-risk-ask-04 voice> | (голосовое)
actions-20261205-discover-risk-ask-05 text> |
review-20261207-p4-24 text |
review-20261207-p4-25 text |
`,
  },
};
