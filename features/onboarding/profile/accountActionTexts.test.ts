/*
 * Checks which consequences a person reads before leaving a pair or deleting the account. The
 * tests vary the action, the plan and whether the person is measured, and match fragments of the
 * Russian text, so rewording it means changing them too.
 */
import { accountActionConsequences } from './accountActionTexts';

test('whoever deletes the account reads what stays of it, where anything does', () => {
  const plan = {
    pairId: null,
    revision: 0,
    canLeave: false,
    deletesShared: false,
    hasShared: false,
    hasPartner: false,
  };
  // Joined into one text, so that a sentence is found wherever it stands in the list.
  const read = (action: 'delete' | 'leave', isMeasured?: boolean) =>
    accountActionConsequences(action, plan, isMeasured).join(' ');
  expect(read('delete', true)).toContain('В статистике останется');
  // Neither condition is enough alone: deleting without being measured and leaving while measured
  // both keep silent about statistics.
  for (const text of [read('delete'), read('leave', true)]) expect(text).not.toContain('статистике');
});

test('whoever is alone reads that what is common goes only if two have lived there', () => {
  const alone = { pairId: 'pair', revision: 1, canLeave: false, deletesShared: true, hasPartner: false };
  // Only the first sentence is compared, as that is where `hasShared` must make the difference.
  const read = (hasShared: boolean) => accountActionConsequences('delete', { ...alone, hasShared })[0];
  expect(read(true)).toMatch(/^Общее пространство удалится/);
  expect(read(false)).toMatch(/^Удалится всё, что у тебя здесь есть/);
});

// The patterns are anchored at the start, so they fix which sentence comes first, and `.*` skips
// what lies between. The case with `{}` covers a plan that has none of the three flags, and
// expects the plain loss of access.
test.each([
  [
    'leave',
    { isNew: true, isHost: true },
    /^Вместе вы здесь ещё ничего не сделали\. У каждого останется своё/,
  ],
  [
    'leave',
    { isNew: false, isHost: true, staysHere: true },
    /^Партнёр выйдет из этой пары и заберёт свои заметки.*Переписка и всё твоё останется у тебя/,
  ],
  [
    'leave',
    { isNew: false, isHost: true, staysHere: false },
    /^Партнёр выйдет.*Всё твоё останется у тебя, а переписка вернётся, если вы встретитесь снова\. Твой аккаунт/,
  ],
  [
    'leave',
    { isNew: false, isHost: false, staysHere: false },
    /^Всё твоё останется у тебя, а переписка вернётся, если вы встретитесь снова\. Твой аккаунт/,
  ],
  ['leave', {}, /^Ты потеряешь доступ к этой паре/],
  ['delete', { isNew: true, isHost: true }, /^Вместе вы здесь ещё ничего не сделали\. У партнёра/],
  ['delete', { isNew: false, isHost: true }, /^Общее пространство удалится.*Партнёр тоже будет отключён/],
  ['delete', { isNew: false, isHost: false }, /^Ты потеряешь доступ к этой паре/],
] as const)(
  'who has only just met somebody reads who would go and what stays: %s %j',
  (action, met, text) => {
    // Each case adds its flags to this base, and the partner is present in all of them.
    const plan = { pairId: 'pair', revision: 1, canLeave: true, deletesShared: false, hasShared: false };
    expect(accountActionConsequences(action, { ...plan, ...met, hasPartner: true }, false).join(' ')).toMatch(
      text,
    );
  },
);
