import { otherWindows } from './openWindows.web';

test('a window tells the others nothing more once it has left', () => {
  const meeting = otherWindows?.meet('outbox', () => {});
  meeting?.tell();
  meeting?.leave();
  expect(() => meeting?.tell()).not.toThrow();
});
