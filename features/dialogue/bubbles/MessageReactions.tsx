/*
 * Shows a message's reactions as a wrapping row of badges, one for each group. The message is
 * grouped first, and the part that reads the store is mounted only if a group exists. A press
 * changes nothing locally: it dispatches an action to the store, and the badges are drawn from the
 * message passed in.
 */
import { StyleSheet, Text, View } from 'react-native';
import { authorName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import { haptic } from '@/platform/input/haptic';
import { chosenButton } from '@/platform/screen/chosenButton';
import { type GroupedReaction, groupedReactions } from '@/store/dialogue/reactions';
import { useApp } from '@/store/storeContext';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';

/** The emojis under a bubble. A press takes one's own back; the partner's are only shown. */
export function MessageReactions({ message }: { message: ChatMessage }) {
  const groups = groupedReactions(message);
  // `useApp` is called in `Badges`, so a message without reactions doesn't subscribe to the state.
  return groups.length > 0 ? <Badges message={message} groups={groups} /> : null;
}

function Badges({ message, groups }: { message: ChatMessage; groups: GroupedReaction[] }) {
  const { state, dispatch } = useApp();
  const reader = state.activePerson;
  return (
    <View style={styles.badges}>
      {groups.map(({ emoji, people }) => (
        <Pressable
          key={emoji}
          role="button"
          aria-label={`${people.includes(reader) ? 'Ты' : authorName(state, otherPerson(reader))}: ${emoji}`}
          {...chosenButton(people.includes(reader))}
          disabled={message.from !== otherPerson(reader)}
          onPress={() => {
            // Only badges on the partner's messages get here: `disabled` stops presses on the
            // reader's own messages and on those from 'system'.
            dispatch({ type: 'MESSAGE_REACT', id: message.id, emoji });
            haptic();
          }}
          style={styles.target}
        >
          <View style={[styles.badge, people.includes(reader) && styles.own]}>
            <Text allowFontScaling={false} style={styles.emoji}>
              {emoji}
            </Text>
          </View>
        </Pressable>
      ))}
    </View>
  );
}

/**
 * The margins cancel the extra touch area: 44 high less 11 twice takes 22, the badge's height. A
 * badge 26 wide sits 9 inside its 44 target, so the row's -9 brings it back to the edge.
 */
const styles = StyleSheet.create({
  badges: { flexDirection: 'row', flexWrap: 'wrap', flexShrink: 1, rowGap: 4, marginHorizontal: -9 },
  // A finger needs more room than the badge takes.
  target: { alignItems: 'center', justifyContent: 'center', minWidth: 44, height: 44, marginVertical: -11 },
  badge: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 26,
    height: 22,
    paddingHorizontal: 4,
    borderRadius: 11,
    borderWidth: 1,
    borderColor: 'rgba(240,232,222,.12)',
    backgroundColor: 'rgba(240,232,222,.035)',
  },
  own: { borderColor: 'rgba(240,232,222,.22)', backgroundColor: 'rgba(240,232,222,.07)' },
  emoji: {
    minWidth: 16,
    height: 16,
    color: C.ink,
    fontSize: 12,
    lineHeight: 16,
    textAlign: 'center',
    includeFontPadding: false,
  },
});
