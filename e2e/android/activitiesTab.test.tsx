/*
 * Walks a paired phone from a category into its questionnaire, answers the first question, and
 * ends once an option of the following one can be found.
 */
import { pairedWalk } from './walk';

pairedWalk('a category opens, and the questionnaire from it', async (phone) => {
  await phone.press('Все: Узнать друг друга лучше');
  await phone.press('Показать');
  await phone.press('Материалов: 3');
  await phone.press('Начать');
  await phone.tap('checkbox', 'Обнимешь');
  await phone.press('Подтвердить ответ и продолжить');
  await phone.finds('checkbox', { name: 'Непрошеные советы' });
});
