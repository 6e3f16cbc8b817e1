import { bandHeight, lift, overlap, paddingAbove, roomForControls } from './following';
import { formScrollDelta } from './formScroll';

test('the padding under the controls narrows as the keyboard opens', () => {
  expect([0, 30, 60, 300].map((keyboard) => paddingAbove(keyboard, 24))).toEqual([24, 16, 8, 8]);
});

test('a view rises above what the keyboard covers, and never goes down', () => {
  expect(overlap(300, 48)).toBe(252);
  expect(overlap(20, 48)).toBe(0);
  expect([lift(252, 26), lift(30, 26), lift(10, 100)]).toEqual([226, 17, 0]);
});

test('a band shrinks as far as its content allows', () => {
  expect([140, 280, 400].map((keyboard) => bandHeight(keyboard, 300, 80))).toEqual([198, 96, 96]);
  expect(bandHeight(280, 300, 150)).toBe(150);
  expect(bandHeight(280, 80, 80)).toBe(80);
});

test('a form ends above its controls, and on a small phone goes on into the edge in which it fades out', () => {
  expect([0, 304].map((keyboard) => roomForControls(keyboard, 128, 28, 700))).toEqual([0, 156]);
  expect(roomForControls(304, 128, 28, 544)).toBe(128);
});

test.each([
  ['below the visible area', [100, 600, 650, 40], 90],
  ['above it', [100, 600, 50, 40], -50],
  ['inside it', [100, 600, 300, 40], 0],
  ['taller than it, with too little showing', [100, 300, 290, 400], 34],
  ['taller than it, with its top hidden', [100, 300, 80, 400], -20],
  ['taller than it, and showing', [100, 300, 200, 400], 0],
  ['without any room', [100, 100, 0, 10], 0],
] as const)('a form scrolls to a field %s', (_, [areaTop, areaBottom, top, height], distance) => {
  expect(formScrollDelta(areaTop, areaBottom, top, height)).toBe(distance);
});
