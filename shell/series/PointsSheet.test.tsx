import { screen } from '@testing-library/react-native';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import { mountScreen } from '@/host/testing/mountScreen';
import { reducer } from '@/store/reducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { PointsSheet } from './PointsSheet';

test.each([
  ['Somebody alone has nothing that would be gone once they are two', {}, '0', '0 дней', false],
  ['The two have what their sheet has promised', { [RUBY_VERSION]: 1 }, '1', '1 день', true],
] as const)('%s', async (_, rewardCounts, rubies, days, promised) => {
  const alone = pairState({ activityPoints: 0, pointHistory: [], rewardCounts });
  const state = reducer(alone, { type: 'MESSAGE', message: chatMessage({ from: 'me' }), now: Date.now() });
  expect(state.activityPoints).toBeGreaterThan(0);
  await mountScreen(<PointsSheet visible onClose={() => {}} />, { state });
  expect(screen.getByLabelText(`Ваши баллы: ${rubies}`)).toBeOnTheScreen();
  expect(screen.getByTestId('pair-series-label')).toHaveProp('aria-label', days);
  expect(Boolean(screen.queryByText('Сообщение партнёру'))).toBe(promised);
  expect(Boolean(screen.queryByText('Здесь появятся ваши начисления.'))).toBe(!promised);
});
