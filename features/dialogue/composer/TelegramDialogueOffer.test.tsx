import { act, fireEvent, screen } from '@testing-library/react-native';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { mountScreen } from '@/host/testing/mountScreen';
import { TelegramDialogueOffer } from './TelegramDialogueOffer';

jest.mock('@/features/onboarding/signIn/deviceTelegram', () => ({ telegramRequest: jest.fn() }));

const linked = { linked: true, sync: false, botUrl: 'https://t.me/pair_bot?start=setup' };
const offer = () => screen.queryByText('Подключить Telegram?');

test.each([{ linked: false }, { sync: true }, { botUrl: `${linked.botUrl}&more=1` }])(
  'nothing is offered with %j',
  async (change) => {
    jest.mocked(telegramRequest).mockResolvedValue({ ...linked, ...change });
    await mountScreen(<TelegramDialogueOffer active />);
    expect(offer()).toBeNull();
  },
);

test('a late reply is passed over, and the offer is put off for good', async () => {
  let reply = (_: object) => {};
  const late = new Promise<object>((resolve) => {
    reply = resolve;
  });
  jest.mocked(telegramRequest).mockReturnValueOnce(late).mockResolvedValue(linked);
  const app = await mountScreen(<TelegramDialogueOffer active />);
  screen.rerender(<TelegramDialogueOffer active={false} />);
  screen.rerender(<TelegramDialogueOffer active />);
  await act(async () => {});
  await act(async () => reply({ ...linked, sync: true }));

  fireEvent.press(screen.getByRole('button', { name: 'Позже' }));
  expect([offer(), app.deviceValues.get('telegram-dialogue-offer-v1')]).toEqual([null, '1']);
});
