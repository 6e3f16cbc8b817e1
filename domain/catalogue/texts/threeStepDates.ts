/**
 * Dates in three steps, by collection, one a line:
 *
 *     id minutes cover | title | what it is | getting ready | the time together | closing it | preview
 *
 * The preview may be left out when the text about the date is short enough for a card.
 */
export const threeStepDates: Record<string, string> = {
  'collection-21': `
content-collection-21-09 40 cabin |  |  |  |  |
content-collection-21-10 35 cabin |  |  |  |  |
content-collection-21-11 45 dinner |  |  |  |  |
content-collection-21-12 65 book |  |  |  |  |
content-collection-21-14 50 book |  |  |  |  |
content-collection-21-15 55 pottery |  |  |  |  |
`,
  'collection-23': `
content-collection-21-13 60 city |  |  |  |  |
content-collection-22-06 55 city |  |  |  |  |
content-collection-22-07 70 city |  |  |  |  |
content-collection-22-08 65 city |  |  |  |  |
content-collection-22-09 60 city |  |  |  |  |
content-collection-22-10 60 city |  |  |  |  |
content-collection-22-11 75 city |  |  |  |  |
content-collection-22-12 70 city |  |  |  |  |
content-collection-22-13 75 city |  |  |  |  |
content-collection-22-14 70 restaurant |  |  |  |  |
content-collection-22-15 150 restaurant |  |  |  |  |
content-collection-23-06 45 restaurant |  |  |  |  |
content-collection-23-07 30 restaurant |  |  |  |  |
content-collection-23-08 120 restaurant |  |  |  |  |
content-collection-23-09 50 restaurant |  |  |  |  |
content-collection-23-10 80 restaurant |  |  |  |  |
content-collection-23-11 140 restaurant |  |  |  |  |
content-collection-23-12 40 camera |  |  |  |  |
content-collection-23-13 60 camera |  |  |  |  |
content-collection-23-14 60 camera |  |  |  |  |
content-collection-23-15 65 camera |  |  |  |  |
content-dates-new-08 120 book |  |  |  |  |
`,
  'dates-travel': `
content-dates-travel-02 2880 cabin |  |  |  |  |
content-dates-travel-03 2880 cabin |  |  |  |  |
content-dates-travel-04 720 cabin |  |  |  |  |
content-dates-travel-05 2880 cabin |  |  |  |  |
content-dates-travel-06 2880 cabin |  |  |  |  |
content-dates-travel-07 720 nature |  |  |  |  |
content-dates-travel-08 1440 nature |  |  |  |  |
content-dates-travel-09 90 nature |  |  |  |  |
content-dates-travel-10 1440 nature |  |  |  |  |
content-dates-travel-11 4320 city |  |  |  |  |
content-dates-travel-12 1440 city |  |  |  |  |
content-dates-travel-13 960 city |  |  |  |  |
content-dates-travel-14 480 city |  |  |  |  |
content-dates-travel-15 720 city |  |  |  |  |
`,
  'dates-new': `
content-dates-new-01 60 pottery |  |  |  |  |
content-dates-new-02 80 pottery |  |  |  |  |
content-dates-new-03 60 camera |  |  |  |  |
content-dates-new-04 60 camera |  |  |  |  |
content-dates-new-05 75 book |  |  |  |  |
content-dates-new-06 150 book |  |  |  |  |
content-dates-new-07 90 restaurant |  |  |  |  |
content-dates-new-09 80 restaurant |  |  |  |  |
content-dates-new-10 90 city |  |  |  |  |
content-dates-new-11 75 city |  |  |  |  |
content-dates-new-12 90 camera |  |  |  |  |
content-dates-new-13 120 book |  |  |  |  |
content-dates-new-14 100 restaurant |  |  |  |  |
content-dates-new-15 70 dinner |  |  |  |  |
`,
  'dates-nature': `
content-dates-nature-02 120 nature |  |  |  |  |
content-dates-nature-03 90 nature |  |  |  |  |
content-dates-nature-04 1440 nature |  |  |  |  |
content-dates-nature-05 80 nature |  |  |  |  |
content-dates-nature-06 55 nature |  |  |  |  |
content-dates-nature-07 1440 nature |  |  |  |  |
content-dates-nature-08 150 nature |  |  |  |  |
content-dates-nature-09 100 nature |  |  |  |  |
content-dates-nature-10 100 nature |  |  |  |  |
content-dates-nature-11 420 nature |  |  |  |  |
content-dates-nature-12 90 nature |  |  |  |  |
content-dates-nature-13 180 nature |  |  |  |  |
content-dates-nature-14 60 cabin |  |  |  |  |
content-dates-nature-15 75 cabin |  |  |  |  |
`,
};
