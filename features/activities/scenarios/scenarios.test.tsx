/*
 * Mounts a material's screen or the scenario runner with a prepared state, uses the visible
 * controls as `me`, and compares the texts on the screen, the stored state and the drafts on the
 * device. The partner acts through `app.partner`, and the server's state arrives through
 * `app.serverSays`. Tests about saving put the runner on a `slowLine`, whose queue they move on by
 * hand, so each phase between sending and confirming can be looked at separately.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { PoolQuestion } from '@/domain/activities/questionCategories';
import { localClock } from '@/domain/base/localTime';
import { catalogueMaterial, catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import type { ScenarioSession } from '@/domain/records/sessions';
import { newQuestionSession } from '@/features/activities/questions/questionSession';
import { mountScreen } from '@/host/testing/mountScreen';
import { queued, slowLine } from '@/host/testing/slowLine';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { pairState } from '@/store/testing/pairState';
import { CatalogueActivityScreen } from './CatalogueActivityScreen';
import { ScenarioRunner } from './ScenarioRunner';

const onClose = () => {};
/**
 * Part of a text is enough for a match. `queryAllByText` returns an empty list where nothing
 * matches and doesn't throw, so the same helper serves to check that something is absent.
 */
const shows = (text: string) => screen.queryAllByText(text, { exact: false }).length > 0;
/**
 * Both presses go to the element found beforehand and lie within one `act`, so the second comes
 * before React has flushed the updates of the first. A button that acted on both would, for
 * example, leave two sessions in 'starts a scenario once'.
 */
async function pressTwice(name: string, role = 'button') {
  const found = screen.getByRole(role, { name });
  await act(async () => {
    fireEvent.press(found);
    fireEvent.press(found);
  });
}
async function answer(text: string) {
  fireEvent.changeText(screen.getByLabelText('Твой ответ'), text);
  await pressTwice('Отправить ответ');
}

/**
 * «Горы» is the partner's answer, so seeing it on the screen is the sign that a step has been
 * revealed.
 */
const both = { me: 'Море', partner: 'Горы' };
const agreement = {
  id: 'c',
  prompt: 'Итак',
  agreement: true,
  options: ['Подтверждаю', 'Нужно обсудить ещё'],
};
const cards = [{ id: 'a', prompt: 'Куда?' }, { id: 'b', prompt: 'Когда?' }, agreement];
/**
 * `fields` is spread last and replaces the defaults, even `id` or `cards`. Without it the session
 * stands at its first step and has no answers.
 */
const stateWith = (fields: Partial<ScenarioSession>) =>
  pairState({
    scenarioSessions: [
      { id: 's1', gameId: 'trip', title: 'Отпуск', createdAt: 1, cards, index: 0, answers: {}, ...fields },
    ],
  });
const runner = (step?: string) => <ScenarioRunner id="s1" requestedStep={step} onClose={onClose} />;

test("yesterday's question of the partner opens with the answer, and stays open", async () => {
  const id = 'content-daily-wants-01';
  const question = catalogueQuestion(id);
  if (!question) throw new Error('No such question');
  const asked = { question, activityKind: 'question' } as const;
  // A day has 86 400 000 milliseconds, so the session was begun 24 hours ago.
  const yesterday = Date.now() - 86_400_000;
  const session = newQuestionSession(pairState(), asked, 'his', yesterday);
  const state = pairState({ scenarioSessions: [{ ...session, answers: { [id]: { partner: 'Горы' } } }] });
  const material = catalogueMaterial(id) as IndexedMaterial;
  const app = await mountScreen(<CatalogueActivityScreen material={material} onClose={onClose} />, { state });
  await answer('Море');
  // The list must have exactly one entry: the answer has joined the partner's in the existing
  // session and hasn't begun a second one.
  expect(app.state().scenarioSessions.map(({ answers }) => answers[id])).toEqual([both]);
  expect([shows('Море'), shows('Горы')]).toEqual([true, true]);
});

test('what was answered as the task of the day waits among the favourites, too', async () => {
  const id = 'content-daily-wants-01';
  const asked = { question: catalogueQuestion(id) as PoolQuestion, activityKind: 'question' } as const;
  const begun = (sessionId: string) =>
    newQuestionSession(pairState(), asked, sessionId, Date.now() - 86_400_000);
  const task = { ...begun('task'), taskDay: '2026-02-13', answers: { [id]: { me: 'Море' } } };
  // An earlier answer was taken back.
  const state = pairState({ scenarioSessions: [begun('empty'), task] });
  const material = catalogueMaterial(id) as IndexedMaterial;
  // The screen gets neither a day nor a session's id. It has to find the answered task by itself,
  // although a session of the same question without answers is stored before it.
  await mountScreen(<CatalogueActivityScreen material={material} onClose={onClose} />, { state });
  expect(shows('Море')).toBe(true);
});

test('whoever was called away from a scenario learns that the partner has ended it meanwhile', async () => {
  const material = catalogueMaterials.find(
    (each) => each.format === 'scenario' && !each.date && !materialAdult(each),
  ) as IndexedMaterial;
  const shown = <CatalogueActivityScreen material={material} onClose={onClose} />;
  // The session keeps the cards of `stateWith`; the changed `gameId` is what ties it to the
  // material.
  const session = { ...stateWith({}).scenarioSessions[0], gameId: material.id } as ScenarioSession;
  await mountScreen(shown, { state: pairState({ scenarioSessions: [session] }) });
  fireEvent.changeText(screen.getByLabelText('Твой ответ'), 'Море');
  // The functions returned here are kept across the unmount and called before the next mount. That
  // mount is given the session as already ended and cancelled, and must still show its skipped
  // step rather than a fresh start.
  const ways = await act(async () => coveringWindows.putAway(true));
  screen.unmount();
  for (const back of ways) back();

  const ended = { ...session, endedAt: 2, cancelledAt: 2, skippedSteps: { a: ['partner' as const] } };
  await mountScreen(shown, { state: pairState({ scenarioSessions: [ended] }) });
  expect(shows('Ответы остаются скрытыми.')).toBe(true);
});

describe('the runner', () => {
  // The test of the surprise switches to fake timers. Without this reset, the tests after it would
  // run on them too.
  afterEach(() => jest.useRealTimers());

  // Unless the third entry says otherwise, the session stands at `b`, and both have answered `a`.
  // An unknown step shows the first card, because `scenarioStep` raises the -1 of `findIndex` to
  // 0. In the last row the runner still asks for `s1`, which the state doesn't contain.
  test.each([
    ['a', 'Продолжить сценарий'],
    ['unknown', 'Горы'],
    ['b', 'Этот шаг ещё не открыт.', { index: 0 }],
    ['c', 'Готово'],
    ['a', 'Ответы остаются скрытыми.', { skippedSteps: { a: ['partner'] } }],
    ['a', 'Эта сессия недоступна.', { id: 'another' }],
  ] as [string, string, Partial<ScenarioSession>?][])(
    'asked for step %s, shows "%s"',
    async (...[step, text, fields]) => {
      await mountScreen(runner(step), { state: stateWith({ index: 1, answers: { a: both }, ...fields }) });
      expect(shows(text)).toBe(true);
      // The partner's answer is in the state in every row, but only the two rows that show `a` as
      // revealed may display it.
      expect(shows('Горы')).toBe(['Продолжить сценарий', 'Горы'].includes(text));
      expect(screen.queryByLabelText(/^(Твой ответ|Формулировка договорённости)$/)).toBeNull();
    },
  );

  test('opens a surprise when its time comes', async () => {
    jest.useFakeTimers();
    // The clock is read after the fake timers are on, so `revealAt` and the advanced time share
    // one base, and 90 seconds reach it exactly. Both answers are there already, which leaves the
    // time as the only thing that holds the step back.
    const revealAt = Date.now() + 90_000;
    await mountScreen(runner(), { state: stateWith({ revealAt, answers: { a: both } }) });
    expect([shows(`Откроется в ${localClock(revealAt)},`), shows('Горы')]).toEqual([true, false]);
    act(() => jest.advanceTimersByTime(90_000));
    expect(shows('Горы')).toBe(true);
  });

  test('says of a scenario for adults who sees it, whatever the partner has set', async () => {
    const { scenarioSessions } = stateWith({ questionCategory: 'sex', answers: { a: { me: 'Море' } } });
    const state = pairState({ scenarioSessions, profileAges: { me: 'adult' } });
    const app = await mountScreen(runner(), { state });
    // The sentence has to be the same after both choices, so it tells `me` nothing about what the
    // partner has set.
    for (const choice of ['blocked', 'allowed'] as const) {
      app.partner({ type: 'SPARK_ADULT', person: 'partner', choice });
      expect(shows('Ждём ответ партнёра. 18+ видят те, у кого это включено в профиле.')).toBe(true);
    }
  });

  test('holds the end back while the last answer has failed, and keeps the draft until it is saved', async () => {
    // With a single card, the answer that `me` gives is the last one missing in the whole session.
    const state = stateWith({ cards: cards.slice(0, 1), answers: { a: { partner: 'Горы' } } });
    const line = slowLine(state);
    const app = await mountScreen(line.over(runner()), { state });
    await answer('Море ');
    expect(queued(app.actions)).toHaveLength(1);

    // The refused item stays in the queue and carries an error. The partner's answer must remain
    // hidden, as the own one isn't saved yet.
    const refused = queued(app.actions).map((item) => ({ ...item, error: 'REFUSED' }));
    await line.change({ items: refused, phase: 'blocked' });
    expect([shows('Не удалось сохранить ответ.'), shows('Горы')]).toEqual([true, false]);
    // The space at the end shows that the draft is kept just as it was typed.
    expect(app.deviceValues.get('draft:session:s1:a')).toBe('Море ');

    // An empty queue together with a confirmed state that holds the answer counts as saved. Only
    // now may the answers open and the draft go.
    await line.change({ items: [], phase: 'ready', confirmedState: app.state() });
    expect([shows('Не удалось сохранить ответ.'), shows('Горы')]).toEqual([false, true]);
    expect(app.deviceValues.get('draft:session:s1:a')).toBeFalsy();
  });

  test('goes on with what the person has answered on another phone meanwhile', async () => {
    const state = stateWith({});
    const line = slowLine(state);
    const app = await mountScreen(line.over(runner()), { state });
    await answer('Море');
    await line.change({ items: queued(app.actions), phase: 'offline' });
    // «Море» leaves the queue without being in the confirmed state, which holds «Озеро» for the
    // same person and step. The screen must take that as the answer given and wait for the
    // partner, with no retry offered.
    const other = stateWith({ answers: { a: { me: 'Озеро' } } });
    app.serverSays(other);
    await line.change({ items: [], phase: 'ready', confirmedState: other });
    expect(shows('Ждём ответ партнёра')).toBe(true);
    expect(screen.queryByRole('button', { name: 'Повторить' })).toBeNull();
  });

  test('ends without an agreement when one of the two has more to say', async () => {
    // The agreement comes first, so it is the current step, and another card follows it. «Готово»
    // at the end therefore shows that the session has ended early and hasn't moved on to that
    // card.
    const app = await mountScreen(runner(), {
      state: stateWith({ cards: [agreement, ...cards.slice(0, 1)] }),
    });
    fireEvent.changeText(screen.getByLabelText('Формулировка договорённости'), 'В мае, к морю');
    await pressTwice('Отправить формулировку');
    // The revision exists only once the wording has been sent, so it is read from the state here.
    // The partner's answer names it to refer to this very proposal.
    const proposalRevision = app.state().scenarioSessions[0]?.agreementProposal?.revision;
    const step = { id: 's1', cardId: 'c', proposalRevision };
    app.partner({ type: 'SCENARIO_ANSWER', ...step, person: 'partner', answer: 'Нужно обсудить ещё' });
    // Both have to answer before the step opens; a single «Нужно обсудить ещё» is then enough for
    // there to be no agreement, although `me` confirms.
    await pressTwice('Подтверждаю', 'radio');
    expect([shows('В мае, к морю'), shows('Вы пока не договорились.'), shows('Готово')]).toEqual([
      true,
      true,
      true,
    ]);
  });
});

describe("a material's screen", () => {
  const open = (id: string, sessionId?: string, state = pairState()) => {
    const material = catalogueMaterial(id) as IndexedMaterial;
    const element = <CatalogueActivityScreen {...{ material, sessionId, onClose }} />;
    return mountScreen(element, { state, reducedMotion: true });
  };

  test('starts a scenario once', async () => {
    const app = await open('actions-20261205-collection-11-01');
    await pressTwice('Начать');
    expect(app.state().scenarioSessions).toHaveLength(1);
    expect(shows('Сделано')).toBe(true);
  });

  test('follows the first answer to a question until it is saved', async () => {
    const gameId = 'content-daily-mood-01';
    const app = await open(gameId);
    await answer('В три');
    expect(app.toasts).toEqual(['Сохраняем ответ…']);
    // The session comes into being with this first answer. Its id is unknown before that and has
    // to be taken from the state to find the draft's key.
    const [session] = app.state().scenarioSessions;
    expect(app.deviceValues.get(`draft:session:${session?.id}:${gameId}`)).toBeNull();
  });

  test.each(['actions-20261205-hot-stories-05', 'tabu-G2-01', 'content-collection-25-01'])(
    'shows nothing of the adult %s without the setting',
    async (id) => {
      await open(id);
      expect(shows('18+ скрыто')).toBe(true);
      const words = catalogueMaterial(id)?.prompt.slice(0, 15) ?? '';
      // `includeHiddenElements` extends the search to elements that are hidden from accessibility,
      // so the opening words of the prompt may not even stand behind the notice.
      expect(screen.queryByText(words, { exact: false, includeHiddenElements: true })).toBeNull();
    },
  );

  test('leads from the card of a date to its article', async () => {
    await open('activity-24-5');
    await pressTwice('Открыть');
    expect(screen.getByTestId('date-article')).toBeOnTheScreen();
  });

  test('plans a date whose session is gone, and comes back', async () => {
    const app = await open('activity-24-5', 'gone');
    await pressTwice('Запланировать');
    fireEvent.press(screen.getByRole('button', { name: 'Сохранить' }));
    // The test never touches the time field: 20:00 is what `plannedEvent` has filled in. After
    // saving, the start card must be back, which its button with the reveal time proves.
    expect(app.state().sharedEvents).toMatchObject([{ time: '20:00', activity: { id: 'activity-24-5' } }]);
    expect(shows('Открыть в 20:00')).toBe(true);
  });

  test('gives only the organiser of a surprise a note', async () => {
    // The stored session belongs to the game `trip`, so the date's screen finds it by the id `s1`
    // and not by its material.
    await open('activity-24-5', 's1', stateWith({ organizer: 'partner' }));
    expect(shows('Мой черновик сюрприза')).toBe(false);
    screen.unmount();

    const app = await open('activity-24-5', 's1', stateWith({ organizer: 'me' }));
    await pressTwice('Мой черновик сюрприза');
    fireEvent.changeText(screen.getByLabelText('Личный черновик сюрприза'), 'Под ковром');
    // The note lies under the key that `SurprisePreparation` builds from the session's id, with
    // `draft:` in front.
    expect(app.deviceValues.get('draft:preparation:s1')).toBe('Под ковром');
  });
});
