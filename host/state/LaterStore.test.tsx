/*
 * Two readers note the points they see in one shared list, one beside `LaterStore` and one inside
 * it, so the list shows the order in which a change reaches them.
 */
import { act, render } from '@testing-library/react-native';
import { type Store, StoreContext, useApp } from '@/store/storeContext';
import { pairState } from '@/store/testing/pairState';
import { LaterStore } from './LaterStore';

const drawn: string[] = [];

function Reader({ place }: { place: string }) {
  const { state } = useApp();
  drawn.push(`${place}: ${state.activityPoints}`);
  return null;
}

/**
 * Both elements are made once: a new render of `screens` passes the same ones, so a reader runs
 * again because its context has changed.
 */
const front = <Reader place="in front" />;
const behind = <Reader place="behind" />;

const screens = (activityPoints: number) => (
  <StoreContext value={{ state: pairState({ activityPoints }) } as Store}>
    {front}
    <LaterStore outOfSight>{behind}</LaterStore>
  </StoreContext>
);

test('a change is drawn in front first, and once behind', async () => {
  const { rerender } = render(screens(1));
  drawn.length = 0;
  await act(async () => rerender(screens(2)));
  expect(drawn).toEqual(['in front: 2', 'behind: 2']);
});
