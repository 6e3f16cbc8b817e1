/*
 * Offers a list of values in a sheet, where one press both chooses and closes. The choice is
 * reported first, and the sheet then closes by itself and calls `onClose`. A short list lies
 * directly in the sheet, while one with `maxHeight` gets its own scroller with faded ends.
 */
import { useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { fadingEdges } from '@/ui/glass/fadingEdges';
import { Icon } from '@/ui/icons/Icon';
import { sheetRow, sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import type { Choice } from './eventForm';

type Props<Value> = {
  title: string;
  choices: readonly Choice<Value>[];
  /**
   * Undefined, or a value not among the choices, leaves every row unchecked.
   */
  current: Value | undefined;
  onChoose: (value: Value) => void;
  /** Called once the sheet has closed, also after a choice. The parent component then has to stop rendering it. */
  onClose: () => void;
  /** For a long list, which then scrolls within this height. */
  maxHeight?: number;
};

/**
 * Also the padding above and below a long list, so that its first and last rows can be scrolled
 * clear of the fade.
 */
const FADE = 16;
const ends = fadingEdges(FADE, 'both');

/**
 * The values serve as React keys, so they have to be strings or numbers and differ from one
 * another.
 */
export function ChoiceSheet<Value extends string | number>(props: Props<Value>) {
  const { title, choices, current, onChoose, onClose, maxHeight } = props;
  const sheet = useRef<SheetCloseHandle>(null);
  const list = useRef<ScrollView>(null);
  const rows = choices.map((choice) => (
    <MotionPressable
      key={choice.value}
      role="radio"
      aria-label={choice.title}
      aria-checked={choice.value === current}
      onPress={() => {
        // Chosen before closing, so the parent has the new value while the sheet is still on its
        // way out.
        onChoose(choice.value);
        sheet.current?.dismiss();
      }}
      style={({ pressed }) => [sheetRow, pressed && styles.pressed]}
    >
      <Txt size={16} weight={choice.value === current ? 'semi' : 'regular'} style={styles.title}>
        {choice.title}
      </Txt>
      {choice.value === current && <Icon name="check" color={C.sageDark} />}
    </MotionPressable>
  ));
  // The list opens with the current value in the middle.
  const showCurrent = (height: number) => {
    const index = choices.findIndex(({ value }) => value === current);
    // Takes the rows as equally high. With 31 rows in a height of 1582, each is (1582 - 32) / 31 =
    // 50. Index 14 has its middle at 16 + 14.5 * 50 = 741, and with a `maxHeight` of 340 the list
    // scrolls to 741 - 170 = 571. A missing value has index -1, which ends up at 0, the top.
    const middle = FADE + ((index + 0.5) * (height - 2 * FADE)) / choices.length;
    list.current?.scrollTo({ y: Math.max(0, middle - (maxHeight ?? 0) / 2), animated: false });
  };
  // The sheet scrolls its content just when the list has no scroller of its own, which avoids one
  // inside the other.
  return (
    <Sheet visible title={title} scroll={!maxHeight} closeHandle={sheet} onClose={onClose}>
      <View role="radiogroup" aria-label={title} style={styles.group}>
        {maxHeight ? (
          <ScrollView
            {...ends}
            ref={list}
            onContentSizeChange={(_, height) => showCurrent(height)}
            contentContainerStyle={styles.list}
            style={[ends.style, { maxHeight }]}
          >
            {rows}
          </ScrollView>
        ) : (
          rows
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  group: { ...sheetRows, flexShrink: 1 },
  list: { paddingVertical: FADE },
  pressed: { backgroundColor: C.cardRaised },
  title: { flex: 1 },
});
