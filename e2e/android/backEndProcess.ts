import { rubyDay } from '@/domain/rewards/rubies';
import { mailedCode } from '@/server/testing/mailedCode';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';

// The server for the tests in this folder. It needs Node's own `URL` and other globals, and the process of a test has
// those of a phone in their place. So the server runs in a process by itself.

export type Errands = ReturnType<typeof errandsOn>;
export type Question = { id: number; errand: keyof Errands; values: unknown[] };
export type Answer = { id: number; value?: unknown; failure?: string };

/** What a test may ask this process to do. Arguments and results travel between the two processes as JSON. */
function errandsOn(server: TestServer) {
  let her: Phone | undefined;
  let partner: Phone | undefined;
  const hisPhone = () => {
    if (!partner) throw new Error('There is no partner yet.');
    return partner;
  };
  return {
    url: async () => server.url,
    async mailedCode(email: string) {
      const code = mailedCode(server.log, email);
      if (!code) throw new Error(`Nobody has mailed a code to ${email}.`);
      return code;
    },
    /** Makes a pair of two adults, Анна and Борис, and returns Анна's session. From now on, `partner` is Борис. */
    async newPair() {
      const [anna, boris] = await server.newPair();
      [her, partner] = [anna, boris];
      for (const each of [anna, boris])
        await each.call('profile', { birthday: '1995-11-03', notification_prompted: true });
      const { session } = (await anna.client.auth.getSession()).data;
      if (!session) throw new Error('Анна is not signed in.');
      return session;
    },
    /** Somebody signs up, accepts this invitation, and is the partner from now on. */
    async partnerJoins(name: string, code: string) {
      partner = await server.newPhone(name);
      await partner.call('invite_accept', { code });
    },
    /** Somebody signs up and invites, and is the partner from now on. Gives the code. */
    async partnerInvites(name: string) {
      partner = await server.newPhone(name);
      return (await partner.call('invite_create')).code;
    },
    /** Chooses this address on the page that stands in for Google's, and returns the link back to the application. */
    async chooseOnGoogle(page: string, email: string) {
      const reply = await fetch(page, {
        method: 'POST',
        body: new URLSearchParams({ email }),
        redirect: 'manual',
      });
      return reply.headers.get('location') ?? '';
    },
    /** Sends an action of the partner straight to the server. In it, the partner is "partner", and Анна is "me". */
    async partnerSends(action: StoreAction) {
      await hisPhone().send(action);
    },
    /** Sends an action of Анна straight to the server, as from a second phone of hers. */
    async sheSends(action: StoreAction) {
      if (!her) throw new Error('There is no pair yet.');
      await her.send(action);
    },
    /** Makes this today's task, in place of the one that follows from the date. Returns today's date. */
    async assignTask(taskId: string) {
      const day = rubyDay((await hisPhone().call('state')).state);
      const task = { day, taskId, createdAt: Date.now(), completedBy: [], answers: {} };
      await hisPhone().call('trial_state', { state: { dailyTasks: { [day]: task } } });
      return day;
    },
  };
}

const started = startTestServer({ functions: { trials: true } });
const errands = started.then(errandsOn);

process.on('message', async ({ id, errand, values }: Question) => {
  const answer: Answer = { id };
  try {
    answer.value = await Reflect.apply((await errands)[errand], undefined, values);
  } catch (error) {
    answer.failure = String(error);
  }
  if (process.connected) process.send?.(answer);
});
// The test has ended or was killed. The back end ends with it, so that no process is left behind.
process.once('disconnect', async () => {
  await (await started).close();
  process.exit();
});
