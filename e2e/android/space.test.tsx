/*
 * Takes a paired phone through the «Наше» tab: a moment is saved and read back, then the notes and
 * the wishes are opened in turn.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { pairedWalk } from './walk';

pairedWalk('a moment is saved, and the three pages of the space are seen', async (phone) => {
  await phone.tap('tab', 'Наше');
  await phone.press('Сохранить момент');
  // `getByLabelText` throws while the field isn't mounted, so the lookup stays inside the
  // callback.
  await phone.until(() => fireEvent.changeText(screen.getByLabelText('Твой ответ о моменте'), 'Первый снег'));
  await phone.press('Сохранить');
  await phone.reads('Момент сохранён.');
  await phone.reads('Первый снег');

  await phone.press('Выбрать год и месяц');
  await phone.press('К последним моментам');
  await phone.tap('tab', 'Заметки');
  await phone.reads('Что хочешь записать?');
  await phone.tap('tab', 'Желания');
  await phone.reads('Чего тебе хочется?');
});
