import { journey } from '@/e2e/harness/journey';
import { morning, newCouple, stands } from './couple';
import { heIsOnATrain, hisDayArrives, sheMakesAWish } from './dayApart';
import {
  heAnswersTheLastOfThem,
  heIsTired,
  sheAnswersThreeCards,
  theyMeet,
  theyTakeTheFirstSteps,
} from './firstDays';
import { theyAreTempted, theyExplainWords, theyGuessEachOther, theyPlayForCocoa } from './games';
import { heInvitesHerForTomorrow, sheGetsANewPhone, theWishComesTrue } from './weekend';

// All is done on the two phones, with nothing prepared and with animations on. The dates are fixed, so that the journey
// is the same on whatever day it runs.
journey('a week of Анна and Борис', async (world) => {
  const couple = await newCouple(world, '2024-05-13');
  const bothHave = (rubies: number, series: string) =>
    couple.both((phone) => stands(phone, { rubies, series }));

  // Monday: a ruby for the mood of each.
  await theyMeet(couple);
  await theyTakeTheFirstSteps(couple);
  await bothHave(2, '1 день');

  // Tuesday: one for his mood, five for her three answers.
  await morning(couple, '2024-05-14');
  await heIsTired(couple);
  await sheAnswersThreeCards(couple);
  await heAnswersTheLastOfThem(couple);
  await bothHave(8, '2 дня');

  // Wednesday: only the first game of a day pays.
  await morning(couple, '2024-05-15');
  await theyPlayForCocoa(couple);
  await theyGuessEachOther(couple);
  await bothHave(13, '3 дня');

  // Thursday: he is offline, so only his phone has the ruby for his message and the five for his drawing.
  await morning(couple, '2024-05-16');
  await Promise.all([heIsOnATrain(couple), sheMakesAWish(couple)]);
  await stands(couple.his, { rubies: 19, series: '4 дня' });
  await stands(couple.hers, { rubies: 13, series: '3 дня' });

  // Friday: what he did offline on Thursday arrives, and counts for Thursday. One more ruby for her message.
  await morning(couple, '2024-05-17', async () => {
    await stands(couple.hers, { rubies: 13, series: '0 дней' });
    couple.hisLine.work();
  });
  await hisDayArrives(couple);
  await heInvitesHerForTomorrow(couple);
  await bothHave(20, '5 дней');

  // Saturday: five rubies for the first of two games, and one for the photo, which is her first message of the day.
  await morning(couple, '2024-05-18');
  await theWishComesTrue(couple);
  await theyExplainWords(couple);
  await theyAreTempted(couple);
  await bothHave(26, '6 дней');

  // Sunday: the seventh day warms the mascot.
  await morning(couple, '2024-05-19');
  await sheGetsANewPhone(couple);
  await bothHave(27, '7 дней');
  await couple.both((phone) =>
    phone.getByTestId('activity-series-mascot-warm').last().waitFor({ state: 'attached' }),
  );
});
