import { memo, type ReactNode, useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import type { BrowseItem } from '@/features/activities/browse/browseItems';
import { SingleQuestionScreen } from '@/features/activities/questions/SingleQuestionScreen';
import { DatesSheet } from '@/features/catalogue/dates/DatesSheet';
import { TaskActivityScreen } from '@/features/games/dailyTask/TaskActivityScreen';
import { GameScreen } from '@/features/games/GameScreen';
import { LaterStore } from '@/host/state/LaterStore';
import { ActivityNavigation } from '@/ui/activity/activityContexts';
import { ActivityContentScope } from '@/ui/activity/activityScopes';
import type { CardNavigation } from '@/ui/activity/cardNavigation';

type HolderProps = { active: boolean; navigation: CardNavigation; children: ReactNode };

/**
 * Keeps a card mounted but hidden while another one is on top, so that it stays as it was left. The next card is drawn
 * ahead of its turn, as soon as the phone has time.
 */
export const CardHolder = memo(function CardHolder({ active, navigation, children }: HolderProps) {
  const drawn = useDeferredValue(true, active);
  return (
    <View aria-hidden={!active} style={[styles.holder, !active && styles.hidden]}>
      <ActivityNavigation value={navigation}>
        <ActivityContentScope active={active}>
          <LaterStore outOfSight={!active}>{(active || drawn) && children}</LaterStore>
        </ActivityContentScope>
      </ActivityNavigation>
    </View>
  );
}, staysAway);

/** For `memo`: a card that stays hidden isn't drawn again when the deck moves. */
function staysAway(before: HolderProps, after: HolderProps): boolean {
  return !before.active && !after.active && before.navigation === after.navigation;
}

type ScreenProps = {
  item: BrowseItem;
  active: boolean;
  navigation: CardNavigation;
  collectionId?: string;
  topicTitle?: string;
  adultApproved: boolean;
  onClose: () => void;
  onChosen: () => void;
  /** Whether a round of the drawing game is under way. */
  onDrawing: (playing: boolean) => void;
};

/** The screen in which the person answers the card. It depends on the card's kind. */
export function CardScreen(props: ScreenProps) {
  const { item, active, navigation, topicTitle, onClose } = props;
  switch (item.kind) {
    case 'question':
      return (
        <SingleQuestionScreen
          active={active}
          onClose={onClose}
          question={item.question}
          controls={navigation}
          contextTitle={topicTitle}
          adultApproved={props.adultApproved}
        />
      );
    case 'game':
      return (
        <GameScreen
          active={active}
          onClose={onClose}
          id={item.id}
          browsing={navigation}
          contextCollectionId={props.collectionId}
          categoryTitle={topicTitle}
          onPlayingChange={item.id === 'draw' ? props.onDrawing : undefined}
        />
      );
    case 'task':
      return (
        <TaskActivityScreen
          active={active}
          onClose={onClose}
          id={item.id}
          browsing={navigation}
          categoryTitle={topicTitle}
        />
      );
    case 'date':
      return <DatesSheet id={item.id} browsing={navigation} onChosen={props.onChosen} onClose={onClose} />;
  }
}

const styles = StyleSheet.create({
  holder: { width: '100%' },
  hidden: { display: 'none' },
});
