/*
 * Keeps the cards of four collections as small text tables, one table for each collection id. A
 * row has its fields parted by bars: first the card's id and its answer format with a space
 * between them, then the card's text, then hints if there are any. Nothing is parsed here, so a
 * slip in a row is not a compile error. Series in series.ts pick cards from these tables by id,
 * which ties the two files together: a row that is removed or given a new id leaves its series
 * pointing at nothing.
 */
import type { CollectionTexts } from '../entries';

/**
 * Numbers in the ids have gaps and are neither positions nor counts, so do not close the gaps. The
 * prefix does not settle the collection either: check-in-question-75 is in check-in-day and
 * check-in-question-80 in check-in-stories. Row order is independent of a series:
 * daily-mood-series-morning runs 08, 03, 01, while the table has 01, 03, 08. Hints come in pairs
 * after the text, so the bar before them has to stay even when the text is blank, or the first
 * hint would move into the place of the text.
 */
export const attention: Record<string, CollectionTexts> = {
  // Какой настрой?
  'daily-mood': {
    description: '',
    entries: `
content-daily-mood-01 text |
content-daily-mood-02 text |
content-daily-mood-03 text |  | подсказка | подсказка
content-daily-mood-04 text |
content-daily-mood-05 text |
content-daily-mood-06 text |
content-daily-mood-08 text |  | подсказка | подсказка
content-daily-mood-10 text |
content-daily-mood-12 text |
content-daily-mood-16 text> |
content-daily-mood-17 text |
content-daily-mood-18 text |
content-daily-mood-19 text |
content-daily-mood-24 photo> |
content-daily-mood-25 text |
actions-20261205-daily-mood-01 text> |
actions-20261205-daily-mood-02 voice> | (голосовое)
actions-20261205-daily-mood-03 photo> |
actions-20261205-daily-mood-04 text> |
review-20261206-p1-08 text |  | подсказка | подсказка
review-20261206-p1-09 text |
review-20261206-p1-10 photo> +caption |
review-20261206-p1-11 text |
review-20261206-p1-12 text |
review-20261206-p1-13 text> |
review-20261206-p1-14 text |
review-20261206-p1-15 text |
review-20261206-p1-16 voice> |
review-20261206-p1-17 text |
`,
  },
  // Как прошёл день?
  'check-in-day': {
    description: '',
    entries: `
check-in-question-01 text |
check-in-question-07 text |
check-in-question-08 text |
check-in-question-09 text |
check-in-question-10 text |
check-in-question-11 text |
check-in-question-14 text |
check-in-question-20 text |
check-in-question-24 text |
check-in-question-26 text |
check-in-question-28 text |
check-in-question-33 text |
check-in-question-35 text |  | подсказка | подсказка
check-in-question-38 text |
check-in-question-50 text |
check-in-question-55 text |
check-in-question-59 text |
check-in-question-60 text |
check-in-question-69 text |
check-in-question-75 text |
content-check-in-day-05 text |
content-check-in-day-09 voice> |
content-check-in-day-10 text |  | подсказка | подсказка
content-check-in-day-11 text |
content-check-in-day-14 text> |
content-check-in-day-20 text |
content-check-in-day-26 photo> |
actions-20261205-check-in-day-01 voice> | (голосовое)
actions-20261205-check-in-day-02 text> |
actions-20261205-check-in-day-03 photo> +drawing |
actions-20261205-check-in-day-04 text> |
actions-20261205-check-in-day-05 voice> | (голосовое)
review-20261206-p1-18 text> |
review-20261206-p1-19 photo> |
`,
  },
  // О чём поговорить
  'check-in-stories': {
    description: '',
    entries: `
check-in-question-80 text |
check-in-question-85 text |
check-in-question-86 text |
check-in-question-88 text |
check-in-question-90 text |
check-in-question-91 text |
check-in-question-92 text |  | подсказка | подсказка
check-in-question-95 text |
check-in-question-100 text |
check-in-question-101 text |
content-check-in-stories-03 text |
content-check-in-stories-09 photo> |
content-check-in-stories-10 text |
content-check-in-stories-13 text |
content-check-in-stories-17 voice> |
content-check-in-stories-18 text |
content-check-in-stories-20 text> |
content-check-in-stories-22 text |
actions-20261205-check-in-stories-01 text> |
actions-20261205-check-in-stories-02 photo> |
actions-20261205-check-in-stories-03 text> |
review-20261206-p1-21 text> |
review-20261206-p1-22 text |
review-20261206-p2-01 voice> |
`,
  },
  // Хотелки
  'daily-wants': {
    description: '',
    entries: `
content-daily-wants-01 text |
content-daily-wants-03 text |
content-daily-wants-05 voice> |
content-daily-wants-06 text |
content-daily-wants-07 text |
content-daily-wants-09 text |
content-daily-wants-10 photo> |
content-daily-wants-11 text |
content-daily-wants-12 text |
content-daily-wants-13 text |
content-daily-wants-15 text |
content-daily-wants-16 text |  | подсказка | подсказка
content-daily-wants-17 text |
content-daily-wants-18 text |
content-daily-wants-19 text |
content-daily-wants-20 text> |
content-daily-wants-21 text |
actions-20261205-daily-wants-01 voice> | (голосовое)
actions-20261205-daily-wants-02 text> |
review-20261206-p2-02 text +wish |
review-20261206-p2-03 text> |
review-20261206-p2-04 photo> +caption |
review-20261206-p2-05 text |
review-20261206-p2-06 voice> |
`,
  },
};
