import { type ReactNode, useContext } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { outOfReach } from '@/platform/input/keyControl';
import { NavigationScene } from '@/ui/motion/NavigationScene';
import type { ModalMotion } from '@/ui/motion/useModalMotion';
import { SheetWindow } from '@/ui/sheet/SheetWindow';
import { ACTIVITY_WIDTH, C } from '@/ui/tokens';
import { useBlockingPresentation } from '@/ui/viewport/presentationGate';
import { BrowserBackActive, BrowserBackDepth, useBrowserBack } from '@/ui/viewport/useBrowserBack';

type Props = {
  motion: ModalMotion;
  /** The frame with the cards. */
  children: ReactNode;
  /** What opens over the cards, such as the intro and the list of collections. */
  layers: ReactNode;
  /** One of the `layers` covers the whole window: touches, the back key and screen readers don't reach the cards. */
  covered: boolean;
  requestClose: () => void;
  onClose: () => void;
};

/** The window of the browser, which rises from below and stays as narrow as a phone. */
export function BrowserWindow({ motion, children, layers, covered, requestClose, onClose }: Props) {
  const { progress, closing, enter } = motion;
  const { height } = useWindowDimensions();
  useBlockingPresentation(true);
  // One layer deeper than whatever lies below, such as a sheet, so that the back key reaches the browser first.
  useBrowserBack(true, requestClose, useContext(BrowserBackDepth) + 1);
  const darkened = useAnimatedStyle(() => ({ opacity: progress.get() }));
  const risen = useAnimatedStyle(() => ({ transform: [{ translateY: (1 - progress.get()) * height }] }));
  return (
    <SheetWindow
      embedded={false}
      upright
      resize={false}
      ownFrame={false}
      onShow={enter}
      requestClose={requestClose}
      onPutAway={() => {
        motion.hurry();
        onClose();
      }}
    >
      <Animated.View style={[styles.behind, darkened]} />
      <Animated.View
        testID="activity-screen-surface"
        style={[styles.surface, closing && styles.untouched, risen]}
      >
        <View {...outOfReach(covered)} style={[styles.filling, covered && styles.untouched]}>
          <BrowserBackActive value={!covered}>
            <NavigationScene testID="activity-scene" style={styles.filling}>
              {children}
            </NavigationScene>
          </BrowserBackActive>
        </View>
        {layers}
      </Animated.View>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  behind: { ...StyleSheet.absoluteFill, pointerEvents: 'none', backgroundColor: C.paper },
  surface: {
    flex: 1,
    alignSelf: 'center',
    width: '100%',
    maxWidth: ACTIVITY_WIDTH,
    overflow: 'hidden',
    backgroundColor: C.paper,
  },
  filling: { flex: 1 },
  untouched: { pointerEvents: 'none' },
});
