import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { enableNotifications } from '@/cloud/notifications/deviceNotifications';
import { browserIdentity } from '@/platform/running/browserWindow';
import { lifecycle } from '@/platform/running/lifecycle';
import { OnboardingNotifications } from './OnboardingNotifications';

jest.mock('@/cloud/notifications/deviceNotifications', () => ({ enableNotifications: jest.fn() }));
jest.mock('@/platform/running/lifecycle', () => ({ lifecycle: jest.fn(() => 'active') }));
jest.mock('@/platform/running/browserWindow', () => ({
  browserIdentity: jest.fn(() => ({ userAgent: '' })),
}));
const system = jest.mocked(enableNotifications);

/** Comes to the page and waits for the system's question. */
async function open(busy = false) {
  const onDone = jest.fn();
  const page = (isBusy: boolean) => <OnboardingNotifications busy={isBusy} onDone={onDone} problem={null} />;
  render(page(busy));
  const frames = () => act(async () => void (await jest.advanceTimersByTimeAsync(100)));
  await frames();
  const finishSaving = async () => {
    screen.rerender(page(false));
    await frames();
  };
  return { onDone, finishSaving };
}
const press = (name: string) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));

beforeEach(() => {
  jest.useFakeTimers();
  system.mockReset();
});

test.each([
  ['granted', true],
  ['denied', false],
] as const)('the system is asked once, and its answer "%s" is handed on', async (answer, granted) => {
  system.mockResolvedValue(answer);
  const { onDone, finishSaving } = await open(true);
  expect(system).not.toHaveBeenCalled();
  await finishSaving();
  expect(onDone).not.toHaveBeenCalled();
  await press('Включить уведомления');
  await press('Назад');
  expect(onDone.mock.calls).toEqual([[granted], [granted]]);
  expect(system).toHaveBeenCalledTimes(1);
});

test('after a failure the next press asks once more, and ends the step in any case', async () => {
  system.mockRejectedValue(new Error('offline'));
  const { onDone } = await open();
  expect(screen.getByRole('alert')).toHaveTextContent(/^Не удалось включить уведомления/);
  await press('Включить уведомления');
  expect(system).toHaveBeenCalledTimes(2);
  expect(onDone.mock.calls).toEqual([[false]]);
});

test('nothing ends while the question is open, nor after the page has gone', async () => {
  let answer = (_result: 'granted') => {};
  system.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const { onDone } = await open();
  expect(screen.getByRole('button', { name: 'Ждём разрешение…' })).toBeDisabled();
  await press('Назад');
  screen.unmount();
  await act(async () => answer('granted'));
  expect(onDone).not.toHaveBeenCalled();
});

test('nobody is asked who does not look', async () => {
  jest.mocked(lifecycle).mockReturnValueOnce('background');
  await open();
  expect(system).not.toHaveBeenCalled();
});

test('the browser of an iPhone is shown the way to the home screen, and is asked nothing', async () => {
  jest.mocked(browserIdentity).mockReturnValue({ userAgent: 'iPhone Safari/604' });
  const { onDone } = await open();
  await press('Готово');
  await press('Назад');
  expect(screen.getByText('Открой Kerno с новой иконки.')).toBeOnTheScreen();
  await press('Готово');
  await press('Готово');
  expect(onDone.mock.calls).toEqual([[false]]);
  expect(system).not.toHaveBeenCalled();
});
