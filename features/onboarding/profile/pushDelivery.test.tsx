/*
 * Presses the button that turns notifications on in the settings, the prompt and the web section,
 * and checks what follows. The cloud and the notification module are mocked, while the functions
 * of `pushDelivery` run for real, so each row of the table fixes the two replies they branch on.
 * The outcome is read from three places: calls to the cloud, calls to `finishNotifications`, and
 * an alert on the screen. A last test covers the prompt in an iPhone's browser.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { cloudCall } from '@/cloud/deviceCloud';
import { enableNotifications, registerPush } from '@/cloud/notifications/deviceNotifications';
import { mountScreen } from '@/host/testing/mountScreen';
import { browserIdentity } from '@/platform/running/browserWindow';
import { AndroidPushSettings } from './AndroidPushSettings';
import { NotificationPrompt } from './NotificationPrompt';
import { WebPushSettings } from './WebPushSettings';

jest.mock('@/cloud/deviceCloud', () => ({ cloudCall: jest.fn(async () => ({})) }));
jest.mock('@/cloud/notifications/deviceNotifications', () => ({
  enableNotifications: jest.fn(),
  notificationsOffered: jest.fn(),
  registerPush: jest.fn(),
}));
jest.mock('@/platform/running/browserWindow', () => ({
  browserIdentity: jest.fn(() => ({ userAgent: '' })),
}));
// `enableWebPush` warns on the console when it fails, which the last row of the table causes on
// purpose.
jest.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * The async `act` lets the promises that the press has started settle before the test reads the
 * outcome.
 */
const press = (name: RegExp) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));
const ways = {
  settings: <AndroidPushSettings enabled={false} />,
  prompt: <NotificationPrompt />,
  web: <WebPushSettings />,
};

// With a granted permission and a denied token, the settings fail with PUSH_DENIED before the pair
// is told: 0, 0 and an alert. The prompt doesn't look at the token's result, so the same replies
// give 1, 1 and no alert.
test.each([
  ['settings', 'granted', 'registered', { told: 1, finished: 1, problem: false }],
  ['settings', 'granted', 'denied', { told: 0, finished: 0, problem: true }],
  ['settings', 'denied', 'denied', { told: 0, finished: 0, problem: true }],
  ['prompt', 'granted', 'denied', { told: 1, finished: 1, problem: false }],
  ['prompt', 'denied', 'denied', { told: 0, finished: 1, problem: false }],
  ['web', 'granted', 'registered', { told: 1, finished: 1, problem: false }],
  ['web', 'granted', 'denied', { told: 0, finished: 0, problem: true }],
] as const)('%s: the permission is %s and the token %s', async (way, permission, token, outcome) => {
  // The mock is shared by all rows, so calls from the row before would be counted in `told`.
  jest.mocked(cloudCall).mockClear();
  jest.mocked(enableNotifications).mockResolvedValue(permission);
  jest.mocked(registerPush).mockResolvedValue(token);
  const { account } = await mountScreen(ways[way], { account: { notificationPrompt: true } });
  await press(/^(Разрешить|Включить) уведомления/);
  expect({
    told: jest.mocked(cloudCall).mock.calls.length,
    finished: jest.mocked(account.finishNotifications).mock.calls.length,
    problem: screen.queryByRole('alert') !== null,
  }).toEqual(outcome);
});

test('the browser of an iPhone is shown the way to the home screen instead', async () => {
  jest.mocked(browserIdentity).mockReturnValue({ userAgent: 'iPhone CriOS/120 Safari/604' });
  await mountScreen(ways.prompt, { account: { notificationPrompt: true } });
  expect(screen.getByText('Выбери «Добавить на главный экран» и нажми «Добавить».')).toBeOnTheScreen();
  expect(screen.queryByText('Включить уведомления')).toBeNull();
});
