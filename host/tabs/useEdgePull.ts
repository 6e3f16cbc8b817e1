import { useMemo } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useLatest } from '@/platform/running/useLatest';
import { isAtEdge, shouldStartEdgeSwipe } from './edgeSwipe';

type EdgePull = {
  enabled: boolean;
  edge: 'left' | 'right';
  /** The width of the view on which the gesture lies. */
  width: number;
  /** Called when a finger comes down at the edge, and when it is gone. `begin` follows only if the finger pulls. */
  touch?(down: boolean): void;
  begin(): void;
  /** Inwards is positive, from either edge. */
  move(inwards: number): void;
  /** @param speed inwards, in points a millisecond; undefined when the gesture was cancelled */
  end(inwards: number, dy: number, speed?: number): void;
};

/** A finger that comes down at an edge of the screen and pulls something along. */
export function useEdgePull({ enabled, edge, width, ...handlers }: EdgePull) {
  const latest = useLatest(() => handlers);
  const start = useSharedValue({ x: 0, y: 0, fromEdge: 0 });
  const travelled = useSharedValue({ inwards: 0, dy: 0 });
  const pulling = useSharedValue(false);

  return useMemo(() => {
    const side = edge === 'left' ? 1 : -1;
    const touch = (down: boolean) => latest().touch?.(down);
    const begin = () => latest().begin();
    const move = (inwards: number) => latest().move(inwards);
    const end = (inwards: number, dy: number, speed?: number) => latest().end(inwards, dy, speed);

    return Gesture.Pan()
      .enabled(enabled)
      .manualActivation(true)
      .onTouchesDown((event, gesture) => {
        const [finger] = event.allTouches;
        const fromEdge = finger ? (side > 0 ? finger.x : width - finger.x) : -1;
        // Fails at once if the finger came down too far from the edge, so that no other gesture waits for this one.
        if (pulling.get() || !finger || !isAtEdge(fromEdge)) gesture.fail();
        else {
          start.set({ x: finger.absoluteX, y: finger.absoluteY, fromEdge });
          scheduleOnRN(touch, true);
        }
      })
      .onTouchesMove((event, gesture) => {
        const [finger] = event.allTouches;
        if (!finger) return;
        const inwards = side * (finger.absoluteX - start.get().x);
        const dy = finger.absoluteY - start.get().y;
        travelled.set({ inwards, dy });
        if (pulling.get()) scheduleOnRN(move, inwards);
        else if (shouldStartEdgeSwipe(start.get().fromEdge, inwards, dy)) gesture.activate();
      })
      .onStart(() => {
        pulling.set(true);
        scheduleOnRN(begin);
      })
      .onFinalize((event, finished) => {
        scheduleOnRN(touch, false);
        if (!pulling.get()) return;
        pulling.set(false);
        const { inwards, dy } = travelled.get();
        scheduleOnRN(end, inwards, dy, finished ? (side * event.velocityX) / 1000 : undefined);
      });
  }, [enabled, edge, width, start, travelled, pulling, latest]);
}
