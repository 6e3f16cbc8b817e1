import { act, fireEvent, screen } from '@testing-library/react-native';
import { type ReactNode, useState } from 'react';
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import { addDays, dayStamp } from '@/domain/base/localTime';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { MessageReactions } from '@/features/dialogue/bubbles/MessageReactions';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import { SharedNoteViewer } from '@/features/dialogue/sharedEntries/SharedNoteViewer';
import { SharedWishCard } from '@/features/dialogue/sharedEntries/SharedWishCard';
import { SharedWishViewer } from '@/features/dialogue/sharedEntries/SharedWishViewer';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen } from '@/host/testing/mountScreen';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { Button } from '@/ui/kit/Button';
import { DailyMoodCard } from './DailyMoodCard';
import { DailyTaskCard } from './DailyTaskCard';
import { DialogueEventCard } from './DialogueEventCard';
import { InvitationCard } from './InvitationCard';
import { MoodProposalCard } from './MoodProposalCard';
import { MoodRequestCard } from './MoodRequestCard';
import { QuestionDialogueCard } from './QuestionDialogueCard';
import { ScheduledCard } from './ScheduledCard';
import { SystemNotice } from './SystemNotice';
import { answer, answeredByBoth, ask, by, eventMessage, everyEvent, feel, proposed } from './testing/events';

const routes = { onOpen: jest.fn(), onMenu: jest.fn() };
const onChoose = jest.fn();
beforeEach(() => jest.clearAllMocks());

const button = (name: string) => screen.queryByRole('button', { name });
const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));
const shows = (text: string | RegExp) => expect(screen.getByText(text, { exact: false })).toBeOnTheScreen();
const newest = (state: PairState) => state.messages.at(-1) as ChatMessage;

function Opener({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(false);
  return open ? children : <Button title="Открыть" onPress={() => setOpen(true)} />;
}

describe('events', () => {
  const events = everyEvent(pairState());

  test.each([
    ['plan-change:', 'Перенесён на', true],
    ['plan-cancel:', 'Встреча отменена', false],
    ['date-session:', 'Свидание идёт', true],
    ['date-surprise:', 'Возьми тёплый шарф', true],
    ['daily-answer:', 'Ответить', true],
    ['guess-game:', 'Олег приглашает сыграть · Открыть', true],
    ['game-wager:', 'Завтрак в постель', false],
    ['table-game:board', 'Олег приглашает в игру', true],
  ])('%s reads «%s»', async (key, text, opens) => {
    const message = eventMessage(events, key);
    await mountScreen(<DialogueEventCard message={message} {...routes} />, { state: events });
    shows(text);
    const card = screen.getByRole('button');
    fireEvent.press(card);
    fireEvent(card, 'longPress');
    expect(routes.onOpen).toHaveBeenCalledTimes(Number(opens));
    expect(routes.onMenu).not.toHaveBeenCalled();
    fireEvent(card, 'accessibilityAction', { nativeEvent: { actionName: 'longpress' } });
    expect(routes.onMenu).toHaveBeenCalled();
  });

  test.each([
    ['guess-game:', 'me', { type: 'GUESS_CLOSE', id: 'guess' }, 'Приглашение отклонено · Сыграть'],
    ['guess-game:', 'partner', { type: 'GUESS_CLOSE', id: 'guess' }, 'Приглашение отозвано · Сыграть'],
    ['guess-game:', 'me', { type: 'GUESS_JOIN', id: 'guess' }, '0/10 · Продолжить игру'],
    ['table-game:board', 'partner', { type: 'TABLE_GAME_CLOSE', id: 'board' }, 'Приглашение отозвано'],
    ['table-game:board', 'me', { type: 'TABLE_GAME_JOIN', id: 'board', accept: true }, 'Твой ход'],
  ] as const)('%s says what has become of it after an action of %s', async (key, person, action, text) => {
    const state = by(events, person, action);
    await mountScreen(<DialogueEventCard message={eventMessage(state, key)} {...routes} />, { state });
    shows(text);
  });

  test('reminders, invitations, requests and notices lead each its own way', async () => {
    const find = (fits: (message: ChatMessage) => unknown) => ({
      message: events.messages.find(fits) as ChatMessage,
      onMenu: routes.onMenu,
    });
    const reminder = find(({ scheduledEventId }) => scheduledEventId);
    const [onGame, onDate, onPress] = [jest.fn(), jest.fn(), jest.fn()];
    await mountScreen(
      <>
        <ScheduledCard {...reminder} onOpen={routes.onOpen} />
        <InvitationCard {...find(({ invitation }) => invitation?.dateId)} onGame={onGame} onDate={onDate} />
        <MoodRequestCard
          {...find(({ targetId }) => targetId?.startsWith('mood-request:'))}
          onChoose={onChoose}
        />
        <SystemNotice
          message={chatMessage({ from: 'system', text: 'Было дело.' })}
          onPress={onPress}
          onMenu={routes.onMenu}
        />
      </>,
      { state: events },
    );
    for (const text of [/Каждую неделю/, /Ужин на ковре/, /Выбери своё/, /Было дело/])
      fireEvent.press(screen.getByText(text));
    expect(routes.onOpen).toHaveBeenCalledWith(reminder.message);
    expect(onDate).toHaveBeenCalledWith('date-1');
    expect([onGame, onChoose, onPress].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 1]);
  });

  test('the reminder of a plan that was cancelled still says of what', async () => {
    const state = by(events, 'partner', { type: 'EVENT_DELETE', id: 'plan' });
    const message = state.messages.find(({ scheduledEventId }) => scheduledEventId) as ChatMessage;
    await mountScreen(<ScheduledCard message={message} {...routes} />, { state });
    shows('Кино «Отменённый рейс»');
  });

  const today = dayStamp();
  test.each([
    ['a new game', today, {}, '+30'],
    ['a game played before', today, { completedBy: { me: ['match'], partner: [] } }, '+10'],
    ['yesterday', addDays(today, -1), {}, undefined],
  ])('the task of the day earns for %s', async (_, day, fields, reward) => {
    const record = { day, taskId: 'choice', createdAt: 1, completedBy: ['partner' as const], answers: {} };
    const state = pairState({ dailyTasks: { [day]: record }, ...fields });
    await mountScreen(<DailyTaskCard day={day} onOpen={routes.onOpen} />, { state });
    shows('1/2');
    shows(reward ?? 'Шаг к близости');
    expect(screen.queryAllByText(/^\+/)).toHaveLength(reward ? 1 : 0);
    await press('Скрыть шаг на сегодня');
    expect(screen.queryByText('1/2')).toBeNull();
    expect(routes.onOpen).not.toHaveBeenCalled();
  });
});

describe('a question', () => {
  const card = { id: 'q', prompt: 'Море или горы?' };
  const mount = (state: PairState) =>
    mountScreen(<QuestionDialogueCard message={newest(state)} {...routes} />, { state });

  test("hides the partner's answer until the reader has given one, and cuts a long one", async () => {
    const app = await mount(
      by(pairState(), 'partner', ask(card), answer('partner', 'q', 'Горы!\n'.repeat(6))),
    );
    shows('напиши свой');
    expect(screen.queryByText(/Горы!/)).toBeNull();
    app.dispatch(answer('me', 'q', 'Море'));
    expect(screen.getByText(/Горы!/)).toHaveProp('numberOfLines', 6);
    await press('Ещё');
    expect(screen.getByText(/Горы!/)).not.toHaveProp('numberOfLines');
    expect(routes.onOpen).not.toHaveBeenCalled();
  });

  test('for adults waits for the partner, whether or not they have 18+ switched on', async () => {
    const state = pairState({ profileAges: { me: 'adult' } });
    const app = await mount(
      by(state, 'me', ask(card, { questionCategory: 'sex' }), answer('me', 'q', 'Море')),
    );
    for (const choice of ['blocked', 'allowed'] as const) {
      app.partner({ type: 'SPARK_ADULT', person: 'partner', choice });
      shows('Олег ещё не ответил');
    }
  });

  test('leads to a spoken answer', async () => {
    const spoken = encodeMediaAnswer({ kind: 'voice', uri: 'file:///a.m4a', mimeType: 'audio/mp4' });
    await mount(answeredByBoth(pairState(), { ...card, answerFormat: 'voice' }, spoken, spoken));
    await press('Прослушать ответ');
    expect(routes.onOpen).toHaveBeenCalledTimes(1);
  });

  test('of a scenario says which of the steps it is', async () => {
    const cards = [card, { id: 'r', prompt: 'Чай или кофе?' }];
    const session = {
      id: 's',
      gameId: 'quiz',
      title: 'Знаю тебя?',
      cards,
      index: 0,
      answers: {},
      createdAt: 1,
    };
    const answered = {
      type: 'SCENARIO_ANSWER',
      id: 's',
      cardId: 'q',
      person: 'partner',
      answer: 'Море',
    } as const;
    await mount(by(pairState(), 'partner', { type: 'SCENARIO_START', session }, answered));
    shows('Открыть сценарий · 1 из 2');
  });

  test('says so when its session is gone', async () => {
    await mount({ ...by(pairState(), 'partner', ask(card)), scenarioSessions: [] });
    shows('Сессия недоступна.');
  });
});

describe('moods', () => {
  async function mountProposal() {
    const state = proposed(pairState());
    const id = state.moodProposals[0]?.id ?? '';
    const card = <MoodProposalCard id={id} onOpenMaterial={routes.onOpen} onChoose={onChoose} />;
    return { id, app: await mountScreen(card, { state }) };
  }

  test('a proposal is accepted, confirmed by both and judged', async () => {
    const { id, app } = await mountProposal();
    await press('Принять');
    await press('Подтвердить своё участие');
    shows('✓ Аня');
    shows('○ Олег');
    app.partner({ type: 'MOOD_CONFIRM', id });
    app.partner({ type: 'MOOD_FEEDBACK', id, choice: 'different' });
    shows('Олег: попробуем другое');
    expect(button('Попробуем другое')).not.toBeSelected();
    await press('Повторим');
    expect(button('Повторим')).toBeSelected();
  });

  test('a proposal lapses with another mood', async () => {
    const { app } = await mountProposal();
    app.partner(feel('partner', 'Грустно'));
    expect(button('Принять')).toBeNull();
    await press('Обновить предложение');
    expect(onChoose).toHaveBeenCalledWith();
  });

  test('the daily prompt is dismissed by each for themselves', async () => {
    const day = moodDayStamp();
    const app = await mountScreen(<DailyMoodCard day={day} onChoose={onChoose} />);
    app.partner({ type: 'SUGGESTION_DISMISS', key: `mood-prompt:${day}` });
    await press('Выбрать настроение');
    expect(onChoose).toHaveBeenCalledWith();
    await press('Скрыть запрос настроя');
    expect(button('Выбрать настроение')).toBeNull();
  });
});

describe('bubbles', () => {
  test('a message that the server has refused is marked', async () => {
    const message = chatMessage();
    const items = [{ action: { type: 'MESSAGE', message }, error: 'Нет' } as OutboxItem];
    await mountScreen(<MessageText text="Привет" message={message} />, { sync: { items } });
    expect(screen.getByLabelText(/^Не удалось отправить сообщение/)).toBeOnTheScreen();
  });

  test.each([
    ['partner', 1],
    ['me', 0],
  ] as const)('only the reader takes a reaction back (message from %s)', async (from, actions) => {
    const name = from === 'me' ? 'Олег' : 'Ты';
    const message = chatMessage({ from, reactions: { me: ['🔥'], partner: ['🔥'] } });
    const app = await mountScreen(<MessageReactions message={message} />);
    await press(`${name}: 🔥`);
    expect(app.actions).toHaveLength(actions);
  });

  test('a wish on its way reads as it will when it has arrived', async () => {
    const state = pairState({ wishes: [wish({ imageKey: 'cabin' })] });
    await mountScreen(<SharedWishCard wish={{ sourceId: 'sea' }} message={chatMessage()} />, { state });
    shows('Выходные у моря');
    shows('Аня хочет это!');
  });

  test('a wish that is sent once more stays that of whoever wished it, also when it is deleted', async () => {
    const again = <SharedWishCard wish={{ sourceId: 'sea', title: 'Море' }} message={chatMessage()} />;
    const app = await mountScreen(again);
    shows('Пара хочет это!');
    app.partner({ type: 'WISH_SAVE', wish: wish() });
    shows('Олег хочет это!');
    app.partner({ type: 'WISH_DELETE', id: 'sea' });
    shows('Олег хочет это!');
  });

  test('a wish is changed from its message, which outlives it', async () => {
    const sent = { sourceId: 'sea', title: 'Море', description: 'Как было' };
    const viewer = <SharedWishViewer wish={sent} onClose={jest.fn()} onOpenDialogue={jest.fn()} />;
    const app = await mountScreen(viewer, { state: pairState({ wishes: [wish()] }), reducedMotion: true });
    await press('Изменить');
    fireEvent.changeText(await screen.findByLabelText('Описание желания'), 'В июне');
    await press('Сохранить');
    expect(app.state().wishes[0]?.description).toBe('В июне');
    app.dispatch({ type: 'WISH_DELETE', id: 'sea' });
    shows('Этого желания больше нет.');
    shows('Как было');
  });

  test('what is typed into a wish outlives its deletion by the partner', async () => {
    const sent = { sourceId: 'sea', title: 'Море', description: '' };
    const viewer = <SharedWishViewer wish={sent} onClose={jest.fn()} onOpenDialogue={jest.fn()} />;
    const app = await mountScreen(viewer, { state: pairState({ wishes: [wish()] }), reducedMotion: true });
    await press('Изменить');
    fireEvent.changeText(await screen.findByLabelText('Описание желания'), 'В июне');
    app.partner({ type: 'WISH_DELETE', id: 'sea' });
    await press('Сохранить');
    expect(app.state().wishes).toMatchObject([{ description: 'В июне' }]);
  });

  test('what is typed into a note outlives its deletion by the partner', async () => {
    const notes = [{ id: 'n', title: 'Список', text: '', color: '#403022' }];
    const sent = { sourceId: 'n', title: 'Список', nodes: [] };
    const app = await mountScreen(<SharedNoteViewer note={sent} messageId="m1" onClose={jest.fn()} />, {
      state: pairState({ notes }),
    });
    const data = JSON.stringify({ type: 'change', document: { title: 'Список дел', nodes: [] } });
    const page = await screen.findByTestId('web-view', { includeHiddenElements: true });
    fireEvent(page, 'message', { nativeEvent: { data } });
    await act(async () => app.partner({ type: 'NOTE_DELETE', id: 'n' }));
    expect(app.state().notes).toMatchObject([{ title: 'Список дел', visibility: 'private' }]);
    expect(screen.getByRole('heading', { name: 'Список' })).toBeOnTheScreen();
  });

  test('a note that is deleted while its draft is read is shown as it was sent', async () => {
    const notes = [{ id: 'n', title: 'Список', text: '', color: '#403022' }];
    const sent = { sourceId: 'n', title: 'Список', nodes: [] };
    const viewer = <SharedNoteViewer note={sent} messageId="m1" onClose={jest.fn()} />;
    const app = await mountScreen(<Opener>{viewer}</Opener>, { state: pairState({ notes }) });
    fireEvent.press(screen.getByRole('button', { name: 'Открыть' }));
    app.partner({ type: 'NOTE_DELETE', id: 'n' });
    expect(await screen.findByRole('heading', { name: 'Список' })).toBeOnTheScreen();
  });

  test('a note that has become private is read as it was sent', async () => {
    const secret = {
      id: 'n',
      title: 'Тайна',
      text: '',
      color: '#403022',
      visibility: 'private',
      owner: 'partner',
    } as const;
    const note = { sourceId: 'n', title: 'Список', nodes: [] };
    await mountScreen(<SharedNoteViewer note={note} messageId="m1" onClose={jest.fn()} />, {
      state: pairState({ notes: [secret] }),
    });
    shows('Список');
    expect(screen.queryByText('Тайна')).toBeNull();
  });
});
