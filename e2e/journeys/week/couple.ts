import type { Page } from 'playwright-core';
import { timeOnDay, withTimeZone } from '@/domain/base/localTime';
import type { Line } from '@/e2e/harness/backEnd';
import type { Journey } from '@/e2e/harness/journey';
import { press, sees, writtenDown } from '@/e2e/harness/people';
import { PATIENCE, setVisibility, ZONE } from '@/e2e/harness/phone';

export type Couple = Pick<Journey, 'mailedCode' | 'passTime'> & {
  hers: Page;
  his: Page;
  hisLine: Line;
  newPhone: () => Promise<Page>;
  both: (act: (phone: Page) => Promise<unknown>) => Promise<unknown>;
};

/** Two phones that nobody has used, on the evening of this day. */
export async function newCouple(world: Journey, day: string): Promise<Couple> {
  await waitUntil(world, day, '19:00');
  const newPhone = async (line?: Line) => {
    const phone = await world.openPhone({
      line,
      viewport: { width: 360, height: 740 },
      reducedMotion: 'no-preference',
    });
    // This phone shows all animations, and with them a busy machine needs longer for each step.
    phone.setDefaultTimeout(2 * PATIENCE);
    return phone;
  };
  const hisLine = await world.newLine();
  const [hers, his] = await Promise.all([newPhone(), newPhone(hisLine)]);
  const couple: Couple = {
    hers,
    his,
    hisLine,
    passTime: world.passTime,
    newPhone,
    mailedCode: world.mailedCode,
    both: (act) => Promise.all([couple.hers, couple.his].map(act)),
  };
  return couple;
}

const waitUntil = ({ passTime }: Pick<Journey, 'passTime'>, day: string, time: string) =>
  passTime(withTimeZone(ZONE, () => timeOnDay(day, time)) - Date.now());

/**
 * Begins a new day. Анна never closes the application, so hers has to notice the day by itself. Борис opens his anew.
 *
 * @param earlier what happens before he opens it
 */
export async function morning(couple: Couple, day: string, earlier?: () => Promise<void>) {
  const { hers, his, hisLine } = couple;
  await hers.getByRole('tab', { name: 'Активности' }).click();
  await setVisibility(hers, 'hidden');
  await writtenDown(his);
  await his.goto('about:blank');

  await waitUntil(couple, day, '09:00');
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

// --- Pressing buttons, and leaving sheets and the dialogue

export const tap = (phone: Page, name: string | RegExp) =>
  phone.getByRole('button', { name }).first().click();

export const sheetsGone = (phone: Page) =>
  phone.locator('[role=dialog]').first().waitFor({ state: 'detached' });

/** Presses the back key, which closes the one sheet that is open. */
export async function goBack(phone: Page) {
  await phone.keyboard.press('Escape');
  await sheetsGone(phone);
}

export async function leaveDialogue(phone: Page) {
  await tap(phone, 'Вернуться:');
  await phone.getByRole('button', { name: 'Вернуться:' }).waitFor({ state: 'hidden' });
}
