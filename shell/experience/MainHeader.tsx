/*
 * Draws the bar at the top of a tab: the name of the application, which opens the dialogue, and at
 * the other end the rubies and the round buttons. It has no state of its own; the amount, the
 * scrolled state and the reactions to presses come in as props. The page scrolls underneath, so
 * the bar leaves the space between its controls open to touches.
 */
import type { RefObject } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { ScrollChrome } from '@/ui/glass/ScrollChrome';
import { headerScrollEdgeHeight } from '@/ui/glass/scrollEdges';
import { RubyIcon } from '@/ui/icons/RubyIcon';
import { CircleButton } from '@/ui/kit/CircleButton';
import { HEADER_CONTROL_GAP, HEADER_CONTROL_SIZE } from '@/ui/kit/headerControls';
import { Txt } from '@/ui/kit/Txt';
import { GROWTH } from '@/ui/tokens';
import { readFirst } from '@/ui/viewport/readFirst';
import { usePageMargins } from '@/ui/viewport/usePageMargins';

/**
 * The height without the inset at the top of the screen. With an inset of 47 the header is 109
 * high.
 */
const HEIGHT = 62;

type Props = {
  /** What the two partners have earned together. */
  rubies: number;
  /** The page that scrolls under the header. */
  blurTarget: RefObject<View | null>;
  /**
   * Whether the page has left its top. This only sets the opacity of the backdrop to 1 or 0, and
   * the controls stay as they are.
   */
  scrolled: boolean;
  onDialogue: () => void;
  onPoints: () => void;
  /** Missing on «Наше», which has no activities that could be favourites. */
  onFavorites?: () => void;
  onProfile: () => void;
};

/**
 * The top inset is part of the height and also the upper padding of the content. So the backdrop
 * reaches up to the edge of the screen, while the controls keep to the part below the inset. The
 * controls have a fixed height, which is why the growth of their text is limited.
 */
export function MainHeader({
  rubies,
  scrolled,
  blurTarget,
  onDialogue,
  onPoints,
  onFavorites,
  onProfile,
}: Props) {
  const { top } = useSafeAreaInsets();
  const margins = usePageMargins();
  return (
    <View style={[styles.header, { height: top + HEIGHT }]}>
      <ScrollChrome
        soft
        height={headerScrollEdgeHeight(top + HEIGHT)}
        blurTarget={blurTarget}
        // While the page is at its top, only the background lies under the header, and needs no blur.
        backdropStyle={{ opacity: scrolled ? 1 : 0 }}
        contentStyle={[styles.controls, { paddingTop: top, ...margins }]}
      >
        <GlassPressable role="button" aria-label="Открыть диалог" onPress={onDialogue} style={styles.title}>
          <Txt size={22} weight="serif" maxFontSizeMultiplier={GROWTH.bar} lines={1}>
            Kerno
          </Txt>
        </GlassPressable>
        <View style={styles.gap} />
        <GlassPressable
          role="button"
          glassTone="control"
          aria-label={`Общие рубины пары: ${rubies}`}
          onPress={onPoints}
          style={styles.rubies}
        >
          <RubyIcon size={20} />
          <Txt size={15} weight="semi" maxFontSizeMultiplier={GROWTH.panel} lines={1} style={styles.amount}>
            {`${rubies}`}
          </Txt>
        </GlassPressable>
        {onFavorites && <CircleButton icon="bookmark" label="Избранные активности" onPress={onFavorites} />}
        <CircleButton icon="users" label="Профиль и участники" onPress={onProfile} />
      </ScrollChrome>
    </View>
  );
}

/**
 * `gap` takes all the width that is left and so pushes the rubies and the buttons to the end.
 * `tabular-nums` gives all digits the same width, so the amount doesn't shift when 18 becomes 21.
 */
const styles = StyleSheet.create({
  header: { ...readFirst, position: 'absolute', top: 0, right: 0, zIndex: 10, pointerEvents: 'box-none' },
  controls: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: HEADER_CONTROL_GAP,
    pointerEvents: 'box-none',
  },
  title: { height: HEADER_CONTROL_SIZE, justifyContent: 'center' },
  gap: { flex: 1, pointerEvents: 'none' },
  rubies: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minWidth: 80,
    height: HEADER_CONTROL_SIZE,
    paddingHorizontal: 14,
    borderRadius: HEADER_CONTROL_SIZE / 2,
  },
  amount: { fontVariant: ['tabular-nums'] },
});
