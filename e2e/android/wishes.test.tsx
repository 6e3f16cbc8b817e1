/*
 * Follows one wish from the board through a changed description to its fulfilment, after which a
 * moment can be saved.
 */
import { wish } from '@/features/space/wishes/testing/wish';
import { pairedWalk } from './walk';

pairedWalk('the board, and a wish that is changed and comes true', async (phone, { partnerSends }) => {
  // The partner's wish is sent first, so that the board and list have something to show.
  await partnerSends({ type: 'WISH_SAVE', wish: wish({ imageKey: 'cabin' }) });
  await phone.tap('tab', 'Наше');
  await phone.tap('tab', 'Желания');
  await phone.press(/Доска желаний/);
  await phone.sees('Доска желаний');
  await phone.press('Закрыть');

  await phone.press(/Выходные у моря/);
  await phone.press('Изменить');
  await phone.write('Описание желания', 'В июне');
  await phone.press('Сохранить');
  await phone.reads('В июне');
  await phone.press('Это сбылось!');
  await phone.finds('button', { name: 'Сохранить момент' });
});
