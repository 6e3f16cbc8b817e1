import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { catalogueMaterials, collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { RecommendationDeck } from '@/domain/recommendation/recommendationDeck';
import type { PairState } from '@/domain/records/pairState';
import { RUBY_ANSWERS } from '@/domain/rewards/rubies';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { ActivityFrame, type ActivityFrameProps } from '@/features/activities/frame/ActivityFrame';
import { mountScreen, type ScreenOptions } from '@/host/testing/mountScreen';
import { slowLine } from '@/host/testing/slowLine';
import { ACTIVITY_BONUS_LABEL } from '@/store/rewards/activityBonus';
import { pairState } from '@/store/testing/pairState';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { ActivityBrowser } from './ActivityBrowser';
import { CardScreen } from './CardHolder';

const grownUps = (fields?: Partial<PairState>) =>
  pairState({ profileAges: { me: 'adult', partner: 'adult' }, ...fields });
const collection = (collectionId: string, startKey?: string) => ({
  section: 'collection',
  collectionId,
  startKey,
});

async function open(request: QueueRequest, options: ScreenOptions = {}) {
  const calls: string[] = [];
  const browser = (serial: number) => (
    <ActivityBrowser
      request={{ ...request, serial }}
      onClose={() => calls.push('close')}
      onChosen={() => calls.push('chosen')}
      onMood={() => calls.push('mood')}
    />
  );
  const app = await mountScreen(browser(1), { state: grownUps(), reducedMotion: true, ...options });
  return { ...app, calls, reopen: () => act(async () => screen.rerender(browser(2))) };
}

const press = (name: string | RegExp) =>
  act(async () => fireEvent.press(screen.getByRole('button', { name })));
const frame = () => screen.UNSAFE_getByType(ActivityFrame).props as ActivityFrameProps;
const swipe = (way: 'next' | 'previous' = 'next') => act(async () => frame().navigation?.[way]?.());
const intro = () => screen.queryByTestId('activity-collection-intro');

test('a collection begins with its intros, and another one with its own', async () => {
  const app = await open(collection('daily-mood'));
  const seen = () => app.actions.filter(({ type }) => type === 'SPARK_SEEN').length;
  expect(frame().navigation?.canNext).toBe(false);
  await press('Показать');
  expect(seen()).toBe(0);
  await press('Начать');
  await waitFor(() => expect(intro()).toBeNull());
  await swipe();
  const count = collectionMaterials('daily-mood').length;
  expect(frame().navigation).toMatchObject({ stackPosition: 1, previousCount: 1, nextCount: count - 2 });
  expect(seen()).toBe(2);

  await press(/Сменить подборку/);
  await act(async () => fireEvent.press(screen.getByTestId('activity-picker-daily-mood')));
  expect(frame().navigation).toMatchObject({ stackPosition: 1, collectionLocked: false });

  await press(/Сменить подборку/);
  await press('Хотелки');
  expect(frame()).toMatchObject({ materialTitle: 'Хотелки', navigation: { stackPosition: -1 } });
  await app.reopen();
  expect(screen.queryByRole('button', { name: 'Показать' })).toBeNull();
});

test('a swipe finds the next card drawn, with its neighbours', async () => {
  await open(collection('daily-mood'));
  await press('Показать');
  await press('Начать');
  await waitFor(() => expect(intro()).toBeNull());
  const cards = () => screen.UNSAFE_getAllByType(CardScreen).map(({ props }) => props);
  const drawn = cards().find(({ active }) => !active);
  await swipe();
  const front = cards().find(({ active }) => active);
  expect(front?.item).toBe(drawn?.item);
  expect(front?.navigation).toMatchObject({ stackPosition: 1, canPrevious: true });
  expect(front?.navigation).toBe(drawn?.navigation);
});

test('the card in front never leads to others that have gone', async () => {
  const app = await open(collection('daily-mood'));
  await press('Показать');
  await press('Начать');
  await waitFor(() => expect(intro()).toBeNull());
  const front = screen.UNSAFE_getAllByType(CardScreen).find(({ props }) => props.active)?.props.item.key;
  const leads: unknown[] = [];
  jest.spyOn(jest.requireActual('./CardHolder'), 'CardScreen').mockImplementation((props) => {
    const { active, navigation } = props as ComponentProps<typeof CardScreen>;
    if (active) leads.push(navigation.canNext);
    return null;
  });
  jest.spyOn(jest.requireActual('./allowedKeys'), 'allowedKeys').mockReturnValue(new Set([front]));
  await act(async () => app.partner({ type: 'HEART_TICK', now: Date.now() }));
  jest.restoreAllMocks();
  expect(leads).toContain(false);
  expect(leads).not.toContain(true);
});

test('a card that was left keeps what was typed', async () => {
  const question = collectionMaterials('daily-mood').find(({ format }) => format === 'text');
  await open(collection('daily-mood', `game:${question?.id}`));
  await press('Показать');
  const field = screen.getByLabelText('Твой ответ');
  await act(async () => fireEvent.changeText(field, 'Ещё думаю'));
  await swipe();
  expect(screen.queryByDisplayValue('Ещё думаю')).toBeNull();
  await swipe('previous');
  expect(screen.getByLabelText('Твой ответ')).toHaveDisplayValue('Ещё думаю');
});

test('an adult collection shows a minor the gate, and leaving it is noted once', async () => {
  const app = await open(collection('hot-play'), {
    state: pairState({ profileAges: { me: 'minor', partner: 'adult' } }),
  });
  await press('Показать');
  expect(intro()).toBeNull();
  expect(screen.getByText('18+ скрыто')).toBeOnTheScreen();
  expect(frame()).toMatchObject({ feedbackOnly: true, materialTitle: 'Карточка 18+' });
  await swipe();
  await act(async () => void dispatchAndroidBack());
  expect(app.actions.filter(({ type }) => type === 'SPARK_ADULT')).toEqual([
    expect.objectContaining({ person: 'me', choice: 'blocked' }),
  ]);
  expect(app.calls).toEqual(['close']);
});

test('an adult whose partner is a minor waits, and keeps the setting', async () => {
  const app = await open(collection('hot-play'), {
    state: pairState({ profileAges: { me: 'adult', partner: 'minor' } }),
  });
  await press('Показать');
  expect(screen.getByText('Контент 18+ откроется, когда вам двоим будет по 18 лет.')).toBeOnTheScreen();
  await act(async () => void dispatchAndroidBack());
  expect(app.actions.filter(({ type }) => type === 'SPARK_ADULT')).toEqual([]);
});

describe("today's selection", () => {
  const stored = (app: Awaited<ReturnType<typeof open>>): RecommendationDeck =>
    JSON.parse(app.deviceValues.get('recommendation-deck') ?? '');

  test.each(['{"queue":', '[]', '{"queue":["game:gone"],"cursor":0}'])(
    'is drawn anew in place of %s, and goes on where it was left',
    async (damaged) => {
      const app = await open({ section: 'spark' }, { deviceValues: { 'recommendation-deck': damaged } });
      expect(frame().materialTitle).toBe('Подборка на сегодня');
      await swipe();
      await swipe();
      const { materialTitle } = frame();
      expect(stored(app).viewed).toHaveLength(2);
      await app.reopen();
      expect(frame()).toMatchObject({ materialTitle, navigation: { stackPosition: 1 } });
    },
  );
});

test('what was half typed in the selection is on the first card of the next day', async () => {
  const app = await open({ section: 'spark' });
  while (!screen.queryByLabelText('Твой ответ')) await swipe();
  const { materialTitle } = frame();
  await act(async () => fireEvent.changeText(screen.getByLabelText('Твой ответ'), 'Ещё думаю'));
  await swipe();
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 86_400_000);
  await app.reopen();
  expect(frame()).toMatchObject({ materialTitle, navigation: { stackPosition: 0 } });
  expect(screen.getByLabelText('Твой ответ')).toHaveDisplayValue('Ещё думаю');
  clock.mockRestore();
});

test("the partner's mood leaves the card on which somebody is writing, and draws the rest when they are done", async () => {
  const question = collectionMaterials('daily-mood').find(({ format }) => format === 'text');
  const app = await open({ section: 'spark' });
  const deck = () => JSON.parse(app.deviceValues.get('recommendation-deck') ?? '');
  const key = `game:${question?.id}`;
  const queue = [key, ...deck().queue.filter((other: string) => other !== key)];
  app.deviceValues.set('recommendation-deck', JSON.stringify({ ...deck(), queue }));
  await app.reopen();
  const field = screen.getByLabelText('Твой ответ');
  fireEvent(field, 'focus');
  await act(async () => fireEvent.changeText(field, 'Ещё думаю'));
  const before = frame().navigation?.nextStackPreviews;
  const mood = {
    type: 'MOOD_SAVE',
    person: 'partner',
    day: moodDayStamp(Date.now()),
    mood: 'Грустно',
  } as const;
  await act(async () => app.partner({ ...mood, need: 'support' }));
  expect(frame().navigation?.nextStackPreviews).toEqual(before);
  await act(async () => fireEvent(field, 'blur'));
  expect(deck().queue[0]).toBe(key);
  expect(frame().navigation?.nextStackPreviews).not.toEqual(before);
  expect(screen.getByLabelText('Твой ответ')).toHaveDisplayValue('Ещё думаю');
});

test('a recording holds the cards still', async () => {
  const question = catalogueMaterials.find(({ format, adult }) => format === 'voice' && !adult);
  await open(collection(question?.collectionId ?? '', `game:${question?.id}`));
  await press('Показать');
  expect(frame().navigation?.canNext).toBe(true);
  const record = screen.getByRole('button', { name: 'Записать голос' });
  const touch = { nativeEvent: { pageX: 0, pageY: 0, touches: [{}] } };
  await act(async () => fireEvent(record, 'responderGrant', touch));
  await waitFor(() => expect(frame().navigation?.canNext).toBe(false));
});

test('an empty deck says so, and asks for a mood where it goes by one', async () => {
  const gone = await open(collection('gone'));
  expect(screen.queryByText('Выбрать свой настрой')).toBeNull();
  await press('Открыть каталог');
  expect(gone.calls).toEqual(['close']);
  screen.unmount();

  jest.spyOn(jest.requireActual('./allowedKeys'), 'allowedKeys').mockReturnValue(new Set());
  const empty = await open({ section: 'spark' });
  await swipe();
  expect(screen.getByText('Сейчас нет подходящих вариантов.')).toBeOnTheScreen();
  await press('Выбрать свой настрой');
  expect(empty.calls).toEqual(['close', 'mood']);
  jest.restoreAllMocks();
});

test('a drawing is not left without asking', async () => {
  const app = await open({ section: 'games', startKey: 'game:draw' });
  await press('Рисовать');
  await act(async () => void dispatchAndroidBack());
  expect(app.calls).toEqual([]);
  await press('Выйти из игры');
  expect(app.calls).toEqual(['close']);
});

test('the bonus is celebrated once, when the server confirms it, whichever card is on top by then', async () => {
  const state = grownUps();
  const line = slowLine(state);
  const onClose = jest.fn();
  const request = { section: 'games', serial: 1 };
  await mountScreen(
    line.over(<ActivityBrowser request={request} onClose={onClose} onChosen={onClose} onMood={onClose} />),
    {
      state,
      reducedMotion: true,
    },
  );
  const bonus = {
    id: 'bonus',
    person: 'me',
    amount: RUBY_ANSWERS,
    label: ACTIVITY_BONUS_LABEL,
    source: 'shared',
    createdAt: 1,
  } as const;
  const celebration = () => screen.queryByLabelText('Бонус за сегодня!');
  await line.change({
    confirmedState: { ...state, pointHistory: [{ ...bonus, id: 'theirs', person: 'partner' }] },
  });
  expect(celebration()).toBeNull();
  await line.change({ confirmedState: { ...state, pointHistory: [bonus] } });
  expect(celebration()).toBeOnTheScreen();
  await act(async () => void dispatchAndroidBack());
  await act(async () => frame().navigation?.completeSeries?.(true, 'bonus'));
  expect(celebration()).toBeNull();
  expect(onClose).not.toHaveBeenCalled();
});
