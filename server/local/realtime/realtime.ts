import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';
import { isText } from '@/domain/base/shapes';
import type { Services } from '@/server/functions/services';
import type { TokenHolder } from '@/server/local/auth/tokens';
import { type Frame, readFrame, replyTo } from './frames';
import { type Change, personSubject, type Subject, subjectOf, subjectsIn, subjectsOf } from './subjects';

export type Realtime = {
  /** Takes over a connection that asks for a web socket. */
  upgrade: (request: IncomingMessage, socket: Socket, head: Buffer) => void;
  close: () => Promise<void>;
};

export type RealtimeOptions = Pick<Services, 'database' | 'now' | 'log'> & {
  holderOf: (token: string) => Promise<TokenHolder | null>;
  listensAfter?: number;
};

type Channel = {
  topic: string;
  joinRef: string | null;
  subjects: Subject[];
  holder: TokenHolder;
  /**
   * The rows of which this person may hear. Empty until the server listens for the channel, which it does
   * `listensAfter` ms after the phone has joined.
   */
  own: Subject[];
  listening?: ReturnType<typeof setTimeout>;
};

type Phone = { socket: WebSocket; channels: Map<string, Channel>; alive: boolean };

const LONGEST_FRAME = 64 * 1024;
const CHECK_EVERY = 30_000;
/** The code with which the server closes a web socket so that the phone connects again. */
const TRY_AGAIN = 1012;

/**
 * Tells the phones of changes, over the channels that the application's cloud client opens. It does so like the hosted
 * service (`lib/realtime_web/channels/realtime_channel.ex` of supabase/realtime): whoever is signed in may join. The
 * server begins to listen for the channel only some time later, says so in a message "system", and never tells what has
 * changed before. Nobody hears of rows that are not theirs, and a channel whose token has expired is closed for good.
 */
export async function openRealtime(options: RealtimeOptions): Promise<Realtime> {
  const { database, now, log, holderOf, listensAfter = 1000 } = options;
  const server = new WebSocketServer({ noServer: true, maxPayload: LONGEST_FRAME });
  const phones = new Set<Phone>();

  const send = ({ socket }: Phone, frame: Frame) => socket.send(JSON.stringify(frame));

  const say = (phone: Phone, { topic, joinRef }: Channel, extension: string, status: 'ok' | 'error') =>
    send(phone, [joinRef, null, topic, 'system', { extension, status, message: '', channel: topic }]);

  const leave = (phone: Phone, topic: string) => {
    clearTimeout(phone.channels.get(topic)?.listening);
    phone.channels.delete(topic);
  };

  const close = (phone: Phone, channel: Channel) => {
    leave(phone, channel.topic);
    say(phone, channel, 'system', 'error');
    send(phone, [channel.joinRef, null, channel.topic, 'phx_close', {}]);
  };

  const holderIn = async (token: unknown) => (isText(token) ? holderOf(token) : null);

  const findRights = async (channel: Channel) => {
    channel.own = await subjectsOf(database, channel.holder.id);
  };

  const listen = async (phone: Phone, channel: Channel) => {
    await findRights(channel);
    say(phone, channel, 'postgres_changes', 'ok');
  };

  const join = async (phone: Phone, frame: Frame) => {
    const [joinRef, , topic, , { config, access_token: token }] = frame;
    const wishes = Object(config).postgres_changes;
    const subjects = subjectsIn(wishes);
    const holder = await holderIn(token);
    if (!holder) return send(phone, replyTo(frame, 'error', { reason: 'The token is not valid' }));
    leave(phone, topic);
    const channel: Channel = { topic, joinRef, subjects, holder, own: [] };
    phone.channels.set(topic, channel);
    channel.listening = setTimeout(() => {
      listen(phone, channel).catch((error) => log(`A channel does not listen: ${error.stack}`));
    }, listensAfter);
    const numbered = subjects.map((_, index) => ({ ...wishes[index], id: index + 1 }));
    send(phone, replyTo(frame, 'ok', { postgres_changes: numbered }));
  };

  const renew = async (phone: Phone, frame: Frame) => {
    const channel = phone.channels.get(frame[2]);
    if (channel) {
      const holder = await holderIn(frame[4].access_token);
      if (!holder) return close(phone, channel);
      channel.holder = holder;
    }
    send(phone, replyTo(frame, 'ok', {}));
  };

  const answer = async (phone: Phone, frame: Frame) => {
    const [, , topic, event] = frame;
    if (event === 'phx_join') return join(phone, frame);
    if (event === 'access_token') return renew(phone, frame);
    if (event === 'phx_leave') leave(phone, topic);
    send(phone, replyTo(frame, 'ok', {}));
  };

  const welcome = (socket: WebSocket) => {
    const phone: Phone = { socket, channels: new Map(), alive: true };
    phones.add(phone);
    // Frames are answered one after the other. Otherwise a phone that joins a channel and leaves it at once could stay
    // in it, since joining takes longer than leaving.
    let turn = Promise.resolve();
    socket.on('message', (data) => {
      const frame = readFrame(String(data));
      if (!frame) return;
      turn = turn
        .then(() => answer(phone, frame))
        .catch((error) => {
          log(`A realtime request failed: ${error.stack}`);
          socket.close(TRY_AGAIN);
        });
    });
    socket.on('pong', () => {
      phone.alive = true;
    });
    socket.on('close', () => {
      phones.delete(phone);
      for (const topic of phone.channels.keys()) leave(phone, topic);
    });
    // Nothing to do: after an error, such as a frame that is too long, the connection closes by itself.
    socket.on('error', () => {});
  };

  const tell = (change: Change) => {
    const subject = subjectOf(change);
    const data = {
      schema: 'public',
      table: change.table,
      type: 'UPDATE',
      commit_timestamp: new Date(now()).toISOString(),
      columns: Object.keys(change.record).map((name) => ({
        name,
        type: name === 'revision' ? 'int8' : 'uuid',
      })),
      record: change.record,
      old_record: {},
      errors: null,
    };
    for (const phone of phones) {
      for (const channel of phone.channels.values()) {
        const id = channel.subjects.indexOf(subject) + 1;
        if (id === 0) continue;
        if (channel.holder.expiresAt * 1000 <= now()) close(phone, channel);
        else if (channel.own.includes(subject)) {
          send(phone, [null, null, channel.topic, 'postgres_changes', { ids: [id], data }]);
        }
      }
    }
  };

  const heard = (payload: string) => {
    const change: Change = JSON.parse(payload);
    try {
      tell(change);
      if (change.table === 'account_pair_signals') leavePairs(String(change.record.user_id));
    } catch (error) {
      // The database's listener has called this function, and an error thrown to it would end the process.
      log(`A signal was not passed on: ${error instanceof Error ? error.stack : error}`);
      missed();
    }
  };

  /**
   * A change in `account_pair_signals` means that this person is in another pair now. So their channels hear nothing
   * more of the former pair.
   */
  const leavePairs = (userId: string) => {
    for (const phone of phones) {
      for (const channel of phone.channels.values()) {
        if (channel.holder.id !== userId || channel.own.length === 0) continue;
        channel.own = [personSubject(userId)];
        findRights(channel).catch((error) => log(`A channel has become silent: ${error.stack}`));
      }
    }
  };

  const missed = () => {
    for (const { socket } of phones) socket.close(TRY_AGAIN);
  };
  const stopListening = await database.listen('realtime', heard, missed);

  // A phone that has lost its network can't say so. It is dropped when it hasn't answered the last ping.
  const check = setInterval(() => {
    for (const phone of phones) {
      if (!phone.alive) phone.socket.terminate();
      phone.alive = false;
      phone.socket.ping();
    }
  }, CHECK_EVERY);

  return {
    upgrade: (request, socket, head) => server.handleUpgrade(request, socket, head, welcome),
    close: async () => {
      clearInterval(check);
      await stopListening();
      for (const { socket } of phones) socket.terminate();
    },
  };
}
