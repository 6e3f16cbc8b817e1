import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { openChatFile } from '@/cloud/media/deviceMedia';
import { createSteady } from '@/domain/base/sameContent';
import type { ChatMessage } from '@/domain/records/dialogue';
import { haptic } from '@/platform/input/haptic';
import { keyboard } from '@/platform/input/keyboard';
import { openLink } from '@/platform/outside/openLink';
import { useLatest } from '@/platform/running/useLatest';
import { keepPlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { createDialogueLayers, type LayerSurroundings, type LayersView, shownLayers } from './dialogueLayers';

type Options = Omit<LayerSurroundings, 'state' | 'toast'> & {
  uncovered: boolean;
  moodRequest: number;
  visibleMessages: readonly ChatMessage[];
};

const services = { dismissKeyboard: keyboard.dismiss, haptic, openChatFile, openLink };

/** Connects `createDialogueLayers` to the store and to the rest of the application. `layers` stays the same object. */
export function useDialogueLayers(options: Options) {
  const { active, uncovered, moodRequest, visibleMessages } = options;
  const { state, toast } = useApp();
  const around = useLatest(() => ({ ...options, state, toast }));
  const [layers] = useState(() => createDialogueLayers(around, services));
  const view = useSyncExternalStore(layers.view.subscribe, layers.view.get);

  useEffect(() => (active ? layers.leave : undefined), [active, layers]);
  useEffect(() => {
    // If another screen has interrupted the person here, `go` later opens again what was open over the dialogue. The
    // editors of a new entry and of a drawing are left out, since their `onReturn` opens them.
    const go = ({ newEntry: _, drawing: __, ...open }: LayersView) => layers.view.change(open);
    return keepPlace('dialogue', { read: layers.view.get, go });
  }, [layers]);
  useEffect(() => layers.coverChanged(uncovered), [uncovered, layers]);

  const handledMoodRequest = useRef(0);
  useEffect(() => {
    if (!active || moodRequest === 0 || moodRequest === handledMoodRequest.current) return;
    handledMoodRequest.current = moodRequest;
    layers.messageRoutes.chooseMood();
  }, [active, moodRequest, layers]);

  const [steady] = useState(createSteady<ReturnType<typeof shownLayers>>);
  return { layers, shown: steady(shownLayers(view, state, visibleMessages, active)) };
}
