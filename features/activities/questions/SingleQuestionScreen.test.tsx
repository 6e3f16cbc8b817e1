/*
 * Mounts the question screen on a prepared pair state, types and presses as the reader, and lets
 * the partner act through `app.partner`. The results are read from the screen, the store, the
 * queued actions and the drafts on the device. Where the connection matters, `slowLine` wraps the
 * screen: `line.change` sets the queue and its phase by hand, and `app.serverSays` brings in the
 * server's state. Most sessions get ids chosen by the test, so that draft keys and the session an
 * answer lands in can be told in advance.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { alone } from '@/cloud/testing/accountSnapshot';
import type { PoolQuestion } from '@/domain/activities/questionCategories';
import { dayStamp, formatLocal } from '@/domain/base/localTime';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { catalogueQuestion, questionDraftKey } from '@/domain/recommendation/questionPool';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { Wish } from '@/domain/records/wishes';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import { OpenDialogueMessage } from '@/host/tabs/openDialogueMessage';
import { mountScreen } from '@/host/testing/mountScreen';
import { queued, slowLine } from '@/host/testing/slowLine';
import { KEPT_ANSWER } from '@/store/sessions/arrivedAnswer';
import { pairState } from '@/store/testing/pairState';
import { ActivityTripletContext } from './activityTripletContext';
import { newQuestionSession, newQuestionSessionId } from './questionSession';
import { SingleQuestionScreen } from './SingleQuestionScreen';

/**
 * The id is also the card's id: answers are stored under `trip`, and drafts of a session under
 * `draft:session:<session id>:trip`.
 */
const question: PoolQuestion = {
  id: 'trip',
  prompt: 'Куда поедем?',
  category: 'plans',
  sourceGameId: 'trip',
};
const asking = (fields: Partial<PoolQuestion> = {}) => (
  <SingleQuestionScreen question={{ ...question, ...fields }} onClose={() => {}} />
);

/**
 * Throws when there is no such field, so each use also checks that the card still takes an answer.
 * Tests that expect no field query for it instead.
 */
const field = () => screen.getByLabelText('Твой ответ');
const button = (name: string) => screen.getByRole('button', { name });
async function answer(text: string) {
  fireEvent.changeText(field(), text);
  // Looked up once, before the presses, because the button may be gone after the first.
  const send = button('Отправить ответ');
  // An impatient finger.
  await act(async () => {
    // Both presses fall into one `act`, so the second comes before the screen has rendered the
    // result of the first. Tests that count queued actions thereby also check that a double tap
    // sends once.
    fireEvent.press(send);
    fireEvent.press(send);
  });
}

type App = Awaited<ReturnType<typeof mountScreen>>;
function partnerAnswers(app: App, id: string, text: string) {
  // Built from the shared `question`, so this helper suits only tests that ask `trip`. The start
  // has to come before the answer, which finds its session by id. The id may also be that of a
  // session she already has; then his answer joins hers.
  const session = newQuestionSession(app.state(), { question, activityKind: 'question' }, id, Date.now());
  app.partner({ type: 'SCENARIO_START', session });
  app.partner({ type: 'SCENARIO_ANSWER', id, cardId: question.id, person: 'partner', answer: text });
}

/** Whether any text or label holds it, hidden ones included. */
const isAnywhere = (text: string) =>
  screen.UNSAFE_root.findAll(({ props }) =>
    Object.values(props).some((value) => typeof value === 'string' && value.includes(text)),
  ).length > 0;

test('who answers first waits, and then sees both', async () => {
  const openMessage = jest.fn();
  const app = await mountScreen(<OpenDialogueMessage value={openMessage}>{asking()}</OpenDialogueMessage>);
  // The trailing space is there on purpose: the stored answer below is expected without it.
  await answer('К морю ');
  const [session] = app.state().scenarioSessions;
  // Two presses, yet one start and one answer, in this order.
  expect(queued(app.actions).map(({ action }) => action.type)).toEqual(['SCENARIO_START', 'SCENARIO_ANSWER']);
  expect(session?.answers).toEqual({ trip: { me: 'К морю' } });
  expect(screen.getByText('Олег увидит твой ответ, когда напишет свой')).toBeOnTheScreen();
  // A draft may lie under the question's key from before there was a session, or under the
  // session's key. After the answer both must be empty, or the sent text could come back as a
  // draft.
  for (const key of [questionDraftKey(question), `session:${session?.id}:trip`]) {
    expect(app.deviceValues.get(`draft:${key}`)).toBeNull();
  }
  fireEvent.press(button('Открыть диалог'));
  expect(openMessage).toHaveBeenCalledWith(app.state().messages.at(-1)?.id);

  // He answers in her session, by its id, and that opens both answers without any further step of
  // hers.
  partnerAnswers(app, session?.id as string, 'В горы');
  expect(screen.getByText('В горы')).toBeOnTheScreen();
  expect(button('Дальше')).toBeEnabled();
});

test('who answers something for adults learns who sees it, whatever the partner has set', async () => {
  const state = pairState({ profileAges: { me: 'adult', partner: 'unknown' } });
  const app = await mountScreen(asking({ category: 'sex' }), { state });
  await answer('К морю');
  const told = 'Олег увидит твой ответ, когда напишет свой. 18+ видят те, у кого это включено в профиле.';
  // The note has to read the same for either choice. If it changed, it would tell her what he has
  // set in his profile.
  for (const choice of ['blocked', 'allowed'] as const) {
    app.partner({ type: 'SPARK_ADULT', person: 'partner', choice });
    expect(screen.getByText(told)).toBeOnTheScreen();
  }
});

test('an answer that arrives while the person writes stays hidden, keeps their draft and gets theirs', async () => {
  const app = await mountScreen(asking());
  fireEvent.changeText(field(), 'К мо');
  partnerAnswers(app, 'his', 'В горы');
  expect(screen.getByLabelText('Олег. Ответ скрыт')).toBeOnTheScreen();
  // A search by visible text alone would miss a label or another prop that gives the answer away,
  // hence the search through the props of the whole tree.
  expect(isAnywhere('В горы')).toBe(false);
  expect(field()).toHaveDisplayValue('К мо');

  await answer('К морю');
  // Her answer goes into the session he began. A second id in this list would mean that the two
  // wait for each other in separate sessions.
  expect(app.state().scenarioSessions.map(({ id }) => id)).toEqual(['his']);
  expect(isAnywhere('В горы')).toBe(true);
  expect(app.toasts).toEqual(['Оба ответа уже в чате']);
});

test('two who answer before either has heard of the other meet in one session', async () => {
  const app = await mountScreen(asking());
  // Where he lives it is tomorrow already.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 86_400_000);
  // Computed with the clock 86 400 000 ms, one day, ahead. It still has to equal the id that her
  // own answer gets below; if the day were part of it, there would be two sessions and neither
  // would open.
  const his = newQuestionSessionId(app.state(), { question, activityKind: 'question' }, Date.now());
  // Restored before she answers, so that only his id is made under tomorrow's date.
  clock.mockRestore();
  await answer('К морю');
  partnerAnswers(app, his, 'В горы');
  expect(app.state().scenarioSessions).toHaveLength(1);
  expect(screen.getByText('В горы')).toBeOnTheScreen();
});

test('what is half written stays when the partner answers another material that asks the same', async () => {
  // Two materials with different ids that count as the same question. She has the first on her
  // screen, and he answers the second.
  const [hers, his] = ['01', '02'].map((place) =>
    catalogueQuestion(`content-hot-roles-${place}-opening`),
  ) as [PoolQuestion, PoolQuestion];
  // Both are adults and both have allowed it, so neither age nor consent closes the card.
  const state = pairState({
    profileAges: { me: 'adult', partner: 'adult' },
    activitySpark: { adult: { me: 'allowed', partner: 'allowed' }, recent: { me: [], partner: [] } },
  });
  const app = await mountScreen(asking(hers), { state });
  fireEvent.changeText(field(), 'Капитан');
  const asked = { question: his, activityKind: 'question' } as const;
  app.partner({ type: 'SCENARIO_START', session: newQuestionSession(state, asked, 'his', Date.now()) });
  app.partner({ type: 'SCENARIO_ANSWER', id: 'his', cardId: his.id, person: 'partner', answer: 'Боцман' });
  expect(screen.getByLabelText('Олег. Ответ скрыт')).toBeOnTheScreen();
  expect(field()).toHaveDisplayValue('Капитан');
  await answer('Капитан');
  expect(screen.getByText('Боцман')).toBeOnTheScreen();
  // Her answer was typed under another card id and still landed in his session.
  expect(app.state().scenarioSessions).toHaveLength(1);
});

test('what was sent to where the partner waited is not in the field when the question comes up again', async () => {
  const yesterday = Date.now() - 86_400_000;
  const asked = { question, activityKind: 'question' } as const;
  // Both were started yesterday. `his` will hold the two answers, while `hers` stays empty
  // although a draft is stored under its key.
  const [hers, his] = ['hers', 'his'].map((id) => newQuestionSession(pairState(), asked, id, yesterday));
  const both = { ...his, answers: { trip: { me: 'К морю', partner: 'В горы' } }, endedAt: yesterday + 1 };
  const state = pairState({ scenarioSessions: [both, hers] as ScenarioSession[] });
  // She had closed the card before it arrived.
  await mountScreen(asking(), { state, deviceValues: { 'draft:session:hers:trip': 'К морю' } });
  // The stored draft equals the answer that `his` already holds. Offering it again would look as
  // if it had never been sent.
  expect(field()).toHaveDisplayValue('');
});

test('an answer opens on her card also when it has gone to where the partner waited', async () => {
  const asked = { question, activityKind: 'question' } as const;
  // The same question under two kinds of id, one of the question itself and one of a day's task.
  const [hers, his] = ['question:trip', 'daily:2026-02-14:trip'].map((id) =>
    newQuestionSession(pairState(), asked, id, Date.now()),
  );
  const waiting = pairState({
    scenarioSessions: [{ ...hers, answers: { trip: { me: 'К морю' } } }] as ScenarioSession[],
  });
  // What the server makes of it: her first answer now stands beside his in the other session, and
  // in `met` her own session is empty again.
  const both = { ...his, answers: { trip: { me: 'К морю', partner: 'В горы' } }, endedAt: Date.now() };
  const met = pairState({ scenarioSessions: [both, hers] as ScenarioSession[] });
  const line = slowLine(waiting);
  const app = await mountScreen(line.over(asking()), { state: waiting });
  fireEvent.press(button('Изменить ответ'));
  await answer('К тёплому морю');
  // Her change is still queued when the server's state arrives.
  await line.change({ items: queued(app.actions), phase: 'offline' });
  app.serverSays(met);
  await line.change({ items: [], phase: 'ready', confirmedState: met });
  // `queryByText` gives null for a text that isn't there, so this one line demands both answers.
  // Hers is the old one: the change came too late, and the text of `KEPT_ANSWER` tells her so.
  expect([screen.queryByText('К морю'), screen.queryByText('В горы')]).not.toContain(null);
  expect(screen.getByText(KEPT_ANSWER)).toBeOnTheScreen();
});

test('the task of the day is asked anew, also where both have answered it long ago and begun it twice', async () => {
  const daily = catalogueQuestion('content-daily-wants-01') as PoolQuestion;
  const past = Date.now() - 300 * 86_400_000;
  // One session is finished, the other was begun and never answered. Neither may stand in for
  // today's task, the first by showing its answers and the second by being taken up again.
  const [met, left] = ['hers', 'question:his'].map((id) =>
    newQuestionSession(pairState(), { question: daily, activityKind: 'question' }, id, past),
  );
  const both = { ...met, answers: { [daily.id]: { me: 'Сон', partner: 'Чай' } }, endedAt: past + 1 };
  const state = pairState({ scenarioSessions: [both, left] as ScenarioSession[] });
  const taskDay = dayStamp(Date.now());
  // `taskDay` is what sets this apart from asking the same question on its own. That `field()`
  // finds something already shows that the old answers aren't on display.
  await mountScreen(<SingleQuestionScreen {...{ question: daily, taskDay }} onClose={() => {}} />, { state });
  expect(field()).toHaveDisplayValue('');
});

test('an answer that waits is found again on another day, with its day, and can be changed', async () => {
  const yesterday = Date.now() - 86_400_000;
  const session = newQuestionSession(pairState(), { question, activityKind: 'question' }, 'hers', yesterday);
  const waiting = { ...session, answers: { trip: { me: 'К морю' } } };
  const app = await mountScreen(asking(), { state: pairState({ scenarioSessions: [waiting] }) });
  const day = formatLocal(yesterday, { day: 'numeric', month: 'long' });
  expect(screen.getByText(`Аня · ${day}`)).toBeOnTheScreen();
  // An answer that waits takes the place of the field until she asks to change it.
  expect(screen.queryByLabelText('Твой ответ')).toBeNull();

  fireEvent.press(button('Изменить ответ'));
  expect(field()).toHaveDisplayValue('К морю');
  await answer('К тёплому морю');
  // The list still has one entry: a change replaces the answer in its session and starts no other.
  expect(app.state().scenarioSessions.map(({ answers }) => answers)).toEqual([
    { trip: { me: 'К тёплому морю' } },
  ]);
  expect(screen.getByText('К тёплому морю')).toBeOnTheScreen();

  fireEvent.press(button('Изменить ответ'));
  fireEvent.press(button('Оставить прежний ответ'));
  expect(screen.getByText('К тёплому морю')).toBeOnTheScreen();
  partnerAnswers(app, 'hers', 'В горы');
  // Once he has answered too, hers is open to him and can no longer be changed.
  expect(screen.queryByText('Изменить ответ')).toBeNull();
});

test('a change that came later than one on another phone of theirs can be made again', async () => {
  const session = newQuestionSession(pairState(), { question, activityKind: 'question' }, 'hers', Date.now());
  // The same session throughout, differing only in her answer, as two phones of one person would
  // see it.
  const withAnswer = (text: string) =>
    pairState({ scenarioSessions: [{ ...session, answers: { trip: { me: text } } }] });
  const line = slowLine(withAnswer('К морю'));
  const app = await mountScreen(line.over(asking()), { state: withAnswer('К морю') });
  fireEvent.press(button('Изменить ответ'));
  await answer('К тёплому морю');
  await line.change({ items: queued(app.actions), phase: 'offline' });
  app.serverSays(withAnswer('К озеру'));
  // The queue is empty, but the confirmed state holds the other phone's text: her change has lost.
  await line.change({ items: [], phase: 'ready', confirmedState: withAnswer('К озеру') });
  expect(screen.getByText('К озеру')).toBeOnTheScreen();
  fireEvent.press(button('Изменить ответ'));
  // The field offers the text that lost, not the answer shown above it, so she needn't type it
  // again.
  expect(field()).toHaveDisplayValue('К тёплому морю');
  await answer('К тёплому морю');
  // One action for the first change and one for the second. The repeat mustn't be dropped for
  // having the same text.
  expect(queued(app.actions)).toHaveLength(2);
});

test('whoever rewords an answer that they have taken back on another phone can give it anew', async () => {
  const asked = { question, activityKind: 'question' } as const;
  const session = newQuestionSession(pairState(), asked, 'hers', Date.now());
  const waiting = pairState({ scenarioSessions: [{ ...session, answers: { trip: { me: 'К морю' } } }] });
  // One second ahead, so that taking the answer back counts as later than the change she makes
  // below.
  const changedAt = { trip: { me: Date.now() + 1000 } };
  const taken = pairState({ scenarioSessions: [{ ...session, changedAt }] });
  const line = slowLine(waiting);
  const app = await mountScreen(line.over(asking()), { state: waiting });
  fireEvent.press(button('Изменить ответ'));
  await answer('К тёплому морю');
  await line.change({ items: queued(app.actions), phase: 'offline' });
  app.serverSays(taken);
  await line.change({ items: [], phase: 'ready', confirmedState: taken });
  // No press on the change button is needed here: with the answer gone the card asks anew, and the
  // reworded text is already in the field.
  expect(field()).toHaveDisplayValue('К тёплому морю');
  await answer('К тёплому морю');
  expect(app.state().scenarioSessions[0]?.answers).toEqual({ trip: { me: 'К тёплому морю' } });
});

test('what was typed in the place of an answer that waits is still there when the card had to close', async () => {
  const session = newQuestionSession(pairState(), { question, activityKind: 'question' }, 'hers', Date.now());
  const waiting = { ...session, answers: { trip: { me: 'К морю' } } };
  const state = pairState({ scenarioSessions: [waiting] });
  const app = await mountScreen(asking(), { state });
  fireEvent.press(button('Изменить ответ'));
  fireEvent.changeText(field(), 'К тёпл');
  screen.unmount();
  const draft = 'draft:session:hers:trip';
  // The second mount gets only what the first one wrote to the device. If nothing was written, the
  // empty string is passed on and the last check fails.
  await mountScreen(asking(), { state, deviceValues: { [draft]: app.deviceValues.get(draft) ?? '' } });
  // The draft doesn't push the waiting answer aside; it shows up only when she goes back to
  // changing it.
  fireEvent.press(button('Изменить ответ'));
  expect(field()).toHaveDisplayValue('К тёпл');
});

test("whoever answers late reads of which day the partner's answer is", async () => {
  const yesterday = Date.now() - 86_400_000;
  const session = newQuestionSession(pairState(), { question, activityKind: 'question' }, 'his', yesterday);
  const waiting = { ...session, answers: { trip: { partner: 'В горы' } } };
  await mountScreen(asking(), { state: pairState({ scenarioSessions: [waiting] }) });
  const day = formatLocal(yesterday, { day: 'numeric', month: 'long' });
  // The day belongs to the label of the hidden reply, so she learns how old it is before it opens.
  expect(screen.getByLabelText(`Олег · ${day}. Ответ скрыт`)).toBeOnTheScreen();
});

test("today's answer stays under the fingers while the partner answers yesterday's card", async () => {
  const daily = catalogueQuestion('check-in-question-10') as PoolQuestion;
  const asked = { question: daily, activityKind: 'question' } as const;
  // Two sessions of one question: yesterday's, where her answer waits for his, and today's, begun
  // but empty. Because of today's, the card has a field and doesn't show yesterday's answer.
  const session = newQuestionSession(pairState(), asked, 'yesterday', Date.now() - 86_400_000);
  const waiting = { ...session, answers: { [daily.id]: { me: 'Гречкой' } } };
  // He has begun today's as well, and his answer is still on its way.
  const begun = newQuestionSession(pairState(), asked, 'question:today', Date.now());
  const app = await mountScreen(asking(daily), { state: pairState({ scenarioSessions: [waiting, begun] }) });
  fireEvent.changeText(field(), 'Пиц');
  // Goes to yesterday's session by its id and completes it while she is typing. The card mustn't
  // jump there and take her half-written text away.
  app.partner({
    type: 'SCENARIO_ANSWER',
    id: 'yesterday',
    cardId: daily.id,
    person: 'partner',
    answer: 'Супом',
  });
  expect(field()).toHaveDisplayValue('Пиц');
  await answer('Пиццей');
  // Each answer stays with its day: his completes yesterday's pair, and hers for today is alone in
  // the second session.
  expect(app.state().scenarioSessions.map(({ answers }) => answers[daily.id])).toEqual([
    { me: 'Гречкой', partner: 'Супом' },
    { me: 'Пиццей' },
  ]);
});

test('whoever was left does not open the answer of who has left', async () => {
  const session = {
    ...newQuestionSession(pairState(), { question, activityKind: 'question' }, 'his', Date.now()),
    answers: { trip: { partner: 'В горы' } },
  };
  // `alone` is the account of someone without a partner, while the session he left behind is still
  // in the state.
  const app = await mountScreen(asking(), {
    state: pairState({ scenarioSessions: [session] }),
    account: alone,
  });
  await answer('К морю');
  expect(isAnywhere('В горы')).toBe(false);
  // The old session is untouched and hers is a new one. Had she joined his, both answers would be
  // there and his would open.
  expect(app.state().scenarioSessions.map(({ answers }) => answers)).toEqual([
    session.answers,
    { trip: { me: 'К морю' } },
  ]);
});

test('an answer that the disk refuses stays, and only under its session', async () => {
  const line = slowLine(pairState());
  // The context fixes the id of the session to come, so the key of its draft is known in advance:
  // `draft:session:planned:trip`.
  const app = await mountScreen(
    line.over(
      <ActivityTripletContext value={{ sessionIdFor: () => 'planned' }}>{asking()}</ActivityTripletContext>,
    ),
  );
  await answer('К морю');
  await line.change({ items: queued(app.actions), phase: 'offline' });
  // Under the card, and in the notice.
  expect(screen.getAllByText('Отправится, когда появится связь')).toHaveLength(2);
  // The same items, now with an error and the line blocked. The text has to stay on the screen and
  // on the device.
  await line.change({
    items: queued(app.actions).map((item) => ({ ...item, error: 'REFUSED' })),
    phase: 'blocked',
  });
  expect(screen.getByText('Не удалось сохранить ответ. Он остался здесь.')).toBeOnTheScreen();
  expect(screen.getByText('К морю')).toBeOnTheScreen();
  expect(app.deviceValues.get('draft:session:planned:trip')).toBe('К морю');
  // Kept under the session only. A second copy under the question's key would outlive the answer
  // and turn up when the question is asked again.
  expect(app.deviceValues.get(`draft:${questionDraftKey(question)}`)).toBeNull();

  fireEvent.press(button('Повторить'));
  expect(line.retry).toHaveBeenCalled();
  await line.change({ items: [], phase: 'ready', confirmedState: app.state() });
  expect(button('Открыть диалог')).toBeOnTheScreen();
  // Still the start and the answer from the first attempt: the retry is left to the line and
  // queues nothing new.
  expect(queued(app.actions)).toHaveLength(2);
});

test('an answer that is refused for good names the reason, and can be given anew', async () => {
  const line = slowLine(pairState());
  const app = await mountScreen(line.over(asking()));
  await answer('К морю');
  // Unlike the refusal in the test before, this error names a reason, and the card offers a change
  // instead of a repeat.
  const items = queued(app.actions).map((item) => ({ ...item, error: 'TOO_LARGE' }));
  await line.change({ items });
  expect(
    screen.getByText('Не удалось сохранить ответ. Слишком большое: сервер это не принимает.'),
  ).toBeOnTheScreen();
  fireEvent.press(button('Изменить ответ'));
  // The last item is the answer, since the start was queued before it. The refused answer has to
  // leave the queue before another can take its place.
  expect(line.discard).toHaveBeenCalledWith(items.at(-1)?.id);
});

test('a skipped question opens nothing', async () => {
  // Both have an entry, which would otherwise open the card. Hers is the text of a skip, and that
  // keeps his closed.
  const session = {
    ...newQuestionSession(pairState(), { question, activityKind: 'question' }, 'his', Date.now()),
    answers: { trip: { me: 'Вопрос пропущен.', partner: 'В горы' } },
  };
  await mountScreen(<SingleQuestionScreen question={question} sessionId="his" onClose={() => {}} />, {
    state: pairState({ scenarioSessions: [session] }),
  });
  expect(screen.getByText('Вопрос пропущен. Ответы остаются скрытыми.')).toBeOnTheScreen();
  expect(isAnywhere('В горы')).toBe(false);
  expect(button('Готово')).toBeOnTheScreen();
});

test('a card for the partner is done with one answer', async () => {
  const app = await mountScreen(asking({ interaction: 'one-way' }));
  // He isn't told that it was a task, and so the message checked below carries just her text.
  expect(screen.getByText('Олег не узнает, что это было задание.')).toBeOnTheScreen();
  await answer('Ты чудо');
  expect(app.state().messages.at(-1)).toMatchObject({ from: 'me', text: 'Ты чудо' });
  expect(app.toasts).toEqual(['Действие выполнено']);
  expect(button('Готово')).toBeOnTheScreen();
});

test('the third answer of a day is celebrated, and no other', async () => {
  // The screen stays mounted through the loop and only gets another question each time, so a
  // celebration that didn't end would show up in the fourth round. The comparison holds in both
  // directions: it must appear for `third` and be absent for the other three.
  await mountScreen(asking(), { state: pairState({ rewardCounts: { [RUBY_VERSION]: 1 } }) });
  for (const id of ['first', 'second', 'third', 'fourth']) {
    screen.rerender(asking({ id, sourceGameId: id }));
    await answer('Да');
    expect(screen.queryByText('Бонус за сегодня!') !== null).toBe(id === 'third');
  }
});

test('an answer becomes a wish, and a second try keeps what the partner has added to it', async () => {
  const app = await mountScreen(asking({ saveAnswerAsWish: true }), { reducedMotion: true });
  // Nothing has been typed yet, so there is no text to make a wish of.
  expect(button('Добавить в желания')).toBeDisabled();
  await answer('К морю');
  const press = (name: string) => act(async () => fireEvent.press(button(name)));
  await press('Добавить в желания');
  await press('Сохранить');
  expect(app.state().wishes).toMatchObject([{ title: 'К морю', author: 'me' }]);

  await press('Добавить в желания');
  const [wish] = app.state().wishes as [Wish];
  // He changes the wish while her editor is open with the older copy.
  app.partner({ type: 'WISH_SAVE', wish: { ...wish, description: 'В Сочи, осенью' } });
  fireEvent.changeText(screen.getByLabelText('Название желания'), 'К тёплому морю');
  await press('Сохранить');
  // She touched only the title, so only the title may be written. Saving her whole copy would wipe
  // out his description. One entry also shows that the second try edited the first wish.
  expect(app.state().wishes).toMatchObject([{ title: 'К тёплому морю', description: 'В Сочи, осенью' }]);
});

test('while an answer is being changed, a wish is made of the new one', async () => {
  await mountScreen(asking({ saveAnswerAsWish: true }), { reducedMotion: true });
  await answer('К морю');
  fireEvent.press(button('Изменить ответ'));
  const field = screen.getByLabelText('Твой ответ');
  // "К морю" is still her given answer here, but during a change the field decides, and a blank
  // one leaves nothing to save.
  fireEvent.changeText(field, ' ');
  expect(button('Добавить в желания')).toBeDisabled();
  fireEvent.changeText(field, 'В горы');
  await act(async () => fireEvent.press(button('Добавить в желания')));
  expect(screen.getByLabelText('Название желания').props.value).toBe('В горы');
});

test('what is not meant for the reader stays closed', async () => {
  // Her consent is given and `adultApproved` is passed, yet the age of a minor outweighs both.
  const state = pairState({
    profileAges: { me: 'minor', partner: 'adult' },
    activitySpark: { adult: { me: 'allowed', partner: 'allowed' }, recent: { me: [], partner: [] } },
  });
  await mountScreen(
    <SingleQuestionScreen question={{ ...question, category: 'sex' }} adultApproved onClose={() => {}} />,
    { state },
  );
  expect(screen.getByText('Контент 18+ доступен с 18 лет.')).toBeOnTheScreen();
  // The prompt mustn't be rendered at all; the notice takes its place.
  expect(screen.queryByText(question.prompt)).toBeNull();

  // Any material meant for a male respondent will do. It isn't for her, and the card says no more
  // than that it is unavailable.
  const forHim = catalogueMaterials.find(({ respondentGender }) => respondentGender === 'male');
  screen.rerender(asking(catalogueQuestion(forHim?.id as string)));
  expect(screen.getByText('Эта карточка недоступна.')).toBeOnTheScreen();
});

test('a card for adults that was made for the pair is one in the dialogue, too', async () => {
  const state = pairState({ profileAges: { me: 'adult', partner: 'adult' } });
  // An id of its own rather than one from the catalogue, so the mark for adults has to come from
  // the category `flirt`.
  const app = await mountScreen(asking({ id: 'ai-1', category: 'flirt' }), { state, reducedMotion: true });
  await act(async () => fireEvent.press(button('Меню активности')));
  await act(async () => fireEvent.press(screen.getByRole('menuitem', { name: 'Поделиться' })));
  fireEvent.press(await screen.findByRole('button', { name: 'В наш диалог' }));
  // The message is sent only some time after the press, hence the wait. The `adult` flag must
  // travel with it, or the dialogue would treat the prompt as any other text.
  await waitFor(() => expect(app.state().messages).toMatchObject([{ text: question.prompt, adult: true }]));
});
