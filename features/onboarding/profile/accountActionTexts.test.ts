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
  const read = (action: 'delete' | 'leave', isMeasured?: boolean) =>
    accountActionConsequences(action, plan, isMeasured).join(' ');
  expect(read('delete', true)).toContain('В статистике останется');
  for (const text of [read('delete'), read('leave', true)]) expect(text).not.toContain('статистике');
});

test('whoever is alone reads that what is common goes only if two have lived there', () => {
  const alone = { pairId: 'pair', revision: 1, canLeave: false, deletesShared: true, hasPartner: false };
  const read = (hasShared: boolean) => accountActionConsequences('delete', { ...alone, hasShared })[0];
  expect(read(true)).toMatch(/^Общее пространство удалится/);
  expect(read(false)).toMatch(/^Удалится всё, что у тебя здесь есть/);
});
