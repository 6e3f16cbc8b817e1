import type { Page } from 'playwright-core';
import { press, reads, sees, write } from '@/e2e/harness/people';
import { messages, openDialogue } from '@/e2e/steps/dialogue';
import { chooseCollection, openTile, pick, playTemptation, take } from '@/e2e/steps/games';
import { type Couple, goBack, leaveDialogue, sheetsGone } from './couple';

async function followInvitation(phone: Page, game: string) {
  await openDialogue(phone);
  await messages(phone, game).getByRole('button').click();
}

export async function theyPlayForCocoa({ hers, his, both }: Couple) {
  await openTile(hers, 'Крестики-нолики');
  await press(hers, 'Играть с двух устройств');
  await write(hers, 'Что выполнит проигравший?', 'Сварить какао');
  await press(hers, 'Начать игру');
  await followInvitation(his, 'Крестики-нолики');
  await press(his, 'Присоединиться');
  await take([hers, his], [1, 2, 5, 3, 9]);
  await both((phone) => reads(phone, 'Победа – Анна'));
  await both(async (phone) => {
    await press(phone, 'Закончить игру');
    await sheetsGone(phone);
  });
  await messages(his, /Борис выполняет желание.*Сварить какао/).waitFor();
  await leaveDialogue(his);
}

export async function theyGuessEachOther({ hers, his, both }: Couple) {
  await chooseCollection(his, 'Играть с двух устройств');
  await press(his, 'Играть без желания');
  await followInvitation(hers, 'Милый бардак');
  await press(hers, 'Присоединиться');
  for (let round = 1; round <= 10; round += 1) {
    await both(async (phone) => {
      await pick(phone, phone === hers && round === 3 ? 1 : 0);
      await press(phone, round < 10 ? 'Следующая ситуация' : 'Посмотреть результаты');
    });
  }
  await both(async (phone) => {
    await reads(phone, 'Угаданные ответы партнёра');
    await phone.getByLabel('Анна – счёт: 4').waitFor();
    await phone.getByLabel('Борис – счёт: 5').waitFor();
    await press(phone, 'Готово');
  });
  await sheetsGone(hers);
  await leaveDialogue(hers);
  await sees(his, 'Выбери категорию вопросов');
  await his.keyboard.press('Escape');
  await his.getByText('Выбери категорию вопросов').waitFor({ state: 'detached' });
  await goBack(his);
}

export async function theyExplainWords({ hers, passTime }: Couple) {
  await openTile(hers, 'С полуслова');
  await press(hers, 'Играть на одном устройстве');
  await press(hers, 'Играть без желания');
  for (let turn = 1; turn <= 6; turn += 1) {
    await press(hers, 'Начать минуту');
    await press(hers, turn % 2 ? 'Пропустить' : 'Угадано +1');
    await passTime(60_000);
    await press(hers, turn < 6 ? 'Дальше' : 'Посмотреть результат');
  }
  await reads(hers, 'Победа: Борис');
  await press(hers, 'Готово');
  await hers.getByText('Победа: Борис').waitFor({ state: 'detached' });
  await goBack(hers);
}

export async function theyAreTempted({ his }: Couple) {
  await openTile(his, 'Искушение');
  await press(his, 'Играть');
  await press(his, 'Играть без желания');
  await playTemptation(his, 1);
  await press(his, 'Закончить игру');
  await press(his, 'Выйти из игры');
  await sees(his, 'Игра завершена');
  await press(his, 'Готово');
  await his.getByText('Игра завершена').waitFor({ state: 'detached' });
  await goBack(his);
}
