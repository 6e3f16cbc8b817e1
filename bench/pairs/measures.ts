import { median } from '@/bench/median';
import type { Result } from '@/bench/run';
import { inOneGo } from '@/domain/base/copies';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { visibleChatMessages } from '@/store/dialogue/visibleMessages';
import { reducer } from '@/store/reducer';
import { eveningOffline } from './eveningOffline';
import { yearsTogether } from './yearsTogether';

/** `bench/pairState.ts` runs this in the page of a browser. */
export function measurePair(): Result[] {
  const now = Date.now();
  const json = JSON.stringify(yearsTogether(2, now));
  const state: PairState = JSON.parse(json);
  const queue = eveningOffline(state, now);
  const send = (id: number): StoreAction => {
    const message = { id: `${now}-${id}`, from: state.activePerson, text: 'Уже бегу', time: '12:00' };
    return { type: 'MESSAGE', message, now };
  };
  // The first message of a day also earns rubies. So one is sent before anything is measured.
  const today = reducer(state, send(0));

  const times = { parse: [] as number[], type: [] as number[], replay: [] as number[], show: [] as number[] };
  const measure = (list: number[], work: () => void, repeated = 1) => {
    const start = performance.now();
    for (let count = 0; count < repeated; count += 1) work();
    list.push((performance.now() - start) / repeated);
  };
  // In turns, so that a busy machine slows all of them down alike.
  for (let round = 0; round < 25; round += 1) {
    measure(times.parse, () => JSON.parse(json));
    // Browsers tell the time only to a tenth of a millisecond, so this short work is repeated 20 times.
    measure(times.type, () => reducer(today, send(1)), 20);
    measure(times.replay, () =>
      inOneGo(() => queue.reduce((reached, action) => reducer(reached, action), state)),
    );
    measure(times.show, () => visibleChatMessages(state));
  }
  const ratio = (list: number[]) => median(list) / median(times.parse);
  return [
    { name: 'sending a message / reading two years of a pair', ratio: ratio(times.type), limit: 0.01 },
    { name: 'replaying 100 actions / reading two years', ratio: ratio(times.replay), limit: 1 },
    { name: 'showing the whole dialogue / reading two years', ratio: ratio(times.show), limit: 2 },
  ];
}
