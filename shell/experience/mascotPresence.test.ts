import { mascotRoom } from './mascotPresence';

test.each([
  [
    'a newcomer with large letters',
    { height: 915, fontScale: 1.3, foot: 823, controlsEnd: 715 },
    [true, false],
  ],
  ['the same later on', { height: 915, fontScale: 1.3, foot: 823, controlsEnd: 380 }, [true, true]],
  ['a small phone', { height: 640, fontScale: 1, foot: 548, controlsEnd: 306 }, [true, false]],
  ['a newcomer on it', { height: 640, fontScale: 1, foot: 548, controlsEnd: 560 }, [false, false]],
])('the mascot and its caption leave the first controls free: %s', (_, room, expected) => {
  const { fits, caption } = mascotRoom(room);
  expect([fits, caption]).toEqual(expected);
});
