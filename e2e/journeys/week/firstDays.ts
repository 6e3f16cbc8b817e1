import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import {
  accepting,
  anna,
  boris,
  invitation,
  invitationCode,
  inviting,
  isTogether,
  joining,
  notifications,
  press,
  sees,
  signingUp,
  walk,
  write,
} from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { frontCard, swipeCard, turned } from '@/e2e/steps/cards';
import { messages, openDialogue } from '@/e2e/steps/dialogue';
import { type Couple, goBack, leaveDialogue, readDailyIntro, sheetsGone, tap } from './couple';

export async function theyMeet({ hers, his, both, mailedCode }: Couple) {
  await Promise.all([
    walk(hers, [...signingUp(anna, mailedCode), inviting]),
    walk(his, signingUp(boris, mailedCode)),
  ]);
  const code = await invitationCode(hers);
  // She has to press «Продолжить» before he joins: after that, the page with this button closes by itself.
  await walk(hers, [invitation]);
  await Promise.all([walk(hers, [notifications]), walk(his, [joining(code), accepting, notifications])]);
  await both(isTogether);
}

export async function theyTakeTheFirstSteps({ hers, his, both }: Couple) {
  await Promise.all([
    tellOfOneself(hers, ['Выслушаешь', 'Непрошеные советы', 'Пробовать новое']),
    tellOfOneself(his, ['Обнимешь', 'Много вопросов', 'Спокойно отдыхать']),
  ]);
  await hers.getByRole('dialog').getByText('Обнимешь').waitFor();
  await his.getByRole('dialog').getByText('Выслушаешь').waitFor();

  await both(async (phone) => {
    await press(phone, 'Выбрать настроение');
    await choose(phone, phone === hers ? 'На подъёме' : 'В порядке');
    await phone.getByRole('dialog', { name: 'Как ты сейчас?' }).getByText('Открыть подборку').click();
    await frontCard(phone).getByText('Подборка из идей на сегодня.').waitFor();
    await phone.keyboard.press('Escape');
    await readDailyIntro(phone);
    assert.equal(await phone.getByText('Первые шаги').count(), 0);
  });
}

async function tellOfOneself(phone: Page, answers: string[]) {
  await press(phone, 'Заполни «Мои тонкости», следующий шаг');
  await press(phone, 'Начать');
  for (const [index, name] of answers.entries()) {
    await phone.getByRole('checkbox', { name }).click();
    await press(phone, index < answers.length - 1 ? 'Подтвердить ответ и продолжить' : 'Сохранить ответы');
  }
}

const choose = (phone: Page, name: string) => phone.getByRole('radio', { name }).click();

export async function heIsTired({ hers, his, both }: Couple) {
  await both(openDialogue);
  // Yesterday's mood is gone, also on the phone that has stayed open.
  await hers.getByRole('button', { name: 'Борис: настроение сегодня не выбрано' }).waitFor();
  await press(his, 'Изменить своё настроение');
  await choose(his, 'Без сил');
  await choose(his, 'Нежности');
  await press(his, 'Готово');
  await hers.getByRole('button', { name: 'Борис: без сил' }).waitFor();
  await messages(hers, 'Хочется немного нежности').waitFor();
  await sheetsGone(his);
  await both(leaveDialogue);
}

const LAST_ANSWER = 'Пирожок с вишней';

/** Three answers earn the bonus of a day. */
export async function sheAnswersThreeCards({ hers }: Couple) {
  await tap(hers, 'Как прошёл день?');
  await press(hers, 'Показать');
  let card = await turned(hers, () => press(hers, 'Начать'));
  for (const answer of ['Дождь и трамвай', 'Кот на подоконнике', LAST_ANSWER]) {
    // The cards are shuffled, and some ask for a deed of which the partner must not know. She leaves those for
    // another day.
    while (card.includes('не узнает, что это было задание')) card = await turned(hers, () => swipeCard(hers));
    await write(hers, 'Твой ответ', answer);
    if (answer === LAST_ANSWER) await press(hers, 'Отправить ответ');
    else card = await turned(hers, () => press(hers, 'Отправить ответ'));
  }
  await sees(hers, 'Бонус за сегодня!');
  await press(hers, 'Продолжить');
  await hers.getByRole('dialog', { name: 'Бонус за сегодня!' }).waitFor({ state: 'detached' });
  await goBack(hers);
}

export async function heAnswersTheLastOfThem({ hers, his, both }: Couple) {
  await both(openDialogue);
  const waiting = messages(his, 'Анна дала ответ, напиши свой');
  await waiting.nth(2).getByRole('button').click();
  await his.getByLabel('Анна. Ответ скрыт').waitFor();
  assert(!plainText(await his.content()).includes(LAST_ANSWER));
  await write(his, 'Твой ответ', 'Твой звонок в обед');
  await press(his, 'Отправить ответ');
  await his.getByRole('dialog').getByText(LAST_ANSWER).waitFor();
  await goBack(his);
  await messages(his, LAST_ANSWER).waitFor();
  await messages(hers, 'Твой звонок в обед').waitFor();
  await both(leaveDialogue);
}
