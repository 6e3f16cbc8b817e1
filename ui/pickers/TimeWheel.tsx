import { memo, useEffect, useRef, useState } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import Animated, {
  interpolate,
  type SharedValue,
  useAnimatedRef,
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { clamp, twoDigits } from '@/domain/base/numbers';
import { chooseByNotches, chosenByArrows, tabStop } from '@/platform/input/keyControl';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { C, GROWTH } from '@/ui/tokens';
import { steppedByReader, useHandTurn } from './useHandTurn';

const ROW = 42;
const WINDOW = 5 * ROW;
const MARGIN = (WINDOW - ROW) / 2;

type Props = {
  /** The number of values. They begin at 0. */
  count: number;
  initial: number;
  label: string;
  onChange: (value: number) => void;
};

/** A wheel of numbers: the one in the middle is chosen. */
export function TimeWheel({ count, initial, label, onChange }: Props) {
  const [selected, setSelected] = useState(initial);
  const placed = useRef(false);
  const list = useAnimatedRef<Animated.ScrollView>();
  const offset = useSharedValue(initial * ROW);

  const choose = (value: number) => {
    setSelected(value);
    onChange(value);
  };
  const { hold, release, scrolls } = useHandTurn();
  const scrolled = (y: number) => {
    if (scrolls()) choose(clamp(Math.round(y / ROW), 0, count - 1));
  };
  const dragged = (y: number) => {
    release();
    scrolled(y);
  };
  const onScroll = useAnimatedScrollHandler({
    onScroll(event) {
      offset.set(event.contentOffset.y);
      scheduleOnRN(scrolled, event.contentOffset.y);
    },
    onBeginDrag: () => scheduleOnRN(hold),
    onEndDrag: (event) => scheduleOnRN(dragged, event.contentOffset.y),
  });
  const jumpTo = (value: number) => list.current?.scrollTo({ y: value * ROW, animated: false });
  const press = (value: number) => {
    choose(value);
    jumpTo(value);
  };
  useEffect(() => (list.current ? chooseByNotches(list.current, release) : undefined), [list, release]);

  return (
    <View style={styles.wheel}>
      <Txt size={12} color={C.muted} style={styles.label}>
        {label}
      </Txt>
      <View style={styles.window}>
        <View style={styles.band} />
        <Animated.ScrollView
          ref={list}
          role="radiogroup"
          aria-label={label}
          {...chosenByArrows}
          nestedScrollEnabled
          showsVerticalScrollIndicator={false}
          bounces={false}
          overScrollMode="never"
          snapToInterval={ROW}
          decelerationRate="fast"
          scrollEventThrottle={16}
          onScroll={onScroll}
          onTouchStart={hold}
          onTouchEnd={release}
          onTouchCancel={release}
          onContentSizeChange={() => {
            if (placed.current) return;
            placed.current = true;
            jumpTo(initial);
          }}
          style={snapping.list}
          contentContainerStyle={styles.rows}
        >
          {Array.from({ length: count }, (_, value) => (
            <WheelRow
              // biome-ignore lint/suspicious/noArrayIndexKey: the index is the number that the row shows
              key={value}
              value={value}
              label={`${label} ${twoDigits(value)}`}
              checked={value === selected}
              offset={offset}
              onPress={() => press(value)}
              onStep={(by) => press(clamp(value + by, 0, count - 1))}
            />
          ))}
        </Animated.ScrollView>
      </View>
    </View>
  );
}

type RowProps = {
  value: number;
  label: string;
  checked: boolean;
  offset: SharedValue<number>;
  onPress: () => void;
  onStep: (by: 1 | -1) => void;
};

const WheelRow = memo(
  function WheelRow({ value, label, checked, offset, onPress, onStep }: RowProps) {
    const reduced = useReducedMotion();
    const look = useAnimatedStyle(() => {
      const distance = Math.min(1, Math.abs(offset.get() / ROW - value));
      return {
        opacity: interpolate(distance, [0, 1], [1, 0.45]),
        transform: [{ scale: reduced ? 1 : interpolate(distance, [0, 1], [1, 0.89]) }],
      };
    });
    return (
      <MotionPressable
        role="radio"
        aria-label={label}
        aria-checked={checked}
        // The Tab key stops only once in the whole wheel, at the chosen row. From there the arrow keys turn it.
        {...tabStop(checked)}
        {...(checked && steppedByReader(onStep))}
        onPress={onPress}
        style={snapping.row}
      >
        <Animated.View style={look}>
          <Txt size={22} weight="medium" maxFontSizeMultiplier={GROWTH.panel}>
            {twoDigits(value)}
          </Txt>
        </Animated.View>
      </MotionPressable>
    );
  },
  // `onPress` and `onStep` aren't compared: they are new in every render, but do the same.
  (before, after) => before.checked === after.checked && before.label === after.label,
);

const styles = StyleSheet.create({
  wheel: { flex: 1 },
  label: { marginBottom: 8, textAlign: 'center' },
  window: { height: WINDOW, overflow: 'hidden' },
  band: {
    position: 'absolute',
    top: MARGIN,
    left: 0,
    right: 0,
    height: ROW,
    borderRadius: 12,
    backgroundColor: C.orangeLight,
    pointerEvents: 'none',
  },
  rows: { paddingVertical: MARGIN },
});

/** Scroll snapping for browsers, which know it only as CSS. */
const snapping = {
  list: { scrollSnapType: 'y mandatory' } as ViewStyle,
  row: {
    height: ROW,
    alignItems: 'center',
    justifyContent: 'center',
    scrollSnapAlign: 'center',
    borderRadius: 12,
    outlineOffset: -2,
    userSelect: 'none',
  } as ViewStyle,
};
