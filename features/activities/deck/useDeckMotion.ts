import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { cancelAnimation, type SharedValue, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { keyboard } from '@/platform/input/keyboard';
import { dropPress } from '@/platform/input/sheetTouches';
import { useLatest } from '@/platform/running/useLatest';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { fullTravel } from './cardMotion';
import { paperSpring } from './cardSprings';
import type { CardDirection } from './cardSwipe';
import {
  committedSide,
  type DeckRules,
  followFinger,
  grabOffset,
  hasCard,
  lateSide,
  leaveTarget,
  type Side,
  TAP_SLOP,
} from './deckDrag';
import { lateSwipes } from './lateSwipes';

/** Plays the move of a swipe from a button. */
export type DeckCommands = { go: (direction: CardDirection) => void };

/** What all layers of a deck take their poses from. */
export type DeckMotion = {
  x: SharedValue<number>;
  y: SharedValue<number>;
  width: SharedValue<number>;
  /** The neighbour that is being revealed. */
  rear: SharedValue<Side>;
};

type Options = {
  active: boolean;
  swipeEnabled: boolean;
  contentKey?: string;
  commands?: Ref<DeckCommands>;
  onDragStart?: () => void;
  onDragEnd?: () => void;
  onNavigate?: (direction: CardDirection) => void;
};

const LEAVE_DURATION = 190;

/** Dragging, throwing and fetching cards. While a finger moves, all of it stays on the animation thread. */
export function useDeckMotion(rules: DeckRules, options: Options) {
  const { active, swipeEnabled, contentKey, commands, onDragStart, onDragEnd, onNavigate } = options;
  const reduced = useReducedMotion();
  const duration = reduced ? 0 : LEAVE_DURATION;

  const x = useSharedValue(0);
  const y = useSharedValue(0);
  const width = useSharedValue(340);
  const rear = useSharedValue<Side>(0);
  const dragMode = useSharedValue<Side>(0);
  /** From the start of a move until the host shows other content, and while it shows another deck. */
  const leaving = useSharedValue(false);
  /** Counts the contents shown: a move reports only to the one on which it began. */
  const epochCounter = useRef(0);
  const epoch = useSharedValue(0);
  /** Counts the springs back, so that an overtaken one doesn't hide the neighbour of a new drag. */
  const settleToken = useSharedValue(0);
  const settleCount = useSharedValue(0);
  const origin = useSharedValue({ x: 0, y: 0 });
  const grab = useSharedValue({ x: 0, y: 0 });
  const beyondTap = useSharedValue(false);
  /** The finger has come down on a card that was leaving, and means the one that follows. */
  const late = useSharedValue(false);
  /** The card has left, but stays until such a finger is lifted: on a phone it would lose its hold. */
  const awaitsFinger = useSharedValue(false);

  const nextEpoch = useLatest(() => {
    epochCounter.current += 1;
    epoch.set(epochCounter.current);
  });
  const endDrag = useLatest(() => onDragEnd?.());
  const reset = useLatest(() => {
    endDrag();
    nextEpoch();
    settleToken.set(settleToken.get() + 1);
    x.set(0);
    y.set(0);
    rear.set(0);
    dragMode.set(0);
    leaving.set(!active);
    awaitsFinger.set(false);
    if (active) late.set(false);
  });

  const beginDrag = useLatest(() => {
    onDragStart?.();
    keyboard.dismiss();
  });
  const dismissKeyboard = useLatest(keyboard.dismiss);
  const complete = useLatest((side: Side, token: number) => {
    if (token !== epochCounter.current) return;
    if (active && side !== 0 && hasCard(rules, side)) onNavigate?.(side);
    // The neighbour has gone meanwhile, and no other content will come: the card has to return by itself.
    else reset();
  });

  const report = () => {
    'worklet';
    scheduleOnRN(complete, rear.get(), epoch.get());
  };
  const arrived = (finished?: boolean) => {
    'worklet';
    if (!finished) return;
    if (late.get()) awaitsFinger.set(true);
    else report();
  };

  const leave = useLatest((direction: CardDirection) => {
    settleToken.set(settleToken.get() + 1);
    leaving.set(true);
    rear.set(direction);
    lateSwipes.turnFrom();
    beginDrag();
    x.set(withTiming(-direction * fullTravel(width.get()), timed(duration), arrived));
  });
  const go = useLatest((direction: CardDirection) => {
    if (!leaving.get() && active && hasCard(rules, direction)) leave(direction);
  });
  useImperativeHandle(commands, () => ({ go }), [go]);

  const follow = useLatest((side: CardDirection) => {
    if (swipeEnabled && !rules.dragOnly && hasCard(rules, side)) leave(side);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: other content, or a lock, puts the deck to rest
  useLayoutEffect(() => {
    reset();
    if (active) lateSwipes.turnTo(follow);
    return nextEpoch;
  }, [contentKey, active, reset, follow, nextEpoch]);

  const wayOf = (absoluteX: number, absoluteY: number) => {
    'worklet';
    return { x: absoluteX - origin.get().x + grab.get().x, y: absoluteY - origin.get().y + grab.get().y };
  };
  const springBack = () => {
    'worklet';
    const token = settleToken.get() + 1;
    settleToken.set(token);
    settleCount.set(0);
    scheduleOnRN(endDrag);
    const settled = (finished?: boolean) => {
      'worklet';
      if (!finished || settleToken.get() !== token) return;
      settleCount.set(settleCount.get() + 1);
      if (settleCount.get() === 2) rear.set(0);
    };
    x.set(paperSpring(0, reduced, settled));
    y.set(paperSpring(0, reduced, settled));
  };

  const pan = (
    rules.scrollable
      ? Gesture.Pan().activeOffsetX([-12, 12]).failOffsetY([-12, 12])
      : // Before that it is a tap, of which a trembling finger makes a small drag.
        Gesture.Pan().minDistance(TAP_SLOP)
  )
    .withTestId('activity-deck-pan')
    // Also while another deck has just taken its place: the finger may still be on this one.
    .enabled(swipeEnabled)
    .maxPointers(1)
    .onBegin((event) => {
      'worklet';
      late.set(leaving.get());
      origin.set({ x: event.absoluteX, y: event.absoluteY });
      grab.set({ x: 0, y: 0 });
      beyondTap.set(false);
      if (leaving.get()) return;
      const displaced = Math.abs(x.get()) + Math.abs(y.get()) > 1;
      dragMode.set(rules.stacked && displaced ? rear.get() : 0);
    })
    .onStart(() => {
      'worklet';
      if (leaving.get() || late.get()) return;
      settleToken.set(settleToken.get() + 1);
      cancelAnimation(x);
      cancelAnimation(y);
      grab.set(grabOffset(rules, dragMode.get(), x.get(), y.get()));
      scheduleOnRN(beginDrag);
    })
    .onUpdate((event) => {
      'worklet';
      if (leaving.get() || late.get()) return;
      const way = wayOf(event.absoluteX, event.absoluteY);
      const drag = followFinger(rules, dragMode.get(), rear.get(), way.x, way.y);
      dragMode.set(drag.mode);
      rear.set(drag.rear);
      x.set(drag.x);
      y.set(drag.y);
      if (!beyondTap.get() && Math.hypot(way.x, way.y) > TAP_SLOP) {
        // A link or a button by which the card was taken moves along under the mouse.
        beyondTap.set(true);
        scheduleOnRN(dropPress);
      }
    })
    .onEnd((event, ended) => {
      'worklet';
      const way = wayOf(event.absoluteX, event.absoluteY);
      if (late.get()) scheduleOnRN(lateSwipes.add, lateSide(rules, way.x, way.y, width.get(), ended));
      if (late.get() || leaving.get()) return;
      const side = ended ? committedSide(rules, dragMode.get(), way.x, way.y, width.get()) : 0;
      if (side === 0) {
        springBack();
        return;
      }
      leaving.set(true);
      rear.set(side);
      scheduleOnRN(lateSwipes.turnFrom);
      const speed = { x: event.velocityX / 1000, y: event.velocityY / 1000 };
      const target = leaveTarget(rules, side, way, speed, width.get());
      // An animation to where a value already is ends at once, so the axis with the longer way reports.
      const sideways = Math.abs(target.x - x.get()) > Math.abs(target.y - y.get());
      x.set(withTiming(target.x, timed(duration), sideways ? arrived : undefined));
      y.set(withTiming(target.y, timed(duration), sideways ? undefined : arrived));
    })
    .onFinalize(() => {
      'worklet';
      late.set(false);
      if (!awaitsFinger.get()) return;
      awaitsFinger.set(false);
      report();
    });

  const tap = Gesture.Tap()
    .enabled(active)
    .maxDistance(TAP_SLOP)
    .onEnd((_event, tapped) => {
      'worklet';
      if (tapped) scheduleOnRN(dismissKeyboard);
    });

  const motion: DeckMotion = { x, y, width, rear };
  return { motion, gesture: Gesture.Simultaneous(pan, tap) };
}
