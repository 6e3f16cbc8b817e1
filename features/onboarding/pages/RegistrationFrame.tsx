/*
 * Lays out an onboarding page in layers: the content scrolls over the full height, and the header
 * and the footer lie over its ends. Their measured heights come back as state and become the
 * content's padding, so nothing is hidden at either end of the scroll. Inside a `ProgressSequence`
 * the height comes from the shared header instead, and the page only hands over its `onBack`. The
 * content view is also the blur target for the shading at both edges.
 */
import { isValidElement, type ReactNode, useContext, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useLatest } from '@/platform/running/useLatest';
import { EdgeShade } from '@/ui/glass/EdgeShade';
import { GlassContent } from '@/ui/glass/GlassContent';
import { GlassTarget } from '@/ui/glass/glassContexts';
import { ScrollChrome } from '@/ui/glass/ScrollChrome';
import { ScrollEdge } from '@/ui/glass/ScrollEdge';
import { scrollEdgeHeight } from '@/ui/glass/scrollEdges';
import { KeyboardDock } from '@/ui/keyboard/KeyboardDock';
import { KeyboardFrame } from '@/ui/keyboard/KeyboardFrame';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { C } from '@/ui/tokens';
import { readFirst } from '@/ui/viewport/readFirst';
import { BrowserBackActive } from '@/ui/viewport/useBrowserBack';
import { usePageFocus } from '@/ui/viewport/usePageFocus';
import { FrameScroll } from './FrameScroll';
import { OnboardingFrameContext } from './onboardingFrameContext';

type Props = {
  /** Has an `onBack`. The questions share one header: there this one doesn't show, and only its `onBack` is used. */
  header?: ReactNode;
  /** Stays under the header while the content scrolls. */
  pinned?: ReactNode;
  children?: ReactNode;
  /** The buttons. They move up with the keyboard. */
  footer?: ReactNode;
  /** Lies over the content and takes no touches. */
  effects?: ReactNode;
  /** Puts the content at the bottom. */
  bottom?: boolean;
  /** The space between the header and the content. */
  topGap?: number;
  /** The smallest space above the header. */
  minTop?: number;
  /** With a new key the content begins at its top again. */
  scrollKey?: string | number;
  /**
   * Also the stem of the ids for the scroll view and the two edges, such as
   * `registration-screen-scroll`. The header and the footer have ids of their own.
   */
  testID?: string;
  headerTestID?: string;
  footerTestID?: string;
};

/**
 * The system inset already counts as space, so the larger value wins and they aren't added: an
 * inset of 59 with a minimum of 16 gives 59, and no inset gives 16. `ProgressSequence` uses it
 * too, for its shared header.
 */
export const registrationTopPadding = (inset: number, minimum: number) => Math.max(inset, minimum);

/** The frame of every onboarding page: a header, scrolling content and the buttons. */
export function RegistrationFrame({
  header,
  pinned,
  children,
  footer,
  effects,
  bottom = false,
  topGap = 28,
  minTop = 16,
  scrollKey,
  testID = 'registration-screen',
  headerTestID = 'registration-header',
  footerTestID = 'registration-footer',
}: Props) {
  const insets = useSafeAreaInsets();
  const content = useRef<View>(null);
  // Set only inside a `ProgressSequence`. Its presence turns off this frame's own header and
  // measurement.
  const sequence = useContext(OnboardingFrameContext);
  // `scrollKey` is the `key` of the scroll view as well. A new value therefore mounts the children
  // anew, and state kept inside them is lost.
  const page = usePageFocus(scrollKey);
  const noticeDepth = useContext(NoticeDepth);
  const isReached = useContext(BrowserBackActive);
  useSequenceBack(header);

  const top = registrationTopPadding(insets.top, minTop);
  // The space under the buttons while the keyboard is closed, at least 16 where the system
  // reserves nothing.
  const closedBottom = Math.max(insets.bottom, 16);
  const mode = pinned ? 'pinned' : 'bar';
  // The height is stored with the mode in which it was measured. When `pinned` comes or goes, the
  // old number no longer matches and the estimate serves until the next layout. The empty mode
  // matches neither, so the first render uses the estimate too.
  const [measured, setMeasured] = useState({ mode: '', height: 0 });
  // With a top of 59 this is 59 + 48 = 107, or 267 with pinned content.
  const estimate = top + 48 + (pinned ? 160 : 0);
  const headerHeight = sequence?.height ?? (measured.mode === mode ? measured.height : estimate);
  // A guess until the dock is laid out: with a bottom inset of 34 it is 34 + 60 = 94, and the
  // content ends with 94 + 24 = 118 of padding. Without a footer the height counts as 0, and the
  // padding is 34 + 24 = 58.
  const [dockHeight, setDockHeight] = useState(closedBottom + 60);
  const footerHeight = footer ? dockHeight : 0;

  return (
    <View ref={page} style={styles.screen}>
      <KeyboardFrame testID={testID} style={styles.frame}>
        <GlassContent ref={content} style={styles.content}>
          <FrameScroll
            key={scrollKey}
            testID={`${testID}-scroll`}
            covered={{ top: headerHeight, bottom: footerHeight }}
            contentContainerStyle={[
              styles.page,
              bottom && styles.atBottom,
              { paddingTop: headerHeight + topGap, paddingBottom: (footerHeight || closedBottom) + 24 },
            ]}
          >
            {children}
          </FrameScroll>
        </GlassContent>
        <GlassTarget value={content}>
          <View
            testID={headerTestID}
            onLayout={({ nativeEvent: { layout } }) => {
              // `setMeasured` gets a new object each time, so without this check a layout that
              // changed nothing would still cause a render.
              if (measured.mode === mode && measured.height === layout.height) return;
              setMeasured({ mode, height: layout.height });
            }}
            style={[styles.header, sequence ? { height: sequence.height } : { paddingTop: top }]}
          >
            <ScrollChrome
              height={scrollEdgeHeight(headerHeight)}
              blurTarget={content}
              testID={`${testID}-top-edge`}
              contentStyle={styles.controls}
            >
              {!sequence && header}
              {!sequence && pinned}
            </ScrollChrome>
          </View>
          {effects && <View style={styles.effects}>{effects}</View>}
          {footer && (
            <KeyboardDock
              testID={footerTestID}
              closedBottom={closedBottom}
              onLayout={({ nativeEvent }) => setDockHeight(nativeEvent.layout.height)}
              style={styles.footer}
            >
              <ScrollEdge
                edge="bottom"
                height={scrollEdgeHeight(footerHeight)}
                blurTarget={content}
                testID={`${testID}-bottom-edge`}
              />
              <EdgeShade edge="bottom" solid={footerHeight} fade={20} />
              {footer}
              <NoticeHost active={isReached} priority={100 + noticeDepth} bottom="100%" sides={24} />
            </KeyboardDock>
          )}
        </GlassTarget>
      </KeyboardFrame>
    </View>
  );
}

/** The questions show one common header in place of `header`. Its arrow and the back key call the `onBack` of `header`. */
function useSequenceBack(header: ReactNode) {
  const registerBack = useContext(OnboardingFrameContext)?.registerBack;
  // Reads the prop from the element itself, without rendering it. `header` must therefore be the
  // very element that takes `onBack`: one wrapped in a view or a fragment would register nothing.
  const onBack = isValidElement<{ onBack?: () => void }>(header) ? header.props.onBack : undefined;
  const goBack = useLatest(() => onBack?.());
  // The effect depends on whether there is an `onBack`, not on the function, since pages often
  // pass a new arrow function with each render. `useLatest` carries the current one.
  const goesBack = onBack !== undefined;
  useLayoutEffect(() => {
    // Returns the cleanup from `registerBack`, so the page signs off when it goes. Outside a
    // sequence there is nothing to call and nothing to clean up.
    if (goesBack) return registerBack?.(goBack);
  }, [registerBack, goesBack, goBack]);
}

/**
 * The order of the layers matters. The effects share the header's `zIndex` but come later in the
 * tree, so they lie over it, and the footer lies above both. With `box-none` the header itself
 * takes no touches, so the content under its empty parts can still be scrolled, while its buttons
 * work.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', backgroundColor: C.paper },
  frame: { flex: 1, width: '100%', maxWidth: 480, backgroundColor: C.paper },
  content: { flex: 1 },
  page: { flexGrow: 1, paddingHorizontal: 24 },
  atBottom: { justifyContent: 'flex-end' },
  header: {
    ...readFirst,
    position: 'absolute',
    top: 0,
    right: 0,
    zIndex: 1,
    pointerEvents: 'box-none',
  },
  controls: { paddingHorizontal: 24 },
  effects: { ...StyleSheet.absoluteFill, zIndex: 1, pointerEvents: 'none' },
  footer: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    zIndex: 2,
    gap: 8,
    paddingHorizontal: 24,
    paddingTop: 12,
  },
});
