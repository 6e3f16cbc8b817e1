import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { deviceTelegram } from './deviceTelegram';
import { TelegramConnectButton } from './TelegramConnectButton';

jest.mock('./deviceTelegram', () => ({
  deviceTelegram: {
    telegramRequest: jest.fn(),
    openLink: jest.fn(async () => {}),
    storage: require('@/platform/testing/memoryStorage').memoryStorage(),
  },
}));

const url = `https://t.me/kerno_bot?start=a_${'0'.repeat(32)}`;
const press = async (name: string) =>
  act(async () => void fireEvent.press(screen.getByRole('button', { name })));

test('a sign-in goes on that was under way when the phone ended the application', async () => {
  const begun = { id: 'one', secret: 'two', url, expiresAt: Date.now() + 60_000 };
  await deviceTelegram.storage.setItem('kerno-telegram-login', JSON.stringify(begun));
  jest.mocked(deviceTelegram.telegramRequest).mockResolvedValue({});
  render(<TelegramConnectButton />);
  expect(await screen.findByRole('button', { name: 'Открыть Telegram' })).toBeEnabled();
  expect(deviceTelegram.openLink).not.toHaveBeenCalled();
  await press('Отмена');
  expect(await deviceTelegram.storage.getItem('kerno-telegram-login')).toBeNull();
});

test('the button leads to the bot as often as needed, until the person gives up', async () => {
  const request = jest.mocked(deviceTelegram.telegramRequest);
  let answer = (_challenge: object) => {};
  request.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  request.mockResolvedValue({});
  render(<TelegramConnectButton />);
  await press('Продолжить с Telegram');
  expect(screen.getByRole('button', { name: 'Входим…' })).toBeDisabled();
  await act(async () => answer({ id: 'one', secret: 'two', url, expiresAt: Date.now() + 60_000 }));
  await press('Открыть Telegram');
  expect(deviceTelegram.openLink).toHaveBeenCalledTimes(2);

  await press('Отмена');
  expect(screen.getByRole('button', { name: 'Продолжить с Telegram' })).toBeEnabled();
  expect(screen.queryByRole('alert')).toBeNull();
  expect(request).toHaveBeenLastCalledWith('cancel', { id: 'one', secret: 'two' }, null);

  request.mockRejectedValueOnce(new Error('TELEGRAM_UNAVAILABLE'));
  await press('Продолжить с Telegram');
  expect(screen.getByRole('alert')).toHaveTextContent(/пока недоступно/);
});
