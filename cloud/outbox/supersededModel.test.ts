import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { forwardMessage } from '@/store/dialogue/messageQuotes';
import { type Draw, drawFrom } from '@/store/testing/chances';
import { pairState } from '@/store/testing/pairState';
import { type LiveType, possibleAction } from '@/store/testing/possibleActions';
import { run } from '@/store/testing/run';
import { asItStays, settleSuperseded } from './superseded';

const begin = Date.UTC(2026, 2, 1, 12);
const types: LiveType[] = [
  'MESSAGE',
  'MOMENTS_CAPTURE',
  'MOMENT_SAVE',
  'MOMENT_ANSWER',
  'MOMENT_FROM_MESSAGE',
  'MEMORY_CAPTION',
  'WISH_SAVE',
  'WISH_TOGGLE',
];

/** Photos, moments and wishes are made, passed on and deleted. */
function nextAction(state: PairState, draw: Draw, now: number): object | undefined {
  const { messages, memories, savedMoments, wishes } = state;
  const passedOn = draw.chance(0.2) && draw.one(messages);
  if (passedOn) {
    const message = forwardMessage(state, passedOn, state.activePerson, draw.id(), '12:00');
    return { type: 'MESSAGE', message, now };
  }
  if (draw.chance(0.6)) return possibleAction(draw.one(types) as LiveType, { state, draw, now });
  const deletions = { MESSAGE_DELETE: messages, MEMORY_DELETE: memories, MOMENT_DELETE: savedMoments };
  const [type, records] = draw.one(Object.entries({ ...deletions, WISH_DELETE: wishes })) ?? [];
  const record = draw.one<{ id: string }>(records ?? []);
  return record && { type, id: record.id, now };
}

/** What people see of it. What tells of a record that nobody has heard of goes with it. */
function kept({ messages, memories, savedMoments, wishes }: PairState) {
  const ids = new Set(memories.map(({ id }) => id));
  return {
    messages: messages.flatMap(({ id, momentId }) => (id.startsWith('shared-') ? [] : [[id, momentId]])),
    memories: memories.map(({ id, title, uri }) => [id, title, uri]),
    moments: savedMoments.map(({ id, title, cover, answers, mediaIds }) => {
      return { id, title, cover, answers, photos: mediaIds.filter((photo) => ids.has(photo)) };
    }),
    wishes: wishes.map(({ id, done }) => [id, done]),
  };
}

test('what is made and deleted without a connection comes to the same as with one', () => {
  for (let life = 0; life < 300; life += 1) {
    const draw = drawFrom(`life ${life}`);
    let state = pairState();
    const actions: StoreAction[] = [];
    for (let step = 0; step < 30; step += 1) {
      const action = nextAction(state, draw, begin + step * 1000);
      const next = action ? run(state, action) : state;
      if (next !== state) actions.push(action as StoreAction);
      state = next;
    }
    // Some of it was sent. The next one was tried, and nobody knows what has become of it.
    const begun = draw.whole(actions.length);
    const fate = draw.one(['untried', 'has arrived', 'arrives late', 'is lost']);
    const items = actions.slice(begun).map((action, place) => {
      return { id: `${place}`, place, action, tried: place === 0 && fate !== 'untried' };
    });
    const tried = items.slice(0, 1);
    const settled = settleSuperseded(items);
    const { left } = settled ?? { left: items };
    const requests = [
      ...(fate === 'has arrived' ? tried : []),
      ...left.map((item, place) => ({ ...item, action: asItStays(item.action, left.slice(place + 1)) })),
      ...(fate === 'arrives late' ? tried : []),
    ];
    // The server takes each id once.
    const taken = requests.filter(({ id }, place) => requests.findIndex((each) => each.id === id) === place);
    const there = run(pairState(), ...actions.slice(0, begun), ...taken.map(({ action }) => action));
    expect({ life, fate, ...kept(there) }).toEqual({ life, fate, ...kept(state) });
  }
});
