/*
 * Mounts the capture sheet and the components around it over a test store, and drives them through
 * the labels that a person sees. `app.partner` acts for the other partner, while `app.actions`
 * lists only what this side has sent. Tests about a slow or refusing server wrap the screen in
 * `line.over` and decide themselves what becomes of a save. Most tests then check both the screen
 * and the store or the actions.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ScenarioSession } from '@/domain/records/sessions';
import { momentTimeline, type TimelineMoment } from '@/domain/space/moments';
import { savedMomentId } from '@/domain/space/savedMomentId';
import { wish } from '@/features/space/wishes/testing/wish';
import { WishDetails } from '@/features/space/wishes/WishDetails';
import { OpenSavedMoment } from '@/host/tabs/openSavedMoment';
import { mountScreen } from '@/host/testing/mountScreen';
import { slowLine } from '@/host/testing/slowLine';
import { photoPicker } from '@/platform/files/photoPicker';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { answerKey } from './captureDraft';
import { MomentAlbum } from './MomentAlbum';
import { MomentCapture } from './MomentCapture';
import { SaveMomentButton } from './SaveMomentButton';
import { StoryCard, type StorySetting } from './StoryCard';
import { storyMedia } from './story';

// A chosen photo keeps its address, so no file has to exist. Jest lifts this call above the
// imports, which is why it works from below them.
jest.mock('@/media/photos/keepPhoto', () => ({ keepPhoto: async ({ uri }: { uri: string }) => uri }));

const source = { kind: 'wish', id: 'sea' } as const;
/**
 * The id follows from the source alone, so a test can name the moment before anybody has saved it.
 */
const id = savedMomentId(source);
const state = pairState({ wishes: [wish({ done: true })] });
const button = (name: string) => screen.getByRole('button', { name });
/**
 * The async `act` lets the promises that a press starts settle before the next line looks at the
 * screen.
 */
const press = (name: string) => act(async () => fireEvent.press(button(name)));
const write = (text: string) => fireEvent.changeText(screen.getByLabelText('Твой ответ о моменте'), text);

test('an answer joins the one of the partner, and the button then leads to the moment', async () => {
  const open = jest.fn();
  const app = await mountScreen(
    <OpenSavedMoment value={open}>
      <SaveMomentButton source={source} />
    </OpenSavedMoment>,
    { state, reducedMotion: true },
  );
  // The partner's answer alone doesn't turn the button into one that opens the moment: the next
  // line still finds it under its saving label.
  app.partner({ type: 'MOMENT_SAVE', source, answer: 'Закат', photos: [] });
  await press('Сохранить момент');
  // The spaces around the word must be gone from the saved answer.
  write(' Волны ');
  await press('Сохранить');
  expect(app.state().savedMoments).toMatchObject([{ answers: { me: 'Волны', partner: 'Закат' } }]);
  expect(app.toasts).toEqual(['Момент сохранён.']);
  await press('Открыть сохранённый момент');
  expect(open).toHaveBeenCalledWith(id);
});

// First the partner saves words, and this side is still invited to save. Then this side saves a
// photo with an empty answer, and that alone has to count as having saved.
test('a moment that was saved with a photo alone is saved', async () => {
  const photos = [{ id: 'a', uri: 'https://example.com/a.jpg' }];
  const app = await mountScreen(<SaveMomentButton source={source} />, { state, reducedMotion: true });
  app.partner({ type: 'MOMENT_SAVE', source, answer: 'Закат', photos: [] });
  expect(button('Сохранить момент')).toBeOnTheScreen();
  app.dispatch({ type: 'MOMENT_SAVE', source, answer: '', photos });
  expect(button('Открыть сохранённый момент')).toBeOnTheScreen();
});

test('an album goes on when the partner deletes one of its photos', async () => {
  const photos = ['a', 'b', 'c'].map((photo) => ({ id: photo, uri: `https://example.com/${photo}.jpg` }));
  const saved = run(state, { type: 'MOMENT_SAVE', source, answer: '', photos });
  // The timeline is grouped by day, so the groups are flattened to get at the only moment.
  const [moment] = momentTimeline(saved).flatMap(({ moments }) => moments);
  const album = { entries: storyMedia(moment as TimelineMoment, { me: '', partner: '' }), index: 1 };
  const onClose = jest.fn();
  const app = await mountScreen(
    <MomentAlbum album={album} onShare={jest.fn()} onDelete={jest.fn()} onClose={onClose} />,
    { state: saved, reducedMotion: true },
  );
  expect(screen.getByText('2 / 3')).toBeOnTheScreen();
  // Each pair holds a place in the original entries and the counter expected after that picture is
  // deleted. Without b, c moves up to "2 / 2"; without c, only a is left and the viewer steps back
  // to "1 / 1". The places stay valid because the album never changes the array that it was given.
  for (const [entry, counter] of [
    [1, '2 / 2'],
    [2, '1 / 1'],
  ] as const) {
    app.partner({ type: 'MEMORY_DELETE', id: album.entries[entry]?.id ?? '' });
    expect(await screen.findByText(counter)).toBeOnTheScreen();
  }
  expect(onClose).not.toHaveBeenCalled();
  // The last picture is now gone as well, so the album closes itself, and does so once.
  app.partner({ type: 'MEMORY_DELETE', id: album.entries[0]?.id ?? '' });
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(app.toasts.at(-1)).toBe('Этот момент больше недоступен.');
});

test('a save that the server has refused stays open, and is retried without a second action', async () => {
  const line = slowLine(state);
  const onClose = jest.fn();
  const capture = <MomentCapture visible source={source} completionKey="done" onClose={onClose} />;
  const app = await mountScreen(line.over(capture), { state, reducedMotion: true });
  await press('Сохранить');
  await line.refuse('INVALID');
  expect(screen.getByRole('alert')).toHaveTextContent(/Не удалось сохранить/);
  await press('Повторить');
  expect(line.retry).toHaveBeenCalledTimes(1);
  // Trying again goes through the waiting save. A second `MOMENT_SAVE` in this list would mean
  // that the moment had been sent twice.
  expect(app.actions).toHaveLength(1);
  expect(onClose).not.toHaveBeenCalled();
});

test('what would only be refused again can be changed, and is sent anew', async () => {
  const line = slowLine(state);
  const capture = <MomentCapture visible source={source} onClose={() => {}} />;
  const app = await mountScreen(line.over(capture), { state, reducedMotion: true });
  await press('Сохранить');
  // Unlike the refusal in the test before, this one brings back the normal save button, since the
  // same content would fail again. The changed answer therefore goes out as a second action.
  await line.refuse('LOCAL_MEDIA_MISSING');
  expect(screen.getByRole('alert')).toHaveTextContent(
    'Файла больше нет на телефоне. Поправь и сохрани ещё раз.',
  );
  write('Без фото');
  await press('Сохранить');
  expect(app.actions).toMatchObject([{ type: 'MOMENT_SAVE' }, { type: 'MOMENT_SAVE', answer: 'Без фото' }]);
  // The new save is under way in turn, so the button is blocked until the line settles it.
  expect(button('Сохраняем…')).toBeDisabled();
});

test('a tap beside the sheet costs neither words nor photos', async () => {
  jest
    .spyOn(photoPicker, 'pickMany')
    .mockResolvedValueOnce([{ uri: 'file:///sea.png', mimeType: 'image/png' }]);
  const capture = (visible: boolean) => <MomentCapture visible={visible} onClose={() => {}} />;
  const app = await mountScreen(capture(true), { reducedMotion: true });
  // The sheet stays mounted and only `visible` changes. Two separate `act` calls make sure that
  // the closed state is really rendered in between.
  const reopen = async () => {
    await act(async () => screen.rerender(capture(false)));
    await act(async () => screen.rerender(capture(true)));
  };
  write('Первый снег');
  await press('Выбрать из галереи');
  await screen.findByRole('button', { name: 'Убрать изображение' });
  await reopen();
  expect(screen.getByDisplayValue('Первый снег')).toBeOnTheScreen();
  await press('Сохранить');
  expect(app.actions).toMatchObject([{ answer: 'Первый снег', photos: [{ uri: expect.any(String) }] }]);
  // Closing without saving kept the draft above. After a save, the same closing and opening has to
  // bring up an empty sheet.
  await reopen();
  expect(screen.getByLabelText('Твой ответ о моменте')).toHaveDisplayValue('');
});

test('an answer to a moment that the partner deletes can become a moment of its own', async () => {
  // The sheet is mounted for a moment that doesn't exist yet; the partner's save below creates it
  // under the same id.
  const app = await mountScreen(<MomentCapture visible answerOnlyId={id} onClose={() => {}} />, {
    state,
    reducedMotion: true,
  });
  app.partner({ type: 'MOMENT_SAVE', source, answer: 'Закат', photos: [] });
  // The partner's words are not enough to save: this side has to write something first.
  expect(button('Сохранить')).toBeDisabled();
  write('Волны');
  expect(button('Сохранить')).toBeEnabled();
  app.partner({ type: 'MOMENT_DELETE', id });
  expect(screen.getByText(/Этого момента больше нет/)).toBeOnTheScreen();
  await press('Сохранить');
  // With the original deleted, the answer is not attached to the wish again. It becomes a moment
  // with a source of its own, and the partner's words are not in it.
  expect(app.state().savedMoments).toMatchObject([{ source: { kind: 'own' }, answers: { me: 'Волны' } }]);
});

test('who closes an answer whose moment is gone is asked what becomes of the words', async () => {
  const onClose = jest.fn();
  const app = await mountScreen(<MomentCapture visible answerOnlyId={id} onClose={onClose} />, {
    state,
    reducedMotion: true,
  });
  app.partner({ type: 'MOMENT_SAVE', source, answer: 'Закат', photos: [] });
  write('Волны');
  app.partner({ type: 'MOMENT_DELETE', id });
  await press('Закрыть окно');
  // The first press only brings up the question. The sheet closes after the choice not to save.
  expect(onClose).not.toHaveBeenCalled();
  await press('Не сохранять');
  expect(onClose).toHaveBeenCalled();
  // The draft has to leave the device too, or the rejected words could come back. `?? null`
  // accepts a missing key as well as a stored null.
  expect(app.deviceValues.get(answerKey(id)) ?? null).toBeNull();
  expect(app.actions).toEqual([]);
});

test('what somebody writes about a wish is kept when the partner deletes the wish', async () => {
  const app = await mountScreen(
    <WishDetails id="sea" onClose={jest.fn()} onEdit={jest.fn()} onSent={jest.fn()} />,
    {
      state,
      reducedMotion: true,
    },
  );
  await press('Сохранить момент');
  write('Волны');
  // The wish disappears while the sheet above it is open. The sheet has to survive that, and the
  // save still uses the wish as its source, which the unchanged id shows.
  app.partner({ type: 'WISH_DELETE', id: 'sea' });
  await press('Сохранить');
  expect(app.state().savedMoments).toMatchObject([{ id, answers: { me: 'Волны' } }]);
  expect(app.toasts).toEqual(['Момент сохранён.']);
});

test('an answer that finds its moment deleted is not waited for for ever', async () => {
  const line = slowLine(state);
  const capture = <MomentCapture visible answerOnlyId={id} onClose={() => {}} />;
  const app = await mountScreen(line.over(capture), { state, reducedMotion: true });
  app.partner({ type: 'MOMENT_SAVE', source, answer: 'Закат', photos: [] });
  write('Волны');
  await press('Сохранить');
  // The save is sent but not settled, so the sheet is waiting when the partner deletes the moment.
  expect(button('Сохраняем…')).toBeDisabled();
  app.partner({ type: 'MOMENT_DELETE', id });
  // Now nothing is left on the line, and no moment holds the answer either. The sheet has to take
  // this as a failure and give the words back, since no later event would end the wait.
  await line.change({ items: [] });
  expect(screen.getByRole('alert')).toHaveTextContent(/Момент не сохранился/);
  expect(screen.getByDisplayValue('Волны')).toBeOnTheScreen();
});

test('a question is worded for its reader, and saved with the two answers that it has', async () => {
  // The prompt is a template: "готов(а)" has to become the form that suits the reader, and the
  // braces the partner's name.
  const cards = [{ id: 'c', prompt: 'Ты готов(а) к морю, {partner:nom}?' }];
  const session = { id: 's', cards, index: 0, answers: { c: { me: 'Море', partner: 'Горы' } } };
  const question = { kind: 'question', id: 's', cardId: 'c' } as const;
  const app = await mountScreen(<SaveMomentButton source={question} />, {
    state: pairState({ scenarioSessions: [session as unknown as ScenarioSession] }),
    reducedMotion: true,
  });
  await press('Сохранить момент');
  // `\s` also matches a no-break space, so the check holds whichever kind of space stands between
  // the words.
  expect(screen.getByText(/^Ты\sготова\sк\sморю,\sОлег\?$/)).toBeOnTheScreen();
  expect(screen.getByText('Горы')).toBeOnTheScreen();
  // Both answers come from the session, so there is no field for another one.
  expect(screen.queryByLabelText('Твой ответ о моменте')).toBeNull();
  await press('Сохранить');
  // The strict comparison also fails on an `answer` key that is undefined: the action must not
  // carry one at all.
  expect(app.actions).toStrictEqual([{ type: 'MOMENT_SAVE', source: question, photos: [] }]);
  // Unlike in the first test, no `OpenSavedMoment` surrounds the button, and it is disabled
  // although the moment is saved.
  expect(button('Открыть сохранённый момент')).toBeDisabled();

  const [moment] = momentTimeline(app.state()).flatMap(({ moments }) => moments);
  if (!moment) throw new Error('Nothing was saved.');
  // The partner is called "Боря" here, but the question is expected to say "Олег", so its wording
  // doesn't draw on these names.
  const setting = {
    person: 'me',
    names: { me: 'Аня', partner: 'Боря' },
    occasionOf: () => undefined,
    coverHeight: 200,
  };
  const nothing = { onOpen: jest.fn(), onReply: jest.fn(), onDelete: jest.fn() };
  await mountScreen(
    <StoryCard moment={moment} setting={{ ...setting, ...nothing } as StorySetting} highlighted={false} />,
  );
  expect(screen.getByText(/^Ты\sготова\sк\sморю,\sОлег\?$/)).toBeOnTheScreen();
  // Without a picture there is no album that could delete it.
  await press('Удалить момент');
  expect(nothing.onDelete).toHaveBeenCalledWith(moment.saved?.id);
});

test('what is hidden still shows that it is there', async () => {
  // Neither answers nor pictures are left in this moment, only a title, so the card would be empty
  // if it didn't show that title.
  const saved = {
    id: 'm',
    source: { kind: 'game', id: 'g' },
    title: '18+ скрыто',
    answers: {},
    mediaIds: [],
  };
  const moment = { id: 'm', createdAt: 1, media: [], saved } as unknown as TimelineMoment;
  const names = { me: 'Аня', partner: 'Боря' };
  const setting = { person: 'me', names, occasionOf: () => undefined, coverHeight: 200 };
  const nothing = { onOpen: jest.fn(), onReply: jest.fn(), onDelete: jest.fn() };
  await mountScreen(
    <StoryCard moment={moment} setting={{ ...setting, ...nothing } as StorySetting} highlighted={false} />,
  );
  expect(screen.getByText('18+ скрыто')).toBeOnTheScreen();
  expect(screen.queryByText('Сбылось')).toBeNull();
});

test('a refused camera and a refused library are explained, and cost no words', async () => {
  // The two refusals arrive in different ways, the camera's as `false` and the library's as a
  // rejected promise. Each has its own message, and the second replaces the first in the same
  // alert.
  jest.spyOn(photoPicker, 'allowCamera').mockResolvedValueOnce(false);
  jest.spyOn(photoPicker, 'pickMany').mockRejectedValueOnce(new Error('User rejected permissions'));
  const app = await mountScreen(<MomentCapture visible onClose={jest.fn()} />, { reducedMotion: true });
  write('Первый снег');
  await press('Сделать фото');
  expect(screen.getByRole('alert')).toHaveTextContent('Разреши доступ к камере в настройках телефона.');
  await press('Выбрать из галереи');
  expect(screen.getByRole('alert')).toHaveTextContent('Не удалось сохранить фото. Попробуй ещё раз.');
  await press('Сохранить');
  // The words written before both failures are saved, and neither attempt has left a photo behind.
  expect(app.actions).toMatchObject([{ type: 'MOMENT_SAVE', answer: 'Первый снег', photos: [] }]);
});
