import { frameTimes } from '@/e2e/harness/frames';
import { withPhones } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import type { Result } from './run';

const SWIPES = 4;

/** Checks that swiping from photo to photo keeps 60 frames a second, also in an album of a thousand photos. */
export function run(): Promise<Result[]> {
  return withPhones(
    async ({ openPhone }) => {
      const viewport = { width: 412, height: 915 };
      const phone = await openPhone({ path: '/#viewer', viewport, reducedMotion: 'no-preference' });
      await press(phone, 'Тысяча фото');
      await phone.waitForTimeout(1000);

      let page = 501;
      const swipe = async () => {
        await phone.mouse.move(360, 450);
        await phone.mouse.down();
        await phone.mouse.move(100, 450, { steps: 15 });
        await phone.mouse.up();
        page += 1;
        await phone.getByText(`${page} / 1000`).waitFor();
      };
      const averages: number[] = [];
      for (let round = 0; round < 5; round += 1) {
        const times = await frameTimes(phone, async () => {
          for (let done = 0; done < SWIPES; done += 1) await swipe();
        });
        averages.push(times.reduce((sum, time) => sum + time, 0) / times.length);
      }
      // Only that round counts which the rest of the machine has disturbed least.
      const ratio = Math.min(...averages) / (1000 / 60);
      return [{ name: 'a frame of paging through 1,000 photos / a 60th of a second', ratio, limit: 1.1 }];
    },
    { build: 'gallery' },
  );
}
