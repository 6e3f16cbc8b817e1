import {
  type ReactNode,
  type Ref,
  useContext,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import {
  type ScrollView,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import { useAnimatedRef, useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { keepsTab, outOfReach } from '@/platform/input/keyControl';
import {
  ActivityActionContext,
  ActivityCardLayout,
  ActivityMediaActive,
} from '@/ui/activity/activityContexts';
import { GlassTarget } from '@/ui/glass/glassContexts';
import { ActivitySceneBackground } from '@/ui/icons/ActivitySceneBackground';
import { useFormKeyboardFocus } from '@/ui/keyboard/useFormKeyboardFocus';
import { SheetMenuContext } from '@/ui/menuContexts';
import { NavigationScene } from '@/ui/motion/NavigationScene';
import { type ModalMotion, useModalMotion } from '@/ui/motion/useModalMotion';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { C } from '@/ui/tokens';
import { PortraitContext } from '@/ui/viewport/PortraitScreen';
import { useBlockingPresentation } from '@/ui/viewport/presentationGate';
import { readFirst } from '@/ui/viewport/readFirst';
import { BrowserBackActive, BrowserBackDepth, useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { usePageFocus } from '@/ui/viewport/usePageFocus';
import { useWebStatusSurface } from '@/ui/viewport/useWebStatusSurface';
import { BAND_FADE, SheetBand } from './SheetBand';
import { type Covered, SheetContent } from './SheetContent';
import { SheetHeader, type SheetHeaderProps } from './SheetHeader';
import { SheetPanel } from './SheetPanel';
import { SheetWindow } from './SheetWindow';
import { SheetDecoration } from './sheetDecoration';
import { sheetGeometry } from './sheetGeometry';
import { useActionRegistry } from './useActionRegistry';
import { useSheetCards } from './useSheetCards';
import { type SheetCloseProps, useSheetClose } from './useSheetClose';
import { useSheetDrag } from './useSheetDrag';

export type SheetProps = SheetCloseProps &
  SheetHeaderProps & {
    visible: boolean;
    /** The name of the sheet for screen readers, where `title` is an element and not a text. */
    name?: string;
    children?: ReactNode | ((covered: Covered) => ReactNode);
    /** A full screen, in place of a sheet that rises from the bottom. */
    full?: boolean;
    scroll?: boolean;
    scrollRef?: Ref<ScrollView>;
    contentStyle?: StyleProp<ViewStyle>;
    footer?: ReactNode;
    /** Added to `BAND_FADE`, the height above the footer in which the content fades out. */
    footerFade?: number;
    /** The height of controls at the foot of the content, such as a toolbar. Notices stand above them. */
    noticeLift?: number;
    /** Lies over the rest of the sheet. While it shows, the rest can't be reached, and the sheet shows no notices. */
    overlay?: ReactNode;
    /** Lies over the content, but takes no touches: for confetti, say. */
    decoration?: ReactNode;
    background?: ReactNode;
    /** Gives a full screen the same dark background as activity cards have, for a page that comes between them. */
    scene?: boolean;
    /** Drawn in place over the parent, without a window of its own. */
    embedded?: boolean;
    interactive?: boolean;
    /** Whether prompts such as the notice of an update wait until the sheet is closed. The default is true. */
    blocksPrompts?: boolean;
    /** For a full screen: keeps it upright, and as narrow as a phone. */
    portrait?: boolean;
    /** A motion from outside that moves the sheet, in place of its own. */
    transition?: ModalMotion;
    /** The layout for activity cards: they fill the screen, above a band for the answers. */
    activityCards?: boolean;
    /** Keeps the band for the answers in its place, at a height that depends only on the window. */
    stableActivity?: boolean;
    /** Shows the buttons of the cards in the band. */
    activityChrome?: boolean;
    activityResponseHeight?: number;
    /** Every change of it brings the cards back to their top. */
    activityTransitionKey?: unknown;
  };

/** The height that a notice of three lines needs. */
const NOTICE_ROOM = 100;

/** The one modal container: a sheet from the bottom, or a full screen. */
export function Sheet(props: SheetProps) {
  // A hidden sheet isn't mounted: it costs nothing, and begins anew when it is shown again.
  return props.visible ? <OpenSheet {...props} /> : null;
}

function OpenSheet(props: SheetProps) {
  const { full = false, embedded = false, scroll = true, interactive = true } = props;
  const { activityCards = false, stableActivity = false, activityChrome = false } = props;
  const { title, children, footerFade = 0, background, overlay, activityTransitionKey } = props;
  const scene = full && (activityCards || Boolean(props.scene));
  // `footer={condition && …}` may pass false, which means no footer.
  const footer = props.footer || null;

  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const insidePortrait = useContext(PortraitContext);
  const portrait = insidePortrait || props.portrait || activityCards || activityChrome;
  const geometry = sheetGeometry({ full, portrait, window, insets });

  const moves = !props.transition && !(full && embedded);
  const parallax = full && !embedded && !activityCards;
  const ownMotion = useModalMotion(true, moves, parallax, full ? 'screen' : 'sheet');
  const motion = props.transition ?? ownMotion;
  const closeInPlace = props.closeInPlace || (full && embedded);
  const name = typeof title === 'string' ? title : '';
  const [openedAs] = useState(name);
  const [turned, setTurned] = useState(false);
  if (!turned && name !== openedAs) setTurned(true);
  // Screen readers go into a new window by themselves. They have to be led on when a sheet stays open, but its title
  // changes.
  const dialog = usePageFocus(name, !full && (embedded || turned) && motion.settled);
  const { requestClose, letGo, putAway } = useSheetClose({ ...props, closeInPlace }, motion);

  const backDepth = useContext(BrowserBackDepth);
  useBrowserBack(true, requestClose, backDepth + 1);
  useBlockingPresentation(!embedded && props.blocksPrompts !== false);
  useWebStatusSurface(full, scene ? '#2D1D29' : C.paper, 2);

  const actions = useActionRegistry();
  const hasActions = useSyncExternalStore(actions.subscribe, actions.show);
  const [inner, setInner] = useState<ReactNode>(null);
  const decoration = props.decoration || inner;
  const sheetCards = useSheetCards({
    windowHeight: window.height,
    insets,
    full,
    stable: stableActivity,
    askedBand: props.activityResponseHeight,
  });
  const cards = activityCards ? sheetCards : null;

  const [headerHeight, setHeaderHeight] = useState(72 + insets.top);
  const [measuredBand, setMeasuredBand] = useState(0);
  const bandHeight = footer != null || hasActions || cards?.steady ? measuredBand : null;
  const headerFloats = full && (scroll || typeof children === 'function') && (!cards || cards.articleOpen);

  const contentView = useRef<View>(null);
  const scrollView = useAnimatedRef<ScrollView>();
  const scrollOffset = useSharedValue(0);
  useImperativeHandle(props.scrollRef, () => scrollView.current as ScrollView);
  const isForm = scroll && typeof children !== 'function' && !activityCards;
  const reveal = useFormKeyboardFocus(
    scrollView,
    headerFloats ? headerHeight : 0,
    bandHeight ?? 0,
    bandHeight === null ? 0 : BAND_FADE + footerFade,
    isForm,
  );

  useLayoutEffect(() => {
    if (!activityCards || activityTransitionKey === undefined) return;
    // `scrollTo` makes a browser lay out the whole page (a reflow), even when the content is at its top already.
    if (scrollOffset.get() === 0) return;
    scrollView.current?.scrollTo({ y: 0, animated: false });
    scrollOffset.set(0);
  }, [activityCards, activityTransitionKey, scrollView, scrollOffset]);

  const panelHeight = useSharedValue(window.height);
  const entry = useRef({ shown: embedded, measured: false });
  const enterWhenReady = () => {
    // A bottom sheet can't rise before it is known how high it is.
    if (entry.current.shown && (full || entry.current.measured)) motion.enter();
  };
  const drag = useSheetDrag({
    enabled: !full && interactive && !motion.closing,
    motion,
    panelHeight,
    scrollOffset,
    onLetGo: letGo,
  });

  const glassBehind = useContext(GlassTarget);
  const noticeDepth = useContext(NoticeDepth);
  const isCurrent = useContext(ActivityMediaActive);
  const isReached = useContext(BrowserBackActive);
  const host = { active: isCurrent && isReached && !overlay && !motion.closing, priority: 100 + noticeDepth };
  // Where a bottom sheet leaves room above itself, a notice stands there and covers none of its rows.
  const [roomAbove, setRoomAbove] = useState(false);
  const above = !full && (
    <View
      onLayout={(event) => setRoomAbove(event.nativeEvent.layout.height - insets.top >= NOTICE_ROOM)}
      style={styles.above}
    >
      {roomAbove && <NoticeHost {...host} gap={8} />}
    </View>
  );
  const notices = (full || !roomAbove) && (
    <NoticeHost
      {...host}
      bottom={bandHeight === null ? geometry.bandBottom + 8 : '100%'}
      gap={bandHeight === null ? props.noticeLift : 8}
      // With a band, the notice is drawn inside the band, which has margins of its own.
      sides={bandHeight === null ? undefined : 0}
    />
  );

  const header = (
    <View
      testID={full ? 'screen-header' : 'sheet-drag-handle'}
      onLayout={(event) => setHeaderHeight(event.nativeEvent.layout.height)}
      style={[
        { paddingTop: geometry.headerTop },
        !full && props.hideHeader && { minHeight: 36 },
        activityChrome && !activityCards && !headerFloats && { backgroundColor: C.paper },
        (headerFloats || activityCards) && { zIndex: 2 },
        headerFloats && styles.atTop,
      ]}
    >
      <SheetHeader
        {...props}
        full={full}
        geometry={geometry}
        height={headerHeight}
        over={
          headerFloats
            ? { content: contentView, offset: scrollOffset, appears: activityChrome || scene }
            : null
        }
        grip={drag.grip}
        onClose={requestClose}
      />
    </View>
  );

  const fills = full ? styles.filling : styles.shrinking;
  const layers = (
    <View onLayout={reveal} style={fills}>
      <View {...outOfReach(Boolean(overlay))} style={fills}>
        {background != null && (
          <View aria-hidden style={styles.background}>
            {background}
          </View>
        )}
        {scene && <ActivitySceneBackground />}
        {full ? header : <GestureDetector gesture={drag.header}>{header}</GestureDetector>}
        <SheetContent
          full={full}
          scroll={scroll}
          geometry={geometry}
          headerHeight={headerHeight}
          headerFloats={headerFloats}
          bandHeight={bandHeight}
          footerFade={footerFade}
          cards={cards}
          contentStyle={props.contentStyle}
          contentView={contentView}
          scrollView={scrollView}
          scrollOffset={scrollOffset}
          drag={drag.content}
          onContentSizeChange={reveal}
        >
          {children}
        </SheetContent>
        {cards?.steady && <View style={{ height: cards.responseBand, pointerEvents: 'none' }} />}
        {bandHeight === null ? (
          notices
        ) : (
          <SheetBand
            geometry={geometry}
            height={bandHeight}
            onHeight={setMeasuredBand}
            cards={cards}
            scene={scene}
            content={contentView}
            footerFade={footerFade}
            notices={notices}
            actions={actions}
            footer={footer}
          />
        )}
      </View>
      {decoration && (
        <View aria-hidden style={styles.background}>
          {decoration}
        </View>
      )}
      {overlay}
    </View>
  );

  return (
    <SheetWindow
      embedded={embedded}
      upright={full && Boolean(portrait)}
      resize={!activityCards}
      ownFrame={full && activityCards}
      onShow={() => {
        entry.current.shown = true;
        enterWhenReady();
      }}
      requestClose={requestClose}
      onPutAway={putAway}
      // A sheet that the person is closing already doesn't open again.
      onReturn={motion.closing ? undefined : props.onReturn}
    >
      <View
        ref={dialog}
        role="dialog"
        aria-modal
        {...(embedded && !full && keepsTab)}
        aria-label={typeof title === 'string' ? title : props.name}
        onAccessibilityEscape={requestClose}
        style={[embedded ? styles.embedded : styles.root, { pointerEvents: interactive ? 'auto' : 'none' }]}
      >
        <SheetPanel
          full={full}
          embedded={embedded}
          fromBelow={activityCards}
          geometry={geometry}
          motion={motion}
          height={panelHeight}
          onHeight={(height) => {
            panelHeight.set(height);
            entry.current.measured = true;
            cards?.setPanelHeight(height);
            enterWhenReady();
          }}
          above={above}
          onBackdropPress={requestClose}
        >
          <GlassTarget value={headerFloats ? contentView : glassBehind}>
            <ActivityActionContext value={activityChrome ? actions.registry : null}>
              <ActivityCardLayout value={cards?.layout ?? null}>
                <SheetMenuContext value={!full}>
                  <SheetDecoration value={setInner}>
                    {full && !embedded ? <NavigationScene style={fills}>{layers}</NavigationScene> : layers}
                  </SheetDecoration>
                </SheetMenuContext>
              </ActivityCardLayout>
            </ActivityActionContext>
          </GlassTarget>
        </SheetPanel>
      </View>
    </SheetWindow>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1, width: '100%', alignItems: 'center', justifyContent: 'flex-end' },
  embedded: {
    ...StyleSheet.absoluteFill,
    zIndex: 100,
    alignItems: 'center',
    justifyContent: 'flex-end',
  },
  above: { flex: 1, alignSelf: 'stretch', pointerEvents: 'box-none' },
  background: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  atTop: { ...readFirst, position: 'absolute', top: 0, right: 0 },
  filling: { flex: 1, minHeight: 0 },
  shrinking: { flexShrink: 1, minHeight: 0 },
});
