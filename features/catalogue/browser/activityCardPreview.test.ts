import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { isAdultBrowseItem } from '@/features/activities/browse/browseAccess';
import { activityItems, materialItem, sectionItems } from '@/features/activities/browse/browseItems';
import { pairState } from '@/store/testing/pairState';
import { activityCardPreview } from './activityCardPreview';
import { answeredSession } from './testing/answeredSession';

const adult = pairState({ profileAges: { me: 'adult', partner: 'adult' } });

test('no adult card shows a word of its own to a minor', () => {
  const minor = pairState({ profileAges: { me: 'minor', partner: 'adult' } });
  const closed = [...activityItems(minor), ...sectionItems(minor, 'guess')].filter((item) =>
    isAdultBrowseItem(item),
  );
  expect(
    new Set(closed.map((item) => Object.values(activityCardPreview(minor, item) ?? {}).join(' | '))),
  ).toEqual(new Set(['Карточка 18+ | 18+ | Показ 18+ выключен в профиле.']));
});

test('the guessing game shows its rules, with the name of the partner in them', () => {
  const preview = activityCardPreview(adult, sectionItems(adult, 'guess')[0]);
  expect(preview).toMatchObject({ title: 'Правила игры', category: 'Кто из нас' });
  expect(preview?.description).toContain('Олег');
  expect(preview?.description).not.toContain('{Имя');
});

test('a scenario shows its title, and once it is begun the step that is due', () => {
  const scenario = catalogueMaterials.find(
    ({ format, date }) => format === 'scenario' && !date,
  ) as IndexedMaterial;
  const item = materialItem(scenario);
  expect(activityCardPreview(adult, item)).toMatchObject({
    title: scenario.title,
    description: item.info.practice,
  });

  const cards = ['Раз', 'Два', 'Три'].map((prompt) => ({ id: prompt, prompt }));
  const begun = { ...adult, scenarioSessions: [answeredSession(scenario, 1, { cards, index: 1 })] };
  expect(activityCardPreview(begun, item)).toMatchObject({
    title: 'Два',
    description: undefined,
    progress: '2 / 3',
  });
});

test('only what the partner has no part in is said to stay a secret', () => {
  const hints = sectionItems(adult, 'questions').flatMap((item) => {
    if (item.kind !== 'question' || item.question.interaction !== 'one-way') return [];
    const { description = '' } = activityCardPreview(adult, item) ?? {};
    return `${item.question.actionLabel ? 'scene' : 'deed'}: ${description}`;
  });
  expect(new Set(hints)).toEqual(new Set(['deed: Олег не узнает, что это было задание.', 'scene: ']));
});
