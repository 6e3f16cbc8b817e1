import { readLines } from './entries';

/** Activities that are meant to follow one another, as one task of a day or one pack of cards. */
export type CatalogueSeries = {
  id: string;
  collectionId: string;
  title: string;
  /** Two to four, in order. */
  materialIds: string[];
  /** No new day or pack of cards gets this series. Those that were given it keep it. */
  retired: boolean;
};

/** Each line: the collection and the last word of the series' id | title | materials */
const picked = readLines(`
daily-mood morning | Утренний обход | content-daily-mood-08 content-daily-mood-03 content-daily-mood-01
check-in-day evening | Кухонный суд | check-in-question-35 check-in-question-14 check-in-question-07
check-in-stories news | Из надёжных источников | check-in-question-90 check-in-question-86 content-check-in-stories-22
daily-wants now | Исполнить до полуночи | content-daily-wants-16 content-daily-wants-07
collection-16 childhood | Тебе снова десять | content-collection-16-01 content-collection-16-02 content-collection-16-12 content-collection-16-07
collection-34 beginning | Первый вечер по минутам | content-collection-34-01 content-collection-34-08 activity-34-1 content-collection-34-04
collection-15 alone | Пока никто не видит | content-collection-15-01 content-collection-15-08 content-collection-15-16
collection-38 first | Кто в очереди первый | content-collection-38-01 content-collection-38-06 content-collection-38-15
collection-37 later | «Потом» наступило | content-collection-37-01 content-collection-37-09 content-collection-37-19
check-in-come-here lift | Девять этажей вдвоём | content-check-in-come-here-08 content-check-in-come-here-10
collection-05 homeward | По дороге домой | content-collection-05-14 content-collection-05-15
collection-08 again | Первое свидание, дубль два | content-collection-08-01 content-collection-08-02 content-collection-08-03
collection-17 look | Рассмотри меня как следует | content-collection-17-01 content-collection-17-06 activity-17-2 content-collection-17-09
fun-convince defence | Слово защите | content-fun-convince-07 content-fun-convince-09 content-fun-convince-14
fun-twist door | Кто там за дверью | content-fun-twist-01 content-fun-twist-10
`).map(([name = '', title = '', materials = '']): CatalogueSeries => {
  const [collectionId = '', word] = name.split(' ');
  return {
    id: `${collectionId}-series-${word}`,
    collectionId,
    title,
    materialIds: materials.split(' '),
    retired: true,
  };
});

/** Makes a series of activities whose ids differ only in the last word. `steps` has these words. */
function stepSeries(collectionId: string, number: string, title: string, steps: string[]): CatalogueSeries {
  const base = `content-${collectionId}-${number}`;
  return {
    id: `${collectionId}-series-${base}`,
    collectionId,
    title,
    materialIds: steps.map((step) => `${base}-${step}`),
    retired: true,
  };
}

const scenes = Array.from({ length: 15 }, (_, i) => String(i + 1).padStart(2, '0'));
const role = ['character', 'opening', 'play'];
const story = ['prepare', 'agreement', 'scene', 'after'];
const rule = ['proposal', 'agreement'];

export const catalogueSeries: readonly CatalogueSeries[] = [
  ...picked,
  ...scenes.map((number) => stepSeries('hot-roles', number, 'Роль на вечер', role)),
  ...scenes.map((number) => stepSeries('hot-stories', number, 'История на двоих', story)),
  stepSeries('collection-29', '13', 'Правило на двоих', rule),
  stepSeries('collection-30', '15', 'Правило на двоих', rule),
  stepSeries('collection-31', '13', 'Правило на двоих', rule),
  stepSeries('collection-32', '13', 'Правило на двоих', rule),
];
