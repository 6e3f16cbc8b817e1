/*
 * Runs dialogue actions against small pair states and checks what comes back: which actions are
 * ignored, what a message earns, and how reactions, link previews and pins change the state. The
 * constants at the top are valid building blocks, and a case changes a field or two of them to
 * reach one rule. Messages and pins are given their own `now`, so days and order in the results
 * don't depend on the clock.
 */
import type { ChatMessage, ChatPage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { chatPins } from './pins';

const DAY = 86_400_000;
/**
 * Months count from 0, so this is 10 March 2026. At noon UTC the date is the same in time zones up
 * to eleven hours away on either side, which the streak case needs.
 */
const noon = Date.UTC(2026, 2, 10, 12);
/**
 * As `rewardCounts`, this puts a state on the ruby side of the reward rules.
 */
const rubies = { 'ruby:v1': 1 };

/**
 * Without an `id` the message is `m1`. A second one in the same run has to bring its own id, or it
 * is dropped as already there.
 */
const send = (fields: Partial<ChatMessage>, now = noon) => ({
  type: 'MESSAGE',
  message: chatMessage(fields),
  now,
});
const labels = (state: PairState) => state.pointHistory.map(({ label }) => label);

const voice = { uri: 'brenta-file:v', seconds: 0.35, mimeType: 'audio/mp4' };
/**
 * It comes from the partner, so that `me` may react to it, and it contains the address of
 * `preview`, without which the preview would be refused.
 */
const theirs = chatMessage({ id: 'theirs', from: 'partner', text: 'Смотри: https://example.com/a' });
const preview = { url: 'https://example.com/a', title: 'Пример', preview: 'ready' };
const link = { type: 'MESSAGE_LINK_PREVIEW', id: 'theirs', person: 'me', text: theirs.text, preview };
const react = (emoji: string, id = 'theirs') => ({ type: 'MESSAGE_REACT', id, emoji });

describe('nothing changes', () => {
  // `secret` has the same text as `theirs`, so a preview for it can fail only because of
  // `notificationFor`. `m1` is the person's own message, to which they can't react.
  const state = pairState({
    messages: [
      theirs,
      chatMessage(),
      chatMessage({ id: 'system', from: 'system' }),
      chatMessage({
        id: 'secret',
        from: 'partner',
        notificationFor: 'partner',
        text: theirs.text,
      }),
    ],
  });

  // Most entries are a valid action with one thing wrong: an id that is taken, a text that isn't a
  // string, a recording of 0.3 seconds instead of 0.35, a preview whose address isn't in the text.
  test.each<object>([
    send({ id: 'theirs', text: 'Другое' }),
    send({ id: '' }),
    { type: 'MESSAGE' },
    { type: 'MESSAGE', message: { ...chatMessage({ id: 'new' }), text: 5 } },
    { type: 'MESSAGE', message: { ...chatMessage({ id: 'new' }), from: 'somebody' } },
    {
      type: 'VOICE_SEND',
      person: 'me',
      message: chatMessage({ id: 'v', voice: { ...voice, seconds: 0.3 } }),
    },
    {
      type: 'VOICE_SEND',
      person: 'me',
      message: chatMessage({ id: 'v', voice: { ...voice, uri: 'content:v' } }),
    },
    { type: 'VOICE_SEND', person: 'partner', message: chatMessage({ id: 'v', from: 'partner', voice }) },
    { type: 'VOICE_SEND', person: 'me' },
    react('🔥', 'm1'),
    react('🔥', 'system'),
    react(' '),
    react('🔥'.repeat(13)),
    { ...link, person: 'partner' },
    { ...link, text: 'Смотри' },
    { ...link, id: 'secret' },
    { ...link, preview: { ...preview, preview: 'unavailable' } },
    { ...link, preview: { ...preview, url: 'https://example.com/b' } },
    { ...link, preview: { ...preview, title: 5 } },
    { type: 'MESSAGE_PIN', id: 'gone' },
    { type: 'MESSAGE_DELETE' },
  ])('%j', (action) => {
    // `toBe` asks for the same object. A reducer that returned an equal copy would fail here.
    expect(run(state, action)).toBe(state);
  });
});

test('a message keeps its own time, and loses fields that nobody could read', () => {
  const message = { ...chatMessage({ createdAt: 5 }), replyTo: 'm0', invitation: {}, later: 'kept' };
  // The first message keeps its time of 5 although `now` is noon, and `m2`, which has none, gets
  // noon. `replyTo` and the empty `invitation` are dropped, but `later` stays.
  const state = run(pairState(), { type: 'MESSAGE', message, now: noon }, send({ id: 'm2' }));
  expect(state.messages).toEqual([
    { ...chatMessage({ createdAt: 5 }), later: 'kept' },
    chatMessage({ id: 'm2', createdAt: noon }),
  ]);
});

test('a photo becomes a memory', () => {
  // With `theirs` already in the list, the photo lands at index 1, and the memory still has to
  // point to `m1`.
  const state = run(pairState({ messages: [theirs] }), send({ imageUri: 'file:///a' }));
  expect(state.messages[1]).toMatchObject({ momentId: 'message-moment:m1', createdAt: noon });
  expect(state.memories).toMatchObject([{ id: 'message-moment:m1', sourceMessageId: 'm1', owner: 'me' }]);
});

describe('a message earns', () => {
  // Before rubies, 5 is 2 points for the message and 3 for coming back. `'Ау '` trims to two
  // characters, one too few there, but enough with rubies.
  test.each<[Partial<ChatMessage>, before: number, withRubies: number]>([
    [{ text: 'Ау ' }, 0, 1],
    [{ text: 'Эй!' }, 5, 1],
    [{ text: '', voice }, 0, 1],
    [{ text: '', drawing: ['#000|M0 0'] }, 5, 1],
    [{ text: ' ' }, 0, 0],
    [{ from: 'partner' }, 0, 0],
    [{ forwardedFrom: { from: 'me', time: '10:00' } }, 0, 0],
  ])('%j: %d points before rubies, then %d', (fields, before, withRubies) => {
    expect(run(pairState(), send(fields)).activityPoints).toBe(before);
    // The second message is stored but adds nothing, since the ruby for a message is given once a
    // day.
    const state = run(pairState({ rewardCounts: rubies }), send(fields), send({ ...fields, id: 'm2' }));
    expect(state.messages).toHaveLength(2);
    expect(state.activityPoints).toBe(withRubies);
  });

  test('five times a day before rubies, and once for coming back', () => {
    // The sixth message earns nothing. Only the first one finds a streak that hasn't reached
    // today, hence the single label for coming back. Sorting keeps the order of the history out of
    // the check.
    const six = [1, 2, 3, 4, 5, 6].map((number) => send({ id: `m${number}` }));
    const state = run(pairState(), ...six);
    expect(labels(state).sort()).toEqual(['Вернулись в диалог', ...Array(5).fill('За сообщение')]);
  });

  test('a streak that grows day by day', () => {
    // The last day is the one before `noon`, so 4 becomes 5, and `m2` on the same day leaves it
    // there. The message two days later skips 11 March and starts again at 1.
    const streak = { day: '2026-03-09', count: 4 };
    const state = pairState({ rewardCounts: rubies, streaks: { me: streak, partner: streak } });
    const today = run(state, send({}), send({ id: 'm2' }));
    expect(today.streaks).toEqual({ me: { day: '2026-03-10', count: 5 }, partner: streak });
    expect(run(today, send({ id: 'm3' }, noon + 2 * DAY)).streaks.me).toEqual({
      day: '2026-03-12',
      count: 1,
    });
  });
});

test('an emoji is put on and taken off, and stays among the recent ones', () => {
  const state = pairState({
    messages: [{ ...theirs, reactions: { me: ['🔥'], partner: ['😂'] } }],
    recentReactionEmojis: { me: ['🔥', '😏'], partner: [] },
  });
  // `😏` is second among the recent ones and moves to the front without appearing twice.
  const added = run(state, react('😏'));
  expect(added.messages[0]?.reactions).toEqual({ me: ['🔥', '😏'], partner: ['😂'] });
  expect(added.recentReactionEmojis).toEqual({ me: ['😏', '🔥'], partner: [] });
  // Taking off both emojis has to remove the key `me`, not leave an empty list. The recent ones
  // stay the same object.
  const removed = run(added, react('😏'), react('🔥'));
  expect(removed.messages[0]?.reactions).toEqual({ partner: ['😂'] });
  expect(removed.recentReactionEmojis).toBe(added.recentReactionEmojis);
});

test('the partner answers a mood message, its author does not', () => {
  const moodMessage = { value: 'Норм', at: 0 } as const;
  // The message is `system`, but its `actor` is the partner, who counts as the author. So `me` can
  // react, and the partner can't.
  const state = pairState({ messages: [chatMessage({ from: 'system', actor: 'partner', moodMessage })] });
  expect(run(state, react('🔥', 'm1')).messages[0]?.reactions).toEqual({ me: ['🔥'] });
  const partner = { ...state, activePerson: 'partner' as const };
  expect(run(partner, react('🔥', 'm1'))).toBe(partner);
});

test('a link preview takes the place of the one before it', () => {
  const other = { ...preview, url: 'https://example.com/b' };
  const older = { ...preview, title: 'Раньше' };
  const state = pairState({
    messages: [{ ...theirs, linkPreviews: [older, other] as ChatMessage['linkPreviews'] }],
  });
  const next = run(state, link);
  // The older preview of the same address goes and the new one is added at the end, so `other`
  // comes first. An equal copy sent again changes nothing.
  expect(next.messages[0]?.linkPreviews).toEqual([other, preview]);
  expect(run(next, { ...link, preview: { ...preview } })).toBe(next);
});

describe('pins', () => {
  // `old` is pinned but not among the loaded messages. `m1` is loaded without `pinnedAt`, so the
  // page's entry for it is out of date and `chatPins` leaves it out.
  const page: ChatPage = {
    scope: {},
    ids: ['theirs', 'm1'],
    tail: [],
    older: true,
    newer: false,
    revision: 1,
    pins: [
      { id: 'old', text: 'Не загружено', pinnedAt: 7 },
      { id: 'm1', text: 'Уже снято', pinnedAt: 6 },
    ],
    pinCount: 2,
  };
  const state = pairState({ messages: [theirs, chatMessage({ text: 'а'.repeat(300) })], chatPage: page });
  const pin = (id: string, now: number) => ({ type: 'MESSAGE_PIN', id, now });

  test('come and go with the messages, the newest first', () => {
    expect(chatPins(state).map(({ id }) => id)).toEqual(['old']);
    // `m1` is pinned first but with the later time, so it leads: 9, 8, then 7 for `old`. Its text
    // of 300 characters is cut to 200 in the pin.
    const pinned = run(state, pin('m1', 9), pin('theirs', 8));
    expect(pinned.chatPage).toMatchObject({
      pins: [{ id: 'm1', text: 'а'.repeat(200), pinnedAt: 9 }, { id: 'theirs' }, { id: 'old' }],
      pin: { id: 'm1' },
      pinCount: 3,
    });
    expect(chatPins(pinned)).toEqual(pinned.chatPage?.pins);
    // Pinning `m1` again takes its pin off, and deleting `theirs` takes that pin along, which
    // leaves only `old`.
    const left = run(pinned, pin('m1', 10), { type: 'MESSAGE_DELETE', id: 'theirs' });
    expect(left.messages).toEqual(state.messages.slice(1));
    expect(left.chatPage).toMatchObject({ pins: [{ id: 'old' }], pin: { id: 'old' }, pinCount: 1 });
  });

  test('are kept with the message where no page was sent', () => {
    // Without a page, the pins can come only from `pinnedAt` on the messages. Unpinning has to
    // give back a state equal to the first one.
    const { chatPage: _, ...stored } = state;
    const pinned = run(stored, pin('m1', 9));
    expect(chatPins(pinned)).toMatchObject([{ id: 'm1', pinnedAt: 9 }]);
    expect(run(pinned, pin('m1', 10))).toEqual(stored);
  });
});
