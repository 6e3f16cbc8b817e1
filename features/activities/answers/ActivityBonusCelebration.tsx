/*
 * Shows a full-screen celebration of the daily bonus, either in a modal window or straight over
 * its parent. The outer component decides whether and where it is drawn; `Celebration` runs the
 * fade, the vibration and the layout; `MomentPhoto` offers to keep a photo. Every way out of it
 * that is wired here calls `onContinue`, and the parent then has to set `visible` to false.
 * Nothing here credits the rubies: the amount shown is a constant.
 */
import { useContext, useEffect } from 'react';
import { Image, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { Person } from '@/domain/base/common';
import { RUBY_ANSWERS } from '@/domain/rewards/rubies';
import { successHaptic } from '@/platform/input/haptic';
import { ModalWindow } from '@/platform/views/modalWindow';
import { useApp } from '@/store/storeContext';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { mascotArt } from '@/ui/icons/mascotArt';
import { RubyIcon } from '@/ui/icons/RubyIcon';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { GestureRoot } from '@/ui/sheet/GestureRoot';
import { ACTIVITY_WIDTH, C, GROWTH } from '@/ui/tokens';
import { useBlockingPresentation } from '@/ui/viewport/presentationGate';
import { usePageFocus } from '@/ui/viewport/usePageFocus';
import { useMomentPhoto } from './useMomentPhoto';

type Props = {
  visible: boolean;
  /**
   * Called by the button, and in a window also by a request to close it and by its being put away.
   */
  onContinue: () => void;
  /** Drawn over its parent, in place of a window of its own. */
  embedded?: boolean;
};

/** The height of the two buttons at the bottom, the one for a photo and «Продолжить». Notices stay above both. */
const CONTROLS_HEIGHT = 202;

/** Celebrates the bonus that the third activity of a day has earned. */
export function ActivityBonusCelebration({ visible, onContinue, embedded = false }: Props) {
  // Leaving the tree, not just hiding, gives each showing a new fade and a new timer for the
  // vibration.
  if (!visible) return null;
  // Embedded, it appears at full opacity at once. Only the version in its own window fades in.
  const celebration = <Celebration fades={!embedded} onContinue={onContinue} />;
  if (embedded) return celebration;
  return (
    <ModalWindow onShow={() => {}} onRequestClose={onContinue} onPutAway={onContinue}>
      <GestureRoot>{celebration}</GestureRoot>
    </ModalWindow>
  );
}

/**
 * Mounted only while the celebration is visible, so its effects can start on mount without
 * checking that.
 */
function Celebration({ fades, onContinue }: { fades: boolean; onContinue: () => void }) {
  const { activePerson } = useApp().state;
  const { width, height } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  // Added to the priority of the notice host below: 101 at depth 0, 103 at depth 2. A host nested
  // deeper thus gets the higher number.
  const noticeDepth = useContext(NoticeDepth);
  const reduced = useReducedMotion();
  useBlockingPresentation(true);

  const page = usePageFocus();
  // With reduced motion or without a fade the value starts at 1, so the animation to 1 below
  // changes nothing that can be seen.
  const opacity = useSharedValue(fades && !reduced ? 0 : 1);
  const fading = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  // What `screenAnimation` returns serves as the clean-up of the effect.
  useEffect(() => screenAnimation(opacity, 1, 220), [opacity]);
  useEffect(() => {
    // The phone vibrates at the moment when the confetti is in the air.
    const timer = setTimeout(successHaptic, 330);
    // Whoever continues within 330 ms feels no vibration on the next screen.
    return () => clearTimeout(timer);
  }, []);

  // Short screens get smaller type: at a height of 640 the amount has size 52 in place of 62, and
  // the heading 26 in place of 29.
  const low = height < 650;
  // Takes 38% of the height, but at least 210 and at most 310, and the width less the column's
  // padding of 24 on both sides limits it last. A screen of 390 × 800 gives 304; at a height of
  // 500 the share of 190 is raised to 210; a width of 240 would cut it to 192.
  const mascot = Math.min(310, width - 48, Math.max(210, 0.38 * height));
  // Used for the column's padding and for the notices, so the two move together. An inset of 34
  // stays 34 and puts notices at 236; an inset of 0 becomes 16 and puts them at 218.
  const bottom = Math.max(insets.bottom, 16);
  return (
    <Animated.View
      ref={page}
      role="dialog"
      aria-modal
      aria-label="Бонус за сегодня!"
      style={[styles.backdrop, fading]}
    >
      <ScrollView
        contentContainerStyle={[styles.column, { paddingTop: insets.top + 12, paddingBottom: bottom }]}
      >
        <View style={styles.praise}>
          {/* The box is as high as the heart in the picture. The sparks above the heart reach out of it. */}
          <View aria-hidden style={{ width: mascot, height: 0.66 * mascot }}>
            <Image
              source={mascotArt.welcome}
              resizeMode="contain"
              style={{ width: mascot, height: mascot, marginTop: -0.18 * mascot }}
            />
          </View>
          <View style={styles.amount}>
            <Txt size={low ? 52 : 62} weight="serif" maxFontSizeMultiplier={GROWTH.bar}>
              {`+${RUBY_ANSWERS}`}
            </Txt>
            <RubyIcon size={44} />
          </View>
          <Txt role="heading" size={low ? 26 : 29} weight="serif" style={styles.centred}>
            Бонус за сегодня!
          </Txt>
          <Txt size={15} color={C.muted} style={[styles.centred, styles.lines]}>
            {'Выполняй 3 активности каждый день,\nчтобы ярче чувствовать друг друга.'}
          </Txt>
        </View>
        <MomentPhoto key={activePerson} person={activePerson} />
        <Button prominent title="Продолжить" onPress={onContinue} />
      </ScrollView>
      <CelebrationConfetti burstKey="daily-question-bonus" />
      <NoticeHost active priority={101 + noticeDepth} bottom={bottom + CONTROLS_HEIGHT} gap={0} />
    </Animated.View>
  );
}

/**
 * The parent keys this by person, so a change of person mounts it anew and no state of the hook
 * passes from one to the other.
 */
function MomentPhoto({ person }: { person: Person }) {
  const { busy, add } = useMomentPhoto(person);
  return (
    <View style={styles.moment}>
      <Txt color={C.sageDark} style={styles.centred}>
        Сохранить этот момент?
      </Txt>
      <ActivityCircleAction
        icon="camera"
        label="Добавить фото момента"
        size={88}
        disabled={busy}
        onPress={add}
      />
    </View>
  );
}

/**
 * `flexGrow` on the column and on the praise gives spare height to the praise, which pushes the
 * photo and the button to the bottom. When the content is higher than the screen, the column
 * scrolls.
 */
const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, zIndex: 1000, backgroundColor: C.paper },
  column: {
    flexGrow: 1,
    alignSelf: 'center',
    width: '100%',
    maxWidth: ACTIVITY_WIDTH,
    paddingHorizontal: 24,
  },
  praise: { flexGrow: 1, alignItems: 'center', justifyContent: 'center' },
  amount: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  centred: { textAlign: 'center' },
  lines: { marginTop: 8 },
  moment: { alignItems: 'center', gap: 12, paddingTop: 12, paddingBottom: 22 },
});
