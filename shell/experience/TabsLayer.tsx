import { type RefObject, useRef, useSyncExternalStore } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import Animated, { type SharedValue } from 'react-native-reanimated';
import Svg, { Defs, RadialGradient, Rect, Stop } from 'react-native-svg';
import type { ActivityOnboardingState } from '@/features/catalogue/firstSteps/useActivityOnboarding';
import { gameCatalogueColors } from '@/host/tabs/gameCatalogue';
import { LinearGradient } from '@/platform/gradient';
import { outOfReach } from '@/platform/keyControl';
import { ChatPredecessor } from '@/shell/navigation/ChatPredecessor';
import { FloatingNavigation } from '@/shell/navigation/FloatingNavigation';
import { useDialogueUnread } from '@/shell/navigation/useDialogueUnread';
import { useApp } from '@/store/storeContext';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { GlassContent } from '@/ui/glass/GlassContent';
import { GlassTarget } from '@/ui/glass/glassContexts';
import { useDrawingId } from '@/ui/icons/useDrawingId';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { C } from '@/ui/tokens';
import { useWebStatusSurface } from '@/ui/viewport/useWebStatusSurface';
import { MainHeader } from './MainHeader';
import { MainPages } from './MainPages';
import { type MainScreen, type MainScreenView, shownTab } from './mainScreen';
import type { MascotPresence } from './mascotPresence';
import type { Routing } from './routing';

type Props = {
  screen: MainScreen;
  routing: Routing;
  view: MainScreenView;
  messagesSeen: boolean;
  pageDrawn: boolean;
  spaceAhead: boolean;
  firstSteps: ActivityOnboardingState;
  mascot: MascotPresence;
  /** What all glass blurs, but for the header and the bar: they blur the page. */
  backdrop: RefObject<View | null>;
  /** Of the dialogue, which pushes this layer aside. */
  offset: SharedValue<number>;
  width: number;
  onWidth: (width: number) => void;
  /** Of the bar, from the lower edge. Without it there is no bar. */
  navBottom?: number;
  /** Unless the page is scrolled. */
  mascotStands: boolean;
};

/** What lies under the dialogue: the tab that shows, with the header and the bar. */
export function TabsLayer(props: Props) {
  const {
    screen,
    routing,
    view,
    firstSteps,
    mascot,
    backdrop,
    offset,
    width,
    onWidth,
    navBottom,
    mascotStands,
  } = props;
  const { activityPoints } = useApp().state;
  const unread = useDialogueUnread(props.messagesSeen);
  const surface = useRef<View>(null);

  const shown = shownTab(view);
  const { atTop } = useSyncExternalStore(mascot.subscribe, mascot.view);
  const inDialogue = view.tab === 'chat';
  const background = shown === 'play' ? gameCatalogueColors.background : C.paper;
  useWebStatusSurface(true, inDialogue ? C.paper : background, 0);

  const touches = { pointerEvents: inDialogue ? 'none' : 'auto' } as const;
  const layer = { offset, active: inDialogue, width };
  return (
    <>
      <ChatPredecessor
        {...layer}
        {...outOfReach(inDialogue)}
        onLayout={({ nativeEvent }) => onWidth(nativeEvent.layout.width)}
        onTouchStart={(event) => mascot.touch(shown, fingerOf(event))}
        onTouchMove={(event) => mascot.move(fingerOf(event))}
        onTouchEnd={mascot.release}
        onTouchCancel={mascot.release}
        style={[styles.fill, touches, { backgroundColor: background }]}
      >
        {/* First, though it lies over the page: a screen reader goes by this order. */}
        <GlassTarget value={surface}>
          <MainHeader
            rubies={activityPoints}
            scrolled={!atTop[shown]}
            blurTarget={surface}
            onDialogue={screen.openDialogue}
            onPoints={() => screen.change({ points: true })}
            onFavorites={shown === 'space' ? undefined : () => screen.change({ favorites: true })}
            onProfile={() => screen.change({ profile: true })}
          />
        </GlassTarget>
        <GlassContent ref={surface} style={styles.fill}>
          <GlassBackdrop ref={backdrop} />
          <MainPages
            screen={screen}
            routing={routing}
            view={view}
            pageDrawn={props.pageDrawn}
            spaceAhead={props.spaceAhead}
            firstSteps={firstSteps}
            scrolled={mascot.scrolled}
          />
          <MascotGround
            color={background}
            bottom={(navBottom ?? 0) + MASCOT_MIDDLE - GROUND / 2}
            shown={mascotStands && atTop[shown] && shown !== 'space'}
          />
          {/* Titles would show through the bar, and a phone without blur has nothing in between. */}
          <LinearGradient
            colors={[`${background}00`, `${background}E6`, background]}
            locations={[0, 0.5, 1]}
            style={[styles.foot, { height: (navBottom ?? 0) + BAR_HEIGHT }]}
          />
        </GlassContent>
      </ChatPredecessor>
      {navBottom !== undefined && (
        <View {...outOfReach(inDialogue)} style={[styles.navigation, { bottom: navBottom }]}>
          <ChatPredecessor {...layer} style={[styles.bar, touches]}>
            <FloatingNavigation
              value={shown}
              onChange={screen.selectTab}
              blurTarget={surface}
              chatUnread={unread}
            />
          </ChatPredecessor>
        </View>
      )}
    </>
  );
}

/** Darkens the tiles behind the mascot, which would cut their titles in half. */
function MascotGround({ color, bottom, shown }: { color: string; bottom: number; shown: boolean }) {
  const reduced = useReducedMotion();
  const shade = useDrawingId('mascot-ground');
  return (
    <Animated.View
      style={[
        styles.ground,
        { bottom, opacity: shown ? 1 : 0 },
        !reduced && { transitionProperty: 'opacity', transitionDuration: 300 },
      ]}
    >
      <Svg width="100%" height="100%" viewBox="0 0 100 100">
        <Defs>
          <RadialGradient id={shade} cx="0.5" cy="0.5" fx="0.5" fy="0.5" r="0.5">
            <Stop offset="0" stopColor={color} stopOpacity={0.9} />
            <Stop offset="0.5" stopColor={color} stopOpacity={0.78} />
            <Stop offset="0.8" stopColor={color} stopOpacity={0.2} />
            <Stop offset="1" stopColor={color} stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Rect width={100} height={100} fill={`url(#${shade})`} />
      </Svg>
    </Animated.View>
  );
}

/** Only a phone tells the place with the event itself. */
const fingerOf = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.changedTouches?.[0] ?? nativeEvent;

/** The navigation bar, and a little above it. */
const BAR_HEIGHT = 84;
/** From the foot of the bar, and from the left edge, to the middle of the mascot. */
const MASCOT_MIDDLE = 127;
const MASCOT_LEFT = 59;
/** How wide the shade behind it is. */
const GROUND = 180;

const styles = StyleSheet.create({
  foot: { position: 'absolute', zIndex: 5, left: 0, right: 0, bottom: 0, pointerEvents: 'none' },
  ground: {
    position: 'absolute',
    zIndex: 5,
    left: MASCOT_LEFT - GROUND / 2,
    width: GROUND,
    height: GROUND,
    pointerEvents: 'none',
  },
  fill: { flex: 1 },
  navigation: {
    position: 'absolute',
    left: 18,
    right: 18,
    zIndex: 10,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  bar: { width: '100%', maxWidth: 400 },
});
