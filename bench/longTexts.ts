import { withPhones } from '@/e2e/harness/journey';
import { openDialogue } from '@/e2e/steps/dialogue';
import type { Result } from './run';

const LONGEST = 100_000;
const texts = { 'letters that change their direction': 'aא', 'Thai without a blank': 'กขคง' };

/**
 * Checks that a message of eight times the length takes a browser about eight times as long to lay out, and not
 * sixty-four times, whatever letters it has.
 */
export function run(): Promise<Result[]> {
  return withPhones(async ({ newPair }) => {
    async function layoutOf(text: string): Promise<number> {
      const { anna, boris } = await newPair();
      await boris.say(text);
      const phone = await anna.openPhone();
      const session = await phone.context().newCDPSession(phone);
      await session.send('Performance.enable');
      await phone.reload();
      await openDialogue(phone);
      await phone.getByTestId('dialogue-message').waitFor();
      const { metrics } = await session.send('Performance.getMetrics');
      await phone.close();
      return metrics.find(({ name }) => name === 'LayoutDuration')?.value ?? Number.NaN;
    }
    const results: Result[] = [];
    for (const [name, text] of Object.entries(texts)) {
      const short = text.repeat(LONGEST / 8 / text.length);
      const ratio = (await layoutOf(short.repeat(8))) / (await layoutOf(short));
      results.push({ name: `laying out ${name}, fifty pages / an eighth of them`, ratio, limit: 15 });
    }
    return results;
  });
}
