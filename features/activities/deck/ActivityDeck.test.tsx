/*
 * Checks when a deck reports a move, with fake timers that run its animations. `mountDeck` plays
 * the parent: a new `contentKey` through `change` is its answer to `onNavigate`. `swipe` plays a
 * whole gesture at once, while `takeCard` leaves a finger on the card, so that a test can change
 * the deck under it.
 */
import { act, screen } from '@testing-library/react-native';
import { type ComponentProps, createRef } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { type PanGesture, State } from 'react-native-gesture-handler';
import { fireGestureHandler, getByGestureTestId } from 'react-native-gesture-handler/jest-utils';
import { mountScreen } from '@/host/testing/mountScreen';
import { Txt } from '@/ui/kit/Txt';
import { ActivityDeck, type DeckCommands } from './ActivityDeck';

type Props = Partial<ComponentProps<typeof ActivityDeck>>;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const wait = (time: number) => act(() => jest.advanceTimersByTimeAsync(time));

/**
 * Each `change` starts again from `first`, so props from an earlier `change` don't last unless
 * they are passed again.
 */
async function mountDeck(first: Props = {}) {
  const commands = createRef<DeckCommands>();
  const onNavigate = jest.fn();
  const deck = (props: Props) => (
    <ActivityDeck
      active
      canNext
      canPrevious
      height={300}
      contentKey="a"
      {...{ commands, onNavigate }}
      {...props}
    >
      <Txt>Карточка</Txt>
    </ActivityDeck>
  );
  await mountScreen(deck(first));
  return {
    onNavigate,
    go: (direction: 1 | -1) => act(() => commands.current?.go(direction)),
    change: (props: Props) => screen.rerender(deck({ ...first, ...props })),
  };
}

/**
 * A negative `dx` leads to the next card (1), a positive one to the previous (-1). With -150, the
 * finger goes from 200 to 50.
 */
function swipe(dx: number, state: State = State.END) {
  const at = (absoluteX: number) => ({ absoluteX, absoluteY: 200 });
  fireGestureHandler<PanGesture>(getByGestureTestId('activity-deck-pan'), [
    { state: State.BEGAN, ...at(200) },
    { state: State.ACTIVE, ...at(200) },
    { state: State.ACTIVE, ...at(200 + dx) },
    { state, ...at(200 + dx) },
  ]);
}

/** The finger comes down, moves by `dx` if it does, and stays there until it is lifted or loses its hold. */
function takeCard(dx = 0) {
  const { handlerTag } = getByGestureTestId('activity-deck-pan');
  let oldState: State = State.UNDETERMINED;
  const turn = (state: State, way = dx) => {
    const event = { handlerTag, oldState, state, absoluteX: 200 + way, absoluteY: 200 };
    act(() => void DeviceEventEmitter.emit('onGestureHandlerStateChange', event));
    oldState = state;
  };
  turn(State.BEGAN, 0);
  if (dx) turn(State.ACTIVE);
  return { lift: () => turn(dx ? State.END : State.FAILED), lose: () => turn(State.CANCELLED) };
}

test.each([
  ['a stack', 0],
  ['a deck without one', undefined],
])('%s reports a swipe once the card has left, and waits for the next card', async (_name, stackIndex) => {
  const { onNavigate, go, change } = await mountDeck({ stackIndex });
  swipe(-150, State.CANCELLED);
  await wait(1000);
  swipe(-150);
  await wait(100);
  expect(onNavigate).not.toHaveBeenCalled();
  await wait(200);
  // The content is still "a", so this command must not add a second report.
  go(1);
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[1]]);

  change({ contentKey: 'b' });
  swipe(150);
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[1], [-1]]);
});

test('a quick finger swipes the next cards too, and keeps hold of the one that leaves', async () => {
  const { onNavigate, change } = await mountDeck({ stackIndex: 0 });
  swipe(-150);
  await wait(50);
  swipe(-150);
  swipe(-150);
  // This finger only rests on the card, yet it holds back the report of the first swipe until it
  // is lifted.
  const finger = takeCard();
  await wait(300);
  expect(onNavigate).not.toHaveBeenCalled();
  finger.lift();
  await wait(0);
  expect(onNavigate).toHaveBeenCalledTimes(1);
  // "b" lets the second swipe go and "c" the third. "d" shows that none is left over.
  for (const contentKey of ['b', 'c', 'd']) {
    change({ contentKey });
    await wait(300);
  }
  expect(onNavigate.mock.calls).toEqual([[1], [1], [1]]);
});

test('the next card goes on with the swipe during which it has come to the front', async () => {
  const { onNavigate, change } = await mountDeck({ stackIndex: 0 });
  swipe(-150);
  await wait(300);
  const finger = takeCard(-40);
  change({ active: false });
  finger.lose();
  // This also makes the deck active again, as `change` forgets the lock. The drag of -40 then
  // counts as a swipe, though its gesture was cancelled.
  change({ contentKey: 'b' });
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[1], [1]]);
});

test.each<[string, Props]>([
  ['other content', { contentKey: 'b' }],
  ['a lock', { active: false }],
  ['the loss of its neighbour', { canNext: false }],
])('a move that is overtaken by %s is dropped, and the deck lives on', async (_name, meanwhile) => {
  const { onNavigate, go, change } = await mountDeck({ stackIndex: 0 });
  go(1);
  await wait(50);
  change(meanwhile);
  await wait(300);
  expect(onNavigate).not.toHaveBeenCalled();

  // `meanwhile` is passed again so that the content doesn't jump back to "a". Only the lock is
  // lifted.
  change({ ...meanwhile, active: true });
  go(-1);
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[-1]]);
});
