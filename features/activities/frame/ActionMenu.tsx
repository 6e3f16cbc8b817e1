/*
 * Draws a small menu over the whole screen and moves it in and out with one shared value,
 * `opened`, which runs between 0 and 1. Mounting starts the opening. A press on a row or on the
 * backdrop, the browser's back, the escape gesture of a screen reader and the handle's `dismiss`
 * go through `close`, which fades the menu out before it tells the parent to unmount it and runs
 * the action of the chosen row. The rows are drawn by `MenuRow`, and the first of them takes the
 * focus once the opening has ended.
 */
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { useFocusReturn } from '@/platform/input/focusReturn';
import { moveFocus, tabStop } from '@/platform/input/keyControl';
import { useLatest } from '@/platform/running/useLatest';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';
import { Pressable } from '@/ui/motion/Pressable';
import { C, GROWTH } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';

export type ActionMenuItem = {
  id: string;
  title: string;
  icon: IconName;
  /** Called once the menu has faded out and closed. */
  onPress: () => void;
  disabled?: boolean;
  destructive?: boolean;
};

/**
 * Lets the parent close the menu with its fade, where unmounting it would make it vanish at once.
 */
export type ActionMenuHandle = { dismiss: () => void };

type Props = {
  ref?: Ref<ActionMenuHandle>;
  items: readonly ActionMenuItem[];
  /** Called when the menu has faded out, so that the parent stops rendering it. */
  onClose: () => void;
  /**
   * The distance from the top of the layer to the panel. It also limits how tall the list of rows
   * may grow.
   */
  top: number;
  right?: number;
  label?: string;
};

/** A small menu under the button in a corner. It is open for as long as it is mounted. */
export function ActionMenu(props: Props) {
  const { ref, items, top, right = 16, label = 'Дополнительные действия' } = props;
  const window = useWindowDimensions();
  const reduced = useReducedMotion();
  const opened = useSharedValue(0);
  // A ref and not state, so that a second press before the next render already sees it. It is
  // never set back: a menu that has begun to close needs a new mount to open again.
  const closing = useRef(false);
  const [arrived, setArrived] = useState(false);
  // Stops the animation that was started last, so that a menu closed halfway through its opening
  // doesn't run both ways.
  const stopAnimation = useRef(() => {});
  const onClose = useLatest(props.onClose);

  const open = useLatest(() => {
    stopAnimation.current = screenAnimation(opened, 1, reduced ? 80 : 170, () => setArrived(true));
  });
  // The cleanup reads the ref when the menu unmounts, so it stops whichever animation is the
  // latest, the opening or the closing.
  useEffect(() => {
    open();
    return () => stopAnimation.current();
  }, [open]);

  // Only the first call counts, so a double tap on a row runs its action once. `onClose` comes
  // before `after`: in `ActivityFrame` the first clears the open layer and the second may open
  // another, which the opposite order would clear again.
  const close = (after?: () => void) => {
    if (closing.current) return;
    closing.current = true;
    stopAnimation.current();
    stopAnimation.current = screenAnimation(opened, 0, reduced ? 70 : 120, () => {
      onClose();
      after?.();
    });
  };
  const dismiss = () => close();
  useImperativeHandle(ref, () => ({ dismiss }));
  useBrowserBack(true, dismiss);
  useFocusReturn();

  // With `opened` at 0.5, `away` is 0.5 too: the menu is half opaque, 2.5 points above its place
  // and scaled to 0.985. With reduced motion `away` stays 0, so the menu only fades.
  const appearing = useAnimatedStyle(() => {
    const away = reduced ? 0 : 1 - opened.get();
    return { opacity: opened.get(), transform: [{ translateY: -5 * away }, { scale: 1 - 0.03 * away }] };
  });
  // The panel is 248 wide unless the window is too narrow: with `right` at 16, a window of 260
  // leaves it 228. The rows scroll in the height that remains below `top`, less 24, but get at
  // least 52, the height of one row.
  return (
    <View onAccessibilityEscape={dismiss} style={styles.layer}>
      <Pressable
        role="button"
        aria-label="Закрыть меню"
        {...tabStop(false)}
        onPress={dismiss}
        style={styles.backdrop}
      />
      <Animated.View
        style={[styles.place, { top, right, width: Math.min(248, window.width - right - 16) }, appearing]}
      >
        <GlassPanel tone="sheet" role="menu" aria-label={label} style={styles.panel}>
          <ScrollView bounces={false} style={{ maxHeight: Math.max(52, window.height - top - 24) }}>
            {items.map((item, place) => (
              <MenuRow
                key={item.id}
                item={item}
                takesFocus={arrived && place === 0}
                onPress={() => close(item.onPress)}
              />
            ))}
          </ScrollView>
        </GlassPanel>
      </Animated.View>
    </View>
  );
}

type RowProps = { item: ActionMenuItem; takesFocus: boolean; onPress: () => void };

/**
 * `onPress` is not the item's own callback but the menu's, which closes the menu first.
 */
function MenuRow({ item: { title, icon, disabled, destructive }, takesFocus, onPress }: RowProps) {
  const row = useRef<View>(null);
  const [hovered, setHovered] = useState(false);
  const [focused, setFocused] = useState(false);
  // Runs when `takesFocus` changes, so later renders don't pull the focus back to the first row
  // after somebody has moved on.
  useEffect(() => {
    if (takesFocus && row.current) moveFocus(row.current);
  }, [takesFocus]);
  const color = destructive ? C.red : C.ink;
  return (
    <Pressable
      ref={row}
      role="menuitem"
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      onHoverIn={() => setHovered(true)}
      onHoverOut={() => setHovered(false)}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={({ pressed }) => [
        styles.row,
        (hovered || focused) && styles.pointedAt,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <Icon name={icon} size={21} color={color} />
      <Txt size={15} color={color} maxFontSizeMultiplier={GROWTH.panel} style={styles.title}>
        {title}
      </Txt>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 90 },
  backdrop: { ...StyleSheet.absoluteFill, cursor: 'auto' },
  // In a browser, `GlassPanel` doesn't blur what lies behind it while it fades in. Without this background, the text of
  // the card behind the menu would show through the menu's rows.
  place: { position: 'absolute', borderRadius: 22, backgroundColor: C.cardRaised },
  panel: { borderRadius: 22, padding: 6 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 52,
    paddingHorizontal: 14,
    borderRadius: 16,
    outlineOffset: -2,
  },
  pointedAt: { backgroundColor: 'rgba(240,232,222,.07)' },
  pressed: { backgroundColor: 'rgba(240,232,222,.13)' },
  disabled: { opacity: 0.35 },
  title: { flex: 1 },
});
