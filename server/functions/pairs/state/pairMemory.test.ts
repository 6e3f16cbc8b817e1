/*
 * Checks that the names a dialogue was asked for weigh on its state in the server's memory.
 */
import type { Database } from '@/server/functions/services';
import { newDialogue } from './dialogue';
import { limitMemory, memoryOf } from './pairMemory';
import type { StoredState } from './stateStore';

test('a state for which names without end were asked is forgotten like any other that is too heavy', () => {
  const database = {} as Database;
  limitMemory(database, 100_000);
  const memory = memoryOf(database);
  const dialogue = newDialogue(1);
  memory.remember({ id: 'asked', weight: 0, dialogue } as StoredState);
  const ask = (name: string) =>
    dialogue.take({ lines: [], gone: [], names: [name] }, { me: {}, partner: {} });

  // The same name counts once: 50,000 + 5000 stays below 100,000, where three times would not. The
  // second name brings it to 105,000.
  for (let time = 0; time < 3; time += 1) ask('a'.repeat(50_000));
  memory.tidy();
  expect(memory.recall('asked')).toBeDefined();
  ask('b'.repeat(50_000));
  memory.tidy();
  expect(memory.recall('asked')).toBeUndefined();
});
