/*
 * Plays a whole game of «С полуслова» on Anna's phone while it is offline, with a restart in the
 * middle of the first minute. The pair's own words are saved first, then six turns are played, and
 * the result is compared with the stored game once the phone is online again. The scores are
 * chosen so that Boris wins and Anna owes the wish.
 */
import { strict as assert } from 'node:assert';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { frontCard } from '@/e2e/steps/cards';

journey(
  '«С полуслова» with own words, without a connection and across a restart',
  async ({ newPair, passTime }) => {
    const { anna } = await newPair();
    const phone = await anna.openPhone();
    const openRules = async () => {
      await phone.getByRole('tab', { name: 'Игры' }).click();
      await phone.getByRole('button', { name: 'С полуслова' }).click();
    };
    await anna.goOffline();
    await openRules();
    await press(phone, 'Наши слова');
    // The same word twice, with different case and stray spaces. It has to count as one word,
    // shown as «Барсик».
    await write(phone, 'Наши слова', 'барсик\n Барсик \n');
    await press(phone, 'Сохранить');
    await press(phone, 'Играть на одном устройстве');
    await write(phone, 'Что выполнит проигравший?', 'Моет посуду');
    await press(phone, 'Начать игру');

    // Анна has one word guessed when the application closes, and her minute runs out.
    await press(phone, 'Начать минуту');
    await press(phone, 'Угадано +1');
    // Once the timer has left 1:00, the minute is really running, so the restart interrupts a turn
    // in progress.
    await phone.getByRole('timer').filter({ hasNotText: '1:00' }).waitFor();
    await reopen(phone);
    await openRules();
    await press(phone, 'Играть на одном устройстве');
    await reads(phone, 'Анна объясняет');
    await passTime(60_000);
    // The word guessed before the restart must still count after it.
    await reads(phone, 'Угадано слов: 1');
    await phone.getByLabel('Осталось секунд: 0').waitFor();

    const own: string[] = [];
    // In turns 2, 4 and 6 each of the ten words is guessed, in turns 3 and 5 each is skipped. Anna
    // explained in turn 1 and has one word from it, so Boris is far ahead.
    for (let turn = 2; turn <= 6; turn += 1) {
      await press(phone, 'Дальше');
      await press(phone, 'Начать минуту');
      for (let word = 1; word <= 10; word += 1) {
        const card = plainText(await frontCard(phone).innerText());
        // The word itself is the last line of the card, below the mark for own words.
        if (card.includes('♥ Ваше слово')) own.push(card.split('\n').at(-1) ?? '');
        await press(phone, turn % 2 ? 'Пропустить' : 'Угадано +1');
      }
    }
    assert.deepEqual(own, ['Барсик', 'Барсик', 'Барсик']);
    await press(phone, 'Посмотреть результат');
    await reads(phone, 'Победа: Борис');
    await reads(phone, 'Анна выполняет желание:');
    await press(phone, 'Готово');

    await anna.goOnline();
    const game = await anna.until(({ tableGames }) => tableGames.find(({ status }) => status === 'closed'));
    assert.equal(game.alias?.winner, 'partner');
    // The turn is stored as exactly one minute, although some time had already run before the
    // restart and a full minute was added after it.
    assert.equal(game.alias.turns[0]?.elapsed, 60_000);
  },
);
