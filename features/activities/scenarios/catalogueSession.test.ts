/*
 * Checks when a surprise opens, who becomes its organiser and which stored session a screen goes
 * on with. The functions under test take the present as an argument, so a fixed noon does instead
 * of fake timers.
 */
import { timeOnDay } from '@/domain/base/localTime';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { foundSession, startedSession } from './catalogueSession';

/** Its first step opens at a chosen time. */
const treasure = catalogueMaterial('activity-24-5') as IndexedMaterial;
const now = timeOnDay('2025-02-14', '12:00');
const start = { id: 's1', revealTime: '20:00', now };

// At 19:59 the opening still lies ahead on the same evening. At exactly 20:00 it no longer does,
// so it moves to the 15th.
test.each([
  ['19:59', 14],
  ['20:00', 15],
])('a surprise that is started at %s opens on the %ith', (clock, day) => {
  const { revealAt, cards } = startedSession(pairState(), treasure, {
    ...start,
    now: timeOnDay('2025-02-14', clock),
  });
  expect(revealAt).toBe(timeOnDay(`2025-02-${day}`, '20:00'));
  expect(cards[0]?.prompt).toMatch(new RegExp(` Откроется ${day} февраля.* 20:00\\.$`));
  expect(cards.slice(1)).toEqual(treasure.cards?.slice(1));
});

test('who has invited organises', () => {
  const invited = run(pairState({ activePerson: 'partner' }), {
    type: 'INVITE',
    gameId: treasure.id,
    title: 'Клад',
  });
  // The first state holds no invitation, so the person who starts organises. In the second the
  // partner has invited, which counts although `me` starts.
  const states = [pairState(), { ...invited, activePerson: 'me' as const }];
  expect(states.map((state) => startedSession(state, treasure, start).organizer)).toEqual(['me', 'partner']);
});

// An unknown `sessionId` falls back to a search that passes over the task of the day. An unknown
// `tripletId` ends the search at once, even beside a valid `sessionId`.
test.each([
  [{}, 'free'],
  [{ sessionId: 'gone' }, 'free'],
  [{ sessionId: 'daily' }, 'daily'],
  [{ taskDay: '2025-02-14' }, 'daily'],
  [{ taskDay: '2025-02-15' }, undefined],
  [{ tripletId: 'unstarted', sessionId: 'free' }, undefined],
])('asked for %j, the screen goes on with %s', (wanted, id) => {
  const scenarioSessions = [
    startedSession(pairState(), treasure, { ...start, id: 'free' }),
    startedSession(pairState(), treasure, { ...start, id: 'daily', taskDay: '2025-02-14' }),
  ];
  expect(foundSession(pairState({ scenarioSessions }), treasure.id, wanted, now)?.id).toBe(id);
});
