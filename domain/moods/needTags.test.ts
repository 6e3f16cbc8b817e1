import type { MoodValue } from '@/domain/records/moods';
import { matchNeeds, needTag } from './needTags';

const mood = (value: MoodValue, need?: string, care?: 'space') => ({ value, need, care });

test('older needs still mean something', () => {
  const needs = ['play', 'distract', 'listen', 'space', 'constructor', '', undefined];
  expect(needs.map(needTag)).toEqual(['play', 'play', 'support', undefined, undefined, undefined, undefined]);
});

test.each([
  ['support leads', [mood('Норм', 'warmth'), mood('Норм', 'support')], ['support', 'warmth']],
  ['who feels low leads', [mood('Норм', 'warmth'), mood('Грустно', 'play')], ['play', 'warmth']],
  ['but not before a talk', [mood('Норм', 'talk'), mood('Грустно', 'play')], ['talk', 'play']],
  ['and not when both feel low', [mood('На нуле', 'warmth'), mood('Грустно', 'play')], ['warmth', 'play']],
  ['the same need in two words', [mood('Норм', 'hugs'), mood('Грустно', 'words')], ['warmth', undefined]],
  ['one alone', [mood('Норм'), mood('Норм', 'flirt')], ['flirt', undefined]],
])('%s', (_, moods, [primary, secondary]) => {
  expect(matchNeeds(moods)).toEqual({ primary, secondary });
});

test('nothing is matched when somebody wants to be alone, or nobody said a need', () => {
  const cases = [
    [mood('Норм', 'play'), mood('Норм', 'space')],
    [mood('Норм', 'play', 'space')],
    [mood('Норм'), mood('Грустно')],
    [],
  ];
  expect(cases.map(matchNeeds)).toEqual([null, null, null, null]);
});
