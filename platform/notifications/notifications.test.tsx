import { pushService } from './notifications';

jest.mock('expo', () => ({ isRunningInExpoGo: () => true }));
jest.mock('expo-notifications', () => {
  throw new Error('Not in Expo Go');
});

test('the application starts inside Expo Go, without push messages', () => {
  expect(pushService.isAvailable).toBe(false);
});
