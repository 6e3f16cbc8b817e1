/*
 * Composes the main screen from the state that `useMainScreen` supplies. From that state it
 * derives which page is shown, what is covered and what can be pressed, and hands the results to
 * the tabs, the dialogue, the mascot and the sheets. One shared value, `dialogueOffset`, goes to
 * the motion host, the tabs and the dialogue, so that they agree on how far the dialogue has come
 * in. Two pages are mounted ahead of their first visit, one after the other, and contexts around
 * the whole tree let deeper screens open a message or a saved moment.
 */
import {
  type ReactNode,
  startTransition,
  useDeferredValue,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { experienceScreen } from '@/cloud/analytics/experienceScreen';
import { useAnalyticsScreen } from '@/cloud/analytics/useAnalyticsScreen';
import { useSavedNoteDrafts } from '@/features/space/notes/drafts/useSavedNoteDrafts';
import { useLeftWords } from '@/features/space/useLeftWords';
import { useWishDraftRemoval } from '@/features/space/wishes/useWishDraftRemoval';
import { GameCatalogueSurface } from '@/host/tabs/gameCatalogue';
import { OpenDialogueMessage } from '@/host/tabs/openDialogueMessage';
import { OpenSavedMoment } from '@/host/tabs/openSavedMoment';
import { outOfReach } from '@/platform/input/keyControl';
import { whenIdle } from '@/platform/running/whenIdle';
import { clipped } from '@/platform/screen/clipped';
import { inWaiting } from '@/platform/screen/outOfSight';
import { ChatMotionHost } from '@/shell/navigation/ChatMotionHost';
import { ChatOpenEdge } from '@/shell/navigation/ChatOpenEdge';
import { NAV_BOTTOM } from '@/shell/navigation/tabs';
import { NotificationBridge } from '@/shell/reminders/NotificationBridge';
import { FloatingSparkMascot } from '@/shell/series/FloatingSparkMascot';
import { MASCOT_PLACE } from '@/shell/series/mascotSize';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { GlassTarget, ScreenTopInset } from '@/ui/glass/glassContexts';
import { NavigationScene } from '@/ui/motion/NavigationScene';
import { useAfterFirst } from '@/ui/motion/useAfterFirst';
import { CloudSyncCapsule } from '@/ui/sync/CloudSyncCapsule';
import { C } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { usePageMargins } from '@/ui/viewport/usePageMargins';
import { DialoguePage } from './DialoguePage';
import { LostPhotoSheet } from './LostPhotoSheet';
import { dialogueUncovered, overlayOpen, presentationBusy, shownTab } from './mainScreen';
import { mascotRoom } from './mascotPresence';
import { Overlays } from './Overlays';
import type { Routing } from './routing';
import { TabsLayer } from './TabsLayer';
import { useMainScreen } from './useMainScreen';

/**
 * Milliseconds before the main screen mounts a page that nobody has opened yet. The first request to the server is sent
 * before that.
 */
const START = 1500;

/** The one main screen: three tabs, the dialogue that comes in over them, and all that opens above. */
export function Experience() {
  // `view` is the state to draw, `screen` has the functions that change it, and `routing` has
  // those that open something in particular. The parts below get these objects whole and keep no
  // copy of the state.
  const { screen, routing, mascot, view, uncovered, firstSteps, keyboardVisible, promptSeen } =
    useMainScreen();
  // The state of the mascot lives outside React. `mascot.view` has to return the same object until
  // something changes, or `useSyncExternalStore` would render again and again.
  const { mascotDismissed, atTop, controlsEnd } = useSyncExternalStore(mascot.subscribe, mascot.view);
  const { width, height, fontScale } = useWindowDimensions();
  const insets = useSafeAreaInsets();

  // Begins with the width of the window, until `TabsLayer` reports a width through `onWidth`. The
  // motion host and the opening edge get this one.
  const [sceneWidth, setSceneWidth] = useState(width);
  // Minus the width means hidden: at a width of 390 the dialogue begins at -390, and at 0 it
  // shows. The argument counts only at the first render.
  const dialogueOffset = useSharedValue(-width);
  const backdrop = useRef<View>(null);

  // How many pages are mounted before anybody opens them: first the dialogue, then «Наше». These take longest to open.
  const [prepared, setPrepared] = useState(0);
  // Each step changes `prepared`, which starts the effect again: 0 becomes 1 and mounts the
  // dialogue, 1 becomes 2 and mounts «Наше», and 2 ends the chain. The transition lets a press
  // interrupt the rendering of a page that nobody has asked for yet. What `whenIdle` returns is
  // the cleanup of the effect.
  useEffect(() => {
    if (prepared === 2) return;
    return whenIdle(() => startTransition(() => setPrepared(prepared + 1)), START);
  }, [prepared]);

  // `MainPages` calls the same function to choose the active page, so the values looked up with
  // `shown` below belong to the page it draws. `view.tab` can't serve for that, as it may also be
  // `chat`.
  const shown = shownTab(view);
  const inDialogue = view.tab === 'chat';
  usePartnerUpdates(dialogueUncovered(view));
  useSavedNoteDrafts();
  useWishDraftRemoval();
  useLeftWords();
  // The second argument is false during a swipe from the edge or a change of tabs, when the view
  // has not settled yet.
  useAnalyticsScreen(experienceScreen(view), !view.edgeSwiping && !view.changingOver);
  // Going back in the browser is tied to `screen.goBack` on every tab but `games`, and in the
  // dialogue too.
  useBrowserBack(view.tab !== 'games', screen.goBack);

  // The place of `CloudSyncCapsule`, which tells of trouble with the connection, on the tab `games`. The pages of the
  // other two tabs place their own.
  const notices = { top: insets.top + 70, right: usePageMargins().paddingRight };
  // The bar may reach 14 points into the inset, but never lies lower than `NAV_BOTTOM`. An inset
  // of 34 gives 20, if `NAV_BOTTOM` is not greater than that.
  const navBottom = Math.max(NAV_BOTTOM, insets.bottom - 14);
  const mascotFoot = navBottom + MASCOT_PLACE.bottom;
  // `foot` turns a distance from the bottom into one from the top: with a height of 800 and a
  // `mascotFoot` of 100 it is 700. `controlsEnd` is that of the shown tab, so the answer can
  // differ from tab to tab.
  const { fits, compact, caption } = mascotRoom({
    height,
    fontScale,
    foot: height - mascotFoot,
    controlsEnd: controlsEnd[shown],
  });
  // `mascotDismissed` is not among these conditions. A dismissed mascot stays visible over the
  // tabs and is only collapsed, whereas `mascotAllowed` for the dialogue does become false.
  const mascotVisible = !inDialogue && !keyboardVisible && !overlayOpen(view) && promptSeen && fits;
  // The bar is drawn first, and can be pressed already. The first page and the mascot follow.
  const pageDrawn = useDeferredValue(useAfterFirst());
  // The games are on the tab with the id `play`. The id `games` belongs to the catalogue of
  // activities.
  return (
    <MainContexts routing={routing} gamesShown={shown === 'play'}>
      <NotificationBridge onOpen={routing.openNotice} />
      <ChatMotionHost width={sceneWidth} offset={dialogueOffset}>
        <NavigationScene style={styles.scene}>
          <GlassTarget value={backdrop}>
            <TabsLayer
              screen={screen}
              routing={routing}
              view={view}
              // While the dialogue has yet to scroll to a certain message, the newest ones don't count as seen.
              messagesSeen={uncovered && view.newestInView && !view.dialogueTarget}
              pageDrawn={pageDrawn}
              spaceAhead={prepared > 1}
              firstSteps={firstSteps}
              mascot={mascot}
              backdrop={backdrop}
              offset={dialogueOffset}
              width={sceneWidth}
              onWidth={setSceneWidth}
              navBottom={keyboardVisible ? undefined : navBottom}
            />
            <View {...outOfReach(!inDialogue)} style={[styles.dialogue, !inDialogue && inWaiting]}>
              {(prepared > 0 || view.visitedTabs.includes('chat')) && (
                <DialoguePage
                  screen={screen}
                  routing={routing}
                  view={view}
                  uncovered={uncovered}
                  offset={dialogueOffset}
                  mascotAllowed={!mascotDismissed && !keyboardVisible && !presentationBusy(view)}
                />
              )}
            </View>
            <ChatOpenEdge
              enabled={!inDialogue && !overlayOpen(view)}
              width={sceneWidth}
              onOpen={screen.pullDialogue}
              onCancel={screen.letDialogueGo}
              onCommit={screen.keepDialogue}
            />
            {pageDrawn && (
              <FloatingSparkMascot
                visible={mascotVisible}
                compact={compact}
                collapsed={mascotDismissed || !atTop[shown]}
                showCaption={!inDialogue && !view.sparkOpened && caption}
                bottom={mascotFoot}
                onPress={() => routing.openBrowse('spark')}
                onDismiss={mascot.dismiss}
              />
            )}
            {view.tab === 'games' && (
              <View style={[styles.notices, notices]}>
                <CloudSyncCapsule />
              </View>
            )}
            <Overlays screen={screen} routing={routing} view={view} />
            <LostPhotoSheet />
          </GlassTarget>
        </NavigationScene>
      </ChatMotionHost>
    </MainContexts>
  );
}

type ContextsProps = { routing: Routing; gamesShown: boolean; children: ReactNode };

/** What every screen and sheet below may ask the main screen for. */
function MainContexts({ routing, gamesShown, children }: ContextsProps) {
  const { top } = useSafeAreaInsets();
  return (
    <OpenDialogueMessage value={routing.openContentDialogue}>
      <OpenSavedMoment value={routing.openSavedMoment}>
        <ScreenTopInset value={top}>
          <GameCatalogueSurface value={gamesShown}>{children}</GameCatalogueSurface>
        </ScreenTopInset>
      </OpenSavedMoment>
    </OpenDialogueMessage>
  );
}

/**
 * The dialogue has to lie above the notices, hence 20 against 15. `box-none` lets presses beside
 * the capsule through to the page.
 */
const styles = StyleSheet.create({
  scene: { ...clipped, backgroundColor: C.paper },
  dialogue: { ...StyleSheet.absoluteFill, zIndex: 20 },
  notices: {
    position: 'absolute',
    zIndex: 15,
    pointerEvents: 'box-none',
  },
});
