import { render } from '@testing-library/react-native';
import { useLayoutEffect } from 'react';
import { ModalWindow } from './modalWindow';
import { useLatest } from './useLatest';

const ignore = () => {};
const ways = { onShow: ignore, onRequestClose: ignore, onPutAway: ignore };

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
  expect(created.mock.calls).toEqual([['the profile'], ['the form']]);
});
