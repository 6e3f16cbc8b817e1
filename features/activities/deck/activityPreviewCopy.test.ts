import { activityPreviewCopy } from './activityPreviewCopy';

const words = (count: number) => Array(count).fill('слово').join(' ');

test.each([
  ['white space becomes single spaces', ' Чай\n\nи  плед ', 'Чай и плед'],
  ['a sign outside the basic plane counts once', '🌙'.repeat(110), '🌙'.repeat(110)],
  ['the first sentence stands for a long text', `Версия 2.0 готова! ${words(30)}.`, 'Версия 2.0 готова!'],
  ['a long sentence is cut between words', `${words(30)}.`, `${words(18)}…`],
  ['one long word is cut where the room ends', 'я'.repeat(111), `${'я'.repeat(109)}…`],
])('%s', (_, text, shown) => expect(activityPreviewCopy(text)).toBe(shown));
