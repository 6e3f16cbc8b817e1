import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import type { BackEnd } from './backEnd';

export type Person = { name: string; gender: string; birthday: string[]; email: string };

export const anna: Person = {
  name: 'Анна',
  gender: 'Женский',
  birthday: ['День: 17', 'Месяц: Май'],
  email: 'anna@example.com',
};
export const boris: Person = {
  name: 'Борис',
  gender: 'Мужской',
  birthday: ['День: 3', 'Год: 1999'],
  email: 'boris@example.com',
};
export const PASSWORD = 'correct horse';

// --- What people press, write and read on a phone

export const press = (phone: Page, name: string) => phone.getByRole('button', { name, exact: true }).click();
export const write = (phone: Page, name: string, text: string) => field(phone, name).fill(text);
export const reads = (phone: Page, text: string) => phone.getByText(text).waitFor();
/** Waits for a page whose heading contains these words. */
export const sees = (phone: Page, heading: string) => phone.getByRole('heading', { name: heading }).waitFor();

/** Waits for the main screen of a newcomer. Its first step tells whether the partner has joined. */
export const isAlone = (phone: Page) => firstStep(phone, 'Пригласи партнёра, следующий шаг');
export const isTogether = (phone: Page) => firstStep(phone, 'Пригласи партнёра, выполнено');
export const firstStep = (phone: Page, name: string) => phone.getByRole('button', { name }).waitFor();

const field = (phone: Page, name: string) => phone.getByRole('textbox', { name });
const choice = (phone: Page, name: string, state = {}) =>
  phone.getByRole('radio', { name, exact: true, ...state });

/** Closes the application, once everything is stored, and opens it again. */
export async function reopen(phone: Page) {
  await writtenDown(phone);
  await phone.reload();
}

/** Waits until the phone has stored everything, so that nothing is lost when the application is closed. */
export async function writtenDown(phone: Page) {
  // The device's copy of the account is written a quarter of a second after a change has shown on the screen.
  await phone.evaluate('new Promise((resolve) => setTimeout(resolve, 300))');
  // An empty transaction ends only after all earlier ones. This is done three times, since the application may write
  // more once the earlier ones have ended.
  await phone.evaluate(`(async () => {
    const database = await new Promise((open) => {
      indexedDB.open('brenta').onsuccess = ({ target }) => open(target.result);
    });
    for (let turn = 0; turn < 3; turn++) {
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
      await new Promise((written) => {
        database.transaction('values', 'readwrite').oncomplete = written;
      });
    }
    database.close();
  })()`);
}

// --- The pages of the onboarding and sign-in

/** A page of the onboarding or sign-in: its heading, what somebody fills in, and the button that leads on. */
export type Stop = {
  heading: string;
  choices?: string[];
  texts?: Record<string, string>;
  /** A field whose text the phone never stores: a password, or a code from a mail. */
  secret?: [name: string, text: () => string];
  /** Fields that show only after a restart. They ask again for the `secret` of an earlier page. */
  askedAnew?: Record<string, string>;
  next: string;
  /** Whether the button `next` works only with a connection. */
  online?: boolean;
};

export const welcome: Stop = { heading: 'Удовольствие быть вместе', next: 'Начать' };

export const questions = ({ name, gender, birthday }: Person): Stop[] => [
  {
    heading: 'Как тебя называет твой партнёр?',
    texts: { 'Как тебя называет твой партнёр?': name },
    choices: [gender],
    next: 'Продолжить',
  },
  { heading: 'Добавь своё фото', next: 'Пропустить' },
  { heading: 'Когда твой день рождения?', choices: birthday, next: 'Дальше' },
  { heading: 'Как изменятся отношения между вами?', next: 'Дальше' },
];

export const celebration: Stop = { heading: 'Здесь всё для вас двоих', next: 'Создать аккаунт' };

export const registration = ({ email }: Person, mailedCode: BackEnd['mailedCode']): Stop[] => [
  { heading: 'Давай знакомиться.', next: 'Продолжить с email' },
  {
    heading: 'Создать аккаунт',
    texts: { Email: email },
    secret: ['Пароль', () => PASSWORD],
    next: 'Продолжить',
    online: true,
  },
  {
    heading: 'Подтверди email',
    secret: ['Код из письма', () => mailedCode(email)],
    askedAnew: { 'Новый пароль': PASSWORD },
    next: 'Подтвердить email',
    online: true,
  },
];

/** All pages from the first one until the account is made. */
export const signingUp = (person: Person, mailedCode: BackEnd['mailedCode']): Stop[] => [
  welcome,
  ...questions(person),
  celebration,
  ...registration(person, mailedCode),
];

export const inviting: Stop = {
  heading: 'Твой партнёр уже зарегистрирован',
  choices: ['Нет, я отправлю приглашение'],
  next: 'Пригласить партнёра',
  online: true,
};
export const invitation: Stop = { heading: 'Ждём твоего партнёра.', next: 'Продолжить', online: true };

export const joining = (code: string): Stop => ({
  heading: 'Твой партнёр уже зарегистрирован',
  choices: ['Да, у меня есть пригласительный код'],
  texts: { 'Код приглашения': code },
  next: 'Проверить приглашение',
  online: true,
});
export const accepting: Stop = { heading: 'Это твой человек?', next: 'Подключиться', online: true };

export const notifications: Stop = { heading: 'Включите уведомления', next: 'Включить уведомления' };

// --- Going through the onboarding and sign-in

export async function walk(phone: Page, way: Stop[]) {
  for (const stop of way) {
    await arrive(phone, stop);
    await goOn(phone, stop);
  }
}

export async function arrive(phone: Page, { heading, choices = [], texts = {} }: Stop) {
  await sees(phone, heading);
  for (const name of choices) await choice(phone, name).click();
  for (const [name, text] of Object.entries(texts)) await write(phone, name, text);
}

export async function goOn(phone: Page, { heading, secret, next }: Stop) {
  if (secret) {
    const [name, text] = secret;
    await field(phone, name).waitFor();
    await write(phone, name, text());
  }
  await press(phone, next);
  if (heading !== notifications.heading) return;
  // Soon after it has come, this page asks for the permission by itself. A press at that very moment is lost, so it
  // is repeated if the page is still there.
  const soon = { timeout: 5000 };
  await phone
    .getByRole('heading', { name: heading })
    .waitFor({ state: 'detached', ...soon })
    .catch(() => phone.getByRole('button', { name: next, exact: true }).click(soon))
    .catch(() => {});
}

/** Checks that the page still has what somebody chose and typed there. */
export async function remembers(phone: Page, { heading, choices = [], texts = {} }: Stop) {
  await sees(phone, heading);
  for (const name of choices) await choice(phone, name, { checked: true }).waitFor();
  for (const [name, text] of Object.entries(texts)) assert.equal(await field(phone, name).inputValue(), text);
}

export async function invitationCode(phone: Page): Promise<string> {
  await sees(phone, invitation.heading);
  return phone.getByText(/^[2-9A-HJ-NP-Z]{6}$/).innerText();
}
