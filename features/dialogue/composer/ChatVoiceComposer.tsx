import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import type { ChatVoice } from '@/domain/records/dialogue';
import { useChatVoice } from '@/features/dialogue/voice/useChatVoice';
import { VoiceMessage } from '@/features/dialogue/voice/VoiceMessage';
import { useEdgeSwipeHold } from '@/host/tabs/edgeSwipeHold';
import { VoicePlayerProvider } from '@/media/voice/VoicePlayerProvider';
import { moveFocus } from '@/platform/input/keyControl';
import { useLatest } from '@/platform/running/useLatest';
import { readingTime } from '@/platform/screen/readingTime';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ComposerButton } from './ComposerButton';
import { Microphone } from './Microphone';
import { RecordingLine } from './RecordingLine';

type Props = {
  /** The dialogue is open, and nothing covers it. */
  active: boolean;
  hasText: boolean;
  onTextSend: () => void;
  onSend: (voice: ChatVoice) => void;
  /** Called with whether a recording is under way, or waits to be heard and sent. */
  onEngagedChange: (engaged: boolean) => void;
  /** The row's controls while nothing is being recorded. */
  children?: ReactNode;
};

const sends = { icon: 'arrow-up', color: C.white, background: C.action } as const;

/** The composer's row: `children`, or a recording in their place, and then the microphone or the send button. */
export function ChatVoiceComposer({ active, hasText, onTextSend, onSend, onEngagedChange, children }: Props) {
  const { state, recording, seconds } = useChatVoice(active, onSend);
  const { phase, error, voice } = state;
  const slide = useSharedValue({ dx: 0, dy: 0 });
  // The microphone stays in its place until the finger has left it, or a send button would appear under the finger.
  const [held, setHeld] = useState(false);
  if (held && !active) setHeld(false);
  useEdgeSwipeHold(held);

  const engaged = phase !== 'idle';
  const tell = useLatest(onEngagedChange);
  useLayoutEffect(() => {
    if (!engaged) return;
    tell(true);
    return () => tell(false);
  }, [engaged, tell]);

  // After the preview, the focus of a keyboard or a screen reader goes back to the microphone, where it was before.
  const microphone = useRef<View>(null);
  const previewed = voice !== undefined;
  useEffect(() => {
    if (previewed) return () => void (microphone.current && moveFocus(microphone.current));
  }, [previewed]);

  const cancel = () => void recording.cancel();
  let start = children;
  let end: ReactNode = null;
  if (voice) {
    start = (
      <>
        <ComposerButton icon="trash-2" label="Удалить запись" onPress={cancel} />
        <VoicePlayerProvider active={active}>
          <VoiceMessage compact voice={voice} />
        </VoicePlayerProvider>
      </>
    );
    end = <ComposerButton {...sends} label="Отправить голосовое" onPress={() => recording.sendPreview()} />;
  } else if (engaged) {
    start = <RecordingLine phase={phase} seconds={seconds} slide={slide} onCancel={cancel} />;
  }
  const sendsText = !engaged && hasText && !held;

  return (
    <View>
      {error && <Problem key={error} text={error} />}
      <View style={styles.row}>
        {start}
        {!held && end}
        {/* Microphone and send button both stay mounted: mounting one anew would delay every message that is sent. */}
        <View style={(sendsText || (!held && end)) && styles.away}>
          <Microphone
            ref={microphone}
            active={active}
            hasText={hasText}
            phase={phase}
            recording={recording}
            slide={slide}
            onHeldChange={setHeld}
          />
        </View>
        <View style={!sendsText && styles.away}>
          <ComposerButton {...sends} label="Отправить сообщение" onPress={onTextSend} />
        </View>
      </View>
    </View>
  );
}

const LEGIBLE = 6000;

/** Says why there is no recording, and disappears after a while. */
function Problem({ text }: { text: string }) {
  const [read, setRead] = useState(false);
  useEffect(() => {
    let gone = false;
    let timer: ReturnType<typeof setTimeout>;
    void readingTime(LEGIBLE).then((time) => {
      if (!gone) timer = setTimeout(() => setRead(true), time);
    });
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, []);
  return (
    !read && (
      <Txt role="alert" size={12} color={C.ember} style={styles.error}>
        {text}
      </Txt>
    )
  );
}

const styles = StyleSheet.create({
  // The round controls stay at the bottom while the field grows.
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 4 },
  away: { display: 'none' },
  error: { paddingHorizontal: 8, paddingBottom: 6 },
});
