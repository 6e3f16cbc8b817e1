import type { SharedValue } from 'react-native-reanimated';
import { ChatScreen } from '@/features/dialogue/ChatScreen';
import { navigationTabs } from '@/shell/navigation/tabs';
import type { MainScreen, MainScreenView } from './mainScreen';
import type { Routing } from './routing';

type Props = {
  screen: MainScreen;
  routing: Routing;
  view: MainScreenView;
  uncovered: boolean;
  /** How far the dialogue is moved to the side: by minus the screen's width while it is hidden, by 0 when it shows. */
  offset: SharedValue<number>;
  mascotAllowed: boolean;
};

/** Connects `ChatScreen` to the main screen, so that the dialogue can open games, dates and the other tabs. */
export function DialoguePage({ screen, routing, view, uncovered, offset, mascotAllowed }: Props) {
  const previous = navigationTabs.find(({ id }) => id === view.previousTab);
  return (
    <ChatScreen
      active={view.tab === 'chat'}
      uncovered={uncovered}
      offset={offset}
      backRequest={view.backRequest}
      backLabel={`Вернуться: ${previous?.title}`}
      onBack={screen.leaveChat}
      staysFor={screen.comeBackOverChat}
      onBackComplete={screen.finishChatBack}
      onPresentationReady={screen.setDialoguePresented}
      mascotReady={view.dialoguePresented && !view.edgeSwiping}
      mascotAllowed={mascotAllowed}
      onNewest={screen.setNewestInView}
      dialogueTarget={view.dialogueTarget}
      clearDialogueTarget={screen.clearDialogueTarget}
      moodRequest={view.moodRequest}
      onOpenMaterial={routing.openMoodMaterial}
      onOpenEvent={routing.openMessage}
      onTask={routing.openTask}
      onGame={routing.openGame}
      onDate={routing.openDate}
      onAddSpark={() => routing.openBrowse('spark')}
      openNewest={screen.openNewest}
    />
  );
}
