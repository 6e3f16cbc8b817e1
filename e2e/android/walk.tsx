import { format } from 'node:util';
import type { Session } from '@supabase/supabase-js';
import { cleanup, render } from '@testing-library/react-native';
import { AppRegistry } from 'react-native';
import { chunkedStorage } from '@/cloud/client/chunkedStorage';
import { sessionKey } from '@/cloud/client/cloudProject';
import type { Stop } from '@/e2e/harness/people';
import { secureStorage } from '@/platform/storage/secureStorage';
import { type BackEnd, startBackEnd } from './backEnd';
import { switchOn } from './device';
import { holdPhone, type Phone } from './phone';

export type Story = (phone: Phone, backEnd: BackEnd) => Promise<void>;

/**
 * In milliseconds. Each step has a limit of its own, so this one is only for what hangs between them. On a busy machine,
 * compiling the whole application takes many minutes.
 */
const LONGEST = 60 * 60_000;

/**
 * One way through the whole application as a phone runs it, from its first start, with a back end of its own.
 * Errors in the console end it. Each needs a test file of its own, since the application's modules keep their state.
 */
export function walk(name: string, story: Story) {
  test(name, () => run(story), LONGEST);
}

/** A walk that begins on the main screen of Анна, whose partner is Борис. */
export function pairedWalk(name: string, story: Story) {
  const fromMainScreen: Story = async (phone, backEnd) => {
    await phone.finds('tab', { name: 'Активности', selected: true });
    await story(phone, backEnd);
  };
  test(name, () => run(fromMainScreen, (backEnd) => backEnd.newPair()), LONGEST);
}

/** A paired walk that visits one place after the other. From each, the back key must lead to the main screen. */
export function tour(name: string, visits: Record<string, Story>) {
  pairedWalk(name, async (phone, backEnd) => {
    for (const [place, visit] of Object.entries(visits)) {
      try {
        await visit(phone, backEnd);
        await phone.leaves();
      } catch (error) {
        throw new Error(`At "${place}": ${(error as Error).message}`);
      }
    }
  });
}

/** Goes through these pages of the onboarding or sign-in: fills in each one, and presses the button that leads on. */
export async function pass(phone: Phone, way: Stop[]) {
  for (const { heading, choices = [], texts = {}, secret, next } of way) {
    await phone.sees(heading);
    for (const name of choices) await phone.tap('radio', name);
    for (const [label, text] of Object.entries(texts)) await phone.write(label, text);
    if (secret) await phone.write(secret[0], secret[1]());
    await phone.press(next);
  }
}

let walked = false;

async function run(story: Story, signIn?: (backEnd: BackEnd) => Promise<Session>) {
  if (walked) throw new Error('The application has run here before: give this walk a file of its own.');
  walked = true;
  // Replies of the server and timers come at any moment, as on a phone. Without this line, React would report an error
  // for each change that they bring outside of `act`.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const errors: string[] = [];
  jest.spyOn(console, 'error').mockImplementation((...said) => errors.push(format(...said)));

  const backEnd = startBackEnd();
  let switchOff = () => {};
  try {
    switchOff = switchOn(await backEnd.url());
    if (signIn) await keep(await signIn(backEnd));
    const Application = load();
    render(<Application />);
    await story(
      holdPhone(() => errors.length > 0),
      backEnd,
    );
  } catch (error) {
    // If the application has reported errors, they are the cause, and the failed step only follows from them.
    if (errors.length === 0) throw error;
    errors.push(`Then the walk ended: ${(error as Error).message.split('\n')[0]}`);
  } finally {
    cleanup();
    switchOff();
    await backEnd.close();
  }
  if (errors.length > 0) throw new Error(`The application reported errors.\n\n${errors.join('\n\n')}`);
}

/** Runs the application's entry file, and returns the root component that it registers with the system. */
function load() {
  const register = jest.spyOn(AppRegistry, 'registerComponent');
  require('@/shell/index');
  // The application loads this part later. Without this line it would be compiled in the middle of a step.
  require('@/shell/PairedApp');
  const [, provide] = register.mock.lastCall ?? [];
  if (!provide) throw new Error('The entry has registered no application.');
  return provide();
}

/** Stores the session on the phone, as if the person had signed in earlier. */
async function keep(session: Session) {
  // Not imported on top of the file: the settings are read when the module is loaded, and before that `switchOn` has to
  // set the server's address.
  const { settings }: typeof import('@/platform/build/settings') = require('@/platform/build/settings');
  await chunkedStorage(secureStorage).setItem(sessionKey(settings.cloud), JSON.stringify(session));
}
