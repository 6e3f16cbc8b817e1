import { type Ref, useContext, useRef } from 'react';
import { StyleSheet, TextInput, type TextInputProps, type TextStyle } from 'react-native';
import { LONGEST_TEXT } from '@/domain/base/common';
import { fieldPadding } from '@/platform/input/fieldPadding';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { glassEdge } from '@/ui/glass/glassTones';
import { NoticeContext, NoticeDepth } from '@/ui/notices/noticeContext';
import { C, CONTROL, text } from '@/ui/tokens';
import { useFontScaleKey } from './FontScaleProvider';

export const inputStyle: TextStyle = {
  ...text(14),
  ...glassEdge,
  backgroundColor: 'rgba(240,232,222,.065)',
  borderRadius: CONTROL.radius,
  minHeight: CONTROL.height,
  lineHeight: CONTROL.lineHeight,
  paddingHorizontal: 16,
  paddingVertical: CONTROL.paddingVertical,
  includeFontPadding: false,
};

/** `inputStyle` for a field with several lines. A screen may give it another `minHeight`. */
export const areaStyle: TextStyle = { ...inputStyle, minHeight: 104, textAlignVertical: 'top' };

/** A text field. Style it with `inputStyle` or `areaStyle`. */
export function GlassInput({
  style,
  maxLength = LONGEST_TEXT,
  onChangeText,
  ...rest
}: TextInputProps & { ref?: Ref<TextInput> }) {
  const notices = useContext(NoticeContext)?.queue;
  const inWindow = useContext(NoticeDepth) > 0;
  const typed = useRef(false);
  useUnfinished(() => inWindow && typed.current && Boolean(rest.value));
  /** Tells people when a text that they paste is cut off. Otherwise they would believe that all of it is there. */
  const change = (written: string) => {
    typed.current = true;
    const pasted = written.length - (rest.value?.length ?? 0) > 1;
    if (pasted && written.length === maxLength) {
      notices?.push(`Текст не поместился целиком: здесь до ${maxLength.toLocaleString('ru-RU')} символов.`);
    }
    onChangeText?.(written);
  };
  const { backgroundColor, paddingVertical } = StyleSheet.flatten(style) ?? {};
  const filled = backgroundColor && backgroundColor !== 'transparent';
  return (
    <TextInput
      key={useFontScaleKey()}
      selectionColor={C.orange}
      placeholderTextColor={C.muted}
      underlineColorAndroid="transparent"
      {...rest}
      maxLength={maxLength}
      onChangeText={change}
      style={[
        styles.field,
        style,
        filled && styles.filled,
        rest.multiline && typeof paddingVertical === 'number' && fieldPadding(paddingVertical),
      ]}
    />
  );
}

const styles = StyleSheet.create({
  // No focus ring in browsers, since the caret shows where one writes. They ignore a width of 0 if no style is set.
  field: { outlineStyle: 'solid', outlineWidth: 0 },
  filled: { backgroundColor: '#332D34', borderWidth: 0 },
});
