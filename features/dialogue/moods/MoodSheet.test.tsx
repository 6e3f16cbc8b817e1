/*
 * Checks when the mood sheets save, complete, ask and give way to an interruption. Most tests
 * mount a sheet with a prepared pair state, press elements by role and name, and then compare the
 * dispatched actions, the toasts and the callbacks that were called. Tests about the change of day
 * use a fake clock, since a mood's day begins at six in the morning. One test calls the draft
 * functions directly.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { View } from 'react-native';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { MoodRecord } from '@/domain/records/moods';
import { mountScreen } from '@/host/testing/mountScreen';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { pairState } from '@/store/testing/pairState';
import { MoodSheet } from './MoodSheet';
import { changeMoodDraft, changeMoodNeedDraft, moodDraft } from './moodDraft';
import { PartnerMoodSheet } from './PartnerMoodSheet';

/**
 * `getByRole` throws unless exactly one element matches, so every press also checks that its
 * target is there.
 */
const press = (role: string, name: string | RegExp) => fireEvent.press(screen.getByRole(role, { name }));

/**
 * Mounts one's own sheet with `me` as the stored mood. `ends` collects the callbacks in order,
 * which tells a completed sheet (`done`) from a merely closed one (`close`).
 */
async function open(me: MoodRecord | null = null) {
  const ends: string[] = [];
  const app = await mountScreen(
    <MoodSheet visible onClose={() => ends.push('close')} onDone={() => ends.push('done')} />,
    { state: pairState({ moods: { me, partner: null } }), reducedMotion: true },
  );
  return { app, ends };
}

// Some tests replace the clock, and the next test must not inherit it.
afterEach(() => jest.useRealTimers());

test('a mood and its need are saved once, when the sheet closes', async () => {
  const { app, ends } = await open();
  expect(screen.getByRole('button', { name: 'Готово' })).toBeDisabled();
  press('radio', 'Грустно');
  press('radio', 'Хочу побыть в одиночестве');
  // So far the choices live only in the sheet's draft.
  expect(app.actions).toEqual([]);
  press('button', 'Готово');
  // The callbacks here don't unmount the sheet, so the button can be pressed again. The second
  // press must neither save nor complete.
  press('button', 'Готово');
  // Nobody chose `care`. `moodDraftAction` gets it from `moodCare`, which derives it from the mood
  // and the need.
  expect(app.actions).toMatchObject([{ type: 'MOOD_SAVE', mood: 'Грустно', need: 'space', care: 'space' }]);
  expect(ends).toEqual(['done']);
});

test('the stored mood completes without being saved again', async () => {
  const { app, ends } = await open({ value: 'Грустно', care: 'support', at: Date.now() });
  expect(screen.getByRole('button', { name: 'Изменить настроение: Грустно' })).toBeOnTheScreen();
  press('button', 'Готово');
  // Value, care and need equal the stored ones, so there is no action to dispatch. The person
  // still has a mood for today, which is enough for `onDone`.
  expect([app.actions, ends]).toEqual([[], ['done']]);
});

test('looking at the sheet brings back no mood that has been changed on another device', async () => {
  const { app, ends } = await open({ value: 'Грустно', care: 'support', at: Date.now() });
  // Nothing was chosen in the sheet, so its draft follows the store. The value «Норм» has the
  // label «В порядке».
  app.dispatch({ type: 'MOOD', mood: 'Норм' });
  expect(screen.getByRole('button', { name: 'Изменить настроение: В порядке' })).toBeOnTheScreen();
  press('button', 'Готово');
  expect([app.state().moods.me?.value, ends]).toEqual(['Норм', ['done']]);
});

test('a choice made across six in the morning is neither saved nor completed', async () => {
  // Months count from 0, so this is 10 May. At 5:59 the mood's day is still 9 May, and at 6:01 it
  // is 10 May, so the day kept with the choice no longer matches.
  jest.useFakeTimers({ now: new Date(2026, 4, 10, 5, 59) });
  const { app, ends } = await open();
  press('radio', 'Грустно');
  jest.setSystemTime(new Date(2026, 4, 10, 6, 1));
  press('button', 'Готово');
  expect([app.actions, app.toasts, ends]).toEqual([[], ['Выбери настроение на сегодня ещё раз.'], ['close']]);
});

test('a dismissed sheet saves too, but does not complete', async () => {
  const { app, ends } = await open();
  press('radio', 'В порядке');
  // The event rises from the button to the sheet's own handler. This way out passes through
  // `beforeClose`, which saves, but never calls `onDone`.
  fireEvent(screen.getByRole('button', { name: 'Готово' }), 'accessibilityEscape');
  expect([app.state().moods.me?.value, ends]).toEqual(['Норм', ['close']]);
});

/** Something else takes the screen, and then the sheet opens again. */
async function callAway(ends: string[], meanwhile = () => {}) {
  // The functions that come back are kept and called only after `meanwhile`, as a person returns
  // after the interruption.
  const ways = await act(async () => coveringWindows.putAway(true));
  // This unmounts the sheet, so whatever state it held itself is gone. The choice can only come
  // back from the place where `usePlace` keeps it.
  screen.rerender(<View />);
  meanwhile();
  for (const back of ways) act(back);
  // Another text for `onClose` and no `onDone`: `ends` then shows which of the two sheets was
  // closed.
  screen.rerender(<MoodSheet visible onClose={() => ends.push('close again')} />);
}

test('whoever is called away sends nothing, and finds their choice again', async () => {
  const { app, ends } = await open();
  press('radio', 'Грустно');
  await callAway(ends);
  expect([app.actions, ends]).toEqual([[], ['close']]);
  expect(screen.getByRole('button', { name: 'Изменить настроение: Грустно' })).toBeOnTheScreen();
  press('button', 'Готово');
  expect(app.actions).toMatchObject([{ type: 'MOOD_SAVE', mood: 'Грустно' }]);
});

// In the first case the choice was made when no mood was stored, and «Норм» is stored now, so the
// sheet drops it. In the second, 86,400,000 ms are a whole day: the choice still shows, but its
// day is over.
test.each([
  ['they have told another mood elsewhere since', 1000, 'Норм'],
  ['the next day has come', 86_400_000, undefined],
] as const)('the old choice is not sent after an interruption if %s', async (_, later, mood) => {
  // Without `now` the fake clock starts at the real time, and `later` is added to that.
  jest.useFakeTimers();
  const { app, ends } = await open();
  press('radio', 'Грустно');
  await callAway(ends, () => {
    jest.setSystemTime(Date.now() + later);
    if (mood) app.dispatch({ type: 'MOOD', mood });
  });
  press('button', 'Готово');
  expect([app.state().moods.me?.value, ends]).toEqual([mood, ['close', 'close again']]);
});

test('whoever comes back to the sheet on the next day can choose anew', async () => {
  jest.useFakeTimers();
  const { app, ends } = await open();
  press('radio', 'Грустно');
  await callAway(ends, () => jest.setSystemTime(Date.now() + 86_400_000));
  // Yesterday's choice still shows. A new press gives the choice today's stamp, so it is saved
  // without the toast.
  press('button', 'Изменить настроение: Грустно');
  press('radio', 'В порядке');
  press('button', 'Готово');
  expect([app.state().moods.me?.value, app.toasts]).toEqual(['Норм', []]);
});

test('a notice that is tapped while the sheet is closing takes nothing back', async () => {
  // Without `reducedMotion` the closing takes time, so the interruption below falls into the
  // middle of it.
  const app = await mountScreen(<MoodSheet visible onClose={() => {}} />);
  press('radio', 'Грустно');
  fireEvent(screen.getByRole('button', { name: 'Готово' }), 'accessibilityEscape');
  expect(app.actions).toEqual([]);
  // A sheet that is closing no longer counts as unfinished, so being put away saves the choice
  // instead of holding it back.
  await act(async () => coveringWindows.putAway(true));
  expect(app.actions).toMatchObject([{ type: 'MOOD_SAVE', mood: 'Грустно' }]);
});

test('a draft keeps its need with another mood, and loses its care', () => {
  // `at` is long past on purpose: `moodDraft` doesn't look at the day.
  const stored: MoodRecord = { value: 'Грустно', care: 'support', need: 'talk', at: 0 };
  const draft = moodDraft(stored, 'Грустно');
  expect(draft).toEqual({ value: 'Грустно', care: 'support', need: 'talk' });
  expect(moodDraft(stored, 'Норм')).toEqual({ value: 'Норм' });
  expect(changeMoodDraft(draft, 'Грустно')).toBe(draft);
  // «Тревожно» offers `talk` too, so the need stays.
  expect(changeMoodDraft(draft, 'Тревожно')).toEqual({ value: 'Тревожно', need: 'talk' });
  expect(changeMoodNeedDraft(draft, 'talk')).toEqual({ value: 'Грустно' });
  expect(changeMoodNeedDraft(draft, 'unknown')).toBe(draft);
});

test("the partner's mood is asked for, and shows as it arrives", async () => {
  const app = await mountScreen(<PartnerMoodSheet visible onClose={() => {}} onAddSpark={() => {}} />);
  press('button', 'Спросить, как настроение');
  expect(app.actions).toEqual([{ type: 'MOOD_REQUEST' }]);
  // The sheet is still mounted, as `onClose` does nothing here, and so it shows the answer without
  // being opened again.
  app.partner({
    type: 'MOOD_SAVE',
    mood: 'Грустно',
    care: 'support',
    person: 'partner',
    day: moodDayStamp(),
  });
  expect(screen.getByText('Мне нужна поддержка')).toBeOnTheScreen();
  app.partner({ type: 'MOOD_SAVE', mood: 'На нуле', need: 'warmth', person: 'partner', day: moodDayStamp() });
  expect(screen.getByText('Хочется немного нежности.')).toBeOnTheScreen();
  expect(screen.getByRole('button', { name: 'Открой подборку на сегодня' })).toBeOnTheScreen();
});

test('a partner is asked for their mood once a day, unless the question was deleted', async () => {
  jest.useFakeTimers({ now: new Date(2026, 4, 10, 23) });
  const sheet = <PartnerMoodSheet visible onClose={() => {}} onAddSpark={() => {}} />;
  const app = await mountScreen(sheet, { reducedMotion: true });
  // Mounting the sheet anew forgets that the button was pressed in it. From then on only the
  // stored question counts.
  const reopen = (time = Date.now()) => {
    screen.rerender(<View />);
    jest.setSystemTime(time);
    screen.rerender(sheet);
  };
  const ask = () => screen.queryByRole('button', { name: 'Спросить, как настроение' });
  // A question from the partner doesn't use up one's own.
  app.partner({ type: 'MOOD_REQUEST' });
  expect(ask()).toBeOnTheScreen();
  press('button', 'Спросить, как настроение');

  // The sheet doesn't change while it closes.
  expect(ask()).toBeOnTheScreen();

  // Five in the morning of 11 May still belongs to the mood's day of 10 May, so yesterday
  // evening's question holds. At seven a new day has begun.
  reopen(new Date(2026, 4, 11, 5).getTime());
  expect(screen.getByText('Вопрос уже в диалоге, ответа пока нет.')).toBeOnTheScreen();
  expect(ask()).toBeNull();

  reopen(new Date(2026, 4, 11, 7).getTime());
  press('button', 'Спросить, как настроение');
  reopen();
  expect(ask()).toBeNull();
  // The id ends with the mood's day, so this deletes the second question and leaves the one of 10
  // May alone.
  app.dispatch({ type: 'MESSAGE_DELETE', id: 'mood-request:partner:2026-05-11' });
  expect(ask()).toBeOnTheScreen();
});
