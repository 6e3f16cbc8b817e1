/*
 * Checks what a question, task or scenario step shows to its reader, from the state of the session
 * and the message that points to it. Most tests go through `state`, which lays a few changed
 * fields over one plain question, so each case names only what matters to it. The reader is
 * `activePerson`, 'me' unless stated, and many expectations turn round when the partner reads. The
 * central rule is that answers stay hidden until the step opens; the rest covers titles, names,
 * notices, photos and answers given by one partner alone.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import type { CustomGame } from '@/domain/records/games';
import type { Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { doneAnswer, encodeMediaAnswer, skippedAnswer } from './answers';
import {
  oneWayInitiativeHint,
  projectQuestionMessage,
  questionDialogueView,
  questionMessageText,
  questionNotificationText,
  questionPhotoAnswers,
  scenarioStepRevealed,
  scenarioStepSkipped,
} from './questionSteps';

const question: ScenarioSession = {
  id: 's',
  gameId: 'single-question:q',
  title: 'Вопрос дня',
  activityKind: 'question',
  createdAt: 0,
  index: 0,
  cards: [{ id: 'q', prompt: 'Море или горы?' }],
  answers: {},
};
/**
 * Finds its session and step by the two ids. The stored text is a marker: the expected texts are
 * built from the session, so "устарело" must not turn up in them.
 */
const message: ChatMessage = {
  id: 'm',
  from: 'system',
  text: 'устарело',
  time: '10:00',
  scenarioSessionId: 's',
  scenarioStepId: 'q',
  linkPreviews: [],
};
const both = { q: { me: 'Море', partner: 'Горы' } };

/**
 * The given fields replace those of `question` whole: passing `answers` or `cards` merges nothing
 * with the defaults. Both partners allow adult content, so that this setting hides nothing here.
 */
const state = (session: Partial<ScenarioSession>, activePerson: Person = 'me', messages = [message]) => ({
  activePerson,
  selfName: 'Аня',
  partnerName: 'Олег',
  scenarioSessions: [{ ...question, ...session }],
  customGames: [] as CustomGame[],
  messages,
  sharedEvents: [],
  activitySpark: {
    adult: { me: 'allowed' as const, partner: 'allowed' as const },
    recent: { me: [], partner: [] },
  },
});
const view = (session: Partial<ScenarioSession>, reader?: Person) =>
  questionDialogueView(state(session, reader), message);

describe('when answers open', () => {
  const two = { ...question, cards: [...question.cards, { id: 'r', prompt: 'Почему?' }] };
  const answers = { ...both, r: { me: 'Да', partner: 'Нет' } };

  test('a step is skipped by one of the two, or by breaking the session off on it', () => {
    // Gives one result per step, first for 'q' and then for 'r'.
    const skipped = (session: Partial<ScenarioSession>) => {
      const whole = { ...two, ...session };
      return ['q', 'r'].map((id) => scenarioStepSkipped(whole, id));
    };
    // An empty list of people is no skip, while a single name is enough.
    expect(skipped({ skippedSteps: { q: [], r: ['me'] } })).toEqual([false, true]);
    expect(skipped({ answers: { q: { partner: skippedAnswer } } })).toEqual([true, false]);
    // Breaking off at index 1 skips only 'r', the step the session stood on. The earlier 'q' is
    // not skipped, even though it has no answers.
    expect(skipped({ cancelledAt: 1, index: 1 })).toEqual([false, true]);
    // The same break counts as no skip at all when it came from a declined agreement.
    expect(skipped({ cancelledAt: 1, index: 1, agreementDeclinedAt: 1 })).toEqual([false, false]);
  });

  test('both have to answer, and the first step may wait for its time', () => {
    const revealed = (session: Partial<ScenarioSession>) => {
      const whole = { ...two, answers, ...session };
      return ['q', 'r'].map((id) => scenarioStepRevealed(whole, id));
    };
    expect(revealed({})).toEqual([true, true]);
    // The time holds back only the first step: 'r' is open although 'q' still waits. A full minute
    // ahead keeps a slow run from passing it.
    expect(revealed({ revealAt: Date.now() + 60_000 })).toEqual([false, true]);
    expect(revealed({ revealAt: Date.now() - 1 })).toEqual([true, true]);
    // Step 'q' lacks the partner's answer. Step 'r' has two entries, but a skipped one doesn't
    // count as an answer.
    expect(revealed({ answers: { q: { me: 'Море' }, r: { me: 'Да', partner: skippedAnswer } } })).toEqual([
      false,
      false,
    ]);
  });

  test('in a one-way session the organizer alone decides, who is "me" when nobody else is named', () => {
    const oneWay = { ...question, interaction: 'one-way' as const };
    // No organizer and no inviter is named, so 'me' decides and the partner's answer opens
    // nothing.
    expect(scenarioStepRevealed({ ...oneWay, answers: { q: { partner: 'Горы' } } }, 'q')).toBe(false);
    expect(scenarioStepRevealed({ ...oneWay, answers: { q: { me: 'Море' } } }, 'q')).toBe(true);
    // With `invitedBy` set, the partner becomes the one who decides, and that single answer is
    // enough.
    const invited = { ...oneWay, invitedBy: 'partner' as const, answers: { q: { partner: 'Горы' } } };
    expect(scenarioStepRevealed(invited, 'q')).toBe(true);
  });
});

test('an answer that waits for the other one shows nowhere', () => {
  const secret = 'Ялта';
  const waiting = state({ answers: { q: { partner: secret } } });
  // Everything a reader could get from the message is collected and searched as one text, so a
  // leak in a nested field fails the test, too. A new function that builds output from a session
  // belongs in this list.
  const shown = [
    questionDialogueView(waiting, message),
    questionMessageText(waiting, message),
    questionNotificationText(waiting, message),
    projectQuestionMessage(waiting, message),
    questionPhotoAnswers(waiting, message),
  ];
  expect(JSON.stringify(shown)).not.toContain(secret);
  // The reader may learn that an answer exists, but not what it says.
  expect(questionMessageText(waiting, message)).toBe('Море или горы?\nОлег: ответ готов, напиши свой');
  expect(questionDialogueView(waiting, message)).toMatchObject({ requiresAnswer: true, content: null });
});

describe('what a step tells its reader', () => {
  // The id belongs to a fixed daily task, which the title test below relies on.
  const task = { activityKind: 'task' as const, taskId: 'notice' };
  // The undefined `activityKind` is needed: without it the spread would leave the 'question' of
  // the base session in place.
  const scenario = { catalogueId: 'date', activityKind: undefined };

  const deed = {
    cards: [{ id: 'q', prompt: 'Танец', answerFormat: 'action', actionLabel: 'Мы сделали' } as const],
  };

  // Each row has a name, the changed fields and the instruction for 'me'. A preloaded answer of
  // the partner reads like a stored one as long as the reader has not answered; after that, the
  // text says that the answers open once the reader's own arrives. The rows for skipping and
  // opening repeat the same state for different kinds, because only the wording differs.
  test.each<[string, Partial<ScenarioSession>, string]>([
    ['a new question', {}, 'Напиши свой ответ.'],
    ['what both do', deed, 'Отметь, когда сделаете.'],
    [
      'what the partner has marked as done',
      { ...deed, answers: { q: { partner: doneAnswer } } },
      'Олег: «Мы сделали». Отметь и ты',
    ],
    [
      'a new question of an old version',
      { answerPreload: { person: 'partner' } },
      'Олег: ответ готов, напиши свой',
    ],
    ['a new task', task, 'Выполни задание и добавь свой ответ.'],
    ['the own answer', { answers: { q: { me: 'Море' } } }, 'Олег: ответа пока нет'],
    [
      'the own answer on its way to the other',
      { answers: { q: { me: 'Море' } }, answerPreload: { person: 'partner' } },
      'Ответы откроются, когда дойдёт твой',
    ],
    ["a partner's task", { ...task, answers: { q: { partner: 'Горы' } } }, 'Олег: ответ готов, напиши свой'],
    [
      'a skipped question',
      { answers: { q: { me: skippedAnswer } } },
      'Вопрос пропущен. Ответы остаются скрытыми.',
    ],
    ['a skipped task', { ...task, cancelledAt: 1 }, 'Задание пропущено. Ответы остаются скрытыми.'],
    ['a skipped step', { ...scenario, cancelledAt: 1 }, 'Шаг пропущен. Ответы остаются скрытыми.'],
    ['an open question', { answers: both }, ''],
    ['an open task', { ...task, answers: both }, 'Ответы задания готовы.'],
    ['an open step', { ...scenario, answers: both }, 'Шаг готов. Продолжите сценарий.'],
    ['the last step', { ...scenario, answers: both, endedAt: 1 }, 'Сценарий завершён.'],
  ])('%s', (_name, session, instruction) => {
    expect(view(session)?.instruction).toBe(instruction);
  });

  test('the kind decides about the title', () => {
    // The title comes from the fixed task, not from the session.
    expect(view(task)).toMatchObject({ kind: 'task', title: 'Я это в тебе заметил' });
    // An unknown task id falls back to the title of the session.
    expect(view({ ...task, taskId: 'gone' })?.title).toBe('Вопрос дня');
    expect(view(scenario)).toMatchObject({ kind: 'scenario', title: 'Вопрос дня' });
    expect(view({ activityKind: undefined, gameId: 'quiz' })?.kind).toBe('scenario');
    // With no kind given, the `gameId` of the base session still marks it as a single question,
    // and the prompt serves as its title.
    expect(view({ activityKind: undefined })).toMatchObject({ kind: 'question', title: 'Море или горы?' });
    // A game that the pair wrote itself, here with two questions, is a scenario as well.
    const written: CustomGame = { id: 'ours', title: '', author: '', questions: ['Раз?', 'Два?'] };
    const own = { ...state({ activityKind: undefined, gameId: 'ours' }), customGames: [written] };
    expect(questionDialogueView(own, message)?.kind).toBe('scenario');
  });

  test('a question shows the answer of the other one, a task both', () => {
    const mine = { name: 'Аня', text: 'Море' };
    const partners = { name: 'Олег', text: 'Горы' };
    // The reader's own answer is kept apart in `ownAnswer`, so the list has only the partner's.
    expect(view({ answers: both })).toMatchObject({ content: { answers: [partners] }, ownAnswer: 'Море' });
    expect(view({ answers: both }, 'partner')?.content?.answers).toEqual([mine]);
    // In a task both answers are listed, 'me' first, even when the partner reads.
    expect(view({ ...task, answers: both }, 'partner')?.content?.answers).toEqual([mine, partners]);
    // A skip is stored where an answer would be, but must not be shown as one.
    expect(view({ answers: { q: { me: skippedAnswer } } })?.ownAnswer).toBeUndefined();
  });

  test('the names are those of the day when the answers opened', () => {
    const written = [
      { name: 'Анюта', text: 'Море' },
      { name: 'Олежка', text: 'Горы' },
    ];
    // A message that recorded the names when the answers opened. They differ from "Аня" and "Олег"
    // in the state, which shows where a name was taken from.
    const original = { ...message, id: 'first', questionAnswer: { question: '', answers: written } };
    const forwarded = { ...original, forwardedFrom: { from: 'system' as const, time: '' } };
    const answers = (messages: ChatMessage[], shown = message) =>
      questionDialogueView(state({ answers: both }, 'me', messages), shown)?.content?.answers;
    // The shown message has no record of its own, so the names come from the other message about
    // the same step.
    expect(answers([message, original])).toEqual([written[1]]);
    // A message with its own record needs no other in the list.
    expect(answers([], original)).toEqual([written[1]]);
    // A forwarded copy carries the same record but is not used as a source, so the present name
    // "Олег" appears.
    expect(answers([forwarded])).toEqual([{ name: 'Олег', text: 'Горы' }]);
  });
});

describe('texts of a message', () => {
  test('without its step a message says that there is nothing to see', () => {
    const two = state({ cards: [...question.cards, { id: 'r', prompt: 'Почему?' }] });
    const stepless = { ...message, scenarioStepId: undefined };
    // With two cards and no step id, nothing tells which step is meant.
    expect(questionDialogueView(two, stepless)).toBeNull();
    expect(questionMessageText(two, stepless)).toBe('Сессия недоступна.');
    expect(questionNotificationText(two, stepless)).toBe('Открой диалог.');
    // A session of a single card leaves no doubt, so the missing step id does no harm.
    expect(questionDialogueView(state({}), stepless)).not.toBeNull();

    // Without a session id this is an ordinary message: there is no text to build, and the very
    // same object comes back.
    const plain = { ...stepless, scenarioSessionId: undefined };
    expect(questionMessageText(two, plain)).toBeNull();
    expect(questionNotificationText(two, plain)).toBeNull();
    expect(projectQuestionMessage(two, plain)).toBe(plain);
  });

  test('the dialogue has the answers of a question, the notice only says so', () => {
    const open = state({ answers: both });
    const text = 'Море или горы?\n\nОлег: Горы';
    expect(questionMessageText(open, message)).toBe(text);
    // The answer "Горы" is in the text and in `questionAnswer`, but not in `notificationText`,
    // which only says that the answers can be read in the dialogue.
    expect(projectQuestionMessage(open, message)).toEqual({
      ...message,
      text,
      scenarioReveal: true,
      questionAnswer: { question: 'Море или горы?', answers: [{ name: 'Олег', text: 'Горы' }] },
      notificationText: 'Море или горы?\nОтветы доступны в диалоге.',
    });
    // The text of an open task has its title, prompt and instruction, but neither answer.
    const task = state({ activityKind: 'task', answers: both });
    expect(projectQuestionMessage(task, message)).toMatchObject({
      text: 'Вопрос дня\nМоре или горы?\nОтветы задания готовы.',
      questionAnswer: undefined,
    });
  });

  test('photos show side by side when both answered with one', () => {
    const photo = (uri: string) => encodeMediaAnswer({ kind: 'photo', uri, mimeType: 'image/jpeg' });
    const photos = { me: photo('brenta-file:1'), partner: photo('brenta-file:2') };
    // The photos come in the order 'me', then 'partner'.
    expect(questionPhotoAnswers(state({ answers: { q: photos } }), message)).toEqual(Object.values(photos));
    // One photo beside a text makes no pair, so the list is empty instead of holding one photo.
    expect(questionPhotoAnswers(state({ answers: { q: { ...photos, me: 'Море' } } }), message)).toEqual([]);
  });
});

describe('an answer that one partner gives alone', () => {
  // The partner is the organizer and 'me' reads. Called without an argument, it gives a session
  // whose answer is still to come.
  const oneWay = (answer?: string) =>
    state({ interaction: 'one-way', organizer: 'partner', answers: { q: { partner: answer } } });
  // What is left in `ordinary` is the message without the fields that tie it to a session.
  const { scenarioSessionId, scenarioStepId, linkPreviews, ...ordinary } = message;

  test.each([
    ['text', 'Скучаю', { text: 'Скучаю', notificationText: 'Скучаю' }],
    [
      'a photo',
      encodeMediaAnswer({ kind: 'photo', uri: 'brenta-file:1', mimeType: 'image/png', caption: 'Кот' }),
      { text: 'Кот', imageUri: 'brenta-file:1', notificationText: 'Фото' },
    ],
    [
      'a recording',
      encodeMediaAnswer({ kind: 'voice', uri: 'brenta-file:2', mimeType: 'audio/mp4' }),
      {
        text: '',
        voice: { uri: 'brenta-file:2', mimeType: 'audio/mp4', seconds: 0 },
        notificationText: 'Голосовое сообщение',
      },
    ],
  ])('arrives as %s, with no trace of a task', (_name, answer, shown) => {
    // The strict comparison also fails on a key that is present but undefined, so the session
    // fields have to be gone, not just emptied. A caption becomes the text, and a recording
    // without a known length gets 0 seconds.
    expect(projectQuestionMessage(oneWay(answer), message)).toStrictEqual({ ...ordinary, ...shown });
  });

  test('is nothing to be answered by the reader', () => {
    // The answer is visible at once, but it belongs to the partner, so the reader has no
    // `ownAnswer` and nothing to do.
    expect(questionDialogueView(oneWay('Скучаю'), message)).toMatchObject({
      instruction: 'Отправлено партнёру.',
      requiresAnswer: false,
      content: { answers: [{ name: 'Олег', text: 'Скучаю' }] },
      ownAnswer: undefined,
    });
    // Until the organizer has answered, the message has an empty text and does not give away that
    // something is expected.
    expect(projectQuestionMessage(oneWay(), message)).toMatchObject({ text: '', scenarioReveal: false });
    expect(oneWayInitiativeHint(oneWay(), {})).toBe('Олег не узнает, что это было задание.');
    // A card with its own action label gets no such hint.
    expect(oneWayInitiativeHint(oneWay(), { actionLabel: 'Сцена завершена' })).toBeUndefined();
  });
});
