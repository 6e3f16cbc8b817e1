import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials, withCatalogueUpdate } from '@/domain/catalogue/liveCatalogue';
import { catalogueSeries } from '@/domain/catalogue/series';
import type { ScenarioSession } from '@/domain/records/sessions';
import { rubyDayAt } from '@/domain/rewards/rubies';
import { activityInfo } from './activityInfo';
import { skippedAnswer } from './answers';
import {
  assignedTask,
  currentDailyTasks,
  dailyTaskAllAnswered,
  dailyTaskCatalog,
  dailyTaskMaterialIds,
  dailyTaskMemberAnswered,
  dailyTaskSeries,
  taskDueDay,
  taskForDay,
} from './dailyTasks';

const idOf = (number: number) => taskForDay(rubyDayAt(number))?.id;

test('days walk through the calm questions of the catalogue, one after the other', () => {
  const count = currentDailyTasks.length;
  // This number stays: a question that is added after a release needs a `+daily-from`.
  expect(currentDailyTasks.filter(({ from }) => !from)).toHaveLength(76);
  const first = currentDailyTasks.slice(0, 3).map(({ id }) => id);
  expect([0, 1, 2].map(idOf)).toEqual(first);
  expect(idOf(count)).toBe(first[0]);
  expect(idOf(-1)).toBe(currentDailyTasks.at(-1)?.id);
  expect(taskForDay('soon')).toBeUndefined();
});

test('a question that older phones lack is drawn from its day on, and changes no day before', () => {
  const days = Array.from({ length: 200 }, (_, number) => rubyDayAt(number));
  const before = days.slice(0, 100).map((day) => taskForDay(day)?.id);
  const material = { prompt: 'Чай?', format: 'text' as const, adult: false, dailyFrom: rubyDayAt(100) };
  const update = { version: 1, materials: [{ id: 'new', collection_id: 'daily-mood', material }] };
  const drawn = withCatalogueUpdate(update, () => days.map((day) => taskForDay(day)?.id));
  expect(drawn.slice(0, 100)).toEqual(before);
  expect(drawn.slice(100)).toContain('new');
});

test('a change of the catalogue reaches whoever holds the list', () => {
  const held = currentDailyTasks;
  const [first] = held;
  if (!first) throw new Error('No tasks');
  const hidden = { version: 1, materials: [{ id: first.id, material: {}, hidden: true }] };
  withCatalogueUpdate(hidden, () => {
    expect(held).not.toContainEqual(first);
    // A day that was given the task keeps it.
    expect(assignedTask('2026-01-01', { taskId: first.id })).toEqual(first);
  });
  expect(held[0]).toEqual(first);
});

describe('assignedTask', () => {
  const day = '2026-01-01';
  const given = (taskId: string) => assignedTask(day, { taskId });
  const idWhere = (test: (material: (typeof catalogueMaterials)[number]) => boolean) =>
    catalogueMaterials.find(test)?.id ?? '';

  test('a day keeps its task, even one that new days no longer get', () => {
    expect(given('notice')).toBe(dailyTaskCatalog[0]);
    const oneWay = idWhere(({ format, interaction, adult }) => format === 'text' && !adult && !!interaction);
    expect(given(oneWay)).toMatchObject({ id: oneWay, gameId: oneWay, kind: 'game', minutes: '2 мин' });
    expect(dailyTaskSeries).toEqual([]);
    for (const { id, title, materialIds } of catalogueSeries) {
      expect(given(`daily-series:${id}`)).toMatchObject({ title, materialIds, gameId: materialIds[0] });
    }
  });

  test('what the catalogue no longer offers for a day gives way to the task of that day', () => {
    const photo = idWhere(({ format }) => format === 'photo');
    const adult = idWhere(({ format, adult }) => format === 'text' && adult);
    for (const id of [photo, adult, 'gone', 'daily-series:gone']) expect(given(id)).toBe(taskForDay(day));
    expect(assignedTask(day, undefined)).toBe(taskForDay(day));
  });
});

test('a task that asks to play calls the game by its title', () => {
  for (const { gameId, prompt } of dailyTaskCatalog) {
    if (gameId) expect(prompt).toContain(`«${activityInfo(gameId).title}»`);
  }
});

test('the authored series have the sizes and collections that old days rely on', () => {
  const sizes = [2, 3, 4].map(
    (size) => catalogueSeries.filter(({ materialIds }) => materialIds.length === size).length,
  );
  expect(sizes).toEqual([8, 23, 18]);
  const ids = new Map(catalogueMaterials.map(({ id, collectionId }) => [id, collectionId]));
  for (const { collectionId, materialIds } of catalogueSeries) {
    expect(materialIds.map((id) => ids.get(id))).toEqual(materialIds.map(() => collectionId));
  }
  expect(new Set(catalogueSeries.map(({ id }) => id)).size).toBe(49);
});

describe('answers to the task of a day', () => {
  const day = '2026-01-01';
  const session: ScenarioSession = {
    id: 's',
    gameId: 'game',
    title: '',
    createdAt: 0,
    taskDay: day,
    index: 0,
    cards: [
      { id: 'a', prompt: 'А?' },
      { id: 'b', prompt: 'Б?' },
    ],
    answers: { a: { me: 'Да', partner: 'Да' }, b: { me: 'Нет', partner: skippedAnswer } },
  };
  const answered = (fields: Partial<ScenarioSession> = {}, id = 'game') =>
    dailyTaskMemberAnswered(
      { rewardCounts: {}, scenarioSessions: [{ ...session, ...fields }] },
      day,
      id,
      'me',
    );

  test('count when a person has answered every card and nobody skipped one', () => {
    expect(answered()).toBe(true);
    expect(answered({ rewardGameId: 'material' }, 'material')).toBe(true);
    expect(
      dailyTaskMemberAnswered({ rewardCounts: {}, scenarioSessions: [session] }, day, 'game', 'partner'),
    ).toBe(false);
    for (const fields of [
      { rewardGameId: 'material' },
      { cancelledAt: 1 },
      { taskDay: '2026-01-02' },
      { cards: [] },
      { answers: { a: { me: 'Да' } } },
      { skippedSteps: { b: ['partner' as const] } },
    ]) {
      expect(answered(fields)).toBe(false);
    }
  });

  test('a series needs all its materials, and a message none', () => {
    const state = { rewardCounts: {}, scenarioSessions: [session] };
    const [notice, question] = dailyTaskCatalog;
    if (!question) throw new Error('No question');
    expect(dailyTaskMaterialIds(question)).toEqual(['question']);
    expect(dailyTaskAllAnswered(state, day, notice, 'me')).toBe(true);
    expect(dailyTaskAllAnswered(state, day, { ...question, materialIds: ['game'] }, 'me')).toBe(true);
    expect(dailyTaskAllAnswered(state, day, { ...question, materialIds: ['game', 'other'] }, 'me')).toBe(
      false,
    );
  });
});

test('a task is due from ten in the morning, by the local clock', () => {
  const due = (clock: string) =>
    withTimeZone('Asia/Tokyo', () => taskDueDay(Date.parse(`2026-03-05T${clock}+09:00`)));
  expect([due('09:59'), due('10:00')]).toEqual([null, '2026-03-05']);
});
