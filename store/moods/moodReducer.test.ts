/*
 * Plays steps through `reduceMood` and checks the moods, messages and proposals that come out.
 * `run` hands one state from step to step and switches the acting person where a step needs
 * another. A refused action has to return the very same object, so many checks use `toBe`; the
 * acting person is then set beforehand, because a switch inside `run` copies the state. The
 * proposal tests share one `proposed` state, which works as long as the reducer doesn't mutate it.
 */
import { timeOnDay, withTimeZone } from '@/domain/base/localTime';
import type { MoodRecord } from '@/domain/records/moods';
import type { Note } from '@/domain/records/notes';
import type { PairState, Person } from '@/domain/records/pairState';
import type { MoodAction } from '@/store/actions';
import { pairState } from '@/store/testing/pairState';
import { currentMood } from './currentMood';
import { moodContext } from './moodCandidates';
import { moodRecommendation } from './moodRecommendation';
import { reduceMood } from './moodReducer';

const HOUR = 3_600_000;
const now = Date.UTC(2026, 4, 10, 12);
const day = '2026-05-10';

type Step = { type: MoodAction['type']; by?: Person; [field: string]: unknown };
/** Each step is done by `by`, who is "me" unless named. */
const run = (state: PairState, ...steps: Step[]) =>
  withTimeZone('Europe/Moscow', () => {
    let current = state;
    for (const { by = 'me', ...action } of steps) {
      if (current.activePerson !== by) current = { ...current, activePerson: by };
      current = reduceMood(current, { now, ...action } as MoodAction);
    }
    return current;
  });
const save = (mood: string, fields: object = {}): Step => ({
  type: 'MOOD_SAVE',
  person: 'me',
  day,
  mood,
  ...fields,
});
const events = (state: PairState) =>
  state.messages.map(({ from, text, systemEvent }) => [from, text, systemEvent?.status]);

test('a request for a mood is made once a day, and answered by any mood', () => {
  const request: Step = { type: 'MOOD_REQUEST' };
  const asked = run(pairState(), request);
  expect(events(asked)).toEqual([['system', 'Как ты сегодня?', 'pending']]);
  expect(run(asked, request)).toBe(asked);

  const told = run(asked, { type: 'MOOD', mood: 'Норм', by: 'partner' });
  expect(events(told)).toEqual([
    ['system', 'Как ты сегодня?', 'completed'],
    ['partner', '🙂 У меня всё в порядке.', undefined],
  ]);
  const back = { ...told, activePerson: 'me' as const };
  expect(run(back, request)).toBe(back);
  // A day later the partner's mood has run out and the request key has a new day stamp, so a
  // second question joins the two messages.
  expect(run(back, { ...request, now: now + 24 * HOUR }).messages).toHaveLength(3);
});

test('another wish in the same mood corrects what was said, and pays nothing', () => {
  const rich = pairState({ rewardCounts: { 'ruby:v1': 1 } });
  const first = run(rich, save('Грустно', { need: 'talk' }));
  expect(first.moods.me).toEqual({ value: 'Грустно', at: now, care: 'support', need: 'talk', offset: 180 });
  expect(first.activityPoints).toBeGreaterThan(0);
  // The need decides: with "talk", the `care: 'space'` sent along yields "support" again, so
  // nothing differs from the stored mood and the state comes back as it was.
  expect(run(first, save('Грустно', { need: 'talk', care: 'space', now: now + 1 }))).toBe(first);

  const second = run(first, save('Грустно', { need: 'space', now: now + 1 }));
  expect(second.activityPoints).toBe(first.activityPoints);
  expect(second.messages).toEqual([
    {
      ...first.messages[0],
      text: '😔 Мне сейчас грустно. Хочу немного побыть в одиночестве.',
      notificationText: '😔 Мне сейчас грустно. Хочу немного побыть в одиночестве.',
      moodMessage: { value: 'Грустно', at: now + 1, care: 'space', need: 'space', offset: 180 },
    },
  ]);

  // `MOOD_CARE` builds a record without a need, so the need "space" disappears from the stored
  // mood instead of contradicting the new care.
  const third = run(second, { type: 'MOOD_CARE', care: 'support', now: now + 2 });
  expect(third.moods.me).toEqual({ value: 'Грустно', at: now + 2, care: 'support', offset: 180 });
  expect(third.messages).toHaveLength(1);
});

test('once the other one has read a mood, another wish is a message of its own', () => {
  const said = run(pairState(), save('Грустно', { need: 'talk' }));
  const [message] = said.messages;
  // `chatRead` holds, by message id, the version that the reader has seen. It has to equal
  // `notificationVersion(message)`, here "event:1", for the message to count as read.
  const chatRead = { me: {}, partner: { [`${message?.id}`]: 'event:1' } };
  const changed = run({ ...said, chatRead }, save('Грустно', { need: 'space', now: now + 1 }));
  expect(changed.messages).toEqual([message, expect.objectContaining({ notificationFor: 'partner' })]);
});

test('what a device without a connection has kept changes no mood that is newer', () => {
  const newer = run(pairState(), save('На подъёме'));
  for (const late of [3 * HOUR, 24 * HOUR]) {
    const time = now - late;
    // Both delays exceed the five minutes that clocks may differ by. The day is derived from the
    // same time, so that age is the reason for the refusal and not a day that doesn't fit.
    const older = { now: time, day: new Date(time).toISOString().slice(0, 10) };
    expect(run(newer, save('Всё бесит', older))).toBe(newer);
    // The question is dropped because the mood is newer than it. Only `messages` is compared, as
    // the switch to the partner copies the state.
    expect(run(newer, { type: 'MOOD_REQUEST', by: 'partner', now: time }).messages).toBe(newer.messages);
  }
  // A device whose clock is only a minute slow still changes the mood.
  expect(run(newer, save('Всё бесит', { now: now - 60_000 })).moods.me?.value).toBe('Всё бесит');
});

// In both rows, 08:00 in the first zone is 01:00 in the second. Judged by the partner's zone, the
// mood would end at six there, five hours later. The offset stored with it carries it on to six in
// the first zone, 22 hours after the choice: still shown at 21 hours, gone at 23.
test.each([
  ['Asia/Vladivostok', 'Europe/Moscow'],
  ['Europe/Moscow', 'America/New_York'],
])('a mood chosen on a morning in %s lasts for that day in %s too', (zone, partnersZone) => {
  const morning = withTimeZone(zone, () => timeOnDay(day, '08:00'));
  const state = withTimeZone(zone, () =>
    reduceMood(pairState(), { type: 'MOOD', mood: 'Норм', now: morning }),
  );
  const shows = (time: number) =>
    withTimeZone(partnersZone, () => currentMood(state, 'me', time)?.value === 'Норм');
  expect([0, 12, 21, 23].map((hours) => shows(morning + hours * HOUR))).toEqual([true, true, true, false]);
});

// The key of a mood's message is derived from time, person, mood and a count. The third save
// matches the first in all but the count, which goes up to 2 because the key for 1 is taken.
test('who changes their mind and back within one moment has said three things', () => {
  const { messages } = run(pairState(), save('Норм'), save('На нуле'), save('Норм'));
  expect(new Set(messages.map(({ id }) => id)).size).toBe(3);
});

describe('a proposal', () => {
  const list: Note = {
    id: 'n',
    title: 'Вечер',
    color: '',
    text: '',
    checks: [{ text: 'Массаж', done: false }],
  };
  const fine: MoodRecord = { value: 'Норм', at: now };
  const pair = pairState({
    moods: { me: fine, partner: fine },
    notes: [list],
    wishes: [{ id: 'w', title: 'Поцелуй', subtitle: '', category: '', done: false }],
  });
  const shown = (state: PairState) =>
    withTimeZone('Europe/Moscow', () => {
      const { context, candidate } = moodRecommendation(state, now);
      return { context, key: candidate?.key };
    });
  const propose = (state: PairState, by: Person = 'me') =>
    run(state, { type: 'MOOD_PROPOSE', by, ...shown(state) });
  const proposed = propose(pair);
  const id = proposed.moodProposals[0]?.id;
  const respond = (response: string, by: Person = 'partner'): Step => ({
    type: 'MOOD_RESPOND',
    id,
    response,
    by,
  });
  const confirm = (by: Person): Step => ({ type: 'MOOD_CONFIRM', id, by });
  const statuses = (state: PairState) => state.moodProposals.map(({ status }) => status);

  test('is accepted, done by both and judged', () => {
    expect(proposed.moodProposals).toMatchObject([{ by: 'me', day, material: { kind: 'check', id: 'n' } }]);
    expect(id).toMatch(/^\d{13}-[a-z\d]{6}$/);
    // One confirmation leaves the proposal "accepted" and the list untouched; the item is ticked
    // off only with the second.
    const once = run(proposed, respond('accepted'), confirm('partner'));
    expect(statuses(once)).toEqual(['accepted']);
    expect(once.notes).toBe(proposed.notes);

    const done = run(once, confirm('me'));
    expect(statuses(done)).toEqual(['completed']);
    expect(done.notes[0]).toMatchObject({ checks: [{ text: 'Массаж', done: true }], updatedAt: now });
    expect(events(done)).toEqual([
      ['system', 'Оба подтвердили совместное действие. Можно отметить, хочется ли повторить.', 'completed'],
    ]);
    // A single message follows the proposal through four steps (proposed, accepted, confirmed
    // twice) and is updated instead of being joined by others.
    expect(done.messages[0]).toMatchObject({ notificationFor: 'partner', systemEvent: { revision: 4 } });

    const judge = (choice: string): Step => ({ type: 'MOOD_FEEDBACK', id, choice });
    // With 160 judgements stored, one more still leaves 160, so an old one makes room. A changed
    // choice replaces the person's earlier one: had it been appended, the last two would both be
    // about this proposal.
    const others = Array.from({ length: 160 }, (_, index) => ({ proposalId: String(index) }));
    const judged = run({ ...done, moodFeedback: others as never }, judge('repeat'));
    expect(judged.moodFeedback).toHaveLength(160);
    expect(run(judged, judge('repeat'))).toBe(judged);
    const again = run(judged, judge('different')).moodFeedback;
    expect(again.slice(-2)).toMatchObject([
      { proposalId: '159' },
      { person: 'me', choice: 'different', materialKey: 'check:n:n:item:0' },
    ]);
  });

  test('gives way to the next one when it is turned down', () => {
    const declined = run(proposed, respond('alternative'));
    expect(statuses(declined)).toEqual(['alternative']);
    expect(shown(declined).key).toBe('wish:w:');
    const again = propose(declined, 'partner');
    expect(statuses(again)).toEqual(['alternative', 'pending']);
    expect(new Set(again.messages.map((message) => message.id)).size).toBe(2);
    // The first proposal comes once more, from a queue.
    const back = { ...declined, activePerson: 'me' as const, moodRotation: { context: '', index: 0 } };
    expect(propose(back)).toBe(back);
  });

  test('ends with the moods that it was made for', () => {
    const open = run(proposed, respond('accepted'));
    expect(statuses(run(open, { type: 'MOOD', mood: 'На нуле' }))).toEqual(['expired']);
    expect(statuses(run(open, { type: 'MOOD_TICK', now: now + 24 * HOUR }))).toEqual(['expired']);
    const ticked = run(open, { type: 'MOOD_TICK' });
    expect(statuses(ticked)).toEqual(['accepted']);
    expect(run(ticked, { type: 'MOOD_TICK' })).toBe(ticked);
    // The id stays the same, yet the open proposal ends once the title of its list has changed.
    const renamed = { ...open, notes: [{ ...list, title: 'Утро' }] };
    expect(statuses(run(renamed, { type: 'MOOD_TICK' }))).toEqual(['expired']);
  });

  // The reasons differ: the proposer can't answer for the partner, confirming needs an accepted
  // proposal and judging a completed one, "Норм" is already set, "Скучаю" can no longer be chosen,
  // and care applies only to a distressed mood. "constructor" is a property that plain objects
  // inherit, so a lookup by name alone could take it for a mood.
  test.each<Step>([
    { type: 'MOOD_PROPOSE', ...shown(proposed) },
    { type: 'MOOD_PROPOSE', context: 'other', key: 'wish:w:' },
    { type: 'MOOD_NEXT', context: 'other' },
    respond('accepted', 'me'),
    respond('completed'),
    { type: 'MOOD_RESPOND', by: 'partner', response: 'accepted' },
    { type: 'MOOD_CONFIRM', id },
    { type: 'MOOD_FEEDBACK', id, choice: 'repeat' },
    { type: 'MOOD_REQUEST' },
    save('Норм'),
    save('Скучаю'),
    save('constructor'),
    save('На нуле', { person: 'partner' }),
    save('На нуле', { day: '2026-05-09' }),
    { type: 'MOOD', mood: 'Норм' },
    { type: 'MOOD' },
    { type: 'MOOD_CARE', care: 'support' },
  ])('is not touched by %j', (step) => {
    const state = { ...proposed, activePerson: step.by ?? 'me' };
    expect(run(state, step)).toBe(state);
  });

  test('steps on from what is shown', () => {
    const context = withTimeZone('Europe/Moscow', () => moodContext(pair, now));
    // The second step is accepted with the same context, so stepping on must not change the
    // context. A different one would be refused, as "other" is above.
    const next = run(pair, { type: 'MOOD_NEXT', context }, { type: 'MOOD_NEXT', context });
    expect(next.moodRotation).toEqual({ context, index: 2 });
  });
});
