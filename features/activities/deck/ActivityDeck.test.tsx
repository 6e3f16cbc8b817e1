import { act, screen } from '@testing-library/react-native';
import { type ComponentProps, createRef } from 'react';
import { type PanGesture, State } from 'react-native-gesture-handler';
import { fireGestureHandler, getByGestureTestId } from 'react-native-gesture-handler/jest-utils';
import { mountScreen } from '@/host/testing/mountScreen';
import { Txt } from '@/ui/kit/Txt';
import { ActivityDeck, type DeckCommands } from './ActivityDeck';

type Props = Partial<ComponentProps<typeof ActivityDeck>>;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const wait = (time: number) => act(() => jest.advanceTimersByTimeAsync(time));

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

function swipe(dx: number, state: State = State.END) {
  const at = (absoluteX: number) => ({ absoluteX, absoluteY: 200 });
  fireGestureHandler<PanGesture>(getByGestureTestId('activity-deck-pan'), [
    { state: State.BEGAN, ...at(200) },
    { state: State.ACTIVE, ...at(200) },
    { state: State.ACTIVE, ...at(200 + dx) },
    { state, ...at(200 + dx) },
  ]);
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
  swipe(-150);
  go(1);
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[1]]);

  change({ contentKey: 'b' });
  swipe(150);
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[1], [-1]]);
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

  change({ ...meanwhile, active: true });
  go(-1);
  await wait(300);
  expect(onNavigate.mock.calls).toEqual([[-1]]);
});
