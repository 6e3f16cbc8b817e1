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
