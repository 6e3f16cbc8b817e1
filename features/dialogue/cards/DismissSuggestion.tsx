/*
 * Draws a small cross that dispatches SUGGESTION_DISMISS with the key it was given. A card that
 * checks the same key, as SuggestionCard does, then renders nothing.
 */
import { StyleSheet } from 'react-native';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

type Props = { suggestionKey: string; label?: string; iconSize?: number };

/** Takes a suggestion out of the dialogue for good, for this person only. */
export function DismissSuggestion({ suggestionKey, label = 'Скрыть предложение', iconSize = 16 }: Props) {
  const { dispatch } = useApp();
  return (
    <MotionPressable
      role="button"
      aria-label={label}
      hitSlop={8}
      onPress={(event) => {
        // Keeps the press from also reaching a pressable element around the button. The optional
        // call allows for a press without an event.
        event?.stopPropagation();
        dispatch({ type: 'SUGGESTION_DISMISS', key: suggestionKey });
      }}
      style={styles.control}
    >
      <Icon name="x" size={iconSize} color={C.muted} />
    </MotionPressable>
  );
}

/**
 * With the hitSlop of 8 on either side, the target is 28 + 8 + 8 = 44 points wide and high.
 */
const styles = StyleSheet.create({
  control: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderRadius: 14 },
});
