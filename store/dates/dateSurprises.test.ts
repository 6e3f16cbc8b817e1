/*
 * Follows a secretly planned date from creation to its end: what the planner keeps, what the
 * partner is told and when, how it is withdrawn, and which favourite marks have to stay hidden
 * meanwhile. Each test builds a state with `plan`, which sends a creation through the root
 * reducer, and then feeds that state to further actions or to the delivery function. The results
 * are read as one of the two persons would see them. Refused or repeated steps are compared with
 * `toBe`, since they must hand back the very same state object.
 */
import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { cardKind } from '@/domain/dialogue/cardKind';
import type { PairState, Person } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/rootReducer';
import { pairState } from '@/store/testing/pairState';
import { dateSurprisesFor, deliverDateSurprise, favouritesFor, restoreDateSurprises } from './dateSurprises';

const HOUR = 3_600_000;
/**
 * The planning happens at 12:00 UTC and the date is 28 hours later, at 16:00 UTC. In Moscow, three
 * hours ahead, that reads as 15:00 and 19:00, the two clock times expected in the first test.
 */
const now = Date.UTC(2026, 1, 13, 12);
const scheduledAt = Date.UTC(2026, 1, 14, 16);

const dates = catalogueMaterials.filter(({ date }) => date);
const { id: materialId } = dates.find((material) => !materialAdult(material)) as IndexedMaterial;
const { id: adultId } = dates.find(materialAdult) as IndexedMaterial;

/**
 * With `leadMinutes` null the reminder time equals `now`, so by default the invitation goes out
 * within the creation itself. The spaces around the preparation are there to be trimmed.
 */
const surprise = (fields: object = {}) => ({
  type: 'DATE_SURPRISE_CREATE',
  id: 's1',
  materialId,
  scheduledAt,
  preparation: ' Тёплые носки ',
  leadMinutes: null,
  timezone: 'Europe/Moscow',
  now,
  ...fields,
});
/**
 * The device runs on Tokyo time while the surprise names Moscow. A text made by the device's clock
 * would say 01:00 on 15 February instead of 19:00 on the 14th, so a mix-up of zones can't go
 * unnoticed.
 */
const plan = (fields?: object, state: PairState = pairState()) =>
  withTimeZone('Asia/Tokyo', () => reducer(state, surprise(fields) as StoreAction));

test('a surprise tells the partner when and what for, in the time of its own zone, and never which date', () => {
  const state = plan();
  expect(state.messages).toMatchObject([
    {
      id: 'date-surprise:s1',
      text: 'Приглашаю на тайное свидание\n14 февраля в 19:00\nТёплые носки',
      time: '15:00',
      actor: 'me',
      notificationFor: 'partner',
    },
  ]);
  expect(dateSurprisesFor(state, 'me')[0]).toMatchObject({ materialId, notifiedAt: now });
  expect(dateSurprisesFor(state, 'partner')[0]).toMatchObject({ id: 's1', preparation: 'Тёплые носки' });
  // Searching the serialised whole also finds the id in a nested or newly added field.
  expect(JSON.stringify([dateSurprisesFor(state, 'partner'), state.messages])).not.toContain(materialId);
});

test('one for later waits for its time, and is delivered once', () => {
  // A lead of 60 minutes puts the reminder at 15:00 UTC, which is later than `now`, so creation
  // stores the surprise without a message.
  const state = plan({ leadMinutes: 60, preparation: ' ' });
  const time = scheduledAt - HOUR;
  expect(state.dateSurprises[0]).toMatchObject({ remindAt: time, preparation: '' });
  expect(state.messages).toEqual([]);
  expect(dateSurprisesFor(state, 'partner')).toEqual([]);

  // One millisecond early is still too early, while the exact time counts. After delivery
  // `notifiedAt` is set, which makes the second attempt a no-op.
  expect(deliverDateSurprise(state, 's1', time - 1)).toBe(state);
  const told = deliverDateSurprise(state, 's1', time);
  expect(told.messages[0]?.text).toBe('Приглашаю на тайное свидание\n14 февраля в 19:00');
  expect(deliverDateSurprise(told, 's1', time + 1)).toBe(told);
  // An explicit `remindAt` wins over the lead, and may be as late as the start of the date itself.
  expect(plan({ remindAt: scheduledAt }).dateSurprises[0]?.remindAt).toBe(scheduledAt);
});

test('a date in a year names its year', () => {
  // The label is worked out relative to the moment of planning, so a date in 2027 planned in 2026
  // shows the year that the others lack.
  const state = plan({ scheduledAt: Date.UTC(2027, 1, 14, 16) });
  expect(state.messages[0]?.text).toContain('14 февраля 2027 в 19:00');
});

test('only who has planned it takes it back, before it has begun, and the partner reads of it', () => {
  const remove = { type: 'MESSAGE_DELETE', id: 'date-surprise:s1', now } as const;
  const withdrawn = reducer(plan(), remove);
  expect(dateSurprisesFor(withdrawn, 'partner')).toMatchObject([{ id: 's1', withdrawn: true }]);
  // The notice of cancellation is the one message left: the invitation itself has gone.
  expect(withdrawn.messages.map((message) => [cardKind(message), message.text])).toEqual([
    ['plan', 'Аня: встреча «Тайное свидание 14 февраля в 19:00» отменена.'],
  ]);
  expect(reducer(withdrawn, remove)).toBe(withdrawn);
  // Two refusals: the partner didn't create the surprise, and a date whose start equals `now`
  // counts as begun.
  const hidden = reducer({ ...plan(), activePerson: 'partner' }, remove);
  const past = reducer(plan(), { ...remove, now: scheduledAt });
  for (const state of [hidden, past]) {
    expect(dateSurprisesFor(state, 'partner')[0]).not.toHaveProperty('withdrawn');
  }
});

test('whoever chooses another date for the same evening cancels nothing', () => {
  const remove = (state: PairState, id: string) =>
    reducer(state, { type: 'MESSAGE_DELETE', id: `date-surprise:${id}`, now });
  // Both surprises have been told and start at the same time. Withdrawing `s1` is silent because
  // `s2` still stands; withdrawing `s2` then does send the notice, as the withdrawn `s1` no longer
  // counts.
  const swapped = remove(plan({ id: 's2' }, plan()), 's1');
  expect(swapped.messages.map(cardKind)).toEqual(['date-surprise']);
  expect(remove(swapped, 's2').messages.map(cardKind)).toEqual(['plan']);

  // What the partner plans for that evening themselves, and hasn't told yet, is no invitation.
  const planning = plan({ id: 'his', leadMinutes: 60 }, { ...plan(), activePerson: 'partner' });
  // Were the untold plan counted as a date that is still on, the partner would not hear that `s1`
  // is off.
  expect(remove({ ...planning, activePerson: 'me' }, 's1').messages.map(cardKind)).toEqual(['plan']);
});

test('one that is called off before its invitation is never delivered', () => {
  const waiting = plan({ leadMinutes: 60 });
  const remove = { type: 'MESSAGE_DELETE', id: 'date-surprise:s1', now } as const;
  // The planner's deletion withdraws the waiting surprise and leaves no notice either, since the
  // partner knew nothing of it. The partner's deletion has no effect, so one message still
  // arrives.
  const told = ['me', 'partner'].map((person) => {
    const after = reducer({ ...waiting, activePerson: person as Person }, remove);
    return deliverDateSurprise(after, 's1', scheduledAt).messages.length;
  });
  expect(told).toEqual([0, 1]);
});

test('nobody learns from the marks which date is planned in secret, whatever they mark and unmark', () => {
  const mark = (state: PairState, activePerson: Person, how: object = { on: true }, id = materialId) =>
    reducer(
      { ...state, activePerson },
      { type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id }, now, ...how },
    );
  // Each mark becomes a short text, such as "me true" for a mark by `me` on the secretly planned
  // date. The default moment is the start of the date, when a new mark is still hidden.
  const marksOf = (state: PairState, person: Person, at = scheduledAt) => {
    const marks = favouritesFor(state, person, at).filter(({ kind }) => kind === 'game');
    return marks.map(({ id, by }) => `${by} ${id === materialId}`);
  };
  const marked = mark(plan(), 'me');
  // The mark came after the planning, so the planner sees it and the partner doesn't. It shows
  // again once more than 24 hours have passed since the start; 48 are used here.
  expect([marksOf(marked, 'me'), marksOf(marked, 'partner')]).toEqual([['me true'], []]);
  expect(marksOf(marked, 'partner', scheduledAt + 48 * HOUR)).toEqual(['me true']);
  expect(marksOf(mark(pairState(), 'me'), 'partner')).toEqual(['me true']);

  // The partner can mark and unmark the secret date like any other, also with an older version, which sends no `on`.
  for (const [on, off] of [
    [{ on: true }, { on: false }],
    [{}, {}],
  ]) {
    // The partner's toggle must add a mark of their own. If it removed the hidden one or did
    // nothing, they could tell that somebody had marked this date already.
    const tried = mark(mark(marked, 'partner', on), 'partner', on, 'another');
    expect(marksOf(tried, 'partner')).toEqual(['partner true', 'partner false']);
    const back = mark(tried, 'partner', off);
    expect(marksOf(back, 'partner')).toEqual(['partner false']);
    expect(marksOf(back, 'me')).toContain('me true');
  }
  // Nor does a mark of both change when one of them plans it.
  const both = mark(mark(pairState(), 'me'), 'partner');
  // A mark of both is shown to each as their own, so the planning finds no mark of `me` that the
  // partner could see, and the view stays as it was.
  expect(marksOf(plan({}, both), 'partner')).toEqual(marksOf(both, 'partner'));

  // A mark that the partner could see stays, and can be taken away like any other. Nothing else tells of it.
  const seen = plan({}, mark(pairState(), 'me'));
  expect(marksOf(seen, 'partner')).toEqual(['me true']);
  expect(marksOf(mark(seen, 'partner', { on: false }), 'me')).toEqual([]);
  // The planner's record carries `marked` here and not in the plain plan, so the flag has to be
  // stripped from the partner's view.
  expect(dateSurprisesFor(seen, 'partner')).toEqual(dateSurprisesFor(plan(), 'partner'));

  // One that the partner couldn't see stays hidden, also when the date is called off, or planned anew for another day.
  const later = scheduledAt + 72 * HOUR;
  const calledOff = reducer(marked, { type: 'MESSAGE_DELETE', id: 'date-surprise:s1', now });
  // The withdrawn record still hides the mark while the date is planned anew. The new surprise
  // therefore isn't flagged as `marked`, and hides the mark in its turn.
  const moved = plan({ id: 's2', scheduledAt: later }, calledOff);
  // Whoever has planned it alone had nobody who could see the mark.
  const alone = plan({}, mark(pairState({ partnerName: '' }), 'me'));
  expect([calledOff, moved, alone].map((state) => marksOf(state, 'partner'))).toEqual([[], [], []]);
  // Both moments lie an hour beyond the hidden day of their date. At the first, the surprise that
  // was called off has stopped hiding the mark, but the one moved by 72 hours still does.
  const after = [scheduledAt, later].map((time) => time + 25 * HOUR);
  expect(after.map((time) => marksOf(calledOff, 'partner', time))).toEqual([['me true'], ['me true']]);
  expect(after.map((time) => marksOf(moved, 'partner', time))).toEqual([[], ['me true']]);
});

// Each row breaks one rule and leaves the other fields sound. Several sit right at a limit: an id
// of 201 characters where 200 are allowed, or a start equal to `now`. The 3001 spaces fail because
// the length is taken before trimming. A lead of 1440 minutes for a date in one hour would put the
// reminder 23 hours in the past.
test.each([
  ['that is there already', {}, plan()],
  ['without an id', { id: '' }],
  ['with an endless id', { id: 'x'.repeat(201) }],
  ['to something that is no date', { materialId: 'quiz' }],
  ['to an adult date for who has not asked for such', { materialId: adultId }],
  ['in the past', { scheduledAt: now }],
  ['that would be told too late', { leadMinutes: 1440, scheduledAt: now + HOUR }],
  ['that is told after it', { remindAt: scheduledAt + 1 }],
  ['with an unheard-of lead', { leadMinutes: undefined, remindAt: now }],
  ['with too much to prepare', { preparation: ' '.repeat(3001) }],
  ['in no time zone', { timezone: 'Nowhere' }],
])('a surprise %s changes nothing', (_, fields, state = pairState()) => {
  expect(plan(fields, state)).toBe(state);
});

test('stored surprises are kept when they are sound, of each id the first', () => {
  const [stored] = plan().dateSurprises;
  // A record without `materialId` is valid: it is the form in which the partner gets a surprise.
  const { materialId: _, ...withoutDate } = { ...stored, id: 's2' };
  // Every field has the right type here, but the date would start at the moment it was created.
  const broken = { ...stored, id: 's3', scheduledAt: now };
  expect(
    restoreDateSurprises([null, stored, { ...stored, createdBy: 'partner' }, withoutDate, broken]),
  ).toEqual([stored, withoutDate]);
  expect(restoreDateSurprises({ 0: stored })).toEqual([]);
});

test('whoever is alone invites nobody yet', () => {
  // The reminder time has come at once, yet nothing is delivered without a partner's name.
  // `notifiedAt` stays unset, so the surprise can still be delivered later.
  const { messages, dateSurprises } = plan({}, pairState({ partnerName: '' }));
  expect([messages, dateSurprises[0]?.notifiedAt]).toEqual([[], undefined]);
});
