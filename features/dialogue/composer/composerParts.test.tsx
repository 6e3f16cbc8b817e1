import { act, fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { mountScreen } from '@/host/testing/mountScreen';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { ChatAttachments } from './ChatAttachments';
import { ChatSparkControl } from './ChatSparkControl';
import { chatInputHints, isGentleHint, nextChatInputHint } from './chatInputHints';
import { DrawingComposer } from './DrawingComposer';
import { DrawingViewer } from './DrawingViewer';

const pass = (milliseconds: number) => act(() => jest.advanceTimersByTimeAsync(milliseconds));
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const drawing = ['#222222|M10 10L90 90'];

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

function MascotSwitch({ onDocked }: { onDocked: () => void }) {
  const [shown, setShown] = useState(true);
  const turn = () => setShown(!shown);
  return <ChatSparkControl showMascot={shown} dockReady onPress={turn} onDocked={onDocked} />;
}

test('the mascot waits for its picture, and then docks at every opening', async () => {
  const onDocked = jest.fn();
  await mountScreen(<MascotSwitch onDocked={onDocked} />);
  const picture = screen.getByTestId('activity-series-heart', { includeHiddenElements: true });
  for (const { props } of screen.UNSAFE_getAllByProps({ 'aria-hidden': true })) act(() => props.onLayout?.());
  await pass(1000);
  expect(onDocked).not.toHaveBeenCalled();
  act(() => picture.props.onLoad());
  await pass(1000);
  expect(onDocked).toHaveBeenCalledTimes(1);
  press('Открой подборку на сегодня');
  await pass(1000);
  expect(onDocked).toHaveBeenCalledTimes(1);
  press('Открой подборку на сегодня');
  await pass(1000);
  expect(onDocked).toHaveBeenCalledTimes(2);
});

test('a hint is never followed by itself', () => {
  const next = [0, 0.4, 0.5, 1].map((random) => nextChatInputHint(chatInputHints[2], random));
  expect(next).toEqual([0, 3, 4, 6].map((place) => chatInputHints[place]));
  expect(nextChatInputHint('', 0, (hint) => hint.length < 17)).toBe(chatInputHints[0]);
  expect(nextChatInputHint('', 0.99, (hint) => hint.length < 17)).toBe(chatInputHints[0]);
  expect(chatInputHints.filter((hint) => !isGentleHint(hint))).toEqual([chatInputHints[5]]);
});

test('the panel has closed before a drawing begins', async () => {
  const calls: string[] = [];
  const on = (name: string) => () => calls.push(name);
  await mountScreen(
    <ChatAttachments
      visible
      onClose={on('close')}
      onSend={on('send')}
      onDraw={on('draw')}
      onNote={on('note')}
      onWish={on('wish')}
    />,
  );
  press('Рисунок');
  press('Заметка');
  await pass(500);
  expect(calls).toEqual(['close', 'draw']);
});

test('a drawing is sent once, made lighter, with its caption trimmed', async () => {
  const onSend = jest.fn();
  await mountScreen(<DrawingComposer visible onClose={() => {}} onSend={onSend} />);
  const drawn = '#222222|M 10.0 10.0 Q 10.0 10.0 50.0 50.0 L 90.0 90.0';
  act(() => screen.UNSAFE_getByType(DrawingCanvas).props.onChange([drawn]));
  fireEvent.changeText(screen.getByLabelText('Подпись к рисунку'), '  ');
  press('Отправить');
  press('Отправить');
  await pass(500);
  expect(onSend.mock.calls).toEqual([[['#222222|M10 10l80 80'], '']]);
});

test('a drawing is still there after a restart or a notice, until it is sent', async () => {
  const onSend = jest.fn();
  const onReturn = jest.fn();
  const composer = (start: number) => (
    <DrawingComposer key={start} visible onClose={() => {}} onReturn={onReturn} onSend={onSend} />
  );
  const canvas = () => screen.UNSAFE_getByType(DrawingCanvas).props;
  await mountScreen(composer(1));
  act(() => canvas().onChange(drawing));
  fireEvent.changeText(screen.getByLabelText('Подпись к рисунку'), 'Это мы');
  const [comeBack] = await act(async () => coveringWindows.putAway());
  comeBack?.();
  expect(onReturn).toHaveBeenCalledTimes(1);
  await act(async () => screen.rerender(composer(2)));
  expect(canvas().initialPaths).toEqual(drawing);
  press('Отправить');
  await pass(500);
  expect(onSend.mock.calls).toEqual([[drawing, 'Это мы']]);
  expect(canvas().initialPaths).toEqual([]);
  comeBack?.();
  expect(onReturn).toHaveBeenCalledTimes(1);
});

test('the viewer closes once, when it has faded', async () => {
  const onClose = jest.fn();
  await mountScreen(<DrawingViewer paths={drawing} onClose={onClose} />);
  await pass(200);
  press('Закрыть рисунок');
  press('Закрыть рисунок');
  expect(onClose).not.toHaveBeenCalled();
  await pass(500);
  expect(onClose).toHaveBeenCalledTimes(1);
});
