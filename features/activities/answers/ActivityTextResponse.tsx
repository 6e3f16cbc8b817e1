import { StyleSheet, View } from 'react-native';
import { useAtHand } from '@/ui/activity/useAtHand';
import { SendButton } from '@/ui/kit/SendButton';
import { FIELD_HEIGHT, GrowingField } from './GrowingField';

type Props = {
  value: string;
  onChange: (value: string) => void;
  /** Gets the text as it was typed, untrimmed. Without it nothing can be sent. */
  onSubmit?: (value: string) => void;
  disabled?: boolean;
  allowEmptySubmit?: boolean;
  /** The return key begins a new line, and only the button sends. */
  newLines?: boolean;
  label?: string;
  placeholder?: string;
  submitLabel?: string;
};

/** A field that grows with the answer, and the button that sends it. */
export function ActivityTextResponse({
  value,
  onChange,
  onSubmit,
  disabled = false,
  allowEmptySubmit = false,
  newLines = false,
  label = 'Твой ответ',
  placeholder = 'Твой ответ…',
  submitLabel = 'Отправить ответ',
}: Props) {
  const atHand = useAtHand('keyboard');
  const sendable = (answer: string) =>
    !disabled && onSubmit !== undefined && (allowEmptySubmit || answer.trim() !== '');
  const send = (answer: string) => {
    if (sendable(answer)) onSubmit?.(answer);
  };
  const enabled = sendable(value);

  return (
    <View style={styles.row}>
      <View style={styles.well}>
        <GrowingField
          aria-label={label}
          placeholder={placeholder}
          value={value}
          onChangeText={onChange}
          editable={!disabled}
          onFocus={atHand.begin}
          onBlur={atHand.end}
          maxLength={3000}
          returnKeyType={newLines ? undefined : 'done'}
          submitBehavior={newLines ? 'newline' : 'blurAndSubmit'}
          blurOnSubmit={!newLines}
          onSubmitEditing={newLines ? undefined : (event) => send(event.nativeEvent.text ?? value)}
        />
      </View>
      <SendButton label={submitLabel} disabled={!enabled} onPress={() => send(value)} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 10, minHeight: FIELD_HEIGHT },
  well: { flex: 1, minWidth: 0 },
});
