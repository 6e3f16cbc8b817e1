/*
 * Plays the questionnaire through its card, from the first press to the results. `open` mounts the
 * app with prepared pair state or device values, and the tests then act as a person would, by
 * visible labels. Other phones are imitated by dispatching actions while the form is open. The
 * checks cover drafts, saving, answers that change meanwhile, and what is shown when a partner is
 * a minor.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { questionMessageText } from '@/domain/activities/questionSteps';
import { emptyMyNuancesAnswers, myNuancesDraftKey } from '@/domain/questionnaire/questionnaire';
import { saveMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import type { MyNuances } from '@/domain/records/preferences';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { MyNuancesCard } from './MyNuancesCard';

/**
 * `getByRole` throws unless exactly one button matches, so each press also proves that the button
 * is there.
 */
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * The text comes first, and any further arguments are choices: said('', 'hugs') is one choice
 * without words.
 */
const said = (text: string, ...choices: string[]) => ({ choices, text });

/**
 * The spread comes last, so a test may override `reducedMotion` too. The card gets no `onOpen` and
 * therefore opens the sheet itself.
 */
async function open(options: Parameters<typeof mountScreen>[1]) {
  const app = await mountScreen(<MyNuancesCard onCollection={jest.fn()} />, {
    reducedMotion: true,
    ...options,
  });
  await act(async () => press(/Мои тонкости/));
  return app;
}

test('commas are no answer, and a finished draft is saved once and removed', async () => {
  const answers = [said('', 'hugs'), said('Тишина'), said(' , ')];
  // Index 2 makes the draft resume at the last question, where the submit button saves instead of
  // going on.
  const app = await open({ deviceValues: { [myNuancesDraftKey]: JSON.stringify({ answers, index: 2 }) } });
  press('Продолжить');
  press('Сохранить ответы');
  // The third answer is just ' , ', which counts as empty, so the press must not have dispatched
  // anything.
  expect(app.actions).toEqual([]);

  fireEvent.changeText(screen.getByLabelText('Свой ответ'), ' Блины ');
  press('Сохранить ответы');
  // The spaces around the typed word are gone in what is saved. The array has a single entry,
  // which shows that there was one save.
  expect(app.actions).toMatchObject([{ answers: [said('', 'hugs'), said('Тишина'), said('Блины')] }]);
  expect(app.deviceValues.get(myNuancesDraftKey)).toBeNull();
  // The partner hasn't answered, so each of the three questions waits once.
  expect(screen.getAllByText('Ждём ответ')).toHaveLength(3);

  press('Выбрать настроение');
  expect(screen.getByText('Как ты сейчас?')).toBeOnTheScreen();
});

test.each([
  ['minor', 0],
  ['adult', 1],
] as const)('where one of the two is %s, sex is offered %d times', async (age, count) => {
  // The third answer is left empty on purpose: an adult option that was already chosen would stay
  // visible even beside a minor.
  const answers = [said('', 'hugs'), said('Тишина'), said('')];
  await open({
    state: pairState({ profileAges: { me: 'adult', partner: age } }),
    deviceValues: { [myNuancesDraftKey]: JSON.stringify({ answers, index: 2 }) },
  });
  press('Продолжить');
  // This harmless option is a control. It proves that the third question is on screen, so a count
  // of 0 means filtered, not missing.
  expect(screen.getByRole('checkbox', { name: 'Флиртовать' })).toBeOnTheScreen();
  expect(screen.queryAllByRole('checkbox', { name: 'Заниматься любовью' })).toHaveLength(count);
});

test('an option that is no longer offered can be taken back, and is gone then', async () => {
  const answers = [said('', 'hugs'), said('', 'advice', 'pressure'), said('Блины')];
  // Written directly as a stored record, because it has to contain 'pressure', an option that
  // isn't offered to new answers.
  const me = { version: 1 as const, revision: 'r1', answers, updatedAt: 1 };
  await open({ state: pairState({ personalNuances: { me } }) });
  press('Посмотреть ответы');
  press('Изменить свои ответы');
  press('Подтвердить ответ и продолжить');
  // Found as checked at first, because a chosen option stays in the list. Unticking removes the
  // reason to show it, so the next query finds nothing.
  fireEvent.press(screen.getByRole('checkbox', { name: /^Уговоры куда-то выбраться/, checked: true }));
  expect(screen.queryByRole('checkbox', { name: /^Уговоры куда-то выбраться/ })).toBeNull();
});

test('a form that is filled in by half loses only the answer whose card is deleted meanwhile', async () => {
  const answers = [said('', 'hugs'), said('Шум'), said('Блины')];
  const app = await open({ state: saveMyNuances(pairState(), 'me', 'r1', answers, 1) });
  // A function, not a value: the field is mounted anew for another question, so it has to be
  // looked up each time.
  const written = () => screen.getByLabelText('Свой ответ').props.value;
  press('Посмотреть ответы');
  press('Изменить свои ответы');
  fireEvent.changeText(screen.getByLabelText('Свой ответ'), 'Чай');
  // Deletes the card of the third question while the first is being edited. The unsaved 'Чай' and
  // the saved 'Шум' must survive, and only the third field ends up empty.
  app.dispatch({ type: 'MESSAGE_DELETE', id: 'scenario:my-nuances:together:together' });
  expect(written()).toBe('Чай');
  press('Подтвердить ответ и продолжить');
  expect(written()).toBe('Шум');
  press('Подтвердить ответ и продолжить');
  expect(written()).toBe('');
});

test('a form that was begun on one phone shows what another one has saved since', async () => {
  const app = await open({});
  press('Начать');
  fireEvent.changeText(screen.getByLabelText('Свой ответ'), 'Чай');
  const answers = [said('Какао'), said('Шум'), said('Блины')];
  // A save under another revision replaces the local draft: 'Чай' gives way to 'Какао' in the open
  // form.
  app.dispatch({ type: 'MY_NUANCES_SAVE', person: 'me', revision: 'tablet', answers });
  expect(screen.getByLabelText('Свой ответ').props.value).toBe('Какао');
});

// A missing record and a record with empty answers have to behave alike, since a reply in the
// dialogue is no questionnaire.
test.each<[string, MyNuances?]>([
  ['have no questionnaire', undefined],
  ['have taken it back', { version: 1, revision: 'r2', answers: emptyMyNuancesAnswers(), updatedAt: 2 }],
])('what partners who %s have written in the dialogue shows once it is open to both', async (_, partner) => {
  const answers = [said('', 'hugs'), said('Шум'), said('Блины')];
  const state = saveMyNuances(pairState(), 'me', 'r1', answers, 1);
  const app = await open({ state: { ...state, personalNuances: { ...state.personalNuances, partner } } });
  // Arrives as the partner's action, not as one from this phone.
  const reply = (cardId: string, answer: string) =>
    app.partner({ type: 'SCENARIO_ANSWER', id: `my-nuances:${cardId}`, cardId, person: 'partner', answer });
  press('Посмотреть ответы');
  reply('support', 'Когда молчишь, и чай');
  expect(screen.getByText('Когда молчишь, и чай')).toBeOnTheScreen();
  // One of the three waiting lines has been replaced by the reply, which leaves two.
  expect(screen.getAllByText('Ждём ответ')).toHaveLength(2);

  // Deleted on this phone just before the partner's answer arrives, which is then open to neither of the two.
  app.dispatch({ type: 'MESSAGE_DELETE', id: 'scenario:my-nuances:avoid:avoid' });
  reply('avoid', 'Шутки');
  expect(screen.queryByText('Шутки')).toBeNull();
});

test.each([
  ['minor', '18+ скрыто', 'Играть и веселиться'],
  ['adult', 'Заниматься любовью', 'Играть и веселиться · Заниматься любовью'],
] as const)(
  'beside a partner who turns out to be %s, what was chosen before reads "%s"',
  async (age, one, two) => {
    const rest = [said('', 'hugs'), said('Тишина')];
    const pair = pairState({ profileAges: { me: 'adult', partner: age } });
    const mine = saveMyNuances(pair, 'me', 'r1', [...rest, said('', 'sex')], 1);
    // The active person is switched before the second save, so that it is made from the partner's
    // side. Both choose 'sex', and the partner adds 'play'.
    const both = saveMyNuances(
      { ...mine, activePerson: 'partner' },
      'partner',
      'r2',
      [...rest, said('', 'play', 'sex')],
      2,
    );
    const card = both.messages.at(-1) as ChatMessage;
    // Keeps what follows the last ': ', which drops the lead-in of the message and leaves the
    // answer.
    const read = (activePerson: Person) =>
      questionMessageText({ ...both, activePerson }, card)
        ?.split(': ')
        .at(-1);
    // Each person reads the other's answer: the partner gets the first text and 'me' the second.
    // Beside a minor, a lone adult choice becomes '18+ скрыто', while in a mixed answer it is just
    // left out.
    expect([read('partner'), read('me')]).toEqual([one, two]);

    await open({ state: { ...both, activePerson: 'me' } });
    press('Посмотреть ответы');
    expect(screen.getByText(one)).toBeOnTheScreen();
    expect(screen.getByText(two)).toBeOnTheScreen();
  },
);
