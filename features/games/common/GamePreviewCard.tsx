import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { activityPreviewCopy } from '@/features/activities/deck/activityPreviewCopy';
import { withoutAdultMark } from '@/features/activities/tiles/tileTitles';
import { GameRulesContent } from './GameRulesContent';

type Props = {
  title: string;
  description: string;
  /** The duration as it is shown, such as "6 мин". */
  minutes?: string;
  category?: string;
  adult?: boolean;
  rules?: string;
  quietRulesHeading?: boolean;
};

/** What a game shows of itself before it starts: its rules, or a card if it has none. */
export function GamePreviewCard(props: Props) {
  const { title, description, minutes, category = 'Игры', adult, rules, quietRulesHeading } = props;
  if (rules) {
    return <GameRulesContent text={rules} minutes={minutes} adult={adult} quietHeading={quietRulesHeading} />;
  }
  const isScenario = category.includes('Сценарий');
  return (
    <ActivityPromptCard
      kindLabel={isScenario ? 'Сценарий' : 'Игра'}
      hideCategory={!isScenario}
      category={category}
      title={withoutAdultMark(title)}
      description={activityPreviewCopy(description)}
    />
  );
}
