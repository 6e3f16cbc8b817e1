import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';

// The back end of a walk. It can't live in the test's own process, where `URL` and its kin are the phone's.

export type Errands = ReturnType<typeof errandsOn>;
export type Question = { id: number; errand: keyof Errands; values: unknown[] };
export type Answer = { id: number; value?: unknown; failure?: string };

/** What a walk may ask for. All that goes in and out travels as JSON. */
function errandsOn(server: TestServer) {
  let partner: Phone | undefined;
  return {
    url: async () => server.url,
    /** The code in the last mail to this address. */
    async mailedCode(email: string) {
      const code = server.log.findLast((text) => text.includes(`Mail to ${email}:`))?.match(/\b\d{6}\b/)?.[0];
      if (!code) throw new Error(`Nobody has mailed a code to ${email}.`);
      return code;
    },
    /** Анна and Борис, who have found each other. He is the partner from now on, and this is her session. */
    async newPair() {
      const [anna, boris] = await server.newPair();
      partner = boris;
      const { session } = (await anna.client.auth.getSession()).data;
      if (!session) throw new Error('Анна is not signed in.');
      return session;
    },
    /** Somebody signs up, accepts this invitation, and is the partner from now on. */
    async partnerJoins(name: string, code: string) {
      partner = await server.newPhone(name);
      await partner.call('invite_accept', { code });
    },
    /** The partner has the slot "partner", and a phone without a screen. */
    async partnerSends(action: StoreAction) {
      if (!partner) throw new Error('There is no partner yet.');
      await partner.send(action);
    },
  };
}

const started = startTestServer();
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
// Also when the test has been killed: nothing stays behind.
process.once('disconnect', async () => {
  await (await started).close();
  process.exit();
});
