import { activityCatalog } from '@/domain/activities/builtInGames';
import { gameRules, PARTNER_NAME } from '@/features/games/texts/gameRules';
import { fittingType } from './rulesType';

test('the rules of every game fit the page on 360 by 640, but for the longest', () => {
  const scrolling = [...activityCatalog.map(({ id }) => id), 'guess'].filter((id) => {
    const text = gameRules(id)?.replace(PARTNER_NAME, 'Александра');
    return text && !fittingType(text.split(/\n *\n/), { width: 360, height: 640, fontScale: 1 });
  });
  expect(scrolling).toEqual(['alias']);
});
