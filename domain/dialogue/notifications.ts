import { dayStamp } from '@/domain/base/localTime';
import type { ChatMessage } from '@/domain/records/dialogue';
import { type CardKind, cardKind } from './cardKind';

/** What notices about the dialogue say and open, and which of them a person wants. */

/** What a tap on a notice opens. `openTarget` in `shell/experience/routing.ts` decides which field goes first. */
export type OpenTarget = {
  eventKind?: string;
  /** What to open: the id of a record, or a prefix such as "daily:" and an id or a day. */
  targetId?: string;
  gameId?: string;
  dateId?: string;
  scenarioSessionId?: string;
  scenarioStepId?: string;
  checkinSessionId?: string;
  calendarDay?: string;
};

/** The switches in the settings, in their order. */
export const notificationCategories = [
  { id: 'pushMessages', title: 'Сообщения', detail: 'Текст, фото и голосовые от партнёра' },
  { id: 'pushActivities', title: 'Приглашения и ответы', detail: 'Активности, игры и общие результаты' },
  { id: 'pushMood', title: 'Настрой партнёра', detail: 'Когда партнёр делится своим настроем' },
  {
    id: 'pushCalendar',
    title: 'Даты и планы',
    detail: 'Дни рождения, годовщина и запланированные события',
  },
  { id: 'pushRoutine', title: 'Напоминания приложения', detail: 'Настроение на сегодня и задания' },
] as const;

export type NotificationCategory = (typeof notificationCategories)[number]['id'];

/** @param switches the person's `reminders`: what was never switched is on */
export function categoryEnabled(
  switches: Record<string, boolean> | null | undefined,
  category: NotificationCategory,
): boolean {
  return switches?.[category] !== false;
}

/** The switch that turns off the notice of each kind of card. */
const switchOfCard: Record<CardKind, NotificationCategory> = {
  mood: 'pushMood',
  'mood-request': 'pushActivities',
  'mood-prompt': 'pushRoutine',
  'mood-proposal': 'pushActivities',
  step: 'pushActivities',
  'daily-task': 'pushRoutine',
  'daily-answer': 'pushRoutine',
  invitation: 'pushActivities',
  'table-game': 'pushActivities',
  'guess-game': 'pushActivities',
  wager: 'pushActivities',
  'date-session': 'pushActivities',
  'date-surprise': 'pushCalendar',
  plan: 'pushCalendar',
  reminder: 'pushCalendar',
  note: 'pushMessages',
  wishes: 'pushMessages',
  checkin: 'pushActivities',
  unknown: 'pushActivities',
  words: 'pushActivities',
};

export function messageNotificationCategory(message: ChatMessage): NotificationCategory {
  const kind = cardKind(message);
  // `kind` doesn't tell everything: the task of the day can also be a "step", and old messages about plans are "words".
  if (message.dailyTaskId) return 'pushRoutine';
  if (kind === 'words' && message.eventKind === 'calendar') return 'pushCalendar';
  const category = switchOfCard[kind];
  const isActivity =
    message.from === 'system' || kind === 'step' || kind === 'invitation' || message.questionAnswer;
  // A card that a person has forwarded counts as a message from that person.
  return category === 'pushActivities' && !isActivity ? 'pushMessages' : category;
}

/** The kinds of notices that a person can switch off in Android's own settings. */
export const notificationChannels = [
  ['couple', 'Ваш диалог'],
  ['mood', 'Настроение партнёра'],
  ['routine', 'Активность дня'],
] as const;

export type NotificationChannel = (typeof notificationChannels)[number][0];

export function messageNotificationChannel(message: ChatMessage): NotificationChannel {
  const category = messageNotificationCategory(message);
  if (category === 'pushMood') return 'mood';
  return category === 'pushRoutine' ? 'routine' : 'couple';
}

export function messageNotificationEnabled(
  switches: Record<string, boolean> | null | undefined,
  message: ChatMessage,
): boolean {
  return categoryEnabled(switches, messageNotificationCategory(message));
}

export function messageNotificationTitle(message: ChatMessage): string {
  const { scenarioSessionId, systemEvent, from } = message;
  if (scenarioSessionId) return 'Kerno · диалог';
  if (systemEvent?.kind === 'result') return 'Kerno · общий результат';
  if (systemEvent?.kind === 'plan') return 'Kerno · ваш план';
  if (from !== 'system') return 'Kerno · сообщение';
  // Only an invitation that still waits for an answer gets this title. An answer to the day's task and a question about
  // moods are pending, too, but don't invite anybody.
  const invites =
    systemEvent?.status === 'pending' && !['daily-answer', 'mood-request'].includes(cardKind(message));
  return invites ? 'Kerno · приглашение' : 'Kerno · диалог';
}

/** What a tap on the notice opens. What was cancelled can't be opened any more, only the dialogue that tells of it. */
export function messageTarget(message: ChatMessage): OpenTarget {
  const { gameId, dateId, scenarioSessionId, scenarioStepId, checkinSessionId, scheduledFor } = message;
  const cancelled = message.systemEvent?.status === 'cancelled';
  const target: OpenTarget = {
    eventKind: cancelled ? undefined : message.eventKind,
    targetId: cancelled ? undefined : message.targetId,
    gameId,
    dateId,
    scenarioSessionId,
    scenarioStepId,
    checkinSessionId,
    calendarDay: scheduledFor ? dayStamp(scheduledFor) : undefined,
  };
  return Object.fromEntries(Object.entries(target).filter(([, value]) => value !== undefined));
}
