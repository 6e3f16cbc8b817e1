/*
 * Checks what people see when an activity ends. Most tests mount `ScenarioCompletion` with a
 * variant of one finished session, given both as a prop and in the store, and look for the texts
 * on the page. They cover the kinds of session, points that the server hasn't confirmed, and a
 * missing answer. The last table turns to `ActivityBonusCelebration` and a photo that arrives
 * late.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ScenarioSession } from '@/domain/records/sessions';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import { mountScreen } from '@/host/testing/mountScreen';
import { type PickedPhoto, photoPicker } from '@/platform/files/photoPicker';
import { pairState } from '@/store/testing/pairState';
import { ActivityBonusCelebration } from './ActivityBonusCelebration';
import { ScenarioCompletion } from './ScenarioCompletion';

jest.mock('@/media/photos/keepPhoto', () => ({ keepPhoto: async () => 'file:///brenta-photos/us.jpg' }));

/**
 * One card with two answers is enough for a complete session. The cases below replace only the
 * fields that matter to them.
 */
const session: ScenarioSession = {
  id: 's',
  gameId: 'evening-plan',
  title: 'Вечер',
  createdAt: 1,
  endedAt: 2,
  cards: [{ id: 'c', prompt: 'Чего хочется?' }],
  index: 0,
  answers: { c: { me: 'Чаю', partner: 'Кино' } },
};

// Each case holds its name, the fields laid over the base session, and the texts that must appear.
// The second game has to show its 0 and not leave the points out, and the task adds 2 and 3 to +5.
// In the last case the partner wants a change, so the wording is shown together with the summary
// that it isn't accepted yet.
test.each<[string, Partial<ScenarioSession>, (string | RegExp)[]]>([
  ['a scenario', {}, ['Игра завершена', 'Вы оба ответили на все вопросы: 1 из 1.', 'Чаю', 'Кино']],
  [
    'a second game of the day',
    { awardedPoints: { me: 0, partner: 0 } },
    ['0', 'Рубины за игры приходят раз в день.'],
  ],
  [
    'a task',
    { activityKind: 'task', taskId: 'evening', awardedPoints: { me: 2, partner: 3 } },
    ['Задание пройдено', '+5', /^Найдите в ваших ответах/],
  ],
  ['a question of an older version', { activityKind: 'question' }, ['Данные о начислении не сохранились.']],
  [
    'a wording that only one has confirmed',
    {
      cards: [{ id: 'c', prompt: 'Согласны?', agreement: true }],
      answers: { c: { me: 'Подтверждаю', partner: 'Хочу изменить' } },
      agreementProposal: { text: 'Ужинаем без телефонов', revision: 1, by: 'me' },
    },
    [/договорённость пока не принята/, 'Ужинаем без телефонов'],
  ],
])('the end of %s', async (_, fields, texts) => {
  const ended = { ...session, ...fields };
  // The note about rubies in the second case appears only if `hasRubies` holds for this state.
  await mountScreen(<ScenarioCompletion session={ended} onClose={() => {}} />, {
    state: pairState({ scenarioSessions: [ended], rewardCounts: { [RUBY_VERSION]: 1 } }),
  });
  for (const text of texts) expect(screen.getByText(text)).toBeOnTheScreen();
});

test.each([
  ['offline', 'Начислится, когда появится связь'],
  ['ready', 'Начислено в общий баланс'],
] as const)('what the server has not credited yet, while the line is %s: %s', async (phase, says) => {
  // The local state has 5 points that the confirmed state wasn't given, and one change is pending.
  // The phase alone decides which of the two texts explains this.
  const ended = { ...session, awardedPoints: { me: 5, partner: 0 } };
  await mountScreen(<ScenarioCompletion session={ended} onClose={() => {}} />, {
    state: pairState({ scenarioSessions: [ended], activityPoints: 5 }),
    sync: { confirmedState: pairState(), status: { phase, pending: 1 } },
  });
  expect(screen.getByText(says)).toBeOnTheScreen();
});

test('a session that has ended with one answer missing shows none', async () => {
  // `endedAt` is still set here, so an end time alone must not reveal the partner's answer.
  await mountScreen(
    <ScenarioCompletion session={{ ...session, answers: { c: { partner: 'Кино' } } }} onClose={() => {}} />,
  );
  expect(screen.queryByText('Кино')).toBeNull();
});

test.each([
  ['is added', true, ['Фото добавлено в моменты']],
  ['is dropped once the celebration has closed', false, []],
])('the photo of a bonus %s', async (_, visible, toasts) => {
  // The picker's promise is held open, so that the photo arrives only after the rerender has
  // either kept the celebration open or closed it.
  let choose = (_photo: PickedPhoto) => {};
  jest.spyOn(photoPicker, 'pick').mockReturnValue(
    new Promise((resolve) => {
      choose = resolve;
    }),
  );
  const app = await mountScreen(<ActivityBonusCelebration visible onContinue={() => {}} />);
  fireEvent.press(screen.getByRole('button', { name: 'Добавить фото момента' }));
  screen.rerender(<ActivityBonusCelebration visible={visible} onContinue={() => {}} />);
  await act(async () => choose({ uri: 'file:///picked.jpg' }));
  expect(app.toasts).toEqual(toasts);
  // The number of expected toasts is also the number of expected memories: one of each when the
  // photo is added, none when it is dropped.
  expect(app.state().memories).toHaveLength(toasts.length);
});
