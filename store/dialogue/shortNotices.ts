import { activityInfo } from '@/domain/activities/activityInfo';
import { questionDialogueView, questionMessageText } from '@/domain/activities/questionSteps';
import { cardKind } from '@/domain/dialogue/cardKind';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { countedNoun } from '@/domain/language/countedNoun';
import { cutText } from '@/domain/language/cutText';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { noteIsList } from '@/domain/space/sharedRecords';
import { wishDigestText } from '@/domain/space/wishes';
import { guessGameOf } from '@/store/games/gameInvitations';
import { wasAbandoned } from '@/store/games/guessRounds';

/**
 * What the dialogue shows of a message from the application: one line that fits how things stand now. The text stored
 * with the message may be longer and out of date.
 */
export type ShortNotice = {
  text: string;
  /** What the message invites the person to do, such as «Открыть» or «Выбрать настрой». */
  action?: string;
  /** How much the pair has earned with the daily task. No screen shows it at present. */
  reward?: number;
};

const LONGEST_TEXT = 140;
const DAILY_REWARD = 10;

export function shortNotice(state: PairState, message: ChatMessage): ShortNotice {
  const { text } = message;
  if (text === HIDDEN_SUBJECT) return { text };
  switch (cardKind(message)) {
    case 'mood':
    case 'checkin':
    case 'table-game':
      return { text };
    case 'mood-prompt':
      return { text: 'Ты сегодня как?', action: 'Выбрать настрой' };
    case 'mood-proposal':
      return { text, action: 'Открыть предложение' };
    case 'step':
      return { text: questionMessageText(state, message) ?? '', action: questionAction(state, message) };
    case 'daily-answer':
      return dailyAnswerNotice(state, message);
    case 'guess-game':
      return { text, action: guessGameAction(state, message) };
    case 'date-session':
      return { text, action: 'Описание свидания' };
    case 'plan':
      return { text, action: message.systemEvent?.status === 'cancelled' ? undefined : 'Посмотреть план' };
    case 'wishes':
      return wishesNotice(state, message);
    default:
      return reportNotice(state, message);
  }
}

const wishesNotice = (state: PairState, { text, wishDigest }: ChatMessage): ShortNotice =>
  wishDigest ? { text: wishDigestText(state, wishDigest), action: voice.newWishesAction } : { text };

function guessGameAction(state: PairState, message: ChatMessage): string | undefined {
  const game = guessGameOf(state, message);
  if (!game) return undefined;
  if (wasAbandoned(game)) return 'Сыграть ещё раз';
  if (game.stage === 'invited') return 'Открыть';
  return game.stage === 'complete' ? 'Посмотреть результаты' : 'Продолжить игру';
}

function questionAction(state: PairState, message: ChatMessage): string | undefined {
  const view = questionDialogueView(state, message);
  if (view?.kind === 'task') return 'Открыть задание';
  if (view?.kind === 'scenario') return 'Открыть сценарий';
  if (!view || view.ready) return undefined;
  return view.requiresAnswer ? 'Ответить' : 'Посмотреть свой ответ';
}

function dailyAnswerNotice(state: PairState, { text, dailyTaskId, systemEvent }: ChatMessage): ShortNotice {
  if (systemEvent?.kind === 'result') return { text: voice.taskResult, action: 'Открыть ответы' };
  if (!dailyTaskId || !taskDoneBy(state, dailyTaskId)?.includes(state.activePerson)) {
    return { text, action: 'Ответить' };
  }
  const other = memberName(state, otherPerson(state.activePerson));
  return { text: voice.waitingForAnswer(other), action: 'Открыть задание' };
}

const taskDoneBy = (state: PairState, day: DayStamp): Person[] | undefined =>
  state.dailyTasks[day]?.completedBy;

// --- Notices about what one of the two has done

function reportNotice(state: PairState, message: ChatMessage): ShortNotice {
  const { text, targetId, gameId } = message;
  if (targetId?.startsWith('scenario-created:')) return { text, action: 'Открыть сценарий' };
  if (targetId === 'mood') return { text, action: 'Открыть настрой' };
  if (targetId === 'checkin') return { text };
  const actor = message.actor ?? namedPerson(state, text);
  const name = actor && memberName(state, actor);
  const prefix = name ? `${name}: ` : '';
  const isTarget = ({ id }: { id: string }) => id === targetId;

  if (message.eventKind === 'note') {
    const note = state.notes.find(isTarget);
    if (note) {
      const count = Math.max(1, message.updates ?? 1);
      const changes = `${count} ${countedNoun(count, 'изменение', 'изменения', 'изменений')}`;
      const place = noteIsList(note) ? 'списке' : 'записи';
      return { text: `${name ?? 'Партнёр'}: ${changes} в ${place} «${note.title}»` };
    }
  }

  if (targetId?.startsWith('daily:') && !message.dailyTaskId) {
    const doneBy = taskDoneBy(state, targetId.slice('daily:'.length));
    const ownTurn = doneBy && !doneBy.includes(state.activePerson);
    return {
      text: `${prefix}задание для двоих выполнено`,
      action: ownTurn ? 'Твой ход' : undefined,
      reward: DAILY_REWARD,
    };
  }

  if (message.eventKind === 'wish') {
    const wish = state.wishes.find(isTarget);
    if (wish) return { text: `${prefix}${wish.done ? 'сбылось' : 'желание'} «${wish.title}»` };
  }
  if (message.eventKind === 'memory' && state.memories.some(isTarget)) {
    return { text: `${prefix}добавлено фото` };
  }
  if (message.eventKind === 'calendar' && !message.scheduledEventId) {
    const plan = state.sharedEvents.find(isTarget);
    if (plan) return { text: `${prefix}план «${plan.title}»`, action: 'Посмотреть' };
  }

  if (gameId) {
    const title = state.customGames.find(({ id }) => id === gameId)?.title ?? activityInfo(gameId).title;
    const played = actor === state.activePerson || state.completedBy[state.activePerson].includes(gameId);
    return {
      text: `${prefix}${message.activityStart ? 'начата' : 'пройдена'} игра «${title}»`,
      action: played ? 'Открыть' : 'Твой ход',
    };
  }
  return { text: shortened(text, name) };
}

/** Who acted, found by the name with which the text begins. Messages of older versions say it nowhere else. */
function namedPerson({ selfName, partnerName }: PairState, text: string): Person | undefined {
  const beginsWith = (name: string) => Boolean(name) && text.startsWith(name);
  if (beginsWith(partnerName)) return 'partner';
  return beginsWith(selfName) || text.startsWith('Вы ') ? 'me' : undefined;
}

/** The first sentence, without what was earned and how often something was changed. */
function shortened(text: string, name: string | undefined): string {
  let short = text
    .replace(/\s?\+?\d{1,9}\s+искр[^.]{0,99}\./gi, '')
    .replace(/\s?·\s?\d{1,9}\s+изменения?$/, '')
    .replace(/\.\s.*$/s, '')
    .replace(/\.$/, '');
  if (name && short.startsWith(name) && !short.startsWith(`${name}:`)) {
    short = `${name}: ${short.slice(name.length).trim()}`;
  }
  return short.length > LONGEST_TEXT ? `${cutText(short, LONGEST_TEXT - 3)}…` : short;
}
