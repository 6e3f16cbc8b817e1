/*
 * Mounts the answer controls of a card and checks which strings reach onSubmit for each answer
 * format. The tests go through one helper, which keeps the value in state, collects the submitted
 * answers and spies on the interaction lock. Saving media and the drawing canvas are mocked, so a
 * test decides when a save succeeds, fails or hangs. The last tests call optionLines directly and
 * check where a label is broken into lines.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { encodeMediaAnswer, mediaAnswer } from '@/domain/activities/answers';
import { ideaReactions } from '@/domain/activities/ideas';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { ScenarioSession } from '@/domain/records/sessions';
import { mountScreen } from '@/host/testing/mountScreen';
import { keepActivityMedia } from '@/media/answers/keepActivityMedia';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { files } from '@/platform/files/files';
import { photoPicker } from '@/platform/files/photoPicker';
import { audioModule } from '@/platform/testing/phone/audio';
import { askPerson } from '@/platform/testing/phone/system';
import { ActivityInteractionLock } from '@/ui/activity/activityContexts';
import { ActivityResponse } from './ActivityResponse';
import { optionLines } from './optionLines';

jest.mock('@/media/answers/keepActivityMedia');
// Nothing is drawn here, so there is no picture to export.
jest.mock('@/media/drawing/DrawingCanvas', () => ({
  DrawingCanvas: jest.fn(({ exportHandle }) => {
    // The handle is filled during render, so it is ready before any press on the send button.
    exportHandle.current = { exportPng: async () => 'UE5H' };
    return null;
  }),
}));

const photo = encodeMediaAnswer({ kind: 'photo', uri: 'file:///brenta-photos/a.png', mimeType: 'image/png' });
// The reset also drops one-time results that a test left unused, and the recorded calls, so a
// count of saves belongs to one test. After it, each save gives back the same encoded photo unless
// a test says otherwise.
beforeEach(() => jest.mocked(keepActivityMedia).mockReset().mockResolvedValue(photo));

type Props = { card: MaterialCard; session?: ScenarioSession; onSubmit: (answer: string) => void };

/**
 * ActivityResponse doesn't keep its own value. Without this state, typed text would not come back
 * as `value`, and the send button would stay disabled.
 */
function Answering(props: Props) {
  const [value, setValue] = useState('');
  return <ActivityResponse {...props} value={value} onChange={setValue} />;
}

async function answering(format: Partial<MaterialCard>, session?: ScenarioSession) {
  const submitted: string[] = [];
  const lock = jest.fn();
  // The format is spread last, so a test can replace the id and the prompt too, as the one about
  // reactions does.
  const card = { id: 'card', prompt: 'Что скажешь?', ...format };
  const app = await mountScreen(
    <ActivityInteractionLock value={lock}>
      <Answering card={card} session={session} onSubmit={(answer) => submitted.push(answer)} />
    </ActivityInteractionLock>,
    { reducedMotion: true },
  );
  // `submitted` is the live array, so a test can look at it again after each press.
  return { ...app, submitted, lock };
}

const button = (name: string) => screen.getByRole('button', { name });
/**
 * The async act also lets promise work that the press started go on before the next line of the
 * test.
 */
const press = (name: string) => act(async () => fireEvent.press(button(name)));

// The name on the control and the answer that is sent can differ: «Обняли» sends «Сделано», and
// «Олег» sends "partner". Only a deed, an option and a skipped photo go without a second tap on a
// send button.
test.each<[string, Partial<MaterialCard>, 'button' | 'radio', string, string]>([
  ['a deed', { answerFormat: 'action', actionLabel: 'Обняли' }, 'button', 'Обняли', 'Сделано'],
  ['an option', { options: ['Море', 'Горы'] }, 'radio', 'Горы', 'Горы'],
  ['a person', { answerFormat: 'person', options: ['me', 'partner'] }, 'button', 'Олег', 'partner'],
  ['no photo', { answerFormat: 'photo', optionalMedia: true }, 'button', 'Без фото', 'Без фото'],
])('one tap answers with %s', async (_, format, role, name, answer) => {
  const { submitted } = await answering(format);
  fireEvent.press(screen.getByRole(role, { name }));
  expect(submitted).toEqual([answer]);
});

test('a suggestion only fills the field, and a blank field sends nothing', async () => {
  const { submitted } = await answering({ answerSuggestions: ['Чаю', 'Тишины'] });
  const field = screen.getByLabelText('Твой ответ');
  fireEvent.changeText(field, '  ');
  // The return key passes its own text and doesn't go through the send button, so a disabled
  // button alone would not stop a blank answer.
  fireEvent(field, 'submitEditing', { nativeEvent: { text: '  ' } });
  expect(button('Отправить ответ')).toBeDisabled();
  await press('Тишины');
  expect(submitted).toEqual([]);
  await press('Отправить ответ');
  expect(submitted).toEqual(['Тишины']);
});

test('ideas take new lines, and go only as up to three different ones', async () => {
  const { submitted } = await answering({ answerFormat: 'ideas' });
  const field = screen.getByLabelText('Твои идеи');
  expect(field).toHaveProp('submitBehavior', 'newline');
  // «Кино» and «кино» count as the same idea, so this text isn't accepted: the hint appears and
  // the press below sends nothing. That is why the final list holds only the second text.
  fireEvent.changeText(field, 'Кино\nкино');
  expect(screen.getByText('До трёх разных идей, каждая до 240 символов.')).toBeOnTheScreen();
  await press('Отправить ответ');
  fireEvent.changeText(field, 'Кино\nКаток');
  await press('Отправить ответ');
  expect(submitted).toEqual(['Кино\nКаток']);
});

test('the last missing reaction sends them all, in the order of the ideas', async () => {
  const card: MaterialCard = {
    id: 'card',
    prompt: '?',
    answerFormat: 'idea-reactions',
    ideaSourceId: 'ideas',
  };
  const { submitted } = await answering(card, {
    id: 's',
    gameId: 'plans',
    title: 'Планы',
    createdAt: 1,
    cards: [{ id: 'ideas', prompt: '?', answerFormat: 'ideas' }, card],
    index: 1,
    answers: { ideas: { me: 'Кино', partner: 'кино\nКаток' } },
  });
  // Each idea has radios with the same names, so the position tells them apart: 0 is «Кино» and 1
  // is «Каток».
  const choose = (name: string, idea: number) =>
    fireEvent.press(screen.getAllByRole('radio', { name })[idea] as never);
  // The second choice for «Каток» replaces the first, which is why it ends up as "no". «Кино» has
  // no reaction yet, so nothing may be sent.
  choose('Обсудим', 1);
  choose('Не моё', 1);
  expect(submitted).toEqual([]);
  choose('Интересно', 0);
  // The partner's «кино» repeats an idea that is already there and is left out. «Каток» still
  // keeps the number of its own line, hence partner:1 and not partner:0.
  expect(submitted.map(ideaReactions)).toEqual([
    [
      { id: 'me:0', text: 'Кино', choice: 'interested' },
      { id: 'partner:1', text: 'Каток', choice: 'no' },
    ],
  ]);
});

test('a photo waits for the caption that the card asks for', async () => {
  jest.spyOn(photoPicker, 'pick').mockResolvedValue({ uri: 'file:///picked.png', mimeType: 'image/png' });
  const { submitted } = await answering({ answerFormat: 'photo', photoCaption: true });
  await press('Галерея');
  // The image is drawn only once its address is known. Waiting for it makes sure that the button
  // below is disabled for want of a caption, and not of an address.
  await screen.findByLabelText('Выбранное фото');
  expect(button('Отправить фото')).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('Подпись к фото'), 'Наш закат');
  await press('Отправить фото');
  // The caption is read back out of the submitted string, which shows that it travels inside the
  // answer.
  expect(submitted.map((answer) => mediaAnswer(answer)?.caption)).toEqual(['Наш закат']);

  await press('Убрать выбранное фото');
  expect(button('Камера')).toBeEnabled();
});

test('a refused microphone is explained, and what was typed can still be sent', async () => {
  // The check finds no permission, so recording has to ask, and the request is then refused.
  audioModule.getRecordingPermissionsAsync.mockResolvedValueOnce({ granted: false });
  audioModule.requestRecordingPermissionsAsync.mockImplementationOnce(() => askPerson(false));
  const { submitted } = await answering({ answerFormat: 'voice', textAlternative: true });
  fireEvent.changeText(screen.getByLabelText('Твой ответ'), 'Тогда буквами');
  // The start of the touch alone must bring up the refusal: no release follows.
  fireEvent(button('Записать голос'), 'responderGrant', {
    nativeEvent: { pageX: 0, pageY: 0, touches: [{}] },
  });
  expect(await screen.findByRole('alert')).toHaveTextContent(/^Разреши микрофон/);
  await press('Отправить ответ');
  expect(submitted).toEqual(['Тогда буквами']);
});

describe('a drawing', () => {
  const stroke = '#30302E|M 1.0 1.0 l 0.1 0.1';
  // Reads the props of the latest render at each call. Props kept from an earlier render could
  // hold an old handler or old paths.
  const canvas = () => jest.mocked(DrawingCanvas).mock.lastCall?.[0];
  async function drawn() {
    const app = await answering({ answerFormat: 'photo', drawing: true });
    await press('Начать рисовать');
    expect(button('Отправить рисунок')).toBeDisabled();
    // The mocked canvas can't be drawn on, so the stroke is reported through its onChange. Until
    // then there is nothing to send.
    act(() => canvas()?.onChange([stroke]));
    return app;
  }

  test('outlives a failure, is sent once, and leaves no file behind', async () => {
    const { submitted, lock } = await drawn();
    expect(lock).toHaveBeenLastCalledWith(true);
    // Only the first save fails. The next one falls back to the photo set in beforeEach.
    jest.mocked(keepActivityMedia).mockRejectedValueOnce(new Error('No room'));
    await press('Отправить рисунок');
    await screen.findByText('Не удалось сохранить рисунок. Попробуй ещё раз.');

    const send = button('Отправить рисунок');
    // Both presses happen in one act, before a new render can disable the button, so the sending
    // code itself has to ignore the second.
    await act(async () => {
      fireEvent.press(send);
      fireEvent.press(send);
    });
    await waitFor(() => expect(submitted).toEqual([photo]));
    // Two saves are expected, the failed one and the successful one; a third would mean that the
    // double press got through. The file given to each must be gone, after the failure too.
    const written = jest.mocked(keepActivityMedia).mock.calls.map(([file]) => files.exists(file));
    expect(await Promise.all(written)).toEqual([false, false]);
  });

  test('is not sent once the editor is closed, and can be gone on with', async () => {
    const { submitted, lock } = await drawn();
    // Holds the resolver of the save, so that the test can finish it after the editor is closed.
    let kept = (_: string) => {};
    jest.mocked(keepActivityMedia).mockReturnValueOnce(
      new Promise((resolve) => {
        kept = resolve;
      }),
    );
    await press('Отправить рисунок');
    await press('Закрыть');
    // The save succeeds only now, with the editor already closed, and its result must be dropped.
    await act(async () => kept(photo));
    await waitFor(() => expect(lock).toHaveBeenLastCalledWith(false));
    expect(submitted).toEqual([]);

    await press('Продолжить рисунок');
    expect(canvas()?.initialPaths).toEqual([stroke]);
  });
});

// A break comes after a comma or between words, and «в» goes down together with its noun. «Вечером
// у камина», with 16 characters, stays whole, while «Спокойная прогулка», with 18, is split. A
// single long word and the longest label here are returned as they are.
test.each([
  ['Вечером у камина', 'Вечером у камина'],
  ['Спокойная прогулка', 'Спокойная\nпрогулка'],
  ['Долгий завтрак в постели', 'Долгий завтрак\nв постели'],
  ['На рынке, торгуюсь', 'На рынке,\nторгуюсь'],
  ['Пусть лежит, дотянусь и так', 'Пусть лежит,\nдотянусь и так'],
  ['Ночная котлета, подаётся у холодильника', 'Ночная котлета, подаётся у холодильника'],
  ['Достопримечательности', 'Достопримечательности'],
])('the chip "%s" breaks where it reads best', (label, lines) => {
  expect(optionLines(label)).toBe(lines);
});

// The table above breaks this same label after its comma when no growth is given.
test('a chip in larger letters breaks by itself, where a line would wrap as well', () => {
  expect(optionLines('Пусть лежит, дотянусь и так', false, 1.3)).toBe('Пусть лежит, дотянусь и так');
});
