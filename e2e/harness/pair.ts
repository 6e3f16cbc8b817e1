import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { dayStamp, localClock, withTimeZone } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import type { AccountSnapshot } from '@/domain/records/account';
import type { PairState, Person } from '@/domain/records/pairState';
import { activityOnboardingKey } from '@/features/catalogue/firstSteps/activityOnboarding';
import { deviceValueKey } from '@/host/device/deviceValues';
import { dailyIntroKey } from '@/host/device/intros';
import type { Profile } from '@/server/functions/profiles';
import type { Phone as Account } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import type { BackEnd, Line } from './backEnd';
import type { SampleFile } from './files';
import { anna, boris } from './people';
import { PATIENCE, type PhoneOptions, ZONE } from './phone';

export type MemberPhoneOptions = Omit<PhoneOptions, 'line' | 'session' | 'stored'> & {
  /** What the phone has stored for this person, by name, besides the values of `settledIn`. Null omits one of these. */
  deviceValues?: Record<string, string | null>;
};

export type MemberOptions = MemberPhoneOptions & { minor?: boolean; profile?: Partial<Profile> };

/** The options at the top hold for both. Those in `anna` and `boris` come on top of them, for one only. */
export type PairOptions = MemberOptions & {
  anna?: MemberOptions;
  boris?: MemberOptions;
  /** Changes the state with which the pair begins. In this state, Анна is "me". */
  state?: (state: PairState) => PairState;
  /** What the two do before the journey begins, in this order. */
  actions?: [by: 'anna' | 'boris', action: StoreAction][];
};

/** One of a pair. All that they do here goes straight to the server, as from a second phone. */
export type Member = Pick<Account, 'id' | 'call'> & {
  person: Person;
  send: (...actions: StoreAction[]) => Promise<void>;
  /** Sends a text into the dialogue, and returns the id of its message. */
  say: (text: string) => Promise<string>;
  /** Stores a file on the server, and returns the address by which a message or another record can refer to it. */
  upload: (file: SampleFile) => Promise<string>;
  /** What the server tells this person: the newest page of the dialogue, and nothing of the partner's secrets. */
  state: () => Promise<PairState>;
  /** Waits until `find` finds something in the state on the server, and returns that. */
  until: <Found>(find: (state: PairState) => Found) => Promise<NonNullable<Found>>;
  /**
   * Changes the pair's state on the server. `change` gets what `state` returns, and the server stores only the fields
   * that `change` replaces. Whoever replaces `messages` deletes the older ones, which `state` doesn't return.
   */
  changeState: (change: (state: PairState) => PairState) => Promise<void>;
  /** Opens a phone on which this person is signed in, and waits for the main screen. */
  openPhone: (options?: MemberPhoneOptions) => Promise<Page>;
  /** The connection that all phones of this person share. */
  line: Line;
  /** Cuts this person's phones off from the server. The application's own files still load, so it can be reopened. */
  goOffline: () => Promise<void>;
  goOnline: () => Promise<void>;
};

export type Pair = { anna: Member; boris: Member };

type Surroundings = Pick<BackEnd, 'newAccount' | 'signIn'> & {
  openPhone: (options: PhoneOptions) => Promise<Page>;
  newLine: () => Promise<Line>;
};

const profiles = {
  anna: { gender: 'female', birthday: '1997-05-17' },
  boris: { gender: 'male', birthday: '1995-11-03' },
};

/** Анна and Борис, who are through the onboarding and have found each other. No phone is open yet. */
export async function newPair(around: Surroundings, options: PairOptions = {}): Promise<Pair> {
  const { state, actions = [], anna: _hers, boris: _his, ...both } = options;

  const signUp = async (who: keyof Pair) => {
    const { name, email: usual } = { anna, boris }[who];
    // A journey may have several pairs, and each account needs an address of its own.
    const email = usual.replace('@', `-${crypto.randomUUID().slice(0, 8)}@`);
    const { minor, profile: _profile, ...phone } = { ...both, ...options[who] };
    const account = await around.newAccount(name, email);
    const { profile } = await account.call('profile', {
      ...profiles[who],
      ...(minor && { birthday: `${new Date().getFullYear() - 16}-03-09` }),
      onboarding_step: 'done',
      notification_prompted: true,
      ...both.profile,
      ...options[who]?.profile,
    });
    const deviceValues = { ...both.deviceValues, ...phone.deviceValues };
    return { account, email, profile, phone: { ...phone, deviceValues } };
  };
  const [she, he] = await Promise.all([signUp('anna'), signUp('boris')]);
  const { code } = await she.account.call('invite_create');
  await he.account.call('invite_accept', { code });

  const pair = { anna: await member(around, she), boris: await member(around, he) };
  // Анна skips the onboarding, which would write her birthday into the calendar, so it is written here. The birthday of
  // Борис is written by the server when he joins.
  const { nickname, birthday } = she.profile;
  if (birthday)
    await pair.anna.send({ type: 'EVENT_SAVE', event: birthdayEvent([], 'me', nickname ?? '', birthday) });
  if (state) await pair.anna.changeState(state);
  for (const [by, action] of actions) await pair[by].send(action);
  return pair;
}

async function member(
  around: Surroundings,
  { account, email, phone: usual }: { account: Account; email: string; phone: MemberPhoneOptions },
): Promise<Member> {
  const { id } = account;
  // When a journey lets days pass, the session's token runs out. Then it is renewed, and the request sent again.
  const call: Account['call'] = (...request) =>
    account.call(...request).catch(async (error) => {
      if (error.message !== 'UNAUTHORIZED') throw error;
      await account.client.auth.refreshSession();
      return account.call(...request);
    });
  const send = (action: StoreAction) => call('action', { operationId: crypto.randomUUID(), action });
  const { pair }: Required<AccountSnapshot> = await call('bootstrap');
  const line = await around.newLine();
  const phones: Page[] = [];

  const state = async (): Promise<PairState> => (await call('state')).state;
  const tellPhones = async (event: 'online' | 'offline') => {
    for (const phone of phones) {
      if (!phone.isClosed()) await phone.evaluate(`dispatchEvent(new Event('${event}'))`);
    }
  };

  return {
    id,
    call,
    person: pair.role,
    state,
    line,

    async send(...actions) {
      for (const action of actions) await send(action);
    },

    async say(text) {
      const message = {
        id: crypto.randomUUID(),
        from: pair.role,
        text,
        time: withTimeZone(ZONE, () => localClock()),
      };
      await send({ type: 'MESSAGE', message });
      return message.id;
    },

    async upload({ buffer, mimeType }) {
      return (await call('media', { base64: buffer.toString('base64'), mimeType })).uri;
    },

    async until(find) {
      for (const end = performance.now() + PATIENCE; performance.now() < end; await pause(50)) {
        const found = find(await state());
        if (found) return found;
      }
      throw new Error(`The server has waited in vain for ${find}`);
    },

    async changeState(change) {
      const before = await state();
      const after = { ...withTimeZone(ZONE, () => change(before)), activePerson: pair.role };
      const changed = Object.entries(after).filter(
        ([field, value]) => value !== before[field as keyof PairState],
      );
      await call('trial_state', { state: Object.fromEntries(changed) });
    },

    async openPhone(own = {}) {
      const { deviceValues: _values, ...options } = { ...usual, ...own };
      const values = { ...settledIn(options.timezoneId), ...usual.deviceValues, ...own.deviceValues };
      const stored = Object.fromEntries(
        Object.entries(values).flatMap(([name, value]) =>
          value === null ? [] : [[deviceValueKey(id, pair.id, pair.role, name), value]],
        ),
      );
      const phone = await around.openPhone({ ...options, line, stored, session: await around.signIn(email) });
      phones.push(phone);
      // Found by its label and not by its role: a sheet that opens by itself, such as the daily intro, may hide the
      // main screen from a search by role.
      await phone.getByLabel('Профиль и участники').waitFor({ state: 'attached', timeout: 2 * PATIENCE });
      return phone;
    },

    async goOffline() {
      line.drop();
      await tellPhones('offline');
    },

    async goOnline() {
      line.work();
      await tellPhones('online');
    },
  };
}

/** The device values of somebody who has taken the first steps, and has seen today's intro. */
function settledIn(zone = ZONE): Record<string, string | null> {
  return {
    [dailyIntroKey]: withTimeZone(zone, () => dayStamp()),
    [activityOnboardingKey]: JSON.stringify({ mood: true, spark: true, completed: true }),
  };
}
