import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Dimensions } from 'react-native';
import type { AuthScreensProps } from '@/features/onboarding/contract/pageProps';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { AuthScreens } from './AuthScreens';

// These tests sign nobody in with Telegram.
jest.mock('./deviceTelegram', () => ({}));

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const open = (props: Partial<AuthScreensProps> = {}) => {
  const host = { onBack: jest.fn(), onAuthenticate: jest.fn(async () => undefined) };
  const page = (more?: Partial<AuthScreensProps>) => (
    <AuthScreens login={false} onToggle={() => {}} {...host} {...props} {...more} />
  );
  render(page());
  return { ...host, change: (more: Partial<AuthScreensProps>) => screen.rerender(page(more)) };
};
const button = (name: string | RegExp) => screen.getByRole('button', { name });
const press = async (name: string | RegExp) => act(async () => void fireEvent.press(button(name)));
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
const submit = async (label: string) =>
  act(async () => void fireEvent(screen.getByLabelText(label), 'submitEditing'));
const back = () => act(() => void dispatchAndroidBack());

test('a new person confirms their address with the code that was mailed', async () => {
  const onAuthenticate = jest.fn(async () => 'confirmation' as const);
  const onConfirmEmail = jest.fn(async () => {});
  const onResendEmail = jest.fn().mockResolvedValueOnce(true).mockResolvedValue(false);
  Dimensions.set({ window: { ...Dimensions.get('window'), fontScale: 1 } });
  open({ onAuthenticate, onConfirmEmail, onResendEmail });
  await press('Продолжить с email');
  type('Email', ' Anna@example.com ');
  type('Пароль', 'seven77');
  expect(button('Продолжить')).toBeDisabled();
  expect(screen.getByText('минимум 8 символов')).toBeVisible();
  type('Пароль', 'eight888');
  expect(screen.queryByText('минимум 8 символов')).toBeNull();
  await press('Продолжить');
  expect(onAuthenticate).toHaveBeenCalledWith('anna@example.com', 'eight888');

  expect(screen.getByText('Введи код из письма на Anna@example.com.')).toBeVisible();
  expect(button('Отправить ещё раз · 60 с')).toBeDisabled();

  for (let second = 1; second < 60; second += 1) act(() => jest.advanceTimersByTime(1000));
  expect(button('Отправить ещё раз · 1 с')).toBeDisabled();
  act(() => jest.advanceTimersByTime(1000));
  await press('Отправить код ещё раз');
  expect(screen.getByText('Новый код отправлен. Проверь почту.')).toBeVisible();
  expect(button(/· 60 с/)).toBeDisabled();
  for (let second = 0; second < 60; second += 1) act(() => jest.advanceTimersByTime(1000));
  await press('Отправить код ещё раз');
  expect(screen.getByText('Код уже отправлен. Проверь почту.')).toBeVisible();

  type('Код из письма', '12-34 5');
  expect(button('Подтвердить email')).toBeDisabled();
  type('Код из письма', '12-34 56');
  await press('Подтвердить email');
  expect(onConfirmEmail).toHaveBeenCalledWith(' Anna@example.com ', '123456');
});

test('a person who comes back to their code chooses the password once more', async () => {
  const onConfirmEmail = jest.fn(async () => {});
  open({ initialPage: 'signup-code', email: 'anna@example.com', onConfirmEmail });
  type('Код из письма', '123456');
  expect(button('Подтвердить email')).toBeDisabled();
  type('Новый пароль', 'eight888');
  await press('Подтвердить email');
  expect(onConfirmEmail).toHaveBeenCalledWith('anna@example.com', '123456', 'eight888');
});

test('what was refused is said in words, and the person tries again', async () => {
  const onAuthenticate = jest.fn().mockRejectedValue({ code: 'invalid_credentials' });
  open({ login: true, initialPage: 'email', onAuthenticate });
  type('Email', 'anna');
  type('Пароль', 'secret');
  await submit('Пароль');
  expect(screen.getByText('Проверь адрес электронной почты.')).toBeVisible();
  type('Email', 'anna@example.com');
  expect(screen.queryByRole('alert')).toBeNull();
  await press('Войти');
  expect(screen.getByText('Email или пароль не подошли.')).toBeVisible();
  expect(onAuthenticate).toHaveBeenCalledTimes(1);
  expect(button('Войти')).toBeEnabled();
});

test('nobody leaves while something runs, and nothing runs twice', async () => {
  let finish = () => {};
  const onSocialAuthenticate = jest.fn(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve;
      }),
  );
  const { onBack } = open({ login: true, onSocialAuthenticate });
  const google = button('Продолжить с Google');
  await act(async () => {
    fireEvent.press(google);
    fireEvent.press(google);
  });
  back();
  expect(onSocialAuthenticate).toHaveBeenCalledTimes(1);
  expect(onBack).not.toHaveBeenCalled();
  await act(async () => finish());
  back();
  expect(onBack).toHaveBeenCalledTimes(1);
});

test('a forgotten password is replaced, and the new one asked for', async () => {
  const onCancelRecovery = jest.fn();
  const { change } = open({
    initialPage: 'email',
    email: 'anna@example.com',
    onRequestRecovery: async () => true,
    onCancelRecovery,
    // The host knows from here on that the person has an account.
    onResetPassword: async () => change({ login: true, initialPage: 'email' }),
  });
  await press('Забыли пароль?');
  await press('Восстановить пароль');
  type('Код из письма', '123456');
  type('Новый пароль', 'eight888');
  await press('Сохранить пароль');
  expect(
    screen.getByText(
      'Пароль изменён. Войди с новым паролем. Если был подключён Telegram, подключи его ещё раз в профиле.',
    ),
  ).toBeVisible();
  expect(screen.getByLabelText('Email')).toHaveProp('value', 'anna@example.com');
  expect(screen.getByLabelText('Пароль')).toHaveProp('value', '');
  expect(onCancelRecovery).not.toHaveBeenCalled();
  screen.unmount();
  expect(onCancelRecovery).toHaveBeenCalledTimes(1);
});

test('the way back leads past every page', async () => {
  const { onBack } = open({ login: true, initialPage: 'reset-password' });
  const titles = ['Новый пароль', 'Забыли пароль?', 'Войти по email', 'С возвращением.'];
  for (const title of titles) {
    expect(screen.getByRole('heading', { name: title })).toBeVisible();
    expect(onBack).not.toHaveBeenCalled();
    await press('Назад');
  }
  expect(onBack).toHaveBeenCalledTimes(1);
});

test('a button that would not answer while its page fades in is disabled until then', async () => {
  const reduced = jest
    .spyOn(require('@/ui/motion/MotionProvider'), 'useReducedMotion')
    .mockReturnValue(false);
  const { onAuthenticate } = open({ login: true });
  await press('Продолжить с email');
  type('Email', 'anna@example.com');
  type('Пароль', 'secret');
  expect(button('Войти')).toBeDisabled();
  await act(() => jest.advanceTimersByTimeAsync(1000));
  await press('Войти');
  expect(onAuthenticate).toHaveBeenCalledTimes(1);
  reduced.mockRestore();
});
