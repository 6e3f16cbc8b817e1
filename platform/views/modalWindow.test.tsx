/*
 * Mounts `ModalWindow` around small probes that report when they are rendered or committed, and
 * checks in which order windows appear and when none may.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Suspense, startTransition, use, useLayoutEffect } from 'react';
import { View } from 'react-native';
import { useLatest } from '@/platform/running/useLatest';
import { ModalWindow } from './modalWindow';

const ignore = () => {};
const ways = { onShow: ignore, onRequestClose: ignore, onPutAway: ignore };

/**
 * Reports from a layout effect, so a call means that the content was committed, not merely
 * rendered.
 */
function Content({ onCreated }: { onCreated: () => void }) {
  const tell = useLatest(onCreated);
  useLayoutEffect(tell, [tell]);
  return null;
}

test('of two windows that open together, the inner one is created last, and so lies on top', () => {
  const created = jest.fn();
  render(
    <ModalWindow {...ways}>
      <ModalWindow {...ways}>
        <Content onCreated={() => created('the form')} />
      </ModalWindow>
      <Content onCreated={() => created('the profile')} />
    </ModalWindow>,
  );
  // The inner window reads false from the `Created` context until the outer one's layout effect
  // has run, so its content comes a commit later.
  expect(created.mock.calls).toEqual([['the profile'], ['the form']]);
});

const never = new Promise<never>(() => {});
const Unfinished = () => use(never);

/**
 * Reports while rendering, so even a render that is thrown away would count.
 */
function Drawn({ onDraw }: { onDraw: () => void }) {
  onDraw();
  return null;
}

test('no window is created in a render that React may give up', async () => {
  const drawn = jest.fn();
  const window = (
    <ModalWindow {...ways}>
      <Drawn onDraw={drawn} />
    </ModalWindow>
  );
  const page = (news: boolean) => (
    <Suspense fallback={null}>
      <View />
      {news && window}
      {news && <Unfinished />}
    </Suspense>
  );
  render(page(false));
  // `Unfinished` suspends for good, and a transition keeps the old page instead of the fallback,
  // so this render is never committed.
  await act(async () => startTransition(() => screen.rerender(page(true))));
  expect(drawn).not.toHaveBeenCalled();
  await act(async () => screen.rerender(window));
  expect(drawn).toHaveBeenCalled();
});
