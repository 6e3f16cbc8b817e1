import type { ComponentProps } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { TableGame } from '@/domain/records/games';
import { GameCompletion } from '@/features/activities/answers/GameCompletion';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import type { SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { TableGameWagerResult } from './GameWagerResult';

type Props = Omit<ComponentProps<typeof GameCompletion>, 'source' | 'title'> &
  Pick<SheetCloseProps, 'beforeClose'> & { game: TableGame; celebrate?: boolean };

/** How a table game has ended, and what the loser owes. */
export function TableCompletion({ game, celebrate = false, beforeClose, children, ...completion }: Props) {
  // Not that of the content, which settles after the first frames: a burst ends when its place changes its size.
  const { height } = useWindowDimensions();
  return (
    <ActivitySheet
      // In a host's frame it would stand under the game's rules, and not over them.
      independent
      visible
      full
      activityChrome
      headerTitle={game.title}
      materialTitle={game.title}
      beforeClose={beforeClose}
      onClose={completion.onClose}
    >
      <GameCompletion {...completion} source={{ kind: 'game', id: game.id, round: game.round }}>
        {children}
        <TableGameWagerResult game={game} />
      </GameCompletion>
      <View style={[styles.sky, { height }]}>
        <CelebrationConfetti active={celebrate} burstKey={game.round} />
      </View>
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  sky: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'none' },
});
