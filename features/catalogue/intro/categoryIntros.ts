import { catalogueCollection, catalogueMaterial } from '@/domain/catalogue/liveCatalogue';

/** The headlines of the intros. Only the categories listed here have an intro. */
export const activityCategoryHeadlines: Readonly<Record<string, string>> = {
  attention: 'Как сделать сегодня приятнее для вас двоих?',
  flirting: 'Как разжечь интерес друг к другу сегодня?',
  hot: 'Какие желания разбудите друг в друге сегодня?',
  fun: 'Как сегодня рассмешить друг друга?',
  scenarios: 'Как разобраться в том, что между вами?',
  dates: 'Как сделать сегодняшний вечер особенным для вас двоих?',
  discover: 'Что нового вы узнаете друг о друге сегодня?',
  rules: 'О чём договориться, чтобы вам обоим было хорошо?',
};

export const sparkIntroTitle = 'Подборка на сегодня';
export const sparkIntroDescription =
  'Подборка из идей на сегодня.\n\nОдно действие в день продолжает вашу серию Kerno: выберите, что хочется сегодня.';

type Request = { section: string; startKey?: string; collectionId?: string };

/**
 * The category whose intro is shown when the activity browser opens with this request. Undefined if there is no intro.
 *
 * @param fallback the category of a collection that the pair made itself
 */
export function activityIntroCategory(request: Request, fallback?: string): string | undefined {
  const category = requestedCategory(request, fallback);
  return category && Object.hasOwn(activityCategoryHeadlines, category) ? category : undefined;
}

function requestedCategory({ section, startKey, collectionId }: Request, fallback?: string) {
  if (section === 'collection') return catalogueCollection(collectionId)?.categoryId ?? fallback;
  if (section === 'scenarios' || section === 'dates') return section;
  if (!startKey?.startsWith('game:')) return undefined;
  return catalogueMaterial(startKey.slice('game:'.length))?.categoryId;
}
