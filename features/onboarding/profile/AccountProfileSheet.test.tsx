import { act, fireEvent, screen, within } from '@testing-library/react-native';
import { alone } from '@/cloud/testing/accountSnapshot';
import { aiConsentPreferences, emptyAiPreferences } from '@/domain/ai/aiConsent';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { mountScreen, type ScreenOptions } from '@/host/testing/mountScreen';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { AccountProfileSheet } from './AccountProfileSheet';

jest.mock('@/features/onboarding/signIn/deviceTelegram', () => ({ telegramRequest: jest.fn() }));
const telegram = jest.mocked(telegramRequest);
const unlinked = { linked: false, sync: false, botUrl: '' };

const open = (options?: ScreenOptions) =>
  mountScreen(<AccountProfileSheet visible onClose={() => {}} />, { reducedMotion: true, ...options });
const press = (name: string) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));
const setting = (name: string) => screen.getByLabelText(name);

beforeEach(() => {
  telegram.mockReset().mockResolvedValue(unlinked);
});

test('a minor cannot turn 18+ on', async () => {
  await open({ state: pairState({ profileAges: { me: 'minor', partner: 'adult' } }) });
  expect(setting('Показывать 18+')).not.toBeChecked();
  expect(setting('Показывать 18+')).toBeDisabled();
  expect(screen.getByText('Контент 18+ доступен с 18 лет.')).toBeOnTheScreen();
});

test('who is alone does not read how long the two have been together', async () => {
  await open({ state: pairState({ togetherSince: '2024-12-10' }), account: alone });
  expect(screen.getByText('Подключить партнёра')).toBeOnTheScreen();
  expect(screen.queryByText(/вместе$/)).toBeNull();
});

test.each([
  ['2020-05-02', 'Вместе со 2 мая 2020'],
  ['2020-05-22', 'Вместе с 22 мая 2020'],
])('together since %s: %s', async (togetherSince, text) => {
  await open({ state: pairState({ togetherSince }) });
  expect(screen.getByText(text)).toBeOnTheScreen();
});

test('an adult with a younger partner reads why 18+ stays away', async () => {
  await open({ state: pairState({ profileAges: { me: 'adult', partner: 'minor' } }) });
  expect(setting('Показывать 18+')).toBeChecked();
  expect(screen.getByText('Контент 18+ откроется, когда вам двоим будет по 18 лет.')).toBeOnTheScreen();
});

test('two sources that are left out at once both stay out', async () => {
  const app = await open({ state: pairState({ aiSelectionAvailable: true }) });
  const sources = ['Учитывать: Переписка', 'Учитывать: Моменты'].map(setting);
  act(() => {
    for (const source of sources) fireEvent.press(source);
  });
  expect(app.state().aiPreferences.me?.sources).toEqual({
    chat: false,
    moments: false,
    notes: true,
    wishes: true,
  });
});

test.each([true, undefined])('who reads along is said beside the switches: %s', async (aiWriterOutside) => {
  await open({ state: pairState({ aiSelectionAvailable: true, aiWriterOutside }) });
  expect(screen.queryAllByText(/пишет сторонний сервис/)).toHaveLength(aiWriterOutside ? 1 : 0);
});

test.each([true, false])('consent %s to an earlier version shows as it was', async (enabled) => {
  const me = { ...aiConsentPreferences(emptyAiPreferences(), enabled), consentVersion: 0 };
  await open({ state: pairState({ aiSelectionAvailable: true, aiPreferences: { me } }) });
  expect(setting('Разрешить персональную подборку').props.accessibilityState.checked).toBe(enabled);
});

test('whoever signs out is told what becomes of a message that has not been sent', async () => {
  const action = { type: 'MESSAGE', message: chatMessage() } as const;
  await open({ sync: { items: [{ id: '1', action }] } });
  await press('Выйти из аккаунта');
  expect(screen.getByText(/Остальное останется на этом устройстве/)).toBeOnTheScreen();
});

test('a sign-out that fails says so where it can be tried again', async () => {
  await open({ account: { signOut: () => Promise.reject(new Error('storage')) } });
  await press('Выйти из аккаунта');
  await press('Выйти');
  expect(screen.getByLabelText('Выйти из аккаунта?')).toHaveTextContent(/Не удалось выйти/);
  expect(screen.getByRole('button', { name: 'Выйти' })).toBeEnabled();
});

test('a name that could not be saved is no news once its sheet is closed', async () => {
  const saveProfile = jest.fn().mockRejectedValue(new Error('OFFLINE'));
  await open({ account: { saveProfile } });
  await press('Редактировать мои данные');
  fireEvent.changeText(screen.getByLabelText('Как тебя называет твой партнёр?'), 'Анюта');
  await press('Сохранить');
  expect(screen.getByRole('alert')).toBeOnTheScreen();
  const close = within(screen.getByLabelText('Мои данные')).getByRole('button', { name: 'Закрыть' });
  await act(async () => fireEvent.press(close));
  expect(screen.queryByLabelText('Мои данные')).toBeNull();
  expect(screen.queryByRole('alert')).toBeNull();
});

test('the status of Telegram is asked for once, again after a failure, and after letting it go', async () => {
  telegram.mockRejectedValueOnce(new Error('TELEGRAM_UNAVAILABLE'));
  telegram.mockResolvedValueOnce({ ...unlinked, linked: true });
  await open();
  await press('Повторить');
  // The server has no link to a chat that could be set up there.
  expect(screen.getByRole('button', { name: 'Открыть бота Telegram' })).toBeDisabled();
  await press('Отвязать Telegram');
  expect(telegram.mock.calls.map(([operation]) => operation)).toEqual([
    'status',
    'status',
    'disconnect',
    'status',
  ]);
  expect(screen.getByRole('button', { name: 'Подключить Telegram' })).toBeEnabled();
});
