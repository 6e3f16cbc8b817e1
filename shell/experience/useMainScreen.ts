import { useEffect, useState, useSyncExternalStore } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import { useActivityOnboarding } from '@/features/catalogue/firstSteps/useActivityOnboarding';
import { dailyIntroDue, dailyIntroKey } from '@/host/device/intros';
import { keyboard, watchKeyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { useToday } from '@/platform/running/useNow';
import { coveringWindows, keepPlace } from '@/platform/views/coveringWindows';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { nextAutomaticPrompt, usePromptPresentationReady } from '@/ui/viewport/presentationGate';
import { createMainScreen, dialogueUncovered, presentationBusy } from './mainScreen';
import { createMascotPresence } from './mascotPresence';
import { createRouting } from './routing';

/**
 * Connects the plain objects that decide what the main screen shows to the store. `screen`, `routing` and `mascot` stay
 * the same objects, so a page that is given their functions isn't drawn again because of them.
 */
export function useMainScreen() {
  const { state, dispatch, toast, deviceValues } = useApp();
  const firstSteps = useActivityOnboarding();
  const around = useLatest(() => ({
    state,
    dispatch,
    toast,
    markSparkOpened: () => firstSteps.mark('spark'),
  }));
  const [screen] = useState(() => createMainScreen(keyboard.dismiss, coveringWindows));
  const [routing] = useState(() => createRouting(screen, around));
  const [mascot] = useState(createMascotPresence);
  useEffect(() => keepPlace('main screen', { read: screen.opened, go: screen.change }), [screen]);
  const view = useSyncExternalStore(screen.subscribe, screen.view);
  const inDialogue = dialogueUncovered(view);
  /** Whether the dialogue shows with no window over it, not even one that the dialogue itself has opened. */
  const uncovered = useSyncExternalStore(
    coveringWindows.subscribe,
    () => inDialogue && !coveringWindows.any(),
  );
  const [keyboardVisible, setKeyboardVisible] = useState(false);
  useEffect(() => watchKeyboard(setKeyboardVisible), []);

  // `calm`: nothing has covered the screen for a moment, so the `prompt` below may open. From the first such moment on,
  // `promptSeen` stays true, and the mascot may show.
  const calm = usePromptPresentationReady();
  const [promptSeen, setPromptSeen] = useState(calm);
  if (calm && !promptSeen) setPromptSeen(true);

  const today = useToday();
  const hasPartner = useHasPartner();
  const lastIntro = useDeviceValue(deviceValues, dailyIntroKey);
  const prompt = nextAutomaticPrompt({
    blocked: view.tab === 'chat' || keyboardVisible || presentationBusy(view) || !calm || !firstSteps.ready,
    dailyDue:
      hasPartner &&
      view.tab === 'games' &&
      firstSteps.steps.every(Boolean) &&
      dailyIntroDue(lastIntro, today),
    updateAvailable: view.updateAvailable,
  });
  useEffect(() => {
    // A notice that has started the application may have opened something since this render.
    if (!prompt || screen.view() !== view) return;
    if (prompt === 'daily') deviceValues.set(dailyIntroKey, today);
    screen.change(prompt === 'daily' ? { dailyIntroOpen: true } : { updateNoticeOpen: true });
  }, [prompt, deviceValues, today, screen, view]);

  return { screen, routing, mascot, view, uncovered, firstSteps, keyboardVisible, promptSeen };
}
