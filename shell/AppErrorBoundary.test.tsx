import { fireEvent, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import { AppErrorBoundary } from './AppErrorBoundary';

jest.mock('@/cloud/analytics/deviceDiagnostics', () => ({ reportDiagnostic: jest.fn() }));
jest.mock('@/cloud/analytics/deviceAnalytics', () => ({ reportRenderCrash: jest.fn() }));

const draw = jest.fn<string, []>(() => {
  throw new Error('broken');
});
const Page = () => <Text>{draw()}</Text>;

test('a screen that fails gives way to one that builds everything anew', () => {
  jest.spyOn(console, 'error').mockImplementation();
  render(
    <AppErrorBoundary>
      <Page />
    </AppErrorBoundary>,
  );
  const tryAgain = () => fireEvent.press(screen.getByRole('button', { name: 'Попробовать ещё раз' }));
  tryAgain();
  expect(screen.getByRole('heading')).toHaveTextContent('Не удалось открыть экран.');
  expect(reportDiagnostic).toHaveBeenCalledTimes(2);
  draw.mockReturnValue('Всё на месте');
  tryAgain();
  expect(screen.getByText('Всё на месте')).toBeVisible();
});
