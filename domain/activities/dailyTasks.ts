import { dayStamp, localParts } from '@/domain/base/localTime';
import {
  catalogueCategory,
  catalogueCollection,
  catalogueMaterial,
  catalogueMaterials,
  materialAdult,
  onCatalogueChange,
} from '@/domain/catalogue/liveCatalogue';
import { type CatalogueSeries, catalogueSeries } from '@/domain/catalogue/series';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { rubyDay, rubyDayNumber } from '@/domain/rewards/rubies';
import { answerTime, askedMaterialId } from './answeredQuestions';
import { isRealAnswer } from './answers';
import { dailyTaskTexts } from './texts/dailyTasks';

/**
 * Every day the pair gets one small thing to do. New days take a question from the catalogue, by the
 * number of the day, so that both phones choose the same without asking each other.
 */
export type DailyTask = {
  /** The id of a fixed task or of a material, or "daily-series:" and the id of a series. */
  id: string;
  /** Write to the partner, add a wish, or play and answer. */
  kind: 'share' | 'wish' | 'game';
  /** What to play: a built-in game or a material. A series has its first material here. */
  gameId?: string;
  title: string;
  prompt: string;
  purpose: string;
  /** As shown, such as "2 мин". */
  minutes: string;
  /** Of a series: all its materials, in order. */
  materialIds?: string[];
  /** The first day that may get this task. */
  from?: DayStamp;
};

/** The fixed tasks. A new day gets one only if the catalogue has nothing for it. Days that were given one keep it. */
export const dailyTaskCatalog: readonly [DailyTask, ...DailyTask[]] = [
  { id: 'notice', kind: 'share', title: 'Я это в тебе заметил', minutes: '2 мин', ...dailyTaskTexts.notice },
  {
    id: 'question',
    kind: 'game',
    gameId: 'question',
    title: 'Один вопрос. Без догадок.',
    minutes: '3 мин',
    ...dailyTaskTexts.question,
  },
  { id: 'want', kind: 'wish', title: 'В расписании будет «хочу»', minutes: '2 мин', ...dailyTaskTexts.want },
  {
    id: 'alive',
    kind: 'game',
    gameId: 'alive',
    title: 'Пять минут на новый сценарий',
    minutes: '5 мин',
    ...dailyTaskTexts.alive,
  },
  {
    id: 'evening',
    kind: 'share',
    title: 'У меня на вечер запрос',
    minutes: '2 мин',
    ...dailyTaskTexts.evening,
  },
  {
    id: 'choice',
    kind: 'game',
    gameId: 'match',
    title: 'Совпадём или удивим?',
    minutes: '3 мин',
    ...dailyTaskTexts.choice,
  },
  { id: 'repeat', kind: 'share', title: 'Это стоит повторить', minutes: '2 мин', ...dailyTaskTexts.repeat },
];

/** As long as a pair earns points and not yet rubies, it gets the task of the day only from this local hour on. */
export const TASK_HOUR = 10;

/**
 * What a new day can get (`taskForDay`): a single question, or a series of up to three. A new catalogue replaces the
 * contents of these two lists.
 */
export const currentDailyTasks: DailyTask[] = [];
export const dailyTaskSeries: DailyTask[] = [];

const seriesPrefix = 'daily-series:';

/** Photos, recordings and activities of several steps ask too much of an ordinary day. */
const suits = (material: IndexedMaterial) =>
  !materialAdult(material) && !['scenario', 'voice', 'photo'].includes(material.format);

function materialTask(material: IndexedMaterial): DailyTask {
  const collection = catalogueCollection(material.collectionId);
  return {
    id: material.id,
    kind: 'game',
    gameId: material.id,
    title: collection?.title ?? '',
    prompt: material.prompt,
    purpose: collection?.description ?? '',
    minutes: '2 мин',
    from: material.dailyFrom,
  };
}

/** None when the catalogue no longer knows one of the materials. */
function seriesTask({ id, title, materialIds }: CatalogueSeries): DailyTask | undefined {
  const [first, ...others] = materialIds.map(catalogueMaterial);
  if (!first || !others.every(Boolean)) return undefined;
  return { ...materialTask(first), id: seriesPrefix + id, title, materialIds: [...materialIds] };
}

function drawAnew(): void {
  const suitable = catalogueMaterials.filter(
    (material) => material.interaction !== 'one-way' && suits(material),
  );
  const daily = suitable.filter(({ categoryId }) => catalogueCategory(categoryId)?.daily);
  const dailyIds = new Set(daily.map(({ id }) => id));
  const series = catalogueSeries.filter(
    ({ retired, materialIds }) =>
      !retired && materialIds.length <= 3 && materialIds.every((id) => dailyIds.has(id)),
  );
  currentDailyTasks.splice(0, Infinity, ...(daily.length ? daily : suitable).map(materialTask));
  dailyTaskSeries.splice(0, Infinity, ...series.flatMap((each) => seriesTask(each) ?? []));
}

drawAnew();
onCatalogueChange(drawAnew);

/**
 * The task that a new day gets; none for a text that is no day. While there are series, days take turns:
 * a single question, a series of two, a series of three.
 */
export function taskForDay(day: DayStamp): DailyTask | undefined {
  const number = rubyDayNumber(day);
  const size = 1 + remainder(number, 3);
  const series = dailyTaskSeries.filter(({ materialIds }) => materialIds?.length === size);
  const single = currentDailyTasks.filter(({ from = day }) => from <= day);
  const pool = [series, single, dailyTaskCatalog].find(({ length }) => length > 0) ?? [];
  return pool[remainder(dailyTaskSeries.length ? Math.floor(number / 3) : number, pool.length)];
}

/** Never negative, unlike the result of `%`: days before 1970 have negative numbers. */
const remainder = (number: number, divisor: number) => ((number % divisor) + divisor) % divisor;

/** The task that a day was given, for as long as the catalogue knows it; else what the day would get now. */
export function assignedTask(day: DayStamp, record?: Pick<DailyTaskRecord, 'taskId'> | null): DailyTask {
  return (record && taskOfId(record.taskId)) ?? taskForDay(day) ?? dailyTaskCatalog[0];
}

function taskOfId(id: string): DailyTask | undefined {
  const current = [...dailyTaskCatalog, ...currentDailyTasks, ...dailyTaskSeries].find(
    (task) => task.id === id,
  );
  if (current) return current;
  const series = catalogueSeries.find((each) => seriesPrefix + each.id === id);
  if (series) return seriesTask(series);
  const material = catalogueMaterial(id);
  return material && suits(material) ? materialTask(material) : undefined;
}

export const dailyTaskMaterialIds = ({ materialIds, gameId }: DailyTask): string[] =>
  materialIds ?? (gameId ? [gameId] : []);

type Answers = Pick<PairState, 'scenarioSessions' | 'rewardCounts'>;

/**
 * The session in which a person has answered all cards of the activity `gameId`, if it counts for the task of `day`. It
 * counts if it was started for that task, if the person answered on that day, or if it ended on that day.
 */
export function dailyTaskSession(
  state: Answers,
  day: DayStamp,
  gameId: string,
  person: Person,
): ScenarioSession | undefined {
  const isThatDay = (time?: number) => time !== undefined && rubyDay(state, time) === day;
  return state.scenarioSessions.findLast((session) => {
    if (askedMaterialId(session) !== gameId) return false;
    const { taskDay, cancelledAt, endedAt, interaction, cards } = session;
    const last = cards.at(-1);
    if (!last || cancelledAt || interaction === 'one-way' || !hasAnswered(session, person)) return false;
    return taskDay === day || isThatDay(endedAt) || isThatDay(answerTime(session, last.id, person));
  });
}

const hasAnswered = ({ cards, answers, skippedSteps }: ScenarioSession, person: Person): boolean =>
  cards.every(({ id }) => isRealAnswer(answers[id]?.[person]) && !skippedSteps?.[id]?.length);

export const dailyTaskMemberAnswered = (...asked: Parameters<typeof dailyTaskSession>): boolean =>
  dailyTaskSession(...asked) !== undefined;

export function dailyTaskAllAnswered(
  state: Answers,
  day: DayStamp,
  task: DailyTask,
  person: Person,
): boolean {
  return dailyTaskMaterialIds(task).every((id) => dailyTaskMemberAnswered(state, day, id, person));
}

/** The day whose task a pair that still earns points gets at this time; null before `TASK_HOUR`. */
export function taskDueDay(now: number): DayStamp | null {
  return localParts(now).hour >= TASK_HOUR ? dayStamp(now) : null;
}
