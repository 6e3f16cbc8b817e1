/*
 * Follows a sent answer through `useActivitySubmission` and checks its phases, callbacks and
 * notices. `Follower` runs the hook and reports its result, and `sent` mounts it over a `slowLine`
 * and begins to follow one answer. The local store then has the answer, while the confirmed state
 * lacks it until `serverTakes`. From there each test plays the connection with `change`, the
 * server with `serverTakes`, or the screen with `show`.
 */
import { act, screen } from '@testing-library/react-native';
import { useEffect } from 'react';
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import type { MaterialCard } from '@/domain/catalogue/types';
import { mountScreen } from '@/host/testing/mountScreen';
import { queued, slowLine } from '@/host/testing/slowLine';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { type ActivitySubmission, useActivitySubmission } from './useActivitySubmission';

type Options = Parameters<typeof useActivitySubmission>[0];

function Follower({ report, ...options }: Options & { report: (submission: ActivitySubmission) => void }) {
  const submission = useActivitySubmission(options);
  // Without a dependency list the effect runs after each render, so `reports` also holds phases
  // that are soon replaced by another.
  useEffect(() => report(submission));
  return null;
}

/**
 * The same action serves as the item in the outbox, as the local dispatch, and as the change that
 * `serverTakes` applies to the confirmed state.
 */
const answering = (answer: string) =>
  ({ type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me', answer }) as const;

/** An answer that has just been sent, and waits in the outbox. */
async function sent(answer: string, options: Partial<Options> = {}, format: Partial<MaterialCard> = {}) {
  const cards = [{ id: 'c', prompt: 'Куда поедем?', ...format }];
  const session = { id: 's', gameId: 'trip', title: 'Поездка', createdAt: 1, cards, index: 0, answers: {} };
  const state = pairState({ scenarioSessions: [session] });
  const line = slowLine(state);
  const reports: ActivitySubmission[] = [];
  const onSaved = jest.fn();
  // `changed` is spread after `options`, so a later render can replace one of them, such as
  // `locked`, and keep the rest.
  const follower = (changed: Partial<Options> = {}) =>
    line.over(
      <Follower
        active
        onSaved={onSaved}
        {...options}
        {...changed}
        report={(now) => void reports.push(now)}
      />,
    );
  const app = await mountScreen(follower(), { state });
  const begin = (other: { cardId?: string } = {}) =>
    reports.at(-1)?.begin({ sessionId: 's', cardId: 'c', person: 'me', answer, ...other });
  await line.change({ items: queued([answering(answer)]), phase: 'sending' });
  // Both calls go through the same report, as no render comes between them. The second must be
  // refused all the same.
  act(() => expect([begin(), begin()]).toEqual([true, false]));
  app.dispatch(answering(answer));
  return {
    ...line,
    toasts: app.toasts,
    onSaved,
    begin,
    phases: () => reports.map(({ phase }) => phase),
    phase: () => reports.at(-1)?.phase,
    pending: () => reports.at(-1)?.pending,
    show: (changed: Partial<Options>) => screen.rerender(follower(changed)),
    // Applies `taken` to the state from the start of the test and empties the outbox unless
    // `items` are given. A text other than the one sent plays a server that holds a different
    // answer.
    serverTakes: (taken = answer, items: OutboxItem[] = []) =>
      line.change({ confirmedState: run(state, answering(taken)), items, phase: 'ready' }),
  };
}

test('an answer is accepted once the deck is free, saved once the server has it, and told of once', async () => {
  const onAccepted = jest.fn();
  const answer = await sent('К морю', { onAccepted, acceptedMessage: 'Ответ принят', locked: true });
  // The answer is already being followed here, but `locked` holds its acceptance back until the
  // next line lifts it.
  expect(onAccepted).not.toHaveBeenCalled();
  answer.show({ locked: false });
  expect(answer.phase()).toBe('saving');
  expect(answer.onSaved).not.toHaveBeenCalled();

  await answer.serverTakes();
  expect(answer.phase()).toBeUndefined();
  expect(onAccepted).toHaveBeenCalledTimes(1);
  expect(answer.onSaved).toHaveBeenCalledTimes(1);
  expect(answer.toasts).toEqual(['Ответ принят']);
  // After the saving nothing is followed any more, so the same answer can begin again.
  act(() => expect(answer.begin()).toBe(true));
});

test('without a connection it waits, as the notice says, and holds up no other answer', async () => {
  const answer = await sent('К морю', { onAccepted() {}, acceptedMessage: 'Сохраняем ответ…' });
  // The line goes down twice, because the phase has to follow it in both directions and not only
  // at the first change.
  for (const [phase, shown] of [
    ['offline', 'waiting'],
    ['sending', 'saving'],
    ['offline', 'waiting'],
  ] as const) {
    await answer.change({ phase });
    expect(answer.phase()).toBe(shown);
  }
  // The card whose answer still waits refuses another start, while card `d` below is let through.
  expect(answer.begin()).toBe(false);
  expect(screen.getByText('Отправится, когда появится связь')).toBeOnTheScreen();
  const other = queued([{ ...answering('К морю'), cardId: 'd' }]);
  await answer.change({ items: [...queued([answering('К морю')]), ...other] });
  act(() => expect(answer.begin({ cardId: 'd' })).toBe(true));
  // The server takes only the first answer, and the one for `d` stays in the outbox. So `onSaved`
  // is called once, and `pending` still names `d`.
  await answer.serverTakes('К морю', other);
  expect(answer.onSaved).toHaveBeenCalledTimes(1);
  expect(answer.pending()?.cardId).toBe('d');
});

test('the notice that it is being saved tells how that has ended', async () => {
  const answer = await sent('К морю', { onAccepted() {}, acceptedMessage: 'Сохраняем ответ…' });
  expect(screen.getByText('Сохраняем ответ…')).toBeOnTheScreen();
  await answer.serverTakes();
  expect(screen.queryByText('Сохраняем ответ…')).toBeNull();
  expect(screen.getByText('Ответ сохранён')).toBeOnTheScreen();
});

test('a notice that both answers are there takes that back without a connection', async () => {
  const answer = await sent('К морю', { onAccepted() {}, acceptedMessage: 'Оба ответа уже в чате' });
  await answer.change({ phase: 'offline' });
  expect(screen.queryByText('Оба ответа уже в чате')).toBeNull();
  expect(screen.getByText('Отправится, когда появится связь')).toBeOnTheScreen();
});

test('it has failed when the server has taken another answer', async () => {
  const answer = await sent('К морю');
  await answer.serverTakes('В горы');
  // Looks through all reports, because `overtaken` doesn't last: by now nothing is pending any
  // more.
  expect(answer.phases()).toContain('overtaken');
  expect(answer.pending()).toBeUndefined();
  expect(answer.onSaved).not.toHaveBeenCalled();
});

test('a photo that comes back under its uploaded address never looks like a failure', async () => {
  const photo = (uri: string) => encodeMediaAnswer({ kind: 'photo', uri, mimeType: 'image/jpeg' });
  const uploaded = photo('brenta-file:remote/pair/sea.jpg');
  const answer = await sent(photo('file:///brenta-photos/sea.jpg'), {}, { answerFormat: 'photo' });
  let resolve = (_: string) => {};
  // Holds the lookup of the address open. The confirmed text already differs from the sent one,
  // but it isn't known yet that both mean the same photo, so the phase must stay at `saving`.
  await answer.change({
    resolveActivityAnswer: () =>
      new Promise((found) => {
        resolve = found;
      }),
  });
  await answer.serverTakes(uploaded);
  expect(answer.phase()).toBe('saving');

  await act(async () => resolve(uploaded));
  expect(answer.onSaved).toHaveBeenCalledTimes(1);
  expect(answer.phases()).not.toContain('error');
});

// The last value lists the expected toasts, and its length is also the expected number of
// `onSaved` calls. The second case differs in having `onAccepted` and `locked`, with which the
// answer is followed even while the screen is inactive.
test.each([
  ['drops it', {}, []],
  ['that moves on by itself goes on following it', { onAccepted() {}, locked: true }, ['Ответ сохранён']],
])('a screen that is left %s', async (_, options, toasts) => {
  const answer = await sent('К морю', options);
  answer.show({ active: false });
  // The server confirms while the screen is inactive. In the first case, becoming active again
  // must not bring the dropped answer back.
  await answer.serverTakes();
  answer.show({ active: true });
  expect(answer.toasts).toEqual(toasts);
  expect(answer.onSaved).toHaveBeenCalledTimes(toasts.length);
});
