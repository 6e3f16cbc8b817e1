import { StyleSheet, View } from 'react-native';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Button } from '@/ui/kit/Button';
import { GameWagerFields, type GameWagerFieldsProps } from './GameWagerFields';

type Props = GameWagerFieldsProps & {
  /** Of the game. */
  title: string;
  /** With an empty text for a game without a wager. */
  onStart: (wager: string) => void;
  onClose: () => void;
};

/** The step before a table game. */
export function GameWagerSetup({ title, onStart, onClose, ...fields }: Props) {
  const wager = fields.value.trim();
  return (
    <ActivitySheet
      standard
      visible
      full
      title={title}
      onClose={onClose}
      footer={
        <View style={styles.buttons}>
          <Button title="Начать игру" disabled={!wager} onPress={() => onStart(wager)} />
          <Button title="Играть без желания" variant="ghost" onPress={() => onStart('')} />
        </View>
      }
    >
      <GameWagerFields {...fields} />
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  buttons: { gap: 8 },
});
