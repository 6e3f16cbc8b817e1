import { fireEvent, screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { ActivityVoiceControl } from './ActivityVoiceControl';
import { useActivityMedia } from './useActivityMedia';

function Recorder({ onAnswer }: { onAnswer: (key: string, value: string) => void }) {
  const media = useActivityMedia(onAnswer, 'card');
  return (
    <ActivityVoiceControl
      {...media}
      hasDraft={false}
      onRecord={() => media.record('card')}
      onStop={media.stop}
      onPlay={jest.fn()}
      onRemove={jest.fn()}
    />
  );
}

const finger = (pageX: number) => ({ nativeEvent: { pageX, pageY: 0, touches: [{}] } });

test("the phone's microphone starts under the finger, and a drag to the left throws the recording away", async () => {
  const onAnswer = jest.fn();
  await mountScreen(<Recorder onAnswer={onAnswer} />);
  fireEvent(screen.getByLabelText('Записать голос'), 'responderGrant', finger(200));
  const button = await screen.findByLabelText('Остановить запись');
  fireEvent(button, 'responderMove', finger(100));
  expect(screen.getByLabelText('Отменить запись')).toBeSelected();
  fireEvent(button, 'responderRelease', finger(100));
  await screen.findByLabelText('Записать голос');
  expect(onAnswer.mock.calls).toEqual([['card', '']]);
});
