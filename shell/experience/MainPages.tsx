import { StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { activityTarget } from '@/domain/calendar/calendarRules';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ActivityOnboardingState } from '@/features/catalogue/firstSteps/useActivityOnboarding';
import { PlayScreen } from '@/features/games/PlayScreen';
import { SpaceScreen } from '@/features/space/SpaceScreen';
import { gameCatalogueColors } from '@/host/gameCatalogue';
import { MainListScroll } from '@/host/mainListScroll';
import { useApp } from '@/store/storeContext';
import { ScreenTransition } from '@/ui/motion/ScreenTransition';
import { type MainScreen, type MainScreenView, shownTab } from './mainScreen';
import type { MascotPresence } from './mascotPresence';
import { QuietPage } from './QuietPage';
import type { Routing } from './routing';

type Props = {
  screen: MainScreen;
  routing: Routing;
  view: MainScreenView;
  firstSteps: ActivityOnboardingState;
  scrolled: MascotPresence['scrolled'];
};

/** The three tabs. Each is mounted at its first visit and stays, as it was left. */
export function MainPages({ screen, routing, view, scrolled }: Props) {
  const pages = {
    games: <ActivitiesPage />,
    play: <PlayScreen onBrowse={routing.openBrowse} onOpenGame={routing.openGame} />,
    space: (
      <SpaceScreen
        openTarget={view.spaceTarget}
        onCloseTarget={screen.closeSpaceTarget}
        onLaunch={(activity) => routing.openTarget(activityTarget(activity))}
        onShare={(share) => screen.change({ share })}
        onNoteSent={screen.openDialogue}
      />
    ),
  };
  return (['games', 'play', 'space'] as const).map((id) => (
    <ScreenTransition key={id} active={id === shownTab(view)}>
      {id === 'play' && <View style={styles.games} />}
      <MainListScroll value={scrolled[id]}>{view.visitedTabs.includes(id) && pages[id]}</MainListScroll>
    </ScreenTransition>
  ));
}

function ActivitiesPage() {
  const { state } = useApp();
  const connected = useAccount().snapshot?.pair?.connected;
  const own = memberName(state);
  if (!connected) {
    return (
      <QuietPage
        pose="hand"
        title={own}
        line="Ждём твоего человека. Как только он войдёт по коду, здесь станет на одно имя больше."
      />
    );
  }
  return (
    <QuietPage
      pose="hug"
      title={`${own} и ${memberName(state, otherPerson(state.activePerson))}`}
      line="Вопросы и свидания для вас ещё собирают рюкзак. Пока можно просто обняться."
    />
  );
}

const styles = StyleSheet.create({
  games: { ...StyleSheet.absoluteFill, backgroundColor: gameCatalogueColors.background },
});
