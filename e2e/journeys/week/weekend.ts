import { strict as assert } from 'node:assert';
import { comesTrue } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { anna, PASSWORD, press, reads, sees, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { turned } from '@/e2e/steps/cards';
import { messages, openDialogue, write as say } from '@/e2e/steps/dialogue';
import { openShelf } from '@/e2e/steps/space';
import { type Couple, goBack, leaveDialogue, sheetsGone, tap } from './couple';

export async function heInvitesHerForTomorrow({ hers, his }: Couple) {
  await his.getByRole('tab', { name: 'Активности' }).click();
  await tap(his, 'Домашний уют');
  await press(his, 'Показать');
  const [title = ''] = (await turned(his, () => press(his, 'Начать'))).split('\n');
  await press(his, 'Открыть');
  await press(his, 'Пригласить на свидание');
  await write(his, 'Как подготовиться к свиданию', 'Тёплые носки');
  await press(his, 'Пригласить');
  await his.getByRole('dialog', { name: 'Подготовь сюрприз' }).waitFor({ state: 'detached' });
  await his.keyboard.press('Escape');
  await his.getByTestId('date-article').waitFor({ state: 'detached' });
  await goBack(his);

  await openDialogue(hers);
  await tap(hers, /Приглашаю на тайное свидание 18 мая.*Тёплые носки/);
  await sees(hers, 'Приглашаю на тайное свидание');
  const card = plainText(await hers.getByRole('dialog').innerText());
  assert(!card.includes(title), `She knows of «${title}»`);
  await goBack(hers);
  await say(hers, 'Заинтриговал!');
  await leaveDialogue(hers);
}

export async function theWishComesTrue({ hers, his }: Couple) {
  await openShelf(his, 'Желания');
  await tap(his, 'Пикник у реки');
  await press(his, 'Это сбылось!');
  await his.getByRole('dialog').getByRole('button', { name: 'Сохранить момент' }).waitFor();
  await goBack(his);

  await openShelf(hers, 'Моменты');
  await press(hers, 'Запечатлеть момент');
  await write(hers, 'Твой ответ о моменте', 'Сидели у реки до темноты');
  await chooseFiles(hers, () => press(hers, 'Выбрать из галереи'), samplePicture());
  await hers.getByRole('button', { name: 'Убрать изображение' }).waitFor();
  await press(hers, 'Сохранить');
  await sheetsGone(hers);
  await openShelf(his, 'Моменты');
  await his.getByTestId('moments-timeline').getByText('Сидели у реки до темноты').waitFor();
}

export async function sheGetsANewPhone(couple: Couple) {
  await couple.hers.close();
  const hers = await couple.newPhone();
  couple.hers = hers;
  await press(hers, 'Уже есть аккаунт? Войти');
  await press(hers, 'Продолжить с email');
  await write(hers, 'Email', anna.email);
  await write(hers, 'Пароль', PASSWORD);
  await press(hers, 'Войти');

  await openShelf(hers, 'Моменты');
  await reads(hers, 'Сидели у реки до темноты');
  await comesTrue(hers, `document.querySelector('[data-testid=story-card] img')?.naturalWidth > 0`);
  await openShelf(hers, 'Заметки');
  await hers.getByRole('checkbox', { name: 'Зонт', checked: true }).waitFor();
  await openShelf(hers, 'Желания');
  await hers.getByRole('img', { name: 'Сбылось' }).waitFor();

  await Promise.all([hers, couple.his].map(openDialogue));
  await messages(hers, 'Заинтриговал!').waitFor();
  await say(hers, 'Пишу с нового телефона');
  await messages(couple.his, 'Пишу с нового телефона').waitFor();
  await couple.both(leaveDialogue);
}
