import { mergeTexts } from './mergeTexts';

test.each([
  ['both add a line', 'Море', 'Море\nСосны', 'Море\nДюны', 'Море\nСосны\nДюны'],
  ['both begin', '', 'Сосны', 'Дюны', 'Сосны\nДюны'],
  [
    'one adds, and the other rewords',
    'Море\nСосны',
    'Море\nСосны\nДюны',
    'Море в июне\nСосны',
    'Море в июне\nСосны\nДюны',
  ],
  ['both reword one line', 'Море', 'Море в июне', 'Море вдвоём', 'Море в июне\nМоре вдвоём'],
  ['one removes, and the other adds', 'Море\nСосны', 'Сосны', 'Море\nСосны\nДюны', 'Сосны\nДюны'],
  ['one rewords what the other removes', 'Море\nСосны', 'Море', 'Море\nСосны и мох', 'Море\nСосны и мох'],
  ['one writes between the lines of the other', 'А\nБ\nВ', 'а\nБ\nв', 'А\nБ\nГ\nВ', 'а\nБ\nГ\nв'],
  ['one writes around what the other rewords', 'А', 'До\nА\nПосле', 'а', 'До\nа\nПосле'],
])('%s', (_, before, mine, theirs, merged) => {
  expect(mergeTexts(before, mine, theirs)).toBe(merged);
  // As when an answer is lost, and the save is replayed over the state that has it already.
  expect(mergeTexts(before, mine, merged)).toBe(merged);
});
