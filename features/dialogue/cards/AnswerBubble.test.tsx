/*
 * Mounts a question card that both people have answered with a photo, and opens the second one.
 * The viewer must appear without `onOpen` being called, since a press on a photo isn't a press on
 * the bubble. The cover callback stands in for the row: it must hear true while the viewer is
 * open, and false once the card is gone.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import type { ChatMessage } from '@/domain/records/dialogue';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { MessageCoverContext } from './messageCover';
import { QuestionDialogueCard } from './QuestionDialogueCard';
import { answeredByBoth } from './testing/events';

// Without an origin the viewer has to open all the same, so the test needs no real layout.
jest.mock('@/media/viewer/measurePhotoOrigin', () => ({ measurePhotoOrigin: async () => undefined }));

test('a photo answer opens at its place, and keeps the gestures of its row away meanwhile', async () => {
  const photo = (name: string) =>
    encodeMediaAnswer({ kind: 'photo', uri: `file:///${name}.jpg`, mimeType: 'image/jpeg' });
  const card = { id: 'q', prompt: 'Что за окном?', answerFormat: 'photo' } as const;
  const state = answeredByBoth(pairState(), card, photo('yard'), photo('street'));
  const onOpen = jest.fn();
  const setCovered = jest.fn();
  await mountScreen(
    <MessageCoverContext value={setCovered}>
      <QuestionDialogueCard
        message={state.messages.at(-1) as ChatMessage}
        onOpen={onOpen}
        onMenu={jest.fn()}
      />
    </MessageCoverContext>,
    { state, reducedMotion: true },
  );
  // The handler awaits the measurement before it sets the state, so `act` has to be awaited too.
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Открыть фото 2' })));
  expect(await screen.findByLabelText('Фото 2 из 2')).toBeOnTheScreen();
  expect(setCovered).toHaveBeenLastCalledWith(true);
  expect(onOpen).not.toHaveBeenCalled();
  screen.unmount();
  expect(setCovered).toHaveBeenLastCalledWith(false);
});
