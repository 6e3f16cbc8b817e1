import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { encodeMediaAnswer, type MediaAnswer, validActivityAnswer } from '@/domain/activities/answers';
import type { MaterialCard } from '@/domain/catalogue/types';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { FIELD_HEIGHT, GrowingField } from './GrowingField';
import { useActivityAnswerSpace } from './useActivityAnswerSpace';

type Props = {
  card: MaterialCard;
  photo: MediaAnswer;
  /** What shows the photo. Empty until that is known. */
  address: string;
  extraHeight: number;
  disabled: boolean;
  onChange: (answer: string) => void;
  onRemove: () => void;
  onSend?: () => void;
};

const SEND_HEIGHT = 92;
const GAP = 10;

/** A photo before it is sent: to look at, to caption, or to take away again. */
export function ChosenPhoto({
  card,
  photo,
  address,
  extraHeight,
  disabled,
  onChange,
  onRemove,
  onSend,
}: Props) {
  const [viewing, setViewing] = useState(false);
  const [captionHeight, setCaptionHeight] = useState(FIELD_HEIGHT);
  const free =
    useActivityAnswerSpace() - extraHeight - SEND_HEIGHT - (card.photoCaption ? captionHeight + GAP : 0);
  const answer = encodeMediaAnswer(photo);
  return (
    <>
      <View style={[styles.box, { height: Math.max(76, Math.min(176, free)) }]}>
        <Pressable
          role="button"
          aria-label="Открыть выбранное фото"
          disabled={disabled || !address}
          onPress={() => setViewing(true)}
          style={styles.filling}
        >
          {address ? (
            <Image
              aria-label="Выбранное фото"
              source={{ uri: address }}
              resizeMode="contain"
              style={styles.filling}
            />
          ) : null}
        </Pressable>
        <View style={styles.corner}>
          <ActivityCircleAction
            icon="x"
            label="Убрать выбранное фото"
            size={44}
            disabled={disabled}
            onPress={onRemove}
          />
        </View>
      </View>
      {card.photoCaption && (
        <GrowingField
          aria-label="Подпись к фото"
          placeholder="Подпись к фото…"
          value={photo.caption ?? ''}
          onChangeText={(caption) => onChange(encodeMediaAnswer({ ...photo, caption }))}
          editable={!disabled}
          maxLength={1000}
          highest={96}
          onHeight={setCaptionHeight}
        />
      )}
      {onSend && (
        <View style={styles.send}>
          <ActivityCircleAction
            icon="arrow-up"
            label="Отправить фото"
            selected
            disabled={disabled || !address || !validActivityAnswer(card, answer)}
            onPress={onSend}
          />
        </View>
      )}
      {viewing && <PhotoViewer values={[answer]} initialIndex={0} onClose={() => setViewing(false)} />}
    </>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: 20, overflow: 'hidden', backgroundColor: C.card },
  filling: { flex: 1 },
  corner: { position: 'absolute', top: 6, right: 6 },
  send: { alignItems: 'center' },
});
