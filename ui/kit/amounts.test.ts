/*
 * Checks that amounts split a text and are spoken with the right form of «балл», while lookalike
 * words leave the text whole.
 */
import { splitAmounts, spokenAmounts } from './amounts';

test.each([
  ['Готово: +5 искр!', ['Готово: ', '+5', '!'], 'Готово: +5 баллов!'],
  ['−3 \u00a0ИСКРЫ и 1 искра', ['', '−3', ' и ', '1', ''], '−3 балла и 1 балл'],
  ['Не хватает 5 искрам', ['Не хватает 5 искрам'], undefined],
  ['5 искристых вин', ['5 искристых вин'], undefined],
])('%s', (text, parts, spoken) => {
  expect(splitAmounts(text)).toEqual(parts);
  expect(spokenAmounts(text)).toBe(spoken);
});
