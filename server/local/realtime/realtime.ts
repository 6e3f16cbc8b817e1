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
};

type Channel = { topic: string; joinRef: string | null; subjects: Subject[]; holder: TokenHolder };

type Phone = { socket: WebSocket; channels: Map<string, Channel>; alive: boolean };

const LONGEST_FRAME = 64 * 1024;
const CHECK_EVERY = 30_000;
/** The code by which a web socket says that trying again will help. */
const TRY_AGAIN = 1012;

/** Tells the phones of changes, over the channels that the application's cloud client opens. */
export async function openRealtime({ database, now, log, holderOf }: RealtimeOptions): Promise<Realtime> {
  const server = new WebSocketServer({ noServer: true, maxPayload: LONGEST_FRAME });
  const phones = new Set<Phone>();

  const send = ({ socket }: Phone, frame: Frame) => socket.send(JSON.stringify(frame));

  /** The phone joins again by itself, and then has to show its right anew. */
  const interrupt = (phone: Phone, { topic, joinRef }: Channel) => {
    phone.channels.delete(topic);
    send(phone, [joinRef, null, topic, 'phx_error', {}]);
  };

  /** Whose token it is, if they may hear of all these. */
  const listener = async (token: unknown, subjects: Subject[]) => {
    const holder = isText(token) && (await holderOf(token));
    if (!holder) return null;
    const own = await subjectsOf(database, holder.id);
    return subjects.every((subject) => own.includes(subject)) ? holder : null;
  };

  const join = async (phone: Phone, frame: Frame) => {
    const [joinRef, , topic, , { config, access_token: token }] = frame;
    const wishes = Object(config).postgres_changes;
    const subjects = subjectsIn(wishes);
    const holder = await listener(token, subjects);
    if (!holder) return send(phone, replyTo(frame, 'error', { reason: 'This is not yours to hear' }));
    phone.channels.set(topic, { topic, joinRef, subjects, holder });
    const numbered = subjects.map((_, index) => ({ ...wishes[index], id: index + 1 }));
    send(phone, replyTo(frame, 'ok', { postgres_changes: numbered }));
  };

  const renew = async (phone: Phone, frame: Frame) => {
    const channel = phone.channels.get(frame[2]);
    if (channel) {
      const holder = await listener(frame[4].access_token, channel.subjects);
      if (!holder) return interrupt(phone, channel);
      channel.holder = holder;
    }
    send(phone, replyTo(frame, 'ok', {}));
  };

  const answer = async (phone: Phone, frame: Frame) => {
    const [, , topic, event] = frame;
    if (event === 'phx_join') return join(phone, frame);
    if (event === 'access_token') return renew(phone, frame);
    if (event === 'phx_leave') phone.channels.delete(topic);
    send(phone, replyTo(frame, 'ok', {}));
  };

  const welcome = (socket: WebSocket) => {
    const phone: Phone = { socket, channels: new Map(), alive: true };
    phones.add(phone);
    // One frame after the other: whoever joins and leaves at once has left.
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
    socket.on('close', () => phones.delete(phone));
    // A frame that is too long, for example. The connection closes by itself.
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
        if (channel.holder.expiresAt * 1000 <= now()) interrupt(phone, channel);
        else send(phone, [null, null, channel.topic, 'postgres_changes', { ids: [id], data }]);
      }
    }
  };

  const heard = (payload: string) => {
    const change: Change = JSON.parse(payload);
    try {
      tell(change);
      if (change.table === 'account_pair_signals') leavePairs(String(change.record.user_id));
    } catch (error) {
      // The database calls this, and would end the process.
      log(`A signal was not passed on: ${error instanceof Error ? error.stack : error}`);
      missed();
    }
  };

  /** A signal to a person means that their pair has changed: what they heard of the former one ends. */
  const leavePairs = (userId: string) => {
    for (const phone of phones) {
      for (const channel of phone.channels.values()) {
        const ofPair = channel.subjects.some((subject) => subject !== personSubject(userId));
        if (channel.holder.id === userId && ofPair) interrupt(phone, channel);
      }
    }
  };

  const missed = () => {
    for (const { socket } of phones) socket.close(TRY_AGAIN);
  };
  const stopListening = await database.listen('realtime', heard, missed);

  // A phone that has lost its network says nothing about it.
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
