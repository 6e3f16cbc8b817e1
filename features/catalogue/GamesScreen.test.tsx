/*
 * Tests the catalogue tab together with the sheet, intro and practices that belong to it. Most
 * cases mount a component with a prepared pair state or mock callbacks and then look for what a
 * user would find: roles, names and texts. Some change the state or props after mounting, to check
 * what survives the change.
 */
import { fireEvent, screen, within } from '@testing-library/react-native';
import { useContext, useEffect } from 'react';
import { serverNow } from '@/domain/base/clocks';
import { collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import { mountScreen } from '@/host/testing/mountScreen';
import { materialKey } from '@/store/moods/moodMaterials';
import { rubySessionDayKey } from '@/store/rewards/rubyAwards';
import { pairState } from '@/store/testing/pairState';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { CatalogueCategorySheet } from './CatalogueCategorySheet';
import { GamesScreen } from './GamesScreen';
import { ActivityCategoryIntro } from './intro/ActivityCategoryIntro';
import { ScenarioCoversSection } from './practices/ScenarioCoversSection';

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const ways = () => ({
  onFirstTask: jest.fn(),
  onBrowse: jest.fn(),
  onCollection: jest.fn(),
  onCategory: jest.fn(),
});

test('once somebody has a mood, a collection in which nothing suits sinks, and keeps its colour', async () => {
  // Marks every material of the collection as unsuitable for one person, so that nothing in it is
  // left to suit.
  const moodFeedback = collectionMaterials('collection-09').map(({ id }) => ({
    person: 'me',
    materialKey: materialKey({ kind: 'game', id }),
    choice: 'different',
  }));
  // The cast to `never` fits any parameter type, so the compiler does not check the shape of these
  // records.
  const state = pairState({ moodFeedback: moodFeedback as never });
  const app = await mountScreen(<GamesScreen {...ways()} />, { state });
  // A function, because the tiles have to be queried again after the order has changed.
  const tiles = () => screen.getAllByRole('button', { name: /Драмкружок|Оба странные/ });
  // The feedback alone does not move the collection; it sinks only after the mood below arrives.
  expect(tiles()[0]).toHaveAccessibleName('Драмкружок');

  app.partner({ type: 'MOOD', mood: 'На подъёме' });
  expect(tiles()[1]).toHaveAccessibleName('Драмкружок');
  expect(tiles()[1]).toHaveStyle({ backgroundColor: '#FFE7AF' });
});

test.each([
  ['adult', 1],
  ['minor', 0],
] as const)('with a partner who is an %s, an adult finds %i shelves for adults', async (partner, shelves) => {
  const state = pairState({ profileAges: { me: 'adult', partner } });
  await mountScreen(<GamesScreen {...ways()} />, { state });
  // `queryAll` gives an empty list when nothing matches, where `getAll` would throw, so the same
  // line serves for 0 shelves.
  expect(screen.queryAllByRole('button', { name: /^Разогрев/ })).toHaveLength(shelves);
});

test('the first steps lead on, also those that are done', async () => {
  const given = ways();
  // The given flags take the place of those read from the state. No `onMood` is passed, so
  // pressing the mood step also shows that a step without a handler does not throw.
  await mountScreen(<GamesScreen {...given} onboarding={[true, true, false, false]} />);
  press('Заполни «Мои тонкости», выполнено');
  press('Выбери настроение, следующий шаг');
  press('Открой подборку на сегодня, не выполнено');
  expect(given.onFirstTask).toHaveBeenCalledTimes(1);
  expect(given.onBrowse).toHaveBeenCalledWith('spark');
});

/**
 * Pushes the notice from inside the tree, since the queue is reached through a context.
 */
function IntroWithNews({ onStart }: { onStart: () => void }) {
  const notices = useContext(NoticeContext);
  useEffect(() => notices?.queue.push('Ты и Олег больше не пара.'), [notices]);
  return <ActivityCategoryIntro category="dates" onStart={onStart} />;
}

test('the intro shows what there is to tell meanwhile, and is left once, however many ways out are taken', async () => {
  const onStart = jest.fn();
  // `onStart` is a mock that removes nothing, so the intro is still there for the second press,
  // and only its own guard can keep the count at one.
  await mountScreen(<IntroWithNews onStart={onStart} />, { reducedMotion: true });
  expect(
    within(screen.getByLabelText('Выбирай карточки под настроение')).getByText('Ты и Олег больше не пара.'),
  ).toBeOnTheScreen();
  // Nothing pays for a date.
  expect(screen.queryByText(/^\+\d/)).toBeNull();
  press('Закрыть вступление');
  press('Показать');
  expect(onStart).toHaveBeenCalledTimes(1);
});

test('the intro stays as large as it was when it turns out that the partner has earned the bonus', async () => {
  const app = await mountScreen(<ActivityCategoryIntro mode="daily" category="" onStart={jest.fn()} />);
  expect(screen.getByText(/^раз в день, когда кто-то из вас ответит/)).toBeOnTheScreen();
  // The key is built from the state and the server's time, so the reward counts as one of today.
  const paid = { [rubySessionDayKey(app.state(), 'activity', serverNow())]: 1 };
  app.serverSays({ ...app.state(), rewardCounts: paid });
  expect(screen.getByText(/Сегодняшние рубины уже у вас$/)).toBeOnTheScreen();
  // Size is not measured: both amounts still being there stands for it.
  expect(screen.getAllByText(/^\+\d/)).toHaveLength(2);
});

test('a category that is gone opens no empty sheet', async () => {
  const none = jest.fn();
  await mountScreen(
    <CatalogueCategorySheet
      id="gone"
      onClose={none}
      onCollection={none}
      onAuthored={none}
      onDailyCollection={none}
    />,
  );
  // The id is neither a guessing game nor a section, so not even the sheet's own buttons may
  // appear.
  expect(screen.queryByRole('button')).toBeNull();
});

test('a practice ends with its tab, and stays closed when the tab returns', async () => {
  await mountScreen(<ScenarioCoversSection />, { reducedMotion: true });
  press('Успокоиться после ссоры, Только я');
  // Makes the last check meaningful: the practice was open before the tab went inactive.
  expect(screen.getByTestId('full-screen')).toBeOnTheScreen();
  screen.rerender(<ScenarioCoversSection active={false} />);
  screen.rerender(<ScenarioCoversSection />);
  expect(screen.queryByTestId('full-screen')).toBeNull();
});
