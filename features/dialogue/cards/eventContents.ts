import { assignedTask } from '@/domain/activities/dailyTasks';
import { serverNow } from '@/domain/base/clocks';
import { fieldsOf } from '@/domain/base/shapes';
import { eventDayLabel } from '@/domain/calendar/calendarRules';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { countedNoun } from '@/domain/language/countedNoun';
import type { Gender } from '@/domain/language/wording';
import { authorName, memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { digestWishes } from '@/domain/space/wishes';
import type { SummaryContent } from './DialogueSummaryCard';

/** The texts on the cards of events. They are made from the present state, so a card changes when its subject does. */

const isOver = ({ systemEvent }: ChatMessage) =>
  systemEvent?.status === 'completed' || systemEvent?.kind === 'result';

/** @param gender of the person who has added the wishes */
export function wishCardContent(
  state: PairState,
  { wishDigest }: ChatMessage,
  gender?: Gender,
): SummaryContent | null {
  if (!wishDigest) return null;
  const [first, ...more] = digestWishes(state, wishDigest);
  if (!first) return null;

  const count = more.length + 1;
  const noun = countedNoun(count, 'новое желание', 'новых желания', 'новых желаний');
  const wishes = count === 1 ? noun : `${count} ${noun}`;
  const name = authorName(state, wishDigest.author).trim();
  return {
    title: more.length > 0 ? `${first.title} и ещё ${more.length}` : first.title,
    subtitle: `${whoAdded(name, gender)} ${wishes}`,
    chevron: true,
  };
}

function whoAdded(name: string, gender: Gender): string {
  if (!name) return 'Добавлено';
  if (!gender) return `${name}: добавлено`;
  return `${name} ${gender === 'female' ? 'добавила' : 'добавил'}`;
}

/** Check-ups («чекапы») were a feature of older versions. Their messages still show, but lead nowhere. */
export function checkinCardContent(state: PairState, message: ChatMessage): SummaryContent {
  const checkin = state.pairCheckins.map(fieldsOf).find(({ id }) => id === message.checkinSessionId);
  const { me, partner } = fieldsOf(checkin?.answers);
  const finished = checkin ? checkin.endedAt && me && partner : isOver(message);
  return {
    title: finished ? 'Чекап завершён' : 'Чекап',
    subtitle: 'Активность больше недоступна',
    chevron: false,
  };
}

export function dailyAnswerCardContent(
  state: PairState,
  message: ChatMessage,
  partnerGender?: Gender,
): SummaryContent {
  const record = message.dailyTaskId ? state.dailyTasks[message.dailyTaskId] : undefined;
  const task = record && assignedTask(record.day, record);
  const material = record && catalogueMaterial(record.taskId);
  const title =
    task?.prompt.trim() || material?.prompt.trim() || task?.title || material?.title || 'Задание для двоих';

  const other = otherPerson(state.activePerson);
  const own = record?.completedBy.includes(state.activePerson);
  const both = record ? own && record.completedBy.includes(other) : isOver(message);
  if (both) return { title, subtitle: 'Открыть ответы', chevron: true };
  if (own)
    return {
      title,
      subtitle: voice.waitingForAnswer(memberName(state, other), partnerGender),
      chevron: false,
    };
  return { title, subtitle: 'Ответить', chevron: true };
}

/**
 * The text of a message about a plan names its title in quotes, and then says what happened to the plan. The title
 * itself may contain quotes, and words like «Отменённый».
 */
export function toldOfPlan({ text }: ChatMessage): { quoted?: string; report: string } {
  const [, quoted, report = text] = /^[^«]*«(.*)»(.*)/s.exec(text) ?? [];
  return { quoted, report };
}

export function planCardContent(
  state: PairState,
  message: ChatMessage,
  now: number = serverNow(),
): SummaryContent {
  const event = state.sharedEvents.find(({ id }) => id === message.targetId);
  const { quoted, report } = toldOfPlan(message);
  const title = quoted || event?.title || 'Совместный план';
  if (message.systemEvent?.status === 'cancelled' || /отмен[её]н/i.test(report)) {
    return { title, subtitle: 'Встреча отменена', chevron: false };
  }

  const [, changed, schedule] = /(?:перенес[её]н[ао]?|(изменён))\.\s*(.*[^.\s])/is.exec(report) ?? [];
  // The plan has kept its day and time. Something else has changed, such as how often it is repeated.
  if (changed && schedule) {
    const now = schedule.charAt(0).toLowerCase() + schedule.slice(1);
    return { title, subtitle: `Изменён: ${now}`, chevron: event !== undefined };
  }
  // Keeps the date and the time: no other part of the schedule has digits.
  const pieces = schedule
    ? schedule.split(' · ').filter((piece) => /\d/.test(piece))
    : [event && eventDayLabel(event, now), event?.time];
  const when = pieces.filter(Boolean).join(', ');
  return {
    title,
    subtitle: when ? `Перенесён на ${when}` : 'Время встречи изменено',
    chevron: event !== undefined,
  };
}
