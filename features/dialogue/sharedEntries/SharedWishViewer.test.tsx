/*
 * Checks what becomes of a half-edited wish when other windows push the viewer off the screen and
 * it is mounted anew later. The typed name has to survive the first return, while a deletion by
 * the partner during the second absence has to leave the editor shut.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { View } from 'react-native';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen } from '@/host/testing/mountScreen';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { pairState } from '@/store/testing/pairState';
import { SharedWishViewer } from './SharedWishViewer';

test('whoever was called away from a wish finds it as it was left, unless the partner has deleted it', async () => {
  const sea = wish();
  const viewer = (opening: number) => (
    <SharedWishViewer
      key={opening}
      wish={{ sourceId: sea.id, title: sea.title }}
      onClose={() => {}}
      onOpenDialogue={() => {}}
    />
  );
  const name = () => screen.queryByLabelText('Название желания')?.props.value;
  const app = await mountScreen(viewer(1), { state: pairState({ wishes: [sea] }), reducedMotion: true });
  fireEvent.press(screen.getByRole('button', { name: 'Изменить' }));
  fireEvent.changeText(screen.getByLabelText('Название желания'), 'Море в июле');

  /** Other windows take the screen, and the viewer opens again. */
  const callAway = async (opening: number, meanwhile = () => {}) => {
    // The order matters: the ways back are collected while the viewer is still mounted, and they
    // run before it mounts again, since it decides in its first render whether the editor opens.
    const ways = await act(async () => coveringWindows.putAway(true));
    await act(async () => screen.rerender(<View />));
    meanwhile();
    for (const back of ways) act(back);
    await act(async () => screen.rerender(viewer(opening)));
  };
  await callAway(2);
  expect(name()).toBe('Море в июле');
  await callAway(3, () => app.partner({ type: 'WISH_DELETE', id: sea.id }));
  expect(name()).toBeUndefined();
});
