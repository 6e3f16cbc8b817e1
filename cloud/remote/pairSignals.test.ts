/*
 * Plays short sequences of announcements, requests and replies against fresh signals, and counts
 * how often they ask for a refresh. The steps of a case run in order on the same `signals`, where
 * the announced and covered revisions and the number of running requests build up.
 */
import { createPairSignals } from './pairSignals';

type Signals = ReturnType<typeof createPairSignals>;
type Step = (signals: Signals) => void;

const announce =
  (revision: unknown): Step =>
  (signals) =>
    signals.announce(revision);
const begin: Step = (signals) => signals.requestBegins();
const fail: Step = (signals) => signals.requestEnds(false);
/** A reply that says how much it covers, or covers what had been announced before it was asked for. */
const answer =
  (revision?: number, announcedBefore = 0): Step =>
  (signals) => {
    // Covering comes first, since `requestEnds` compares the announced revision with the covered
    // one. The other way round, an announced 3 would be asked for although the reply brings it.
    signals.cover(revision, announcedBefore);
    signals.requestEnds(true);
  };

test.each<[string, Step[], number]>([
  ['a new revision', [announce(1)], 1],
  ['one as text', [announce('1')], 1],
  ['each further one', [announce(1), announce(3)], 2],
  ['one that is known, older or none at all', [announce(3), announce(3), announce(2), announce('x')], 1],
  ['one that a reply has covered before it was announced', [begin, answer(3), announce(3)], 0],
  ['one that comes during a request', [begin, announce(1), answer(0)], 1],
  ['many during a request, once', [begin, announce(1), announce(2), announce(3), answer(1)], 1],
  ['one that the reply covers', [begin, announce(3), answer(3)], 0],
  ['one after the last of several requests', [begin, begin, announce(3), answer(1), answer(1)], 1],
  ['one that any of them covers', [begin, begin, announce(3), answer(3), answer(1)], 0],
  ['one that the reply does not speak of', [begin, announce(3), answer(undefined, 2)], 1],
  ['one from before a reply that says nothing', [announce(3), begin, answer(undefined, 3)], 1],
  ['none after a failure: whoever asked will ask again', [begin, announce(3), fail], 0],
  ['none while somebody still asks after a failure', [begin, begin, announce(3), fail, answer(3)], 0],
])('asked for is %s', (_what, steps, refreshes) => {
  let asked = 0;
  // Counting begins no request, so announcing 1 and then 3 asks twice. Only a `begin` step holds
  // refreshes back, until as many requests have ended.
  const signals = createPairSignals(() => {
    asked += 1;
  });
  for (const step of steps) step(signals);
  expect(asked).toBe(refreshes);
});
