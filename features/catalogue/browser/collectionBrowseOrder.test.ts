import { skippedAnswer } from '@/domain/activities/answers';
import { collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import { questionDraftKey, sessionDraftKey } from '@/domain/recommendation/questionPool';
import type { ChatPage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { type BrowseItem, materialItem } from '@/features/activities/browse/browseItems';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { collectionBrowseOrder, halfTyped, recentCollectionAnswers } from './collectionBrowseOrder';
import { answeredSession } from './testing/answeredSession';

const now = Date.UTC(2026, 2, 10, 12);
const DAY = 86_400_000;
const old = { createdAt: now - 3 * DAY };
const told = { scenarioSessionId: 'answered-q', createdAt: now - 1 };
const referred = (actor: 'me' | 'partner') => ({
  chatPage: {
    activityRefs: [{ id: 'm', session: 'answered-q', actor, at: old.createdAt, updated: now - 1 }],
  } as ChatPage,
});

test.each<[string, boolean, Partial<ScenarioSession>, Partial<PairState>?]>([
  ['a minute short of a day ago', true, { createdAt: now - DAY + 60_000 }, {}],
  ['exactly a day ago', false, { createdAt: now - DAY }, {}],
  ['in the future', false, { createdAt: now + 1 }, {}],
  ['skipped', false, { answers: { q: { me: skippedAnswer } } }, {}],
  ['blank', false, { answers: { q: { me: '  ' } } }, {}],
  ['by the partner alone', false, { answers: { q: { partner: 'Да' } } }, {}],
  ['in a one-way session of the partner', false, { interaction: 'one-way', invitedBy: 'partner' }, {}],
  ['lately by its message', true, old, { messages: [chatMessage(told)] }],
  [
    'long ago, with a new message of another step',
    false,
    old,
    { messages: [chatMessage({ ...told, scenarioStepId: 'x' })] },
  ],
  ['lately by a message outside the page', true, old, referred('me')],
  ['long ago, and lately by the partner', false, old, referred('partner')],
])('answered %s: recent is %s', (_, recent, session, fields) => {
  const scenarioSessions = [answeredSession({ id: 'q', prompt: '' }, now - 1, session)];
  expect(recentCollectionAnswers(pairState({ scenarioSessions, ...fields }), now).has('q')).toBe(recent);
});

describe('the order', () => {
  const materials = collectionMaterials('daily-mood').slice(0, 5);
  const items = materials.map(materialItem);
  const ids = items.map(({ id }) => id);
  const state = pairState({
    scenarioSessions: materials.slice(0, 1).map((each) => answeredSession(each, now)),
  });
  const unshuffled = () => 0.999;

  test('puts what was answered last', () => {
    const order = collectionBrowseOrder(state, undefined, items, now, unshuffled);
    expect(order).toEqual({ plan: undefined, items: [...items.slice(1), items[0]] });
  });

  test.each([
    ['daily-wants', 'last'],
    // That is another question on another day.
    ['check-in-day', 'anywhere'],
  ])('what was answered a month ago in "%s" comes %s', (collection, place) => {
    const asked = collectionMaterials(collection);
    const scenarioSessions = asked.slice(0, 1).map((each) => answeredSession(each, now - 30 * DAY));
    const cards = asked.map(materialItem);
    const order = collectionBrowseOrder(pairState({ scenarioSessions }), undefined, cards, now, unshuffled);
    expect(order.items.indexOf(cards[0] as BrowseItem)).toBe(place === 'last' ? cards.length - 1 : 0);
  });

  test('begins with an answer that is half typed', () => {
    const begun = [questionDraftKey({ id: ids[3] ?? '', prompt: '' })];
    const order = collectionBrowseOrder(state, undefined, items, now, unshuffled, begun);
    expect(order.items).toEqual([items[3], items[1], items[2], items[4], items[0]]);
  });

  test('knows a question from another one whose id only goes on after its own', () => {
    const isBegun = halfTyped(state, [questionDraftKey({ id: 'check-in-question-101', prompt: '' })]);
    expect(['check-in-question-101', 'check-in-question-10'].map(isBegun)).toEqual([true, false]);
  });

  test('takes no answer for half typed that was sent from a card which was closed at once', () => {
    const [sent] = state.scenarioSessions as [ScenarioSession];
    const begun = [sessionDraftKey(sent.id, sent.cards[0]?.id ?? '')];
    const order = collectionBrowseOrder(state, undefined, items, now, unshuffled, begun);
    expect(order.items.at(-1)).toBe(items[0]);
  });

  test('knows a question that was answered in another collection', () => {
    const [known] = collectionMaterials('collection-30').filter(({ id }) => id.endsWith('-agreement'));
    const asked = collectionMaterials('collection-29').map(materialItem);
    const scenarioSessions = known ? [answeredSession(known, now)] : [];
    const { items: order } = collectionBrowseOrder(pairState({ scenarioSessions }), undefined, asked, now);
    expect(order.at(-1)?.key).toBe('game:content-collection-29-13-agreement');
  });

  test('moves a begun series as a whole', () => {
    const batches = [
      { id: 'three', materialIds: ids.slice(0, 3) },
      { id: 'two', materialIds: ids.slice(3) },
    ];
    const plan = { collectionId: '', day: '2026-03-10', round: 0, batches, items };
    const ordered = [...items.slice(3), ...items.slice(0, 3)];
    expect(collectionBrowseOrder(state, plan, items, now, unshuffled)).toEqual({
      plan: { ...plan, batches: [batches[1], batches[0]], items: ordered },
      items: ordered,
    });
  });
});
