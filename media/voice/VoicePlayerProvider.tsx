import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { chatFilePreviewUri } from '@/cloud/media/deviceMedia';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { useLatest } from '@/platform/running/useLatest';
import { setAudioSession } from '@/platform/sound/sound';
import { createSoundPlayer } from '@/platform/sound/soundPlayer';
import {
  createVoicePlayer,
  type PlayedVoice,
  UNHEARD,
  type VoicePlayer,
  type VoiceView,
} from './voicePlayer';

const VoicePlayerContext = createContext<VoicePlayer | null>(null);

type Props = {
  /** When false, the voice that is playing stops, and none can be started. */
  active: boolean;
  /**
   * Given in a dialogue, so that a voice stops when its message is deleted. `held` are the loaded messages, and `of`
   * changes when another part of the dialogue is loaded.
   */
  messages?: { of: string; held: readonly { id: string }[] };
  children: ReactNode;
};

/** Plays the voices inside, one at a time. A voice goes on when its row is scrolled out of sight. */
export function VoicePlayerProvider({ active, messages, children }: Props) {
  const isActive = useLatest(() => active);
  const [player] = useState(() =>
    createVoicePlayer({ player: createSoundPlayer(150), setAudioSession, chatFilePreviewUri }, isActive),
  );
  useEffect(() => player.open(), [player]);
  useEffect(() => {
    if (!active) player.stop();
  }, [active, player]);

  const before = useRef(messages);
  useEffect(() => {
    const id = player.current()?.id;
    const holds = (of: typeof messages) => of?.held.some((message) => message.id === id);
    // A message that is gone from the same part of the dialogue has been deleted. If another part shows now, the
    // message may just be outside of that part.
    const sameStretch = before.current?.of === messages?.of;
    if (id !== undefined && sameStretch && holds(before.current) && !holds(messages)) player.drop();
    before.current = messages;
  }, [messages, player]);

  return <VoicePlayerContext value={player}>{children}</VoicePlayerContext>;
}

/** Gives the voice inside a player of its own, unless there is one around already, as in the dialogue. */
export function OwnVoicePlayer({ children }: { children: ReactNode }) {
  return useContext(VoicePlayerContext) ? (
    children
  ) : (
    <VoicePlayerProvider active>{children}</VoicePlayerProvider>
  );
}

export function useVoice(voice: PlayedVoice): { player: VoicePlayer; heard: VoiceView } {
  const player = useContext(VoicePlayerContext);
  if (!player) throw new Error('A voice needs a VoicePlayerProvider around it');
  // Has a voice that is on the screen copied to this device, as photos are.
  useCloudMediaUri(voice.uri);
  const get = () => player.view.get()[voice.id] ?? UNHEARD;
  return { player, heard: useSyncExternalStore(player.view.subscribe, get) };
}
