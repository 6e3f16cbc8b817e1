import { Image, StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { answerLabel, type MediaAnswer, mediaAnswer } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import { OwnVoicePlayer, useVoice } from '@/media/voice/VoicePlayerProvider';
import { useApp } from '@/store/storeContext';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';
import { useMediaPreview } from './useMediaPreview';

type MediaProps = {
  /** Whether the answer's screen is shown. If not, its photo isn't loaded and its recording can't be played. */
  active?: boolean;
  previewHeight?: number;
  photoResizeMode?: 'contain' | 'cover';
  /** Whether a voice has a round control, and not a button with a title. */
  circular?: boolean;
  controlSize?: number;
  /** The message that contains the answer, if any. The voice player uses its id to tell recordings apart. */
  messageId?: string;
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
  // The key has the component start anew with another file, and when its card is opened or left.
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
        <OwnVoicePlayer>
          <VoiceAnswer media={media} address={address} {...look} />
        </OwnVoicePlayer>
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

type VoiceProps = MediaProps & { media: MediaAnswer; address: string };

function VoiceAnswer({ media, address, messageId, circular = true, controlSize = 76 }: VoiceProps) {
  const { uri, seconds = 0 } = media;
  const voice = { id: messageId ?? uri, uri, seconds };
  const { player, heard } = useVoice(voice);
  const { playing, error } = heard;
  const control = { disabled: !address, onPress: () => void player.toggle(voice) };
  const length = seconds ? ` · ${Math.ceil(seconds)} с` : '';
  return (
    <>
      {circular ? (
        <ActivityCircleAction
          {...control}
          icon={playing ? 'pause' : 'play'}
          label={playing ? 'Пауза' : 'Прослушать'}
          size={controlSize}
        />
      ) : (
        <Button {...control} variant="secondary" title={playing ? 'Пауза' : `Прослушать ответ${length}`} />
      )}
      {error !== '' && <Failure text="Не удалось прослушать ответ." />}
    </>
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
