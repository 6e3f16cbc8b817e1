/*
 * Checks when the Telegram offer appears, how often its status is requested and that putting it
 * off is remembered. The request and the status watcher are mocked, so each test chooses the
 * replies and can announce a change itself.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { watchTelegramStatus } from '@/features/onboarding/signIn/telegramClient';
import { mountScreen } from '@/host/testing/mountScreen';
import { TelegramDialogueOffer } from './TelegramDialogueOffer';

jest.mock('@/features/onboarding/signIn/deviceTelegram', () => ({ telegramRequest: jest.fn() }));
jest.mock('@/features/onboarding/signIn/telegramClient', () => ({
  watchTelegramStatus: jest.fn(() => () => {}),
}));

const linked = { linked: true, sync: false, botUrl: 'https://t.me/pair_bot?start=setup' };
const offer = () => screen.queryByText('Подключить Telegram?');

// Each case spoils one condition of an otherwise valid offer. The last has a link with something
// after `start=setup`, which the pattern's end anchor refuses.
test.each([{ linked: false }, { sync: true }, { botUrl: `${linked.botUrl}&more=1` }])(
  'nothing is offered with %j',
  async (change) => {
    jest.mocked(telegramRequest).mockResolvedValue({ ...linked, ...change });
    await mountScreen(<TelegramDialogueOffer active />);
    expect(offer()).toBeNull();
  },
);

test('the server is asked once, and when something has changed. A late reply is passed over', async () => {
  let reply = (_: object) => {};
  const late = new Promise<object>((resolve) => {
    reply = resolve;
  });
  // `mockClear` drops the calls counted in earlier tests. The first request stays open until
  // `reply` is called, and later ones get `linked`.
  jest.mocked(telegramRequest).mockClear().mockReturnValueOnce(late).mockResolvedValue(linked);
  const app = await mountScreen(<TelegramDialogueOffer active />);
  screen.rerender(<TelegramDialogueOffer active={false} />);
  screen.rerender(<TelegramDialogueOffer active />);
  expect(telegramRequest).toHaveBeenCalledTimes(1);
  // Calls the listener given to the watcher, which announces a change and leads to the second
  // request.
  await act(async () => jest.mocked(watchTelegramStatus).mock.lastCall?.[0]());
  // The first reply comes last and says `sync: true`. Had it been accepted, the offer and its
  // button below would be gone.
  await act(async () => reply({ ...linked, sync: true }));

  fireEvent.press(screen.getByRole('button', { name: 'Позже' }));
  expect([offer(), app.deviceValues.get('telegram-dialogue-offer-v1')]).toEqual([null, '1']);
});
