import {
  assignedTask,
  dailyTaskAllAnswered,
  dailyTaskMaterialIds,
  taskDueDay,
  taskForDay,
} from '@/domain/activities/dailyTasks';
import { serverNow } from '@/domain/base/clocks';
import { isText } from '@/domain/base/shapes';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { memberName, otherPerson, persons } from '@/domain/pair/persons';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { dailyReward } from '@/domain/rewards/points';
import { hasRubies, rubyDay } from '@/domain/rewards/rubies';
import type { ActionOf, TaskAction } from '@/store/actions';
import { awardDailyQuest } from '@/store/rewards/rubyAwards';
import { reduceWish } from '@/store/wishes/wishReducer';

/** Each day has one small task that both do. It is given out on that day, and can only be done on that day. */

export const SHORTEST_ANSWER = 3;
const LONGEST_ANSWER = 3000;

/** What a task pays as long as the pair has points and no rubies yet. */
export const TASK_POINTS = 10;

export function reduceTask(state: PairState, action: TaskAction): PairState {
  switch (action.type) {
    case 'DAILY_TASK_TICK':
      return startTodaysTask(state, action.now);
    case 'TASK_ENSURE':
      return startTask(state, action.day, action.now ?? serverNow());
    case 'TASK_COMPLETE':
      return completeTask(state, action);
    default:
      action satisfies never;
      return state;
  }
}

// --- Giving the pair the task of the day

function startTodaysTask(state: PairState, now?: number): PairState {
  if (!state.reminders.dailyTasks) return state;
  if (hasRubies(state)) return startTask(state, rubyDay(state, now), now ?? serverNow());
  const day = now !== undefined && taskDueDay(now);
  return day ? startTask(state, day, now) : state;
}

function startTask(state: PairState, day: DayStamp, createdAt: number): PairState {
  const task = day === rubyDay(state, createdAt) && taskForDay(day);
  if (!task || state.dailyTasks[day]) return state;
  const record: DailyTaskRecord = { day, taskId: task.id, createdAt, completedBy: [], answers: {} };
  return completeAnswered({ ...state, dailyTasks: { ...state.dailyTasks, [day]: record } }, day, createdAt);
}

// --- Answering and completing a task

/** Completes the task of a day for each partner who has answered all its questions, even outside the task. */
export function completeAnswered(state: PairState, day: DayStamp, now: number): PairState {
  const record = state.dailyTasks[day];
  const task = record && assignedTask(day, record);
  if (task?.kind !== 'game') return state;
  let next = state;
  for (const person of persons) {
    if (!dailyTaskAllAnswered(state, day, task, person)) continue;
    next = completeTask(
      { ...next, activePerson: person },
      { type: 'TASK_COMPLETE', day, gameId: task.gameId, now },
    );
  }
  return next === state ? state : { ...next, activePerson: state.activePerson };
}

function completeTask(state: PairState, action: ActionOf<'TASK_COMPLETE'>): PairState {
  const { day, gameId, now = serverNow() } = action;
  const { activePerson: person } = state;
  const record = state.dailyTasks[day];
  if (day !== rubyDay(state, now) || !record || record.completedBy.includes(person)) return state;

  const task = assignedTask(day, record);
  const answer = isText(action.answer) ? action.answer.trim() : '';
  if (answer.length > LONGEST_ANSWER) return state;
  if (task.kind === 'game') {
    if (!gameId || !dailyTaskMaterialIds(task).includes(gameId)) return state;
    if (task.materialIds && !dailyTaskAllAnswered(state, day, task, person)) return state;
  } else if (answer.length < SHORTEST_ANSWER) {
    return state;
  }

  const completed: DailyTaskRecord = {
    ...record,
    completedBy: [...record.completedBy, person],
    answers: answer ? { ...record.answers, [person]: answer } : record.answers,
  };
  let next: PairState = { ...state, dailyTasks: { ...state.dailyTasks, [day]: completed } };
  if (task.kind === 'wish') next = addWish(next, day, answer, now);
  if (hasRubies(state)) {
    next = awardDailyQuest(next, day, now, task.title);
  } else if (taskRewardAvailable(state, day)) {
    next = dailyReward(next, 'daily-task', TASK_POINTS, `Задание дня · ${task.title}`, 'shared', 1, now);
  }
  return task.kind === 'share' ? announceAnswer(next, completed, now) : next;
}

/**
 * Changes a person's answer in the record of a task. Without an `answer`, they have taken it back, and the task counts
 * as not yet done by them.
 */
export function rewordTask(
  state: PairState,
  day: DayStamp | undefined,
  person: Person,
  answer?: string,
): PairState {
  const record = day === undefined ? undefined : state.dailyTasks[day];
  if (!record?.completedBy.includes(person)) return state;
  const { [person]: _earlier, ...others } = record.answers;
  const reworded: DailyTaskRecord = answer
    ? { ...record, answers: { ...others, [person]: answer } }
    : { ...record, answers: others, completedBy: record.completedBy.filter((each) => each !== person) };
  return { ...state, dailyTasks: { ...state.dailyTasks, [record.day]: reworded } };
}

function addWish(state: PairState, day: DayStamp, title: string, now: number): PairState {
  const wish = {
    id: `task-wish:${day}:${state.activePerson}`,
    title,
    subtitle: '',
    category: 'Места',
    imageKey: '',
    done: false,
    visibility: 'shared' as const,
  };
  // Saving the wish earns nothing (`false`), since the task itself is paid.
  return reduceWish(state, { type: 'WISH_SAVE', wish, now }, false);
}

/** Tells the partner of an answer to the day's task. The second answer changes the message of the first one. */
function announceAnswer(state: PairState, { day, completedBy }: DailyTaskRecord, now: number): PairState {
  const { activePerson } = state;
  const both = completedBy.length === 2;
  return upsertDialogueEvent(
    state,
    {
      key: `daily-answer:${day}`,
      kind: both ? 'result' : 'invitation',
      status: both ? 'completed' : 'pending',
    },
    {
      text: both ? voice.taskAnswersReady : voice.taskWaiting(memberName(state)),
      targetId: `daily:${day}`,
      dailyTaskId: day,
      actor: activePerson,
      notificationFor: otherPerson(activePerson),
    },
    now,
    'latest',
  );
}

/** For pairs that have no rubies yet: whether the person can still earn points with the task of this day. */
export function taskRewardAvailable(
  state: Pick<PairState, 'activePerson' | 'dailyTasks' | 'rewardCounts'>,
  day: DayStamp,
  person: Person = state.activePerson,
): boolean {
  const paid = state.rewardCounts[`${person}:${day}:daily-task`] ?? 0;
  return !(paid > 0) && !state.dailyTasks[day]?.completedBy.includes(person);
}
