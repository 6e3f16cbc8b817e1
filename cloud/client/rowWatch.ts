import type { SupabaseClient } from '@supabase/supabase-js';
import type { RealtimeRows } from '@/store/functionContract';
import { retryDelay } from './retryDelay';

export type RowWatch<Table extends keyof RealtimeRows> = {
  /** The name of the channel. Only one channel can be open under a name. */
  name: string;
  table: Table;
  /** Such as "pair_id=eq.1". */
  filter: string;
  changed(row: RealtimeRows[Table]): void;
  /**
   * Called when the connection is there for the first time, is lost, or is back. If the row has changed while it was
   * lost, `changed` isn't called for that, not even later.
   */
  connected(up: boolean): void;
};

export type WatchRow = <Table extends keyof RealtimeRows>(watch: RowWatch<Table>) => () => void;

/** Makes the function that listens for the updates of one row on the server. */
export function createRowWatch(getClient: () => SupabaseClient | undefined): WatchRow {
  /**
   * The channels that are being closed, by name. A new channel of the same name has to wait for that: until then, the
   * client would give the old channel instead of a new one.
   */
  const leaving = new Map<string, Promise<unknown>>();

  return ({ name, table, filter, changed, connected }) => {
    let stopped = false;
    let attempts = 0;
    let retry: ReturnType<typeof setTimeout> | undefined;
    let opened: Promise<(() => Promise<unknown>) | undefined>;

    const open = async () => {
      await leaving.get(name);
      const client = getClient();
      // A channel that is joined without a token is refused.
      await client?.realtime.setAuth();
      if (!client || stopped) return undefined;
      const channel = client
        .channel(name)
        .on('postgres_changes', { event: 'UPDATE', schema: 'public', table, filter }, ({ new: row }) => {
          if (!stopped) changed(row as RealtimeRows[typeof table]);
        })
        // The server listens to the table only some time after the channel has been joined, and says when.
        .on('system', {}, ({ extension, status }) => {
          if (stopped || extension !== 'postgres_changes') return;
          attempts = 0;
          connected(status === 'ok');
        })
        .subscribe((status) => {
          if (stopped || status === 'SUBSCRIBED') return;
          connected(false);
          // After any other failure the client joins again by itself.
          if (status === 'CLOSED') openLater();
        });
      return () => client.removeChannel(channel);
    };
    const begin = () => {
      opened = open().catch(() => {
        if (!stopped) openLater();
        return undefined;
      });
    };
    const openLater = () => {
      clearTimeout(retry);
      retry = setTimeout(begin, retryDelay(attempts));
      attempts += 1;
    };
    begin();

    return () => {
      stopped = true;
      clearTimeout(retry);
      leaving.set(
        name,
        opened.then((leave) => leave?.()).catch(() => {}),
      );
    };
  };
}
