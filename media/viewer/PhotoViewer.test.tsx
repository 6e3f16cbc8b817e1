/*
 * Mounts the whole viewer and drives it by its labels and accessibility actions, to check how
 * paging, the fallback text and closing work together.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { PhotoViewer } from './PhotoViewer';

const ask = (actionName: string) =>
  fireEvent(screen.getByLabelText('Альбом фотографий'), 'accessibilityAction', {
    nativeEvent: { actionName },
  });

test('a long album mounts three pages, and pages past what it cannot show', async () => {
  // 501 entries, so the last index is 500, and the 900 asked for below has to be clamped to it.
  const values = [...Array(500).fill({ uri: 'file:///photo.jpg' }), 'no answer'];
  const onIndexChange = jest.fn();
  const viewer = (
    <PhotoViewer values={values} initialIndex={900} onIndexChange={onIndexChange} onClose={jest.fn()} />
  );
  await mountScreen(viewer, { reducedMotion: true });
  expect(screen.getByText('Фото недоступно на этом устройстве.')).toBeOnTheScreen();

  // With reduced motion a turn ends without an animation, so the second request isn't ignored as
  // one made during a turn.
  ask('decrement');
  ask('decrement');
  expect(onIndexChange.mock.calls).toEqual([[500], [499], [498]]);
  await waitFor(() =>
    expect(screen.getAllByLabelText(/^Фото \d/, { includeHiddenElements: true })).toHaveLength(3),
  );
  fireEvent(screen.getByLabelText('Фото 499 из 501'), 'error');
  expect(screen.getByText('Фото недоступно на этом устройстве.')).toBeOnTheScreen();
});

test('it closes once, even before it has opened', async () => {
  const onClose = jest.fn();
  await mountScreen(<PhotoViewer values={[{ drawing: ['M 1 2'] }]} onClose={onClose} />);
  fireEvent.press(screen.getByLabelText('Закрыть фото'));
  // The press has already begun the closing, so this second request must not lead to another
  // `onClose`.
  ask('escape');
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
});
