import { act } from '@testing-library/react-native';
import type { SharedEvent } from '@/domain/records/calendar';
import type { SavedMoment } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { ScenarioSession } from '@/domain/records/sessions';
import { mountScreen } from '@/host/testing/mountScreen';
import { slowLine } from '@/host/testing/slowLine';
import { otherWindows } from '@/platform/storage/openWindows';
import { noteBase } from '@/store/notes/mergeNotes';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { answerKey } from './moments/captureDraft';
import { noteDraftKey, writeNoteDraft } from './notes/drafts/noteDraft';
import { useLeftWords } from './useLeftWords';
import { wish } from './wishes/testing/wish';
import { wishDraftKey, writeWishDraft } from './wishes/wishDraft';

jest.mock('@/platform/storage/openWindows', () => ({
  otherWindows: jest.requireActual('@/platform/testing/memoryWindows').memoryWindows()(),
}));

function MainScreen() {
  useLeftWords();
  return null;
}

test('what was typed and not saved stays when the partner deletes the record', async () => {
  const note: Note = { id: 'n', title: 'Дача', text: 'Ключ', color: '#403022' };
  const nodes = [{ id: 'a', type: 'paragraph' as const, runs: [{ text: 'Ключ у Оли' }] }];
  const plan: SharedEvent = { id: 'e', title: 'Ужин', date: '', isoDate: '2027-01-01', reminder: true };
  const idle = wish({ id: 'idle' });
  const moment: SavedMoment = {
    id: 'moment',
    source: { kind: 'wish', id: 'lake' },
    title: 'Озеро',
    paired: true,
    answers: { partner: 'Комары' },
    mediaIds: [],
    createdAt: 1,
    isoDate: '2026-08-01',
    owner: 'partner',
  };
  const photo = 'file:///app/documents/brenta-photos/beach.jpg';
  const app = await mountScreen(<MainScreen />, {
    state: pairState({ notes: [note], wishes: [wish(), idle], sharedEvents: [plan], savedMoments: [moment] }),
    deviceValues: {
      [answerKey(moment.id)]: JSON.stringify({ text: 'Звёзды', photos: [] }),
      [noteDraftKey('n', true)]: writeNoteDraft({
        document: { title: 'Дача', nodes },
        visibility: 'shared',
        base: noteBase(note),
      }),
      [wishDraftKey('sea', true)]: writeWishDraft(
        wish({ description: 'В июне\nВдвоём', imageUri: photo }),
        wish(),
      ),
      [wishDraftKey('idle', true)]: writeWishDraft(idle, idle),
      'draft:event:e': JSON.stringify({ note: 'Взять свечи' }),
    },
  });
  app.partner({ type: 'NOTE_DELETE', id: 'n' });
  app.partner({ type: 'WISH_DELETE', id: 'sea' });
  app.partner({ type: 'WISH_DELETE', id: 'idle' });
  app.partner({ type: 'EVENT_DELETE', id: 'e' });
  app.partner({ type: 'MOMENT_DELETE', id: moment.id });
  await act(async () => {});
  const mine = { visibility: 'private', owner: 'me' };
  expect(app.state().notes).toMatchObject([
    { ...mine, title: 'Озеро', text: 'Звёзды' },
    { ...mine, title: 'Ужин', text: 'Взять свечи' },
    {
      ...mine,
      title: 'Выходные у моря',
      text: 'В июне\nВдвоём',
      document: [{}, {}, { type: 'image', uri: photo }],
    },
    { ...mine, title: 'Дача', text: 'Ключ у Оли' },
  ]);
  expect(app.toasts).toHaveLength(4);
});

test('what is still open in another window is left to that one', async () => {
  const app = await mountScreen(<MainScreen />, {
    state: pairState({ wishes: [wish()] }),
    deviceValues: { [wishDraftKey('sea', true)]: writeWishDraft(wish({ description: 'В июне' }), wish()) },
  });
  void otherWindows?.alone(wishDraftKey('sea', true), () => new Promise(() => {}));
  app.partner({ type: 'WISH_DELETE', id: 'sea' });
  await act(async () => {});
  expect(app.state().notes).toEqual([]);
});

const given = { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me' } as const;

test.each([
  [['В лес'], undefined, 'К морю'],
  // The first one was given on another phone. Both stay.
  [['В лес', 'К морю'], undefined, undefined],
  // The store keeps it, should it come too late.
  [['В лес'], 'К морю', undefined],
  // They have typed more since.
  [['В лес'], 'К реке', 'К морю'],
])(
  'when the answers open, what was typed stays unless it has arrived or is on its way: %j, %s',
  async (arrived, sent, left) => {
    const begun: ScenarioSession = {
      ...{ id: 's', gameId: 'g', title: '', createdAt: 1, cards: [{ id: 'c', prompt: 'Куда?' }], index: 0 },
      ...{ answers: { c: { partner: 'В горы' } }, activityKind: 'question' },
    };
    const state = pairState({ scenarioSessions: [begun] });
    const line = slowLine(state);
    const deviceValues = { 'draft:session:s:c': 'К морю' };
    const app = await mountScreen(line.over(<MainScreen />), { state, deviceValues });
    if (sent) await line.change({ items: [{ id: '1', action: { ...given, answer: sent } }] });
    app.serverSays(run(state, ...arrived.map((answer) => ({ ...given, answer }))));
    await act(async () => {});
    expect(app.state().notes[0]?.text).toBe(left);
  },
);
