/*
 * Walks from an open collection to the window for changing it and back out, then from the
 * favourites to a date idea, its second photo and the form for planning it.
 */
import { pairedWalk } from './walk';

pairedWalk('a collection, the way to another one, and a date idea', async (phone, { partnerSends }) => {
  // Sent before the walk starts, so that the favourites opened further down have a date idea in
  // them.
  await partnerSends({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'date', id: 'date-2' } });
  await phone.press(/^Какой настрой/);
  await phone.press('Показать');
  await phone.press(/^Сменить подборку/);
  await phone.sees('Что хочешь сейчас?');
  await phone.press('Закрыть окно');
  await phone.press('Закрыть');

  await phone.press('Избранные активности');
  await phone.press(/^Экскурсия по чужому прошлому/);
  await phone.press('Показать фото 2');
  await phone.press('Запланировать');
  await phone.finds('button', { name: 'Сохранить' });
});
