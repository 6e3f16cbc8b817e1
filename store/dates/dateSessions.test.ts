/*
 * Runs start and finish actions on small states and checks what they leave behind: the session,
 * its message in the dialogue and the rubies. Where an action must be refused, toBe demands the
 * very same state object, so even an equal copy would fail.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { dateDialogueContent, dateSessionFor, restoreDateSessions } from './dateSessions';

const now = Date.UTC(2026, 1, 14, 18);
const dates = catalogueMaterials.filter(({ date }) => date);
/**
 * Starting an adult date depends on the pair's settings, so the tests take one that isn't for
 * adults.
 */
const { id: materialId, title } = dates.find((material) => !materialAdult(material)) as IndexedMaterial;

const start = (id: string, previousId?: string) => ({
  type: 'DATE_SESSION_START',
  id,
  materialId,
  previousId,
  now,
});
const finish = (id: string, time = now + 1) => ({ type: 'DATE_SESSION_FINISH', id, now: time });

test('a date is pinned in the dialogue while it is on, and pays once when it is over', () => {
  const started = run(pairState({ rewardCounts: { [RUBY_VERSION]: 1 } }), start('d1'));
  expect(started.messages).toMatchObject([{ text: `${title}\nСвидание идёт`, pinnedAt: now }]);
  expect(dateSessionFor(started, materialId)).toMatchObject({ id: 'd1', startedBy: 'me' });

  // The partner ends the date, and their clock is behind.
  const ended = run({ ...started, activePerson: 'partner' }, finish('d1', now - 5));
  // The finish is stamped 5 ms before the start, so endDate takes the later of the two and endedAt
  // is now, not now - 5.
  expect(ended.dateSessions).toMatchObject([{ endedAt: now, endedBy: 'partner' }]);
  // Start and finish write under the same key, so there is still one message, at its second
  // revision.
  expect(ended.messages).toMatchObject([
    { text: `${title}\nСвидание состоялось`, systemEvent: { status: 'completed', revision: 2 } },
  ]);
  expect(ended.messages[0]?.pinnedAt).toBeUndefined();
  expect(ended.pointHistory).toMatchObject([{ amount: 5, label: `Свидание · ${title}` }]);
  expect(run(ended, finish('d1'))).toBe(ended);
  expect(dateSessionFor(ended, materialId)).toBeUndefined();
});

test('of two starts at once the first wins', () => {
  const started = run(pairState(), start('d1'));
  // The first start doesn't name d1 as the previous session, the second does but d1 is still on,
  // and the third reuses an id.
  for (const late of [start('d2'), start('d2', 'd1'), start('d1')]) expect(run(started, late)).toBe(started);
  const ended = run(started, finish('d1'));
  // Even with d1 over, a start must name the latest session of this date: no id and 'd0' both
  // fail, 'd1' passes.
  expect(run(ended, start('d2'), start('d2', 'd0'))).toBe(ended);
  expect(run(ended, start('d2', 'd1')).dateSessions).toHaveLength(2);
  const state = pairState();
  expect(run(state, { ...start('d1'), materialId: 'quiz' }, { type: 'DATE_SESSION_START' })).toBe(state);
});

test('the card of a date goes by its session, or by the message where there is none', () => {
  const state = run(pairState(), start('d1'));
  const card = (fields: object) => dateDialogueContent(state, chatMessage(fields));
  expect(card({ targetId: 'date-session:d1' })).toMatchObject({
    title,
    subtitle: 'Свидание идёт',
    icon: 'heart',
  });
  // Without a session, the title is the first line of the text, and the status decides that the
  // date is over.
  expect(
    card({
      targetId: 'date-session:gone',
      text: 'Каток\nСвидание состоялось',
      systemEvent: { status: 'completed' },
    }),
  ).toMatchObject({ title: 'Каток', subtitle: 'Свидание состоялось', icon: 'check-circle' });
  expect(card({ targetId: 'date-session:' })).toBeUndefined();
  expect(card({ targetId: 'date-surprise:d1' })).toBeUndefined();
});

test('stored dates are kept when they are sound, of each id the first', () => {
  const { dateSessions } = run(pairState(), start('d1'), finish('d1'), start('d2', 'd1'));
  const [first] = dateSessions;
  // One has ended without saying by whom, one ended 1 ms before it began, and one has only an id.
  const broken = [
    { ...first, id: 'x', endedBy: undefined },
    { ...first, id: 'y', endedAt: now - 1 },
    { id: 'z' },
  ];
  // The last record repeats the id d1 with an empty title, so the result shows that the earlier
  // one is kept.
  expect(restoreDateSessions([...dateSessions, ...broken, { ...first, title: '' }])).toEqual(dateSessions);
  expect(restoreDateSessions(null)).toEqual([]);
});
