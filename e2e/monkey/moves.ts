import { setTimeout as pause } from 'node:timers/promises';
import type { CDPSession, Page } from 'playwright-core';
import type { Member } from '@/e2e/harness/pair';
import { setVisibility } from '@/e2e/harness/phone';
import { plannedReminders, tapNotice } from '@/e2e/steps/notices';
import type { PushNotice } from '@/server/functions/services';
import { ending } from './cage';
import type { Dice } from './dice';
import { behindTheScreens, type Control, look, type Sight } from './sight';
import { pickStart } from './starts';
import { findWayOut } from './wayOut';

export const SCREEN = { width: 360, height: 740 };

export type Monkey = {
  phone: Page;
  /** Controls the phone's browser itself, for example how fast it runs. */
  system: CDPSession;
  member: Member;
  dice: Dice;
  /** How often each control has been pressed, by its place and name. */
  pressed: Map<string, number>;
  /** What is wrong with the phone at present, until `recover` ends it. */
  trouble?: 'without answers' | 'slow';
  /** Whether this monkey presses everything twice, as a person in a hurry does. */
  impatient: boolean;
  pushedNotices: () => Promise<PushNotice[]>;
  /**
   * Writes a step into the trail. It is called before the step is done, so that the trail also holds the one that
   * fails.
   */
  tell: (what: string) => void;
};

type Move = (monkey: Monkey, sight: Sight) => Promise<unknown>;

/** Controls that lead back. They are pressed seldom, since the back key does the same. */
const closing = /^(?:Закрыть|Назад|Отмен|Вернуться|Выйти)/;

/**
 * Controls that lead on. They are pressed often: without them little would be sent, and no game would get past its
 * first page.
 */
const leadingOn =
  /^(?:Сохранить|Отправить|Готово|Далее|Дальше|Продолжить|Начать|Играть|Принять|Ответить|Изменить ответ|Открыть диалог)/;

const texts = [
  'Привет',
  'Чай с мятой и плед',
  'а',
  '   ',
  '0',
  '7',
  '-1',
  '1500,50',
  '99999999999999999999',
  '23:59',
  '31.02.2027',
  '👩‍❤️‍👨🔥',
  'Раз\nдва\n\nтри',
  '<b>"&\'</b> {Имя партнёра} $& \\',
  '__proto__',
  'file:///photo.jpg',
  'https://domiki.example/u-morya',
  'Ы'.repeat(300),
  'Очень длинная история. '.repeat(250),
];

/** The data of notifications that are tapped late, when most of what they are about is gone. */
const oldNotices = [
  {},
  { targetId: 'mood' },
  { targetId: 'daily:2020-01-01' },
  { dateId: 'date-1' },
  { gameId: 'gone' },
  { targetId: 'date-surprise:gone' },
  ...['wish', 'note', 'memory', 'calendar'].map((eventKind) => ({ eventKind, targetId: 'gone' })),
];

/**
 * Picks a control. The less it has been pressed, the likelier it is, so that the monkey gets deep into the
 * application.
 */
function choose({ dice, pressed }: Monkey, { controls, place }: Sight, role?: string): Control | undefined {
  const key = ({ name }: Control) => `${place}/${name.split(':')[0]}`.replace(/\d+/g, '#');
  const appeal = ({ name, role }: Control) =>
    closing.test(name) || role === 'tab' ? 0.2 : leadingOn.test(name) ? 4 : 1;
  const control = dice.pick(
    controls.filter((each) => !ending.test(each.name) && (!role || each.role === role)),
    (each) => appeal(each) / Math.sqrt(1 + 3 * (pressed.get(key(each)) ?? 0)),
  );
  if (control) pressed.set(key(control), (pressed.get(key(control)) ?? 0) + 1);
  return control;
}

const anywhere = (dice: Dice) => ({
  x: dice.between(2, SCREEN.width - 2),
  y: dice.between(2, SCREEN.height - 2),
});

const press: Move = async (monkey, sight) => {
  const control = choose(monkey, sight);
  // A page that is just coming in has no controls yet.
  if (!control) return wait(monkey, sight);
  if (control.role === 'field') return typeInto(monkey, control);
  const [how, options] = monkey.dice.chance(control.role === 'area' ? 0.3 : 0.9)
    ? ['presses', {}]
    : monkey.dice.chance(0.5)
      ? ['presses twice', { clickCount: 2 }]
      : ['holds', { delay: 600 }];
  monkey.tell(`${how} ${control.role} «${control.name}»`);
  await monkey.phone.mouse.click(control.x, control.y, options);
  if (monkey.impatient) await pressAgain(monkey, control);
};

/**
 * Actions that may still be sent after a second press. A phone sends most of them by itself. `LOCAL_GAME_ACTIONS` are
 * moves of a game on one phone, where people may press as fast as they like.
 */
const unasked = /^(?:CHAT_READ|SPARK_SEEN|RUBY_VISIT|.*_TICK|.*_PREVIEW|LOCAL_GAME_ACTIONS)$/;

/**
 * Presses the same place again, like a person who is in a hurry. The first press has done all there was to do, so the
 * second must send nothing.
 */
async function pressAgain({ phone, dice, tell }: Monkey, { name, x, y }: Control) {
  const gap = dice.between(60, 600);
  tell(`presses again after ${gap} ms`);
  await pause(gap);
  const before = new Set((await behindTheScreens(phone)).items.map(({ id }) => id));
  await phone.evaluate('clicked = false');
  await phone.mouse.click(x, y);
  // The page sets `clicked` (see `cage`) if this press and the first one may pass for a double tap. Only then must it
  // send nothing.
  if (!(await phone.evaluate('clicked'))) return;
  const { items } = await behindTheScreens(phone);
  const sent = items.filter(({ id, action }) => !before.has(id) && !unasked.test(action.type));
  if (sent.length > 0) throw new Error(`A second press at «${name}» has sent ${JSON.stringify(sent)}`);
}

const type: Move = (monkey, sight) => {
  const field = choose(monkey, sight, 'field');
  return field ? typeInto(monkey, field) : press(monkey, sight);
};

async function typeInto({ phone, dice, tell }: Monkey, { name, x, y }: Control) {
  const text = dice.pick(texts) ?? '';
  const [replaces, enters] = [dice.chance(0.3), dice.chance(0.3)];
  tell(
    `types ${JSON.stringify(text.slice(0, 30))} ${replaces ? 'over' : 'into'} «${name}»${enters ? ' ⏎' : ''}`,
  );
  await phone.mouse.click(x, y);
  if (replaces) await phone.keyboard.press('ControlOrMeta+A');
  await phone.keyboard.insertText(text);
  if (enters) await phone.keyboard.press('Enter');
}

const drag: Move = async ({ phone, dice, tell }) => {
  const [from, far] = [anywhere(dice), anywhere(dice)];
  const to = dice.pick([far, { ...far, x: from.x }, { ...far, y: from.y }]) ?? far;
  tell(`drags from ${from.x},${from.y} to ${to.x},${to.y}`);
  await phone.mouse.move(from.x, from.y);
  await phone.mouse.down();
  await phone.mouse.move(to.x, to.y, { steps: 4 });
  await phone.mouse.up();
};

const scroll: Move = async ({ phone, dice, tell }) => {
  const [{ x, y }, distance, sideways] = [anywhere(dice), dice.between(-500, 1000), dice.chance(0.2)];
  tell(`scrolls ${sideways ? 'sideways ' : ''}by ${distance} at ${x},${y}`);
  await phone.mouse.move(x, y);
  await phone.mouse.wheel(sideways ? distance : 0, sideways ? 0 : distance);
};

const back: Move = ({ phone, tell }) => {
  tell('goes back');
  return phone.keyboard.press('Escape');
};

const startOver: Move = async (monkey) => {
  const { phone, dice, tell } = monkey;
  const start = pickStart(dice);
  if (!Array.isArray(start)) {
    tell(`taps the notice ${JSON.stringify(start)}`);
    return tapNotice(phone, start);
  }
  await findWayOut(monkey);
  for (const beginning of start) {
    const control = await comeIntoSight(phone, beginning);
    if (!control) return;
    tell(`presses ${control.role} «${control.name}»`);
    await phone.mouse.click(control.x, control.y);
  }
};

/**
 * Waits for a control whose name begins like this. It may never come, for example when the monkey has scrolled it
 * away.
 */
async function comeIntoSight(phone: Page, beginning: string): Promise<Control | undefined> {
  for (let looks = 0; looks < 10; looks += 1) {
    const control = (await look(phone)).controls.find(({ name }) => name.startsWith(beginning));
    if (control) return control;
    await pause(50);
  }
  return undefined;
}

const notice: Move = async ({ phone, dice, tell, pushedNotices }) => {
  const pushed = (await pushedNotices()).map(({ data }) => data);
  const planned = (await plannedReminders(phone)).map(({ identifier }) => identifier);
  const kind = dice.pick([pushed.slice(-3), pushed, planned, oldNotices].filter(({ length }) => length > 0));
  const tapped = dice.pick<Parameters<typeof tapNotice>[1]>(kind ?? []) ?? {};
  tell(`taps the notice ${JSON.stringify(tapped)}`);
  await tapNotice(phone, tapped);
};

/** Reloads without waiting until everything is written, as when the system ends the application. */
const reload: Move = async ({ phone, tell }) => {
  tell('reloads');
  await phone.reload();
  await phone.getByLabel('Профиль и участники').waitFor({ state: 'attached' });
};

const disconnect: Move = async (monkey) => {
  const wholly = monkey.dice.chance(0.6);
  monkey.tell(wholly ? 'goes offline' : 'loses the answers');
  monkey.trouble = 'without answers';
  if (wholly) await monkey.member.goOffline();
  else monkey.member.line.fail();
};

const slowDown: Move = async (monkey) => {
  const byLine = monkey.dice.chance(0.5);
  monkey.tell(byLine ? 'gets a slow line' : 'becomes slow');
  monkey.trouble = 'slow';
  if (byLine) monkey.member.line.slowDown();
  else await setPace(monkey, 1 / 6);
};

export async function recover(monkey: Monkey) {
  monkey.tell('is well again, and online');
  monkey.trouble = undefined;
  await setPace(monkey, 1);
  await monkey.member.goOnline();
}

const setPace = ({ system }: Monkey, pace: number) =>
  system.send('Emulation.setCPUThrottlingRate', { rate: 1 / pace });

/**
 * Sends the application to the background and back. When two people play on one phone, their moves are sent to the
 * server only when the round ends or the application goes to the background.
 */
export async function putAway({ phone, tell }: Monkey) {
  tell('puts the phone away for a moment');
  await setVisibility(phone, 'hidden', 'visible');
}

const wait: Move = ({ tell }) => {
  tell('waits');
  return pause(200);
};

export function makeMove(monkey: Monkey, sight: Sight): Promise<unknown> {
  const moves: [Move, weight: number][] = [
    [press, 62],
    [type, 10],
    [scroll, 8],
    [drag, 5],
    [back, 2],
    [startOver, 4],
    [notice, 1.5],
    [wait, 1],
    [putAway, 0.5],
    [reload, 0.3],
    monkey.trouble ? [recover, 5] : [disconnect, 1],
    monkey.trouble ? [wait, 0] : [slowDown, 1],
  ];
  const [move = press] = monkey.dice.pick(moves, ([, weight]) => weight) ?? [];
  return move(monkey, sight);
}
