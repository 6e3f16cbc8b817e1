/*
 * Plays one round in which both turns happen on the same phone, up to the start of the next round.
 */
import { screen } from '@testing-library/react-native';
import { pairedWalk } from './walk';

pairedWalk('a round of «Кто из нас» on one phone', async (phone) => {
  await phone.tap('tab', 'Игры');
  await phone.press(/Кто из нас/);
  await phone.press('Играть на одном устройстве');
  await phone.press('Милый бардак');
  await phone.press('Играть без желания');
  // The first pass gives the answer and the second guesses it. Both take the first option, which
  // is why the answers match below.
  for (const _ of ['answer', 'guess']) {
    await phone.press('Показать');
    // The options differ with the situation, so the label is read from the screen. `getAllByRole`
    // throws while there are none, and that makes `until` look again.
    const option = await phone.until(() => screen.getAllByRole('radio')[0]?.props);
    await phone.tap('radio', option?.['aria-label'] ?? option?.accessibilityLabel);
  }
  await phone.reads('Ответы совпали');
  await phone.press('Следующая ситуация');
  await phone.reads(/Борис, твой ход/);
});
