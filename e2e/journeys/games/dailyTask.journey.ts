/*
 * Puts a chosen task in place of the day's own, opens it by a notification and completes it as a
 * user would. The helpers prepare the state and answer, and each journey then checks completion or
 * payment in the pair's stored state. The questionnaire must be filled in and the pair must have
 * rubies before a task is opened. Expected prompts and amounts come from the domain code, so they
 * follow changes there.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { assignedTask, dailyTaskMaterialIds } from '@/domain/activities/dailyTasks';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { hasRubies, RUBY_QUEST, rubyDay } from '@/domain/rewards/rubies';
import { journey } from '@/e2e/harness/journey';
import type { Member } from '@/e2e/harness/pair';
import { press, reads, write } from '@/e2e/harness/people';
import { tapNotice } from '@/e2e/steps/notices';

/** Fills in the questionnaire «Мои тонкости». Without it, nobody can open the day's task. */
async function tellOfOneself({ send, person }: Member) {
  // Three answers with one choice each and no text of their own.
  const answers = ['listening', 'advice', 'rest'].map((choice) => ({ choices: [choice], text: '' }));
  await send({ type: 'MY_NUANCES_SAVE', person, revision: person, answers });
}

/** Gives today another task, and opens it by a notification on a new phone, which remembers no earlier task. */
async function openTask(member: Member, taskId: string) {
  // The wait yields the state only once the pair has rubies, because the day used as the key below
  // is worked out from that state.
  const day = rubyDay(await member.until((state) => (hasRubies(state) ? state : null)));
  // The record starts with nobody done and no answers, so a task completed earlier on the same day
  // doesn't count for this one.
  const record = { day, taskId, createdAt: Date.now(), completedBy: [], answers: {} };
  // The whole `dailyTasks` object is replaced, which also drops the records of other days.
  await member.changeState((state) => ({ ...state, dailyTasks: { [day]: record } }));
  const phone = await member.openPhone();
  await tapNotice(phone, { targetId: `daily:${day}` });
  return { day, phone };
}

async function writeAnswer(phone: Page, answer: string) {
  await press(phone, 'Начать');
  await write(phone, 'Ответ на задание', answer);
  await press(phone, 'Сделано');
}

async function answerCard(phone: Page, prompt: string) {
  // Waiting for the prompt on the front card keeps the answer from being typed into the card
  // before it.
  await phone.getByTestId('activity-front-card').getByText(prompt).waitFor();
  await phone.getByRole('textbox').fill('Сразу после обеда');
  await phone.getByRole('textbox').press('Enter');
}

journey('both write to each other, read both answers, and are paid for the day once', async ({ newPair }) => {
  const { anna, boris } = await newPair();
  // His phone is opened first, since `openTask` would otherwise wait for rubies that the pair gets
  // only when one of them opens the application.
  const his = await boris.openPhone();
  await Promise.all([anna, boris].map(tellOfOneself));
  const { day, phone: hers } = await openTask(anna, 'notice');
  await writeAnswer(hers, 'Ты греешь мне тапки');
  await reads(hers, 'Твой ответ сохранён. Ждём ответ партнёра.');

  // The same day leads him to the same task. He sees her answer only after giving his own, and
  // hers updates while open.
  await tapNotice(his, { targetId: `daily:${day}` });
  await writeAnswer(his, 'Ты поёшь над луком');
  await reads(his, 'Ты греешь мне тапки');
  await reads(hers, 'Ты поёшь над луком');

  // Sends a second completion directly, without the interface. The sum below must still be a
  // single `RUBY_QUEST`.
  await boris.send({ type: 'TASK_COMPLETE', day, answer: 'И ещё раз' });
  const paid = (await anna.state()).pointHistory.filter(({ label }) => label.startsWith('Шаг к близости'));
  assert.equal(
    paid.reduce((sum, { amount }) => sum + amount, 0),
    RUBY_QUEST,
  );
});

journey('a wish, a game, a question and a series are each the task of a day', async ({ newPair }) => {
  const { anna } = await newPair();
  await tellOfOneself(anna);
  // `openTask` waits until the pair has rubies. It gets them when one of the two first opens the application.
  const first = await anna.openPhone();
  await anna.until(hasRubies);
  await first.close();
  // In the state that Anna gets, `me` stands for her, so this waits for her own completion.
  const completes = (day: string) => anna.until((state) => state.dailyTasks[day]?.completedBy.includes('me'));

  const wish = await openTask(anna, 'want');
  await writeAnswer(wish.phone, 'Уехать к морю');
  // The answer to this task is also kept as a wish, under the words she wrote.
  await anna.until(({ wishes }) => wishes.some(({ title }) => title === 'Уехать к морю'));
  await completes(wish.day);
  await wish.phone.close();

  // A game that is the day's task begins without its intro.
  const game = await openTask(anna, 'alive');
  for (const name of ['Дальше', 'Дальше', 'Сделано']) await press(game.phone, name);
  await reads(game.phone, 'Игра завершена');
  await completes(game.day);
  await game.phone.close();

  for (const taskId of ['content-daily-mood-01', 'daily-series:fun-twist-series-door']) {
    const { day, phone } = await openTask(anna, taskId);
    // A single question and a series go through the same loop, one card for each id the task is
    // made of.
    for (const id of dailyTaskMaterialIds(assignedTask(day, { taskId }))) {
      // If the catalogue doesn't know the id, the id itself is awaited, so the failing step names
      // the missing material.
      await answerCard(phone, catalogueMaterial(id)?.prompt ?? id);
    }
    await completes(day);
    await phone.close();
  }
});
