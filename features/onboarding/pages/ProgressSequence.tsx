/*
 * Keeps one progress header in place while the onboarding steps fade beneath it. `useAuthStage`
 * gives the step to draw, and both the page and the progress bar follow that step, so they change
 * together. Through `OnboardingFrameContext` each page learns the header's height and registers
 * what going back means for it. The shared arrow and the browser's back then call the registered
 * function.
 */
import { type ReactNode, useCallback, useContext, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { type OnboardingStep, onboardingProgress } from '@/features/onboarding/contract/steps';
import { readFirst } from '@/ui/viewport/readFirst';
import { BrowserBackActive, useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { OnboardingProgressHeader } from './OnboardingProgressHeader';
import { OnboardingFrameContext } from './onboardingFrameContext';
import { registrationTopPadding } from './RegistrationFrame';
import { useAuthStage } from './useAuthStage';

type Props = { step: OnboardingStep; render: (step: OnboardingStep) => ReactNode };

/** Steps under one progress bar: only what is below it changes. */
export function ProgressSequence({ step, render }: Props) {
  const insets = useSafeAreaInsets();
  const active = useContext(BrowserBackActive);
  // The birthday page appears at once: its wheels take long to draw, and would fade in half drawn.
  const { shown, changing, opacity } = useAuthStage(step, false, step === 'birthday');
  // The opacity is read inside the animated style, so the fade runs without rendering the pages
  // again.
  const fading = useAnimatedStyle(() => ({ opacity: opacity.get() }));

  const top = registrationTopPadding(insets.top, 16);
  // A first guess until `onLayout` measures the header: 44 is the smallest height of its row. With
  // a top inset of 59 it is 59 + 44 = 103, and with no inset 16 + 44 = 60.
  const [height, setHeight] = useState(top + 44);
  // The back function of the page shown. It is a ref because only `goBack` reads it, at the moment
  // of the press, so a change needs no render.
  const handler = useRef<(() => void) | null>(null);
  const registerBack = useCallback((next: () => void) => {
    handler.current = next;
    return () => {
      // Clears only its own registration. If another page has registered in the meantime, a late
      // cleanup must not remove that page's function.
      if (handler.current === next) handler.current = null;
    };
  }, []);
  // Memoised so that the pages reading this context render again for it only when the height
  // changes, not on every render here.
  const frame = useMemo(() => ({ height, registerBack }), [height, registerBack]);
  const goBack = () => handler.current?.();
  useBrowserBack(true, goBack);

  return (
    <View style={styles.fill}>
      <Animated.View style={[styles.fill, changing && styles.untouchable, fading]}>
        <BrowserBackActive value={active && !changing}>
          <OnboardingFrameContext value={frame}>{render(shown)}</OnboardingFrameContext>
        </BrowserBackActive>
      </Animated.View>
      <View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.header, { paddingTop: top }]}
      >
        <View style={styles.controls}>
          <OnboardingProgressHeader step={onboardingProgress(shown)} onBack={goBack} />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  untouchable: { pointerEvents: 'none' },
  header: {
    ...readFirst,
    position: 'absolute',
    top: 0,
    right: 0,
  },
  controls: { paddingHorizontal: 24 },
});
