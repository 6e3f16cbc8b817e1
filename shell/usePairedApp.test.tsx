import { render, screen } from '@testing-library/react-native';
import { AppErrorBoundary } from './AppErrorBoundary';
import { usePairedApp } from './usePairedApp';

jest.mock('@/cloud/analytics/deviceDiagnostics', () => ({ reportDiagnostic: jest.fn() }));
jest.mock('@/cloud/analytics/deviceAnalytics', () => ({ reportRenderCrash: jest.fn() }));
jest.mock('@/shell/pairedParts', () => ({ loadPairedParts: () => Promise.reject(new Error('broken')) }));

function Start() {
  usePairedApp(true);
  return null;
}

test('a part of the application that is broken ends on the page that offers another try', async () => {
  jest.spyOn(console, 'error').mockImplementation();
  render(
    <AppErrorBoundary>
      <Start />
    </AppErrorBoundary>,
  );
  expect(await screen.findByRole('heading')).toHaveTextContent('Не удалось открыть экран.');
});
