import { useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import { activityTarget } from '@/domain/calendar/calendarRules';
import type { ActivityOnboardingState } from '@/features/catalogue/firstSteps/useActivityOnboarding';
import { GamesScreen } from '@/features/catalogue/GamesScreen';
import { PlayScreen } from '@/features/games/PlayScreen';
import { SpaceScreen } from '@/features/space/SpaceScreen';
import { LaterStore } from '@/host/state/LaterStore';
import { gameCatalogueColors } from '@/host/tabs/gameCatalogue';
import { FirstControlsEnd, MainListScroll } from '@/host/tabs/mainListScroll';
import { ConnectionMark } from '@/ui/brand/ConnectionMark';
import { ScreenTransition } from '@/ui/motion/ScreenTransition';
import { CloudSyncCapsule } from '@/ui/sync/CloudSyncCapsule';
import { type MainScreen, type MainScreenView, pageCovered, shownTab } from './mainScreen';
import type { MascotPresence } from './mascotPresence';
import type { Routing } from './routing';

type Props = {
  screen: MainScreen;
  routing: Routing;
  view: MainScreenView;
  /** Whether pages can be drawn now. They wait until the navigation bar is on the screen. */
  pageDrawn: boolean;
  /** «Наше» is drawn before anybody has opened it. */
  spaceAhead: boolean;
  firstSteps: ActivityOnboardingState;
  mascot: Pick<MascotPresence, 'scrolled' | 'laidOut'>;
};

/**
 * The three tabs. Each is mounted at its first visit, if not before, and stays as it was left. The bar doesn't wait
 * for that: a press on it counts while a page is still being drawn.
 */
export function MainPages(props: Props) {
  const { screen, routing, view, pageDrawn, spaceAhead, firstSteps, mascot } = props;
  const visited = useDeferredValue(pageDrawn ? view.visitedTabs : NONE);
  const noticesOf = (tab: MainScreenView['tab']) => view.tab === tab && <CloudSyncCapsule />;
  // These are functions, so that `GamesScreen` and the others are first used when their page is drawn. Only then do
  // their modules run (`metro.config.js`).
  const pages = {
    games: () => (
      <GamesScreen
        onboarding={firstSteps.steps}
        onboardingReady={firstSteps.ready}
        active={view.tab === 'games'}
        onMood={() => screen.change({ sparkMoodOpen: true })}
        onFirstTask={routing.openNuances}
        onCategory={(catalogueCategory) => screen.change({ catalogueCategory })}
        onCollection={routing.openCollection}
        onBrowse={routing.openBrowse}
      />
    ),
    play: () => (
      <PlayScreen notices={noticesOf('play')} onBrowse={routing.openBrowse} onOpenGame={routing.openGame} />
    ),
    space: () => (
      <SpaceScreen
        notices={noticesOf('space')}
        visited={visited.includes('space')}
        openTarget={view.spaceTarget}
        onCloseTarget={() => screen.close('spaceTarget')}
        onLaunch={(activity) => routing.openTarget(activityTarget(activity))}
        onShare={(share) => screen.change({ share })}
        onNoteSent={screen.openNewest}
      />
    ),
  };
  return (
    <>
      {(['games', 'play', 'space'] as const).map((id) => (
        <ScreenTransition key={id} active={id === shownTab(view)}>
          {id === 'play' && <View style={styles.games} />}
          <MainListScroll value={mascot.scrolled[id]}>
            <FirstControlsEnd value={mascot.laidOut[id]}>
              <LaterStore outOfSight={pageCovered(view, id)}>
                {(visited.includes(id) || (id === 'space' && spaceAhead)) && pages[id]()}
              </LaterStore>
            </FirstControlsEnd>
          </MainListScroll>
        </ScreenTransition>
      ))}
      {visited === NONE && (
        // Until the first page is drawn, the logo stays where it was during the start. Otherwise the header and the bar
        // would stand around an empty page for a moment.
        <View style={styles.start}>
          <ConnectionMark size={70} />
        </View>
      )}
    </>
  );
}

const NONE: MainScreenView['visitedTabs'] = [];

const styles = StyleSheet.create({
  games: { ...StyleSheet.absoluteFill, backgroundColor: gameCatalogueColors.background },
  start: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
});
