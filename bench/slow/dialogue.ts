import { startAnew } from '@/bench/pairs/oldPair';
import { press } from '@/e2e/harness/people';
import type { Press } from './presses';

const SCREEN = 'dialogue-screen';

/** The dialogue, which comes in from the side. It counts as shown from the frame in which it begins to move. */
export const dialogue: Press = {
  name: 'the dialogue, for the first time',
  limit: 2,
  before: async (phone) => {
    await startAnew(phone);
    await phone.getByTestId(SCREEN).waitFor({ state: 'attached' });
  },
  press: (phone) => phone.getByRole('tab', { name: /^Диалог/ }),
  shown: `[data-testid=${SCREEN}]`,
  after: (phone) => press(phone, 'Вернуться: Активности'),
};
