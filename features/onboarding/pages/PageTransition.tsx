import { createContext, type ReactNode, useContext, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, {
  cancelAnimation,
  interpolate,
  makeMutable,
  type SharedValue,
  useAnimatedStyle,
} from 'react-native-reanimated';
import { keyboard } from '@/platform/input/keyboard';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';
import { ACTIVITY_WIDTH, C } from '@/ui/tokens';
import { BrowserBackActive, useBrowserBack } from '@/ui/viewport/useBrowserBack';

/** Whether the page has stopped sliding and is the one in use. */
export const PagePresentationReady = createContext(true);

type Scene = { key: string; order: number; content: ReactNode };
type Slide = { from: Scene; backward: boolean; progress: SharedValue<number> };

type Props = {
  sceneKey: string;
  /** The page's place among the pages. Going to a page with a lower order slides backwards. */
  order: number;
  /** The `sceneKey` of a page from which every transition goes forward, whatever the order says. */
  forwardFrom?: string;
  children: ReactNode;
};

/** Shows one page. When `sceneKey` changes, the new page slides in or, on the way back, the old one slides away. */
export function PageTransition({ sceneKey, order, forwardFrom, children }: Props) {
  const reduced = useReducedMotion();
  const active = useContext(BrowserBackActive);
  const scene: Scene = { key: sceneKey, order, content: children };
  // The page that leaves goes on showing what it showed last.
  const last = useRef(scene);
  const [current, setCurrent] = useState(sceneKey);
  const [slide, setSlide] = useState<Slide | null>(null);
  if (current !== sceneKey) {
    const from = last.current;
    const backward = order < from.order && from.key !== forwardFrom;
    setCurrent(sceneKey);
    // Every slide gets a new animated value, so that its very first frame is drawn at the start position.
    setSlide(reduced ? null : { from, backward, progress: makeMutable(0) });
  } else if (slide && reduced) {
    setSlide(null);
  }

  useLayoutEffect(() => {
    if (last.current.key !== sceneKey) keyboard.dismiss();
    last.current = scene;
  });
  useLayoutEffect(() => {
    if (!slide) return;
    const { progress, backward } = slide;
    const forget = screenAnimation(progress, 1, backward ? 240 : 270, () => setSlide(null));
    return () => {
      forget();
      cancelAnimation(progress);
    };
  }, [slide]);
  useBrowserBack(slide !== null, stay, Number.POSITIVE_INFINITY);

  return (
    <View style={[styles.container, slide && styles.sliding]}>
      {(slide ? [slide.from, scene] : [scene]).map(({ key, content }) => {
        const leaves = key !== sceneKey;
        return (
          <SlidingScene key={key} slide={slide} leaves={leaves}>
            <BrowserBackActive value={active && !leaves}>
              <PagePresentationReady value={active && !slide}>{content}</PagePresentationReady>
            </BrowserBackActive>
          </SlidingScene>
        );
      })}
    </View>
  );
}

type SceneProps = { slide: Slide | null; leaves: boolean; children: ReactNode };

/** The page in front moves by its whole width, the one behind it by a fifth. */
function SlidingScene({ slide, leaves, children }: SceneProps) {
  const width = Math.min(useWindowDimensions().width, ACTIVITY_WIDTH);
  const inFront = slide?.backward === leaves;
  const away = inFront ? width : -0.2 * width;
  // The function for `useAnimatedStyle` must not use `slide`. Otherwise `useAnimatedStyle` would copy and freeze all of
  // `slide`, with the page that leaves.
  const progress = slide?.progress;
  const place = useAnimatedStyle(() => {
    const range = leaves ? [0, away] : [away, 0];
    return { transform: [{ translateX: interpolate(progress ? progress.get() : 1, [0, 1], range) }] };
  }, [progress, leaves, away]);
  return (
    <Animated.View aria-hidden={leaves || undefined} style={[styles.scene, inFront && styles.inFront, place]}>
      {children}
    </Animated.View>
  );
}

/** What the back key does while a page is sliding: nothing. */
const stay = () => {};

const styles = StyleSheet.create({
  container: { flex: 1, width: '100%', maxWidth: ACTIVITY_WIDTH, alignSelf: 'center' },
  sliding: { overflow: 'hidden', pointerEvents: 'none' },
  scene: { ...StyleSheet.absoluteFill, backgroundColor: C.paper },
  inFront: { zIndex: 1 },
});
