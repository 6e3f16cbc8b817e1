import { type RefObject, useRef, useSyncExternalStore } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { earnedRubies } from '@/domain/rewards/rubies';
import type { ActivityOnboardingState } from '@/features/catalogue/firstSteps/useActivityOnboarding';
import { gameCatalogueColors } from '@/host/tabs/gameCatalogue';
import { outOfReach } from '@/platform/input/keyControl';
import { LinearGradient } from '@/platform/screen/gradient';
import { ChatPredecessor } from '@/shell/navigation/ChatPredecessor';
import { FloatingNavigation } from '@/shell/navigation/FloatingNavigation';
import { useDialogueUnread } from '@/shell/navigation/useDialogueUnread';
import { useApp } from '@/store/storeContext';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { GlassContent } from '@/ui/glass/GlassContent';
import { GlassTarget } from '@/ui/glass/glassContexts';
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
  /** The background behind the pages, which the glass on the pages blurs. */
  backdrop: RefObject<View | null>;
  /** Where the dialogue is. As it comes in, it pushes this layer aside. */
  offset: SharedValue<number>;
  width: number;
  onWidth: (width: number) => void;
  /** The distance of the navigation bar from the lower edge. Without it there is no bar. */
  navBottom?: number;
};

/** What lies under the dialogue: the tab that shows, with the header and the bar. */
export function TabsLayer(props: Props) {
  const { screen, routing, view, firstSteps, mascot, backdrop, offset, width, onWidth, navBottom } = props;
  const { state } = useApp();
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
        {/* The header comes first here, though it lies over the page: a screen reader goes by this order. */}
        <GlassTarget value={surface}>
          <MainHeader
            rubies={earnedRubies(state)}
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
            mascot={mascot}
          />
          {/* The page fades out behind the bar, or its titles would show through on a phone without blur. */}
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

/** Where a finger is. In a browser, the event itself doesn't say that, but its list of fingers does. */
const fingerOf = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.changedTouches?.[0] ?? nativeEvent;

/** The height, above the bar's lower edge, over which the page fades out: the navigation bar and a little more. */
const BAR_HEIGHT = 84;

const styles = StyleSheet.create({
  foot: { position: 'absolute', zIndex: 5, left: 0, right: 0, bottom: 0, pointerEvents: 'none' },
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
