import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { gameRules } from '@/features/games/texts/gameRules';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { ActivityActionScope } from '@/ui/activity/activityScopes';
import { GamePreviewCard } from './GamePreviewCard';

type Props = {
  gameId: string;
  title: string;
  minutes: string;
  /** Whether the buttons show in the band at the bottom of the screen. */
  offers: boolean;
  /** Whether another sheet or the game itself covers the page. */
  covered: boolean;
  children: ReactNode;
};

/** The first page of a game: its rules, and the buttons that start it. The header above the page shows its name. */
export function GameRulesPage({ gameId, title, minutes, offers, covered, children }: Props) {
  const reach = { 'aria-hidden': covered, pointerEvents: covered ? 'none' : 'auto' } as const;
  return (
    <View {...reach}>
      <GamePreviewCard
        quietRulesHeading
        title={title}
        description=""
        rules={gameRules(gameId)}
        minutes={minutes}
      />
      <ActivityActionScope active={offers}>
        <ActivityActions fullWidth>
          <View {...reach} style={styles.buttons}>
            {offers && children}
          </View>
        </ActivityActions>
      </ActivityActionScope>
    </View>
  );
}

const styles = StyleSheet.create({
  buttons: { gap: 10 },
});
