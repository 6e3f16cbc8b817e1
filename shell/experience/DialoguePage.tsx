import type { SharedValue } from 'react-native-reanimated';
import { SwipeBack } from '@/features/dialogue/SwipeBack';
import { DialogueBar } from './DialogueBar';
import type { MainScreen, MainScreenView } from './mainScreen';
import { QuietPage } from './QuietPage';
import type { Routing } from './routing';

type Props = {
  screen: MainScreen;
  routing: Routing;
  view: MainScreenView;
  /** From minus the width of the screen, hidden, to 0. */
  offset: SharedValue<number>;
  mascotAllowed: boolean;
};

/** The dialogue, with its ways to the rest of the application. */
export function DialoguePage({ screen, view, offset }: Props) {
  return (
    <SwipeBack
      active={view.tab === 'chat'}
      offset={offset}
      backRequest={view.backRequest}
      onBack={screen.finishChatBack}
      onPresentationReady={screen.setDialoguePresented}
    >
      <DialogueBar previousTab={view.previousTab} onBack={screen.leaveChat} />
      <QuietPage
        pose="welcome"
        title="Только вы двое"
        line="Диалог ещё разувается в прихожей. Самое важное пока скажи вслух."
      />
    </SwipeBack>
  );
}
