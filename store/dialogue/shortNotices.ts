import { activityInfo } from '@/domain/activities/activityInfo';
import { questionDialogueView, questionMessageText } from '@/domain/activities/questionSteps';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { countedNoun } from '@/domain/language/countedNoun';
import { cutText } from '@/domain/language/cutText';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { noteIsList } from '@/domain/space/sharedRecords';
import { wishDigestText } from '@/domain/space/wishes';
import { wasAbandoned } from '@/store/games/guessRounds';

/**
 * What the dialogue shows of a message from the application: one line that fits how things stand now. The
 * text stored with the message is what there was to say when it was written, often at length.
 */
export type ShortNotice = {
  text: string;
  /** The label of the button. */
  action?: string;
  /** Shown beside the text. */
  reward?: number;
};

const LONGEST_TEXT = 140;
const DAILY_REWARD = 10;

/** The first rule that fits decides. */
export function shortNotice(state: PairState, message: ChatMessage): ShortNotice {
  const { text, targetId, gameId, systemEvent: event } = message;

  if (text === HIDDEN_SUBJECT) return { text };
  if (targetId?.startsWith('date-session:')) return { text, action: 'Описание свидания' };
  if (event?.kind === 'mood') return { text };
  if (gameId?.startsWith(GUESS_SESSION)) return { text, action: guessGameAction(state, gameId) };
  if (message.wishDigest) {
    return { text: wishDigestText(state, message.wishDigest), action: voice.newWishesAction };
  }
  if (message.scenarioSessionId) {
    return { text: questionMessageText(state, message) ?? '', action: questionAction(state, message) };
  }
  if (message.checkinSessionId || targetId === 'checkin') return { text };
  if (event?.key.startsWith('daily-answer:')) return dailyAnswerNotice(state, message);
  if (event?.kind === 'plan') {
    return event.status === 'cancelled' ? { text } : { text, action: 'Посмотреть план' };
  }
  if (targetId?.startsWith('scenario-created:')) return { text, action: 'Открыть сценарий' };
  if (message.moodPromptDay) return { text: 'Ты сегодня как?', action: 'Выбрать настрой' };
  if (message.moodProposalId) return { text, action: 'Открыть предложение' };
  if (targetId === 'mood') return { text, action: 'Открыть настрой' };
  return reportNotice(state, message);
}

export const GUESS_SESSION = 'guess-session:';

function guessGameAction(state: PairState, gameId: string): string | undefined {
  const game = state.guessGames.find(({ id }) => id === gameId.slice(GUESS_SESSION.length));
  if (!game) return undefined;
  if (wasAbandoned(game)) return 'Сыграть ещё раз';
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

// --- What somebody has done

function reportNotice(state: PairState, message: ChatMessage): ShortNotice {
  const { targetId, gameId } = message;
  const actor = message.actor ?? namedPerson(state, message.text);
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
  return { text: shortened(message.text, name) };
}

/** Messages of older versions name whoever did it in their text only. */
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
