import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { AccountProvider } from './AccountProvider';
import { AccountTextGenderProvider } from './AccountTextGenderProvider';
import { createAccount } from './account';
import type { AccountServices } from './accountServices';
import { openDeviceAccount } from './deviceAccount';
import { useAccount } from './useAccount';
import { TextGenderContext, useGenderText } from './useGenderText';

jest.mock('./deviceAccount', () => ({ openDeviceAccount: jest.fn() }));
/** An account without a cloud: nothing else is asked for then. */
jest.mocked(openDeviceAccount).mockImplementation(() =>
  createAccount({
    getCloudClient: () => undefined,
    storage: memoryStorage(),
    links: { launchLink: async () => null, watchLinks: () => () => {} },
    setCloudMedia: () => {},
    setDiagnosticOwner: () => {},
    setAnalyticsOwner: () => {},
    flushPushRegistration: async () => {},
    clearAccountNotifications: async () => {},
  } as unknown as AccountServices),
);

test('screens follow the account', async () => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <AccountProvider loadPairedCloud={() => new Promise(() => {})}>
      <AccountTextGenderProvider>{children}</AccountTextGenderProvider>
    </AccountProvider>
  );
  const { result } = renderHook(useAccount, { wrapper });
  await act(async () => {});
  expect(result.current).toMatchObject({
    configured: false,
    restoring: false,
    loading: false,
    pendingCode: '',
  });
  act(() => result.current.setPendingCode('ABCDEF'));
  expect(result.current.pendingCode).toBe('ABCDEF');
  await expect(result.current.saveProfile('Аня')).rejects.toThrow('ACCOUNT_CHANGED');
});

test('there is no account without its provider', () => {
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => renderHook(useAccount)).toThrow('AccountProvider missing');
});

test.each([
  [undefined, 'Ты готова помочь Олегу?'],
  ['partner', 'Ты готова помочь Олегу?'],
  ['me', 'Ты готов помочь Анне?'],
] as const)('a text for %s is worded for that person', (person, expected) => {
  const value = {
    role: 'partner' as const,
    gender: 'female',
    partnerGender: 'male',
    name: 'Анна',
    partnerName: 'Олег',
  };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TextGenderContext value={value}>{children}</TextGenderContext>
  );
  const { result } = renderHook(() => useGenderText(person), { wrapper });
  expect(result.current('Ты готов(а) помочь {partner:dat}?')).toBe(expected);
});
