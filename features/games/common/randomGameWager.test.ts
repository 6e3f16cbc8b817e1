import { gameWagers } from '@/features/games/texts/wagers';
import { randomGameWager } from './randomGameWager';

const textOf = (id: string) => gameWagers.find((wager) => wager.id === `wager-${id}`)?.text ?? '';

test.each([
  ['the lowest draw', 0, true, '', 'care-001'],
  ['the lowest, which stands in the field already', 0, true, textOf('care-001'), 'care-002'],
  ['the highest', 0.9999, true, '', 'intimate-024'],
  ['the highest, with nothing adult', 0.9999, false, '', 'treats-024'],
])('%s', (_, draw, allowAdult, current, id) => {
  expect(randomGameWager(current, allowAdult, () => draw)).toEqual({
    category: id.split('-')[0],
    text: textOf(id),
  });
});
