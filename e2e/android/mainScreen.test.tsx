import { screen } from '@testing-library/react-native';
import { chatMessage } from '@/store/testing/pairState';
import { pairedWalk } from './walk';

pairedWalk('every tab, and all that the header opens', async (phone, { partnerSends }) => {
  for (const name of ['Игры', 'Наше', 'Активности']) {
    await phone.tap('tab', name);
    await phone.finds('tab', { name, selected: true });
  }

  for (const name of [/^Общие рубины пары/, 'Избранные активности', 'Профиль и участники']) {
    await phone.press(name);
    await phone.press('Закрыть');
    await phone.until(() => expect(screen.queryByRole('button', { name: 'Закрыть' })).toBeNull());
  }

  await partnerSends({ type: 'MESSAGE', message: chatMessage({ from: 'partner' }) });
  await phone.tap('tab', 'Диалог, непрочитанных: 1');
  await phone.press('Вернуться: Активности');
  await phone.finds('tab', { name: 'Диалог' });
});
