/*
 * Follows the boundary through a first failure, a retry that fails again and a retry that
 * succeeds, and checks what is left in storage after each retry.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import { storage } from '@/platform/storage/storage';
import { AppErrorBoundary } from './AppErrorBoundary';

jest.mock('@/cloud/analytics/deviceDiagnostics', () => ({ reportDiagnostic: jest.fn() }));
jest.mock('@/cloud/analytics/deviceAnalytics', () => ({ reportRenderCrash: jest.fn() }));

/**
 * Throws until `mockReturnValue` replaces this behaviour, so the same page can first fail and
 * later be drawn.
 */
const draw = jest.fn<string, []>(() => {
  throw new Error('broken');
});
const Page = () => <Text>{draw()}</Text>;

test('a screen that fails gives way to one that builds everything anew, at last without the copies', async () => {
  // React writes caught render errors to the console, which would clutter the output.
  jest.spyOn(console, 'error').mockImplementation();
  const copies = [
    'brenta-cloud-cache:anna',
    'brenta-cloud-cache:anna:pair:notes',
    'kernomo-chat-history-v1:a',
  ];
  const kept = ['brenta-outbox:anna:pair:item:a', 'brenta-device:anna:pair:me:draft'];
  for (const key of [...copies, ...kept]) await storage.setItem(key, '[null]');
  render(
    <AppErrorBoundary>
      <Page />
    </AppErrorBoundary>,
  );
  const tryAgain = () =>
    act(async () => fireEvent.press(screen.getByRole('button', { name: 'Попробовать ещё раз' })));
  await tryAgain();
  expect(screen.getByRole('heading')).toHaveTextContent('Не удалось открыть экран.');
  // One report for the first render and one for the failed retry.
  expect(reportDiagnostic).toHaveBeenCalledTimes(2);
  // Three copies and two other entries: the first retry has removed nothing.
  expect(await storage.keys()).toHaveLength(5);
  draw.mockReturnValue('Всё на месте');
  await tryAgain();
  expect(screen.getByText('Всё на месте')).toBeVisible();
  expect(await storage.keys()).toEqual(kept);
});
