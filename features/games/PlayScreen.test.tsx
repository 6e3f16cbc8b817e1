import { screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { PlayScreen } from './PlayScreen';

test.each([
  ['allowed', true],
  ['blocked', false],
] as const)('with 18+ %s, «Искушение» stands there: %s', async (choice, shown) => {
  const state = pairState({
    profileAges: { me: 'adult', partner: 'adult' },
    activitySpark: { adult: { me: choice, partner: 'allowed' }, recent: { me: [], partner: [] } },
  });
  await mountScreen(<PlayScreen onBrowse={() => {}} onOpenGame={() => {}} />, { state });
  expect(screen.getByRole('button', { name: /Крестики-нолики/ })).toBeOnTheScreen();
  expect(screen.queryByRole('button', { name: /Искушение/ }) !== null).toBe(shown);
});
