/*
 * Plays whole visits to the pairing screen: the tests press what a person would press, then check
 * the visible text and the calls that reached the transport and the host. The transport is made of
 * mocks, but codes are normalized by the real function. Most tests go through `open`, whose `Host`
 * feeds each reported pair back into the screen. With `progress` the screen is a step with radio
 * buttons, without it a page with tabs.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Share } from 'react-native';
import { invitationCode } from '@/domain/pair/invitationCode';
import type { PairConnectionProps } from '@/features/onboarding/contract/pageProps';
import { PairConnection } from './PairConnection';

/**
 * 24 × 60 × 60 × 1000 ms.
 */
const DAY = 86_400_000;

/** Keeps what it is told, as every host does. */
function Host({ pair: first, ...props }: Omit<PairConnectionProps, 'onChange'>) {
  // The given pair counts only at mounting. Later ones come through `onChange`, so a test that
  // changes the pair from outside has to render `PairConnection` without this host.
  const [pair, setPair] = useState(first);
  return <PairConnection {...props} pair={pair} onChange={setPair} />;
}

/**
 * `props` are spread last and win over the defaults. The returned mocks are still the default
 * ones, so a test that passes its own `transport` must watch its own functions.
 */
function open(props: Partial<PairConnectionProps> = {}) {
  const transport = {
    normalize: invitationCode,
    // Shows the bare code of a failure, so that an alert can be compared with the error that was
    // thrown.
    error: (failure: unknown) => (failure as Error).message,
    create: jest.fn(async () => ({ status: 'waiting', code: 'K7M2QX', createdAt: Date.now() }) as const),
    preview: jest.fn(async () => ({ nickname: 'Гриша', staysBehind: 'history' }) as const),
    accept: jest.fn(async () => {}),
  };
  const leave = { onContinue: jest.fn(), onClose: jest.fn() };
  const people = { name: 'Соня', partnerName: 'Партнёр', pair: { status: 'solo' } } as const;
  render(<Host {...people} transport={transport} {...leave} {...props} />);
  return { ...transport, ...leave };
}
/**
 * The async `act` also waits for promises that the press has set off, such as a lookup, before the
 * test goes on.
 */
const press = async (name: string, role: 'button' | 'radio' | 'tab' = 'button') =>
  act(async () => void fireEvent.press(screen.getByRole(role, { name })));
const type = (text: string) => fireEvent.changeText(screen.getByLabelText('Код приглашения'), text);
const back = () => press('Назад');

test('somebody invites, and sends the code with its link', async () => {
  // Keeps the system's share dialog out of the test and records the message.
  const share = jest.spyOn(Share, 'share').mockResolvedValue({ action: 'sharedAction' });
  const { onClose, onContinue } = open({ progress: '7 / 8' });
  await press('Нет, я отправлю приглашение', 'radio');
  await press('Пригласить партнёра');
  expect(screen.getByText('K7M2QX')).toBeVisible();
  await press('Поделиться приглашением');
  const [{ message }] = share.mock.calls[0] as [{ message: string }];
  expect(message).toMatch(/^Соня приглашает тебя в «Kerno». http\S+\/\?code=K7M2QX\nКод: K7M2QX$/);
  // The first step back leads from the invitation to the choice, and the second one leaves the
  // screen.
  await back();
  await back();
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(onContinue).not.toHaveBeenCalled();
});

test('who has a past is told what becomes of it, whether they invite or come back', async () => {
  const pair = { status: 'waiting', code: 'ABCDEF', staysBehind: 'history' } as const;
  const preview = jest.fn(async () => ({ nickname: 'Гриша', isReunion: true }));
  // Holds just what this visit uses. The invitation is there from the start, so `create` isn't
  // needed.
  const transport = { normalize: invitationCode, preview } as unknown as PairConnectionProps['transport'];
  open({ pair, transport });
  expect(screen.getByText(/^С новым партнёром вы начнёте с чистого листа/)).toBeVisible();
  await press('Ввести код', 'tab');
  type('K7M2QX');
  await press('Проверить приглашение');
  expect(screen.getByText(/^Вы уже были парой/)).toBeVisible();
});

test('somebody sees who invites them, accepts, and goes on once', async () => {
  const { preview, accept, onContinue } = open({ progress: '7 / 8' });
  await press('Да, у меня есть пригласительный код', 'radio');
  // This code is refused on the device: the alert appears and `preview` isn't called.
  type('K7M 20X');
  await press('Проверить приглашение');
  expect(screen.getByRole('alert')).toHaveTextContent('INVITATION_MALFORMED');
  expect(preview).not.toHaveBeenCalled();
  // Lower case and a hyphen do no harm, since `accept` later gets `K7M2QX`. Typing also clears the
  // alert.
  type('k7m-2qx');
  expect(screen.queryByRole('alert')).toBeNull();
  await press('Проверить приглашение');
  expect(screen.getByText('Гриша')).toBeVisible();
  expect(screen.getByText(/в прошлой паре, кроме личных записей, останется отдельно/)).toBeVisible();
  // Fails once, then the default mock succeeds again. The second press therefore shows that the
  // preview survives a failure and needs no new lookup.
  accept.mockRejectedValueOnce(new Error('PAIR_SYNC_PENDING'));
  await press('Подключиться');
  expect(screen.getByRole('alert')).toHaveTextContent('PAIR_SYNC_PENDING');
  expect(onContinue).not.toHaveBeenCalled();
  await press('Подключиться');
  expect(accept).toHaveBeenLastCalledWith('K7M2QX');
  expect(onContinue).toHaveBeenCalledTimes(1);
  // On a bad line the host can't go on yet.
  expect(screen.getByRole('heading', { name: 'Теперь вы вместе' })).toBeVisible();
  await press('Продолжить');
  expect(onContinue).toHaveBeenCalledTimes(2);
});

test('whoever comes while another one is being looked at is called by their own name', async () => {
  const transport = {
    normalize: invitationCode,
    error: () => 'Нет связи',
    preview: async () => ({ nickname: 'Гриша' }),
    accept: () => Promise.reject(new Error('NETWORK_UNAVAILABLE')),
  };
  // `onChange` does nothing here, so the pair changes only when the test renders the page again.
  const page = (pair: PairConnectionProps['pair']) => (
    <PairConnection
      {...{ pair, name: 'Соня', partnerName: 'Партнёр' }}
      transport={transport as unknown as PairConnectionProps['transport']}
      {...{ onChange: jest.fn(), onContinue: jest.fn(), onClose: jest.fn() }}
    />
  );
  render(page({ status: 'waiting', code: 'ABCDEF' }));
  await press('Ввести код', 'tab');
  type('K7M2QX');
  await press('Проверить приглашение');
  expect(screen.getByText('Гриша')).toBeVisible();
  await press('Подключиться');
  expect(screen.getByRole('alert')).toHaveTextContent('Нет связи');
  // The connection arrives from outside while Гриша is in the preview. The name must now come from
  // the pair, and the alert about the failed attempt must go.
  screen.rerender(page({ status: 'connected', partnerName: 'Боря' }));
  expect(screen.getByText('Боря')).toBeVisible();
  expect(screen.queryByRole('alert')).toBeNull();
});

test('an invitation that has run out is replaced by a new one', async () => {
  // Eight days are enough for an invitation to run out. The new one from `create` is dated now, so
  // the button for copying returns with it.
  const { create } = open({ pair: { status: 'waiting', code: 'ABCDEF', createdAt: Date.now() - 8 * DAY } });
  expect(screen.getByText('Приглашение истекло')).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Скопировать ссылку' })).toBeNull();
  await press('Получить код приглашения');
  expect(create).toHaveBeenCalledTimes(1);
  expect(screen.getByText('K7M2QX')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Скопировать ссылку' })).toBeVisible();
});

test('a link that opened the screen leads to its code, and back out', async () => {
  // A whole link in lower case is accepted as well as a bare code, and it opens the tab for
  // entering one.
  const { onClose } = open({ initialCode: 'https://kerno.example/?code=k7m2qx' });
  expect(screen.getByRole('tab', { name: 'Ввести код' })).toBeSelected();
  await press('Проверить приглашение');
  expect(screen.getByRole('heading', { name: 'Это твой человек?' })).toBeVisible();
  // Back from the preview stays within the screen. From a tab it closes the screen, because
  // switching tabs doesn't count as a step.
  await back();
  expect(onClose).not.toHaveBeenCalled();
  await press('Пригласить', 'tab');
  await back();
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a followed invitation is looked up at once, and a refused one is dropped with a word', async () => {
  const drop = jest.fn();
  const props = { progress: '7 / 8', pair: { status: 'waiting', code: 'ABCDEF' } } as const;
  const { preview } = open({ ...props, followed: { code: 'K7M2QX', times: 1, drop } });
  // No press is needed: this only lets the lookup of the followed code finish.
  await act(async () => {});
  expect(preview).toHaveBeenCalledWith('K7M2QX');
  expect(screen.getByRole('heading', { name: 'Это твой человек?' })).toBeVisible();
  await back();
  expect(drop).toHaveBeenCalledTimes(1);
  // `drop` is shared by both halves of the test, so the first screen is taken down before the
  // second one opens.
  screen.unmount();

  const transport = {
    normalize: invitationCode,
    error: (failure: unknown) => (failure as Error).message,
    preview: jest.fn().mockRejectedValue(new Error('INVITATION_UNAVAILABLE')),
  } as unknown as PairConnectionProps['transport'];
  open({ ...props, followed: { code: 'K7M2QX', times: 1, drop }, transport });
  await act(async () => {});
  expect(screen.getByRole('alert')).toHaveTextContent('INVITATION_UNAVAILABLE');
  // After a refusal the person is back at the choice with nothing selected, rather than in front
  // of a field with a useless code.
  expect(screen.getByRole('radio', { name: 'Да, у меня есть пригласительный код' })).not.toBeChecked();
  // One call from going back and one from the refusal.
  expect(drop).toHaveBeenCalledTimes(2);
});

test('before there is an account, a code only leads on', async () => {
  // There is no `preview` or `accept` here, so the test would fail if the screen tried to look the
  // code up instead of going on.
  const transport = { deferred: true, normalize: invitationCode } as PairConnectionProps['transport'];
  const { onContinue } = open({ progress: '7 / 8', initialCode: 'K7M2QX', transport });
  await press('Проверить приглашение');
  expect(onContinue).toHaveBeenCalledTimes(1);
});
