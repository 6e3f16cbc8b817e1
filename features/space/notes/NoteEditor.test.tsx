/*
 * Mounts the note editor over a test state and plays the part of the page in its web view.
 * Messages from the page are fired as web view events, and what the editor tells the page is read
 * back from the scripts it injects. Most tests open a note, report changes, then close, share or
 * leave the application, and look at the notes, drafts, messages and toasts that result. Once the
 * page is ready, closing asks it for a snapshot, and a test has to answer with the same
 * `requestId`. Time is fake and moves only when a test advances it.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import type { Note, NoteBase, NoteNode } from '@/domain/records/notes';
import { mountScreen } from '@/host/testing/mountScreen';
import { PHOTO_PLACE } from '@/media/photos/photoPlace';
import { photoPicker } from '@/platform/files/photoPicker';
import { loadPagePreview } from '@/platform/outside/pagePreview';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { webViewCommands } from '@/platform/testing/phone/WebView';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { noteBase } from '@/store/notes/mergeNotes';
import { normalizeNote } from '@/store/notes/noteOperations';
import { sharedNoteSnapshot } from '@/store/notes/sharedNotes';
import { useApp } from '@/store/storeContext';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { noteDraftKey, writeNoteDraft } from './drafts/noteDraft';
import { useSavedNoteDrafts } from './drafts/useSavedNoteDrafts';
import type { FromPage, ToPage } from './editorPage/messages';
import { NoteEditor } from './NoteEditor';

jest.mock('@/platform/outside/pagePreview');
// Listeners are only recorded here, and `leaveApplication` calls them. The function that should
// unsubscribe them does nothing.
jest.mock('@/platform/running/lifecycle', () => ({
  lifecycle: () => 'active',
  watchLifecycle: jest.fn(() => () => {}),
}));
jest.useFakeTimers();
beforeEach(() => {
  // `pageHeard` reads all recorded scripts, so those of an earlier test would count as messages of
  // this one.
  webViewCommands.injectJavaScript.mockClear();
  jest.mocked(watchLifecycle).mockClear();
});

/**
 * The keys are spelled out, so a change of their format fails here. A draft moves from the first
 * key to the second once its note has been saved.
 */
const NEW_DRAFT = 'draft:note:v1:new:note';
const DRAFT = 'draft:note:v1:existing:n';
/**
 * The id is the same each time, so writing another text changes the same line. Tests that merge
 * several lines give each its own id.
 */
const line = (text: string): NoteNode => ({ id: 'a', type: 'paragraph', runs: [{ text }] });
/**
 * `open` recognises this very object as a note that isn't in the state yet. A copy of it counts as
 * a note that exists.
 */
const blank: Note = { id: 'n', title: '', text: '', color: '#403022', kind: 'note', visibility: 'shared' };
const list = normalizeNote({
  ...blank,
  title: 'Купить',
  document: [
    { id: 'c', type: 'check', runs: [{ text: 'Чай', bold: true }], done: false },
    { id: 'p', type: 'image', imageKey: 'cabin', caption: 'Домик' },
    {
      id: 'l',
      type: 'link',
      url: 'https://ex.org/',
      title: 'Лавка',
      imageUri: 'https://ex.org/a.png',
      preview: 'ready',
    },
  ],
});

/**
 * Closing unmounts the editor, so a missing web view means that it has closed. `NoticeHost` stands
 * outside the editor, and its notices outlive it.
 */
function Host({ initial, readOnly }: { initial: Note; readOnly?: boolean }) {
  const { dispatch, toast } = useApp();
  const [open, setOpen] = useState(true);
  useSavedNoteDrafts();
  const save = (note: Note, _silent: boolean, base?: NoteBase) => dispatch({ type: 'NOTE_SAVE', note, base });
  return (
    <>
      <NoticeHost />
      {open && (
        <NoteEditor
          initial={initial}
          readOnly={readOnly}
          onSave={save}
          onClose={() => setOpen(false)}
          onSent={() => toast('Диалог открыт.')}
        />
      )}
    </>
  );
}

const wait = (time: number) => act(() => jest.advanceTimersByTimeAsync(time));
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const webView = () => screen.getByTestId('web-view', { includeHiddenElements: true });
/**
 * All messages go into one `act`, so the editor gets the later ones before the effects of the
 * earlier ones are rendered.
 */
const pageSays = (...messages: FromPage[]) =>
  act(async () => {
    for (const message of messages)
      fireEvent(webView(), 'message', { nativeEvent: { data: JSON.stringify(message) } });
  });
/**
 * The title is always empty, so a saved title such as «Купить чай» comes from the first line.
 * Without a `requestId` the message is a change the page reports by itself, not an answer.
 */
const changeTo = (nodes: NoteNode[], requestId?: string): FromPage => ({
  type: 'change',
  document: { title: '', nodes },
  canUndo: true,
  requestId,
});
const writes = (...change: Parameters<typeof changeTo>) => pageSays(changeTo(...change));
/**
 * Everything the page was told since the test began, in order. Scripts that don't call `receive`
 * are left out.
 */
const pageHeard = (): ToPage[] =>
  webViewCommands.injectJavaScript.mock.calls.flatMap(([script]) => {
    const [, json] = /receive\((.*)\);true;$/.exec(script) ?? [];
    return json ? JSON.parse(json) : [];
  });
/** Closes the editor. `last` is what the page then says is written in it. */
async function close(last: NoteNode[]) {
  press('Закрыть');
  // Sharing asks for a snapshot too, so only the last request belongs to this closing.
  await writes(last, pageHeard().findLast((message) => message.type === 'snapshot')?.requestId);
}
const leaveApplication = () =>
  act(async () => {
    for (const [listener] of jest.mocked(watchLifecycle).mock.calls) listener('background');
  });

/**
 * `stored` is the note in the state when it is newer than the `initial` that the editor is given.
 * `draft` is what the device has kept for the note, and `alone` opens it in a pair whose partner
 * isn't connected.
 */
type Opening = { ready?: boolean; readOnly?: boolean; stored?: Note; draft?: string; alone?: boolean };

async function open(initial: Note, options: Opening = {}) {
  const { ready = true, readOnly = false, stored = initial, draft = '', alone = false } = options;
  const state = pairState({ notes: initial === blank ? [] : [stored] });
  const app = await mountScreen(<Host initial={initial} readOnly={readOnly} />, {
    state,
    reducedMotion: true,
    deviceValues: { [noteDraftKey(initial.id, true)]: draft },
    ...(alone && {
      account: { snapshot: accountSnapshot({ pair: { id: 'pair', role: 'me', connected: false } }) },
    }),
  });
  // Lets the promises of opening settle, such as reading the draft, before the page reports that
  // it is ready.
  await wait(0);
  if (ready) await pageSays({ type: 'ready' });
  return app;
}

test('what is typed becomes a draft, and closing saves the last letters as well', async () => {
  const app = await open(blank);
  press('Поделиться');
  expect(app.toasts).toEqual(['Добавь текст или фото, чтобы поделиться.']);
  await writes([line('Купить')]);
  // The draft isn't expected at once, only after a pause of 350 ms.
  await wait(350);
  expect(app.deviceValues.get(NEW_DRAFT)).toContain('Купить');

  // Pressing the button only asks the page for its text. What counts is the answer, which here has
  // a word more than the last reported change.
  press('Закрыть');
  const asked = pageHeard().find((message) => message.type === 'snapshot');
  await writes([line('Купить чай')], asked?.requestId);
  expect(app.state().notes).toMatchObject([{ title: 'Купить чай' }]);
  expect(screen.queryByTestId('web-view')).toBeNull();
  expect(app.deviceValues.get(NEW_DRAFT)).toBeNull();
});

test('leaving the application saves a new note for its author alone, until they close it', async () => {
  const app = await open(blank);
  await writes([line('Сюрприз')]);
  await leaveApplication();
  expect(app.state()).toMatchObject({ notes: [{ id: 'n', visibility: 'private' }], messages: [] });
  // The application may be ended now. By the draft it knows that it has to ask for whom the note is.
  expect(app.deviceValues.get(NEW_DRAFT)).toBeNull();
  // The saved note is private, while its draft keeps the choice that still waits. Without the
  // draft, nothing would tell that the note was meant for both.
  expect(app.deviceValues.get(DRAFT)).toContain('"visibility":"shared"');
  // Nothing was written since the last time, so leaving again must not save again.
  await leaveApplication();
  expect(app.actions).toHaveLength(1);

  await writes([line('Сюрприз для Бори')]);
  await leaveApplication();
  expect(app.state()).toMatchObject({ notes: [{ visibility: 'private' }], messages: [] });
  await close([line('Сюрприз для Бори')]);
  // Only closing carries out the waiting choice: the note becomes shared, and a message tells the
  // partner of it.
  expect(app.state()).toMatchObject({ notes: [{ visibility: 'shared' }], messages: [{ from: 'me' }] });
  expect(app.deviceValues.get(DRAFT)).toBeNull();
});

test.each([
  ['shows it to the partner if the person was just closing it', true, 'shared'],
  ['leaves it to the person alone otherwise', false, 'private'],
])('a tapped notice that closes a new note %s', async (_, isClosing, visibility) => {
  const app = await open(blank);
  await writes([line('Сюрприз')]);
  if (isClosing) press('Закрыть');
  // The editor is put away without an answer from the page, so the last reported change has to be
  // enough. Whether «Закрыть» was pressed before decides who gets the note.
  await act(async () => void coveringWindows.putAway());
  expect(screen.queryByTestId('web-view')).toBeNull();
  expect(app.state().notes).toMatchObject([{ visibility }]);
});

describe('a note for which «Для двоих» waited when the application was ended', () => {
  const left = normalizeNote({
    ...blank,
    id: 'left',
    owner: 'me',
    visibility: 'private',
    title: 'Подарок',
    document: [line('Шарф')],
  });
  const document = { title: 'Подарок', nodes: [line('Шарф')] };
  // The draft has the same text as the saved note, so the waiting visibility is the only
  // difference between them.
  const draft = writeNoteDraft({ document, visibility: 'shared', base: noteBase(left) });
  const openLeft = async () => {
    const app = await open(left, { draft });
    // The choices are there without a press on the switch, so the editor itself asks. Until
    // somebody answers, «Только мне» stays checked.
    expect(screen.getByRole('radio', { name: 'Только мне' })).toBeChecked();
    return app;
  };

  // Each row begins with the visibility expected at the end. Closing the menu isn't a choice, so
  // the note stays private even when its text changes. In every case the draft is gone afterwards,
  // and the question isn't asked again.
  test.each([
    ['private', 'only reads it', 'Закрыть выбор доступа', 'Шарф'],
    ['private', 'writes on', 'Закрыть выбор доступа', 'Шарф и варежки'],
    ['private', 'chooses «Только мне»', 'Только мне', 'Шарф'],
    ['shared', 'chooses «Для двоих»', 'Для двоих', 'Шарф'],
  ])('is %s when somebody opens it again and %s', async (visibility, _, pressed, text) => {
    const app = await openLeft();
    fireEvent.press(screen.getByLabelText(pressed));
    if (text !== 'Шарф') await writes([line(text)]);
    await close([line(text)]);
    expect(app.state().notes).toMatchObject([{ text, visibility }]);
    expect(app.deviceValues.get(noteDraftKey('left', true))).toBeNull();
  });

  test('can be hidden again once it was shared', async () => {
    const app = await openLeft();
    fireEvent.press(screen.getByRole('radio', { name: 'Для двоих' }));
    press('Поделиться');
    await writes([line('Шарф')], pageHeard().findLast((message) => message.type === 'snapshot')?.requestId);
    press('В наш диалог');
    await wait(500);
    expect(app.state().notes).toMatchObject([{ visibility: 'shared' }]);
    press('Доступ к заметке: Для двоих');
    // The choice made in the opened menu is carried out by now, so it must not overrule this later
    // one when the note closes.
    fireEvent.press(screen.getByRole('radio', { name: 'Только мне' }));
    await close([line('Шарф')]);
    expect(app.state().notes).toMatchObject([{ visibility: 'private' }]);
  });
});

// The note was meant for both, but its text is gone when it closes. So it stays private, and no
// message points the partner to an empty note.
test('who gives up a new note that was saved in the background tells the partner nothing', async () => {
  const app = await open(blank);
  await writes([line('Зря')]);
  await leaveApplication();
  await writes([line('')]);
  await close([line('')]);
  expect(app.state()).toMatchObject({ notes: [{ visibility: 'private' }], messages: [] });
});

// With nobody connected there is no partner to surprise, so leaving saves the note as shared at
// once instead of private with a waiting draft.
test('a note that somebody begins alone is for whoever comes', async () => {
  const app = await open(blank, { alone: true });
  await writes([line('Список на море')]);
  await leaveApplication();
  expect(app.state().notes).toMatchObject([{ visibility: 'shared' }]);
});

test('a note that is deleted on another phone stays deleted, though «Для двоих» waits here', async () => {
  const app = await open(blank);
  await writes([line('Сюрприз')]);
  await leaveApplication();
  // The state loses the note under the open editor, as it does when another phone deletes it. The
  // waiting choice must not save it anew.
  app.dispatch({ type: 'NOTE_DELETE', id: 'n' });
  await wait(0);
  expect(app.state().notes).toEqual([]);
  expect(app.toasts).toEqual(['Этой заметки больше нет.']);
});

test('a photo that the phone may lose is noted for the note that was saved, not for the next new one', async () => {
  // The promise never settles, as when the application ends while the picker is open. The place
  // for the photo has to be noted before that.
  jest.spyOn(photoPicker, 'pick').mockReturnValue(new Promise(() => {}));
  const app = await open(blank);
  await writes([line('На море')]);
  await leaveApplication();
  await pageSays({ type: 'photo', selection: '' });
  // Leaving has already saved the note, so the key names the existing note "n". Under the key for
  // new notes, the photo would go to whichever note is begun next.
  expect(JSON.parse(app.deviceValues.get(PHOTO_PLACE) ?? '')).toMatchObject({ kind: 'note', key: DRAFT });
});

test('a page that does not answer costs no text', async () => {
  const app = await open(blank);
  await writes([line('Купить')]);
  press('Поделиться');
  // Nobody answers the snapshot request. After this time the editor goes on with the text it last
  // heard, and the window for sharing opens.
  await wait(1500);
  expect(screen.getByRole('button', { name: 'В наш диалог' })).toBeOnTheScreen();
  await writes([line('Купить')], 'late');
  // The whole list of actions is compared, so the late answer must not lead to a second save.
  expect(app.actions).toMatchObject([{ type: 'NOTE_SAVE', note: { title: 'Купить' } }]);
});

test('a new note that is shared from its editor stands in the dialogue once', async () => {
  const app = await open(blank);
  const share = async (text: string) => {
    await writes([line(text)]);
    press('Поделиться');
    await writes([line(text)], pageHeard().findLast((message) => message.type === 'snapshot')?.requestId);
    press('В наш диалог');
    await wait(500);
  };
  await share('Купить');
  // Exactly one message: a new note announces itself when it is saved for both, and sharing it
  // must not add the same note again.
  expect(app.state().messages).toMatchObject([{ text: 'Заметка: Купить', sharedNote: { sourceId: 'n' } }]);
  // The note has another text now, so sharing it again sends a second message.
  await share('Купить чай');
  expect(app.state().messages).toHaveLength(2);
  // Nothing has come from the partner, so the page has nothing to merge.
  expect(pageHeard().map(({ type }) => type)).not.toContain('merge');
});

// The button belongs to the notice, not to the editor, so it has to work in each state the editor
// can be in. One toast in the end means that the dialogue was opened once.
test.each([
  ['from the open note', () => {}],
  ['while the note closes', () => press('Закрыть')],
  ['after it has closed', () => close(list.document ?? [])],
])('«Перейти в диалог» leads there %s', async (_, leave) => {
  const app = await open(list);
  press('Поделиться');
  // The test doesn't answer the snapshot request, so it waits until the editor goes on without the
  // page.
  await wait(1500);
  press('В наш диалог');
  await wait(500);
  await leave();
  press('Перейти в диалог');
  await wait(1500);
  expect(screen.queryByTestId('web-view')).toBeNull();
  expect(app.toasts).toEqual(['Диалог открыт.']);
});

// The page never got ready, so closing needs no snapshot. Nothing was changed here, so nothing may
// be saved: saving the note as it was opened would undo the partner's tick.
test('a look at a note leaves the tick that the partner has made meanwhile', async () => {
  const app = await open(list, { ready: false });
  app.partner({ type: 'NOTE_CHECK', id: list.id, index: 0 });
  press('Закрыть');
  expect(app.actions).toEqual([]);
  expect(screen.queryByTestId('web-view')).toBeNull();
});

test('what the partner has saved while the draft was read is in the note that opens', async () => {
  const [tea, honey] = ['Чай', 'Мёд'].map((text) => ({ ...line(text), id: text }));
  const pressed = normalizeNote({ ...blank, title: 'Купить', document: [tea as NoteNode] });
  // The editor is given the note with «Чай» alone, while the state already has «Мёд» as well. The
  // page has to be built from the state.
  await open(pressed, { stored: normalizeNote({ ...pressed, document: [tea, honey] as NoteNode[] }) });
  expect(webView().props.source.html.includes('Мёд')).toBe(true);
});

test('a page that fails is made again with what was written, and hears what it has missed', async () => {
  await open(blank, { ready: false });
  // A page that hasn't reported ready by now counts as failed, and the editor offers another try.
  await wait(8000);
  press('Попробовать ещё раз');
  await pageSays({ type: 'ready' });
  await writes([line('Не потерять')]);
  // The web view has lost its process and everything in it. The new page can get the text only
  // from what the editor has kept of the reported changes.
  fireEvent(webView(), 'renderProcessGone');
  expect(screen.getByText('Не удалось открыть редактор.')).toBeOnTheScreen();
  press('Попробовать ещё раз');
  expect(webView().props.source.html).toContain('Не потерять');
  expect(pageHeard().map(({ type }) => type)).toContain('layout');
});

test('selected words name a new link, whose card is filled in when its preview comes', async () => {
  const url = 'https://www.ex.org/';
  jest
    .mocked(loadPagePreview)
    .mockResolvedValue({ url, title: 'Сайт', description: 'У воды', preview: 'ready' });
  await open(blank);
  await pageSays({ type: 'link', selection: 'Домик' });
  fireEvent.changeText(screen.getByLabelText('Адрес ссылки'), 'www.ex.org');
  press('Сохранить');
  await wait(0);
  // The link goes in without waiting for its preview, marked as unavailable, and a second message
  // fills in the same URL. The selected words stay the title, though the page calls itself «Сайт».
  expect(pageHeard().slice(-2)).toMatchObject([
    { type: 'insert', node: { url, title: 'Домик', preview: 'unavailable' } },
    { type: 'updateMedia', node: { url, title: 'Домик', description: 'У воды', preview: 'ready' } },
  ]);
});

test('a tick is saved at once, and what is typed beside it when the note is closed', async () => {
  const items = ['Чай', 'Сыр'].map(
    (text): NoteNode => ({ id: text, type: 'check', runs: [{ text }], done: false }),
  );
  const [tea, cheese] = items as [NoteNode, NoteNode];
  const app = await open(normalizeNote({ ...blank, title: 'Купить', document: items }));
  // One change holds both a typed «!» and a tick. Only the tick is saved at once, so the stored
  // text is still «Чай».
  await writes([{ ...tea, runs: [{ text: 'Чай!' }] } as NoteNode, { ...cheese, done: true } as NoteNode]);
  expect(app.state().notes[0]?.checks).toEqual([
    { text: 'Чай', done: false },
    { text: 'Сыр', done: true },
  ]);
  expect(app.actions).toHaveLength(1);
  // On a busy phone, the page reports the next letter before the state shows the tick.
  await pageSays(
    changeTo([tea, cheese]),
    changeTo([{ ...tea, runs: [{ text: 'Чай?' }] } as NoteNode, cheese]),
  );
  // The second message differs from the first by a letter only. It must not bring back the tick
  // that the first one took away.
  expect(app.state().notes[0]?.checks?.[1]?.done).toBe(false);
  // The tick has come from this page, so the page has nothing to merge.
  expect(pageHeard().map(({ type }) => type)).not.toContain('merge');
});

test('a change of access alone is saved', async () => {
  const app = await open(list, { ready: false });
  press('Доступ к заметке: Для двоих');
  fireEvent.press(screen.getByRole('radio', { name: 'Только мне' }));
  press('Закрыть');
  expect(app.state().notes).toMatchObject([{ visibility: 'private', document: list.document }]);
  // No copy of the note is in the dialogue, so there is nothing to warn about, unlike in the next
  // test.
  expect(app.toasts).toEqual([]);
});

test('who hides a note that was sent by hand is told that the copy stays', async () => {
  const app = await open(list);
  const sharedNote = sharedNoteSnapshot(list);
  app.dispatch({ type: 'MESSAGE', message: chatMessage({ id: 'copy', sharedNote }) });
  press('Доступ к заметке: Для двоих');
  fireEvent.press(screen.getByRole('radio', { name: 'Только мне' }));
  // The warning comes with the choice itself, before the note is closed.
  expect(app.toasts).toEqual(['Отправленное в диалог останется там.']);
});

test('what the partner adds to a note that is being hidden from them stays theirs', async () => {
  const app = await open(list);
  press('Доступ к заметке: Для двоих');
  fireEvent.press(screen.getByRole('radio', { name: 'Только мне' }));
  const added = normalizeNote({ ...list, document: [...(list.document ?? []), { ...line('Мёд'), id: 'm' }] });
  app.partner({ type: 'NOTE_SAVE', note: added, base: noteBase(list) });
  await wait(0);
  // The partner's line stays out of the page. There it would count as seen, and the partner would lose it with the
  // note.
  expect(pageHeard().map(({ type }) => type)).not.toContain('merge');
  press('Закрыть');
  const asked = pageHeard().find((message) => message.type === 'snapshot');
  await writes(list.document ?? [], asked?.requestId);
  // Hiding splits the note in two: the partner keeps one with their line, and the private one
  // belongs to this person. `text` has only the plain line, without the check, the photo and the
  // link.
  expect(app.state().notes.map(({ owner, text }) => [owner, text])).toEqual([
    ['partner', 'Мёд'],
    ['me', 'Мёд'],
  ]);
});

test('the partner keeps what they have added while the one who is hiding the note had closed the browser', async () => {
  const tea = { ...line('Чай'), id: 't' };
  const begun = normalizeNote({ ...blank, title: 'Купить', document: [tea] });
  const document = { title: 'Купить', nodes: [tea] };
  // The draft begins from a version with «Чай» alone, while the stored note has got «Мёд» since.
  // The difference between `base` and the stored note shows what the partner added before the
  // choice was carried out.
  const draft = writeNoteDraft({ document, visibility: 'private', base: noteBase(begun) });
  const stored = normalizeNote({ ...begun, document: [tea, { ...line('Мёд'), id: 'm' }] });
  const app = await open(stored, { draft, ready: false });
  press('Закрыть');
  expect(app.state().notes.map(({ owner, text }) => [owner, text])).toEqual([
    ['partner', 'Чай\nМёд'],
    ['me', 'Чай\nМёд'],
  ]);
});

test('who is writing when the partner takes the note goes on in the copy that is left', async () => {
  // The text serves as the id, so lines of different versions can be matched when they are merged.
  const item = (text: string): NoteNode => ({ ...line(text), id: text });
  const shared = normalizeNote({
    ...blank,
    title: 'Дача',
    owner: 'partner',
    document: [item('Ключ'), item('Чай')],
  });
  const app = await open(shared);
  await writes([item('Ключ'), item('Чай'), item('Плед')]);
  // The partner makes the note private from a version without «Чай», which they haven't seen yet.
  const theirs = { ...shared, document: [item('Ключ')] };
  app.partner({ type: 'NOTE_SAVE', note: { ...theirs, visibility: 'private' }, base: noteBase(theirs) });
  await wait(0);
  const mine = app.state().notes.filter(({ owner }) => owner === 'me');
  // The copy keeps «Чай», which the partner's version lacked, and also «Плед», which was only
  // written on the page and not yet saved.
  expect(mine).toMatchObject([{ text: 'Ключ\nЧай\nПлед', visibility: 'private' }]);
  expect(app.toasts).toEqual(['Этой заметки больше нет. Твоя версия сохранена: её видишь только ты.']);
});

test("a note that the partner wrote can't be hidden from them", async () => {
  await open({ ...list, owner: 'partner' }, { ready: false });
  expect(screen.getByRole('button', { name: 'Доступ к заметке: Для двоих' })).toBeDisabled();
});

test('the person is told once that a note is too long', async () => {
  const app = await open(blank);
  await writes(Array(501).fill(line('а')));
  // Still too long after another line, but the toast must not come a second time.
  await writes(Array(502).fill(line('а')));
  expect(app.toasts).toEqual(['В заметке помещается 500 строк. Всё, что ниже, не сохранится.']);
});

test('two who fill up one note at the same time lose nothing', async () => {
  const lines = (who: string, count: number) =>
    Array.from({ length: count }, (_, place) => ({ ...line(`${who}${place}`), id: `${who}${place}` }));
  // Either side alone has 450 lines, which fits into the 500 of a note. Merged they would be 300 +
  // 150 + 150 = 600, and the end would be cut off.
  const old = { ...blank, document: lines('o', 300) };
  const app = await open(old);
  await writes([...old.document, ...lines('m', 150)]);
  app.partner({ type: 'NOTE_SAVE', note: { ...old, document: [...old.document, ...lines('p', 150)] } });
  await wait(350);
  press('Закрыть');
  const asked = pageHeard().find((message) => message.type === 'snapshot');
  expect(pageHeard().map(({ type }) => type)).not.toContain('merge');
  await writes([...old.document, ...lines('m', 150)], asked?.requestId);
  const texts = app.state().notes.map(({ text }) => text);
  // Two notes instead of one merged note. The last line of each side shows that neither was
  // shortened.
  expect(texts).toEqual([expect.stringContaining('m149'), expect.stringContaining('p149')]);
});

test('a deleted note leaves no draft', async () => {
  const app = await open(list);
  await writes([line('Лишнее')]);
  await wait(350);
  press('Удалить заметку');
  press('Удалить');
  // Gives a delayed draft write the time to happen. A draft that came back after the deletion
  // would show up below.
  await wait(350);
  expect(app.state().notes).toEqual([]);
  expect(app.toasts).toEqual(['Заметка удалена.']);
  expect(app.deviceValues.get('draft:note:v1:existing:n')).toBeNull();
});

test('a note that is only read has no page, and its photo opens', async () => {
  // Without a web view there is no page that could report ready, and `pageSays` would find nothing
  // to send its message through.
  await open(list, { ready: false, readOnly: true });
  expect(screen.getByRole('checkbox', { name: 'Чай', checked: false })).toBeDisabled();
  expect(screen.getByRole('link', { name: 'Открыть ссылку: Лавка' })).toBeOnTheScreen();
  press('Открыть фото');
  await wait(500);
  expect(screen.getByLabelText('Закрыть фото')).toBeOnTheScreen();
});
