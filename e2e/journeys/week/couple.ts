import type { Page } from 'playwright-core';
import type { Line } from '@/e2e/harness/backEnd';
import type { Journey } from '@/e2e/harness/journey';
import { press, sees, writtenDown } from '@/e2e/harness/people';
import { PATIENCE, setVisibility } from '@/e2e/harness/phone';
import { type Clock, newClock } from './clock';

export type Couple = Pick<Journey, 'mailedCode'> & {
  hers: Page;
  his: Page;
  hisLine: Line;
  clock: Clock;
  newPhone: () => Promise<Page>;
  both: (act: (phone: Page) => Promise<unknown>) => Promise<unknown>;
};

/** Two phones that nobody has used, on the evening of this day. */
export async function newCouple(world: Journey, day: string): Promise<Couple> {
  const clock = newClock();
  await clock.set(day, '19:00');
  const newPhone = async (line?: Line) => {
    const phone = await world.openPhone({
      line,
      viewport: { width: 360, height: 740 },
      reducedMotion: 'no-preference',
      // Not the application yet: it must not start on another day.
      path: '/__brenta/health',
    });
    // Where everything moves, a busy machine is slower still.
    phone.setDefaultTimeout(2 * PATIENCE);
    await clock.join(phone);
    await phone.goto(new URL('/', phone.url()).href);
    return phone;
  };
  const hisLine = await world.newLine();
  const [hers, his] = await Promise.all([newPhone(), newPhone(hisLine)]);
  const couple: Couple = {
    hers,
    his,
    hisLine,
    clock,
    newPhone,
    mailedCode: world.mailedCode,
    both: (act) => Promise.all([couple.hers, couple.his].map(act)),
  };
  return couple;
}

/**
 * She never closes the application, so hers has to notice the new day by itself. He starts his anew each morning.
 *
 * @param earlier what happens while she is up and he is not
 */
export async function morning(couple: Couple, day: string, earlier?: () => Promise<void>) {
  const { hers, his, hisLine, clock } = couple;
  await hers.getByRole('tab', { name: 'Активности' }).click();
  await setVisibility(hers, 'hidden');
  await writtenDown(his);
  await his.goto('about:blank');

  await clock.set(day, '09:00');
  await setVisibility(hers, 'visible');
  await readDailyIntro(hers);
  await earlier?.();
  await his.goto(hisLine.url);
  await readDailyIntro(his);
}

export async function readDailyIntro(phone: Page) {
  await sees(phone, '5 минут в день для укрепления отношений');
  await press(phone, 'Хорошо');
  await sheetsGone(phone);
}

export type Standing = { rubies: number; series: string };

export async function stands(phone: Page, { rubies, series }: Standing) {
  await press(phone, `Общие рубины пары: ${rubies}`);
  await phone.getByLabel(series, { exact: true }).waitFor();
  await goBack(phone);
}

// --- Finding one's way

export const tap = (phone: Page, name: string | RegExp) =>
  phone.getByRole('button', { name }).first().click();

export const sheetsGone = (phone: Page) =>
  phone.locator('[role=dialog]').first().waitFor({ state: 'detached' });

/** The back key, on the one sheet that is open. */
export async function goBack(phone: Page) {
  await phone.keyboard.press('Escape');
  await sheetsGone(phone);
}

export async function leaveDialogue(phone: Page) {
  await tap(phone, 'Вернуться:');
  await phone.getByRole('button', { name: 'Вернуться:' }).waitFor({ state: 'hidden' });
}
