import { memo, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  type ViewStyle,
} from 'react-native';
import { clamp } from '@/domain/base/numbers';
import { chooseByNotches, chosenByArrows, tabStop } from '@/platform/input/keyControl';
import { useLatest } from '@/platform/running/useLatest';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { Pressable } from '@/ui/motion/Pressable';
import { REST, steppedByReader, useHandTurn } from '@/ui/pickers/useHandTurn';
import { C, GROWTH } from '@/ui/tokens';

export const WHEEL_ROW = 46;
export const WHEEL_HEIGHT = 5 * WHEEL_ROW;

export type WheelHandle = {
  /** Stops the wheel for good, and answers which row is in the middle. */
  stop: () => number;
};

type Props = {
  ref?: Ref<WheelHandle>;
  values: readonly string[];
  index: number;
  onChange: (index: number) => void;
  label: string;
  size?: number;
};

type Scrolled = NativeSyntheticEvent<NativeScrollEvent>;

/** A list that always comes to rest with one of its rows in the middle. */
export function Wheel({ ref, values, index, onChange, label, size }: Props) {
  const reduced = useReducedMotion();
  const list = useRef<ScrollView>(null);
  const turn = useHandTurn();
  /** The scroll position that the last turn of the wheel has reached. */
  const offset = useRef(index * WHEEL_ROW);
  const held = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The row in the middle, also while the wheel turns. */
  const [middle, setMiddle] = useState(index);
  const nearest = () => Math.min(values.length - 1, Math.max(0, Math.round(offset.current / WHEEL_ROW)));

  const scrollTo = (row: number, animated: boolean) => {
    list.current?.scrollTo({ y: row * WHEEL_ROW, animated });
  };
  const rest = () => clearTimeout(timer.current);
  const settle = () => {
    rest();
    if (held.current) return;
    const row = nearest();
    scrollTo(row, !reduced);
    if (row !== index) onChange(row);
  };
  // The timer has to call the newest `settle`, with the props of the moment in which it fires.
  const settleLatest = useLatest(settle);
  const wait = () => {
    rest();
    if (!held.current) timer.current = setTimeout(settleLatest, REST);
  };
  /** Notes how far the list has scrolled. False if that wasn't the person turning the wheel. */
  const moved = ({ nativeEvent }: Scrolled) => {
    if (!turn.scrolls()) return false;
    offset.current = nativeEvent.contentOffset.y;
    setMiddle(nearest());
    return true;
  };
  const hold = () => {
    held.current = true;
    turn.hold();
    rest();
  };
  const release = () => {
    held.current = false;
    turn.release();
    wait();
  };
  const choose = (row: number) => {
    rest();
    offset.current = row * WHEEL_ROW;
    onChange(row);
    scrollTo(row, !reduced);
  };
  const press = useLatest(choose);
  const stop = () => {
    hold();
    scrollTo(nearest(), false);
    return nearest();
  };
  useImperativeHandle(ref, () => ({ stop }));

  // The wheel begins at the chosen row: on a phone by `contentOffset`, in a browser by a scroll before the first paint.
  const [first] = useState({ x: 0, y: index * WHEEL_ROW });
  useLayoutEffect(() => list.current?.scrollTo({ y: first.y, animated: false }), [first]);
  // Scrolls to the chosen row when that row, or the number of rows, has changed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after other changes it would undo a turn by hand
  useEffect(() => {
    if (nearest() !== index) {
      offset.current = index * WHEEL_ROW;
      scrollTo(index, false);
    }
    setMiddle(index);
  }, [index, values.length]);
  // A browser may send one more scroll event after the wheel has been unmounted. The wheel would then report row 0 as
  // chosen. While `held` is true, it reports nothing.
  useLayoutEffect(() => {
    held.current = false;
    return () => {
      held.current = true;
      clearTimeout(timer.current);
    };
  }, []);
  useEffect(() => (list.current ? chooseByNotches(list.current, turn.release) : undefined), [turn]);

  return (
    <ScrollView
      ref={list}
      role="radiogroup"
      aria-label={label}
      {...chosenByArrows}
      nestedScrollEnabled
      showsVerticalScrollIndicator={false}
      overScrollMode="never"
      snapToInterval={WHEEL_ROW}
      decelerationRate="fast"
      scrollEventThrottle={16}
      contentOffset={first}
      onLayout={() => scrollTo(index, false)}
      onScroll={(event) => {
        if (moved(event)) wait();
      }}
      onTouchStart={hold}
      onTouchEnd={release}
      onTouchCancel={release}
      onScrollBeginDrag={hold}
      onScrollEndDrag={(event) => {
        // The phone may have reported the end of the touch while the finger still rested on the wheel. Without `hold`,
        // `moved` would then take this movement for one that the person hasn't made.
        turn.hold();
        moved(event);
        release();
      }}
      onMomentumScrollBegin={rest}
      onMomentumScrollEnd={(event) => {
        if (moved(event)) settle();
      }}
      style={snapping.list}
      contentContainerStyle={styles.rows}
    >
      {values.map((value, row) => (
        <WheelRow
          key={value}
          row={row}
          value={value}
          label={`${label}: ${value}`}
          size={size}
          checked={row === index}
          inMiddle={row === middle}
          last={values.length - 1}
          onPress={press}
        />
      ))}
    </ScrollView>
  );
}

type RowProps = {
  row: number;
  value: string;
  label: string;
  size?: number;
  checked: boolean;
  inMiddle: boolean;
  last: number;
  onPress: (row: number) => void;
};

const WheelRow = memo(function WheelRow(props: RowProps) {
  const { row, value, label, size, checked, inMiddle, last, onPress } = props;
  return (
    <Pressable
      role="radio"
      aria-label={label}
      aria-checked={checked}
      // The Tab key stops only at the chosen row. From there the arrow keys turn the wheel.
      {...tabStop(checked)}
      {...(checked && steppedByReader((by) => onPress(clamp(row + by, 0, last))))}
      onPress={() => onPress(row)}
      style={snapping.row}
    >
      <Txt
        size={size}
        weight="medium"
        color={inMiddle ? '#FFFFFF' : C.muted}
        maxFontSizeMultiplier={GROWTH.panel}
        lines={1}
      >
        {value}
      </Txt>
    </Pressable>
  );
});

const styles = StyleSheet.create({ rows: { paddingVertical: 2 * WHEEL_ROW } });

/** Makes the wheel stop at a row in browsers, which know scroll snapping only as CSS. */
const snapping = {
  list: { height: WHEEL_HEIGHT, scrollSnapType: 'y mandatory' } as ViewStyle,
  row: {
    height: WHEEL_ROW,
    alignItems: 'center',
    justifyContent: 'center',
    scrollSnapAlign: 'center',
    borderRadius: 14,
    outlineOffset: -2,
    userSelect: 'none',
  } as ViewStyle,
};
