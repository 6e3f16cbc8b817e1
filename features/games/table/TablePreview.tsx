/*
 * Shows the rules of one game and turns a press on a play button into a `DeviceMode` for
 * `onChoose`. It keeps no state and dispatches nothing: the caller decides whether the press leads
 * to a consent sheet, a wager or a game that is already open. Texts come from `activityInfo` and
 * `gameRules`, while `tableGameList` decides whether two devices are offered.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { activityInfo } from '@/domain/activities/activityInfo';
import type { DeviceMode, TableGameId } from '@/domain/records/games';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { GamePreviewCard } from '@/features/games/common/GamePreviewCard';
import { gameRules } from '@/features/games/texts/gameRules';
import { tableGameList } from '@/store/games/tableGameList';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  id: TableGameId;
  browsing?: CardNavigation;
  onChoose: (mode: DeviceMode) => void;
  onClose: () => void;
  /** The sheets that are open above the rules. */
  children: ReactNode;
};

/** The rules of a game, and the ways to play it. */
export function TablePreview({ id, browsing, onChoose, onClose, children }: Props) {
  // `practice` also stands in for a `previewDescription` that is null or undefined; an empty one
  // would be kept. `tier` only marks the card as adult. The consent check in `TableGameScreen`
  // reads the `adult` flag of `tableGameList` instead, so a change to one doesn't move the other.
  const { title, previewDescription, practice, minutes, tier } = activityInfo(id);
  // The one-device button is drawn for every id, without a look at `modes`; only the two-device
  // button depends on that list.
  return (
    <ActivitySheet
      navigation={browsing}
      headerTitle={title}
      materialTitle={title}
      materialText={practice}
      favorite={{ kind: 'game', id }}
      onClose={onClose}
    >
      <GamePreviewCard
        rules={gameRules(id)}
        title={title}
        description={previewDescription ?? practice}
        minutes={minutes}
        adult={tier !== 'classic'}
      />
      <ActivityActions fullWidth>
        <View style={styles.buttons}>
          {id === 'wish-cards-dark-1' ? (
            <>
              <Txt size={13} color={C.muted} style={styles.centred}>
                Игра с одного устройства, по очереди
              </Txt>
              <Button title="Играть" onPress={() => onChoose('one-device')} />
            </>
          ) : (
            <Button
              title="Играть на одном устройстве"
              icon="smartphone"
              onPress={() => onChoose('one-device')}
            />
          )}
          {tableGameList[id].modes.includes('two-devices') && (
            <Button
              title="Играть с двух устройств"
              icon="users"
              variant="secondary"
              onPress={() => onChoose('two-devices')}
            />
          )}
        </View>
      </ActivityActions>
      {children}
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  buttons: { gap: 10 },
  centred: { textAlign: 'center' },
});
