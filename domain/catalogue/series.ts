import { readLines } from './entries';

/** Activities that are meant to follow one another, as one task of a day or one pack of cards. */
export type CatalogueSeries = {
  id: string;
  collectionId: string;
  title: string;
  /** Two to four, in order. */
  materialIds: string[];
  /** Days and packs that began with it keep it; no new ones do. */
  retired: boolean;
};

/** collection, word of the id | title | materials */
const picked = readLines(`
daily-mood morning | Пока закипает чайник | content-daily-mood-01 content-daily-mood-02 content-daily-mood-04
check-in-day evening | День в трёх вопросах | check-in-question-01 check-in-question-07 check-in-question-08
check-in-stories news | Новости за ужином | check-in-question-80 check-in-question-85 check-in-question-86
daily-wants small | Две маленькие хотелки | content-daily-wants-01 content-daily-wants-03
collection-16 childhood | Серия первая: до нас | content-collection-16-01 content-collection-16-02 content-collection-16-03 content-collection-16-04
collection-34 beginning | С чего всё началось | content-collection-34-01 content-collection-34-02 content-collection-34-03 content-collection-34-04
collection-15 oddities | Странности крупным планом | content-collection-15-01 content-collection-15-03 content-collection-15-04
collection-38 first | Что на первом месте | content-collection-38-01 content-collection-38-02 content-collection-38-03
collection-37 someday | «Когда-нибудь» уже сегодня | content-collection-37-01 content-collection-37-02 content-collection-37-05
check-in-come-here closer | На два шага ближе | content-check-in-come-here-02 content-check-in-come-here-03
collection-05 thoughts | Весь день в голове | content-collection-05-14 content-collection-05-15
collection-08 again | Снова первое свидание | content-collection-08-01 content-collection-08-02 content-collection-08-03
collection-17 reasons | Четыре причины | content-collection-17-01 content-collection-17-04 content-collection-17-06 content-collection-17-07
fun-convince debate | Спор ни о чём | content-fun-convince-01 content-fun-convince-02 content-fun-convince-03
fun-twist plot | Всё хуже и хуже | content-fun-twist-01 content-fun-twist-02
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

/** The steps of one scene, or a rule and its confirmation: they share the beginning of their ids. */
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
