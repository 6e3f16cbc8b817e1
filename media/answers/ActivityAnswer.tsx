import { useEffect, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { answerLabel, type MediaAnswer, mediaAnswer } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import { pauseVoicePlayback, registerVoicePlayback } from '@/media/voice/voicePlayback';
import { watchLifecycle } from '@/platform/lifecycle';
import { useSoundPlayer } from '@/platform/soundPlayer';
import { useApp } from '@/store/storeContext';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';
import { useMediaPreview } from './useMediaPreview';

type MediaProps = {
  /** Only then is its file looked for, and may it play. */
  active?: boolean;
  previewHeight?: number;
  photoResizeMode?: 'contain' | 'cover';
  /** A voice is played by a round control, and otherwise by a button with a title. */
  circular?: boolean;
  controlSize?: number;
};

type Props = MediaProps & {
  value: string;
  /** Who has answered: the reader when left out. */
  person?: Person;
  card?: MaterialCard;
};

/** One person's answer to a card: words, a photo or a voice. */
export function ActivityAnswer({ value, person, card, ...shown }: Props) {
  const media = mediaAnswer(value);
  if (!media) return <WrittenAnswer value={value} person={person} card={card} />;
  // Another file, or a card that has been left, starts from nothing.
  return <RecordedAnswer key={`${shown.active} ${media.uri}`} media={media} {...shown} />;
}

function WrittenAnswer({ value, person, card }: Props) {
  const { state } = useApp();
  const worded = useGenderText(person, 'answer');
  const label = card ? answerLabel(card, value, state) : value;
  // What people have typed themselves is never reworded.
  const authored = value !== '' && (card?.options?.includes(value) || card?.answerFormat === 'action');
  return <Txt style={styles.words}>{authored ? worded(label) : label}</Txt>;
}

function RecordedAnswer({ media, active = true, ...look }: MediaProps & { media: MediaAnswer }) {
  const { address, failed } = useMediaPreview(active ? media.uri : '');
  const [unreadable, onError] = usePictureFailure(address);

  return (
    <View style={styles.answer}>
      {failed || unreadable ? (
        <Failure text="Файл недоступен на этом устройстве." />
      ) : media.kind === 'voice' ? (
        <VoiceAnswer address={address} seconds={media.seconds} {...look} />
      ) : address ? (
        <Image
          source={{ uri: address }}
          aria-label="Фотоответ"
          resizeMode={look.photoResizeMode ?? 'contain'}
          onError={onError}
          style={[styles.photo, { height: look.previewHeight ?? 100 }]}
        />
      ) : (
        <Txt size={12}>Открываю фото…</Txt>
      )}
      {media.caption ? <Txt style={styles.words}>{media.caption}</Txt> : null}
    </View>
  );
}

type VoiceProps = MediaProps & { address: string; seconds?: number };

function VoiceAnswer({ address, seconds, circular = true, controlSize = 76 }: VoiceProps) {
  const { player, status } = useSoundPlayer(1000);
  const [broken, setBroken] = useState(false);
  useEffect(() => registerVoicePlayback(player.pause), [player]);
  useEffect(() => watchLifecycle((state) => state === 'active' || player.pause()), [player]);

  const { playing, failed } = status;
  const toggle = () => {
    try {
      if (playing) return player.pause();
      pauseVoicePlayback(player.pause);
      player.load(address);
      player.play();
    } catch {
      setBroken(true);
    }
  };

  if (broken || failed) return <Failure text="Не удалось прослушать ответ." />;
  if (circular) {
    return (
      <ActivityCircleAction
        icon={playing ? 'pause' : 'play'}
        label={playing ? 'Пауза' : 'Прослушать'}
        size={controlSize}
        disabled={!address}
        onPress={toggle}
      />
    );
  }
  const length = seconds ? ` · ${Math.ceil(seconds)} с` : '';
  return (
    <Button
      variant="secondary"
      title={playing ? 'Пауза' : `Прослушать ответ${length}`}
      disabled={!address}
      onPress={toggle}
    />
  );
}

function Failure({ text }: { text: string }) {
  return (
    <Txt size={12} color={C.muted}>
      {text}
    </Txt>
  );
}

const styles = StyleSheet.create({
  answer: { gap: 6 },
  words: { lineHeight: 22 },
  photo: { width: '100%', borderRadius: 12 },
});
