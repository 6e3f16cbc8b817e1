/*
 * Takes an invitation from the first message to the confirmed end and checks its text, whom it
 * notifies, its id and the actions that have no effect. `invited` and `id` are made once, when the
 * module loads, and the cases share them, so no case may change `invited` in place.
 */
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { Person } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';

/**
 * Makes `person` the active one before the action runs. The action is spread last, so its own
 * `now` replaces the 5.
 */
const by = (person: Person, action: object) => [
  { type: 'PERSON', person },
  { now: 5, ...action },
];

const game = { type: 'INVITE', title: 'Правда или действие', gameId: 'truth' };
const invited = run(pairState(), ...by('me', game));
const id = invited.messages[0]?.id ?? '';
const accept = { type: 'INVITE_ACCEPT', id };
const complete = { type: 'INVITE_COMPLETE', id };

test('an invitation is accepted, confirmed by both in any order, and over', () => {
  const texts: unknown[] = [];
  const steps = [by('partner', accept), by('partner', complete), by('me', complete)];
  const over = steps.reduce((state, step) => {
    const next = run(state, ...step);
    texts.push([next.messages[0]?.text, next.messages[0]?.notificationFor]);
    return next;
  }, invited);
  expect(invited.messages).toMatchObject([
    {
      text: 'Аня зовёт в игру «Правда или действие».',
      notificationFor: 'partner',
      actor: 'me',
      createdAt: 5,
    },
  ]);
  // The notification goes to the one who didn't act: twice to `me` after the partner's steps, then
  // to `partner`.
  expect(texts).toEqual([
    ['Приглашение принято.', 'me'],
    ['Олег: участие подтверждено. Теперь подтверждение партнёра.', 'me'],
    ['Оба подтвердили — завершено.', 'partner'],
  ]);
  // There is still one message, since each step rewrites it. Revision 4 fits the invitation and
  // its three steps.
  expect(over.messages).toMatchObject([
    {
      id,
      invitation: { status: 'completed', confirmedBy: ['partner', 'me'] },
      systemEvent: { kind: 'result', status: 'completed', revision: 4 },
    },
  ]);
  // After the end the same game can be offered again. While the invitation is open, it can't, as
  // the table below shows.
  expect(run(over, ...by('me', { ...game, now: 6 })).messages).toHaveLength(2);
});

test('replaying an invitation names it the same, so that later actions find it', () => {
  expect(run(pairState(), ...by('me', game)).messages[0]?.id).toBe(id);
  expect(id).toMatch(/^invite:5-[0-9a-z]{5}$/);
  expect(run(invited, ...by('me', { ...game, gameId: 'draw' })).messages).toHaveLength(2);
});

test('whatever is a date is called one', () => {
  const date = catalogueMaterials.find((material) => material.date)?.id;
  // A `gameId` that the catalogue lists as a date is worded like a `dateId`.
  for (const subject of [{ gameId: date }, { dateId: 'any' }]) {
    const state = run(pairState(), { type: 'INVITE', title: 'Пикник', ...subject });
    expect(state.messages[0]?.text).toBe('Аня зовёт на свидание «Пикник».');
  }
});

// `me` is active here and sent the invitation, so accepting it does nothing, and completing has to
// wait for the partner to accept.
test.each<object>([
  { ...game, title: ' ' },
  { ...game, dateId: 'date' },
  { type: 'INVITE', title: 'Пикник' },
  { type: 'INVITE', title: 'Пикник', gameId: 5 },
  game,
  accept,
  complete,
  { type: 'INVITE_COMPLETE', id: 'plain' },
])('%j does nothing', (action) => {
  const state = { ...invited, messages: [...invited.messages, chatMessage({ id: 'plain' })] };
  expect(run(state, action)).toBe(state);
});

test('an invitation from before events had keys goes on, as the newest message', () => {
  const invitation = { title: 'Пикник', dateId: 'date', by: 'partner', status: 'open' } as const;
  const old = chatMessage({ id: 'old', from: 'system', invitation });
  const state = run(pairState({ messages: [old, chatMessage({ id: 'later' })] }), {
    type: 'INVITE_ACCEPT',
    id: 'old',
  });
  // Accepting adds the missing key, made from the message's id, and moves the message behind
  // `later`.
  expect(state.messages).toMatchObject([{ id: 'later' }, { id: 'old', systemEvent: { key: 'invite:old' } }]);
  const twice = run(state, { type: 'INVITE_ACCEPT', id: 'old' });
  expect(twice).toBe(state);
});
