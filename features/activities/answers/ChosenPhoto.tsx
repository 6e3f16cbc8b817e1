/*
 * Previews a picked photo, with a button to remove it and either a caption field or a lone send
 * button below. The photo and its caption form one encoded answer: each edit of the caption goes
 * to the parent through onChange and comes back in `photo`. Only the open viewer and the measured
 * height of the caption are kept here, and that height decides how much room the preview gets.
 */
import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { encodeMediaAnswer, type MediaAnswer, validActivityAnswer } from '@/domain/activities/answers';
import type { MaterialCard } from '@/domain/catalogue/types';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { SendButton } from '@/ui/kit/SendButton';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { FIELD_HEIGHT, GrowingField } from './GrowingField';
import { useActivityAnswerSpace } from './useActivityAnswerSpace';

type Props = {
  card: MaterialCard;
  photo: MediaAnswer;
  /** The address from which the photo can be shown. Empty until it is known. */
  address: string;
  extraHeight: number;
  disabled: boolean;
  onChange: (answer: string) => void;
  onRemove: () => void;
  onSend?: () => void;
};

/** The height of the send button where it stands alone below the photo, with the gap above it. */
const SEND_HEIGHT = 92;
const GAP = 6;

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
  // Starts from the standard field height until the field reports its own. As the caption grows,
  // the photo shrinks by as much, within its limits.
  const [captionHeight, setCaptionHeight] = useState(FIELD_HEIGHT);
  const below = card.photoCaption ? captionHeight + GAP : SEND_HEIGHT;
  // The result is kept between 76 and 176. With 260 of space, no extra height and no caption, 260
  // − 92 leaves 168 for the photo. With 150 only 58 would be left, so it gets 76, even though that
  // exceeds the free room.
  const free = useActivityAnswerSpace() - extraHeight - below;
  // Encoded anew at each render, so the check before sending and the viewer both get the latest
  // caption.
  const answer = encodeMediaAnswer(photo);
  // Without onSend there is no button at all. With it, the button waits for an address and for an
  // answer that the card accepts, so a photo whose card asks for a caption can't go without one.
  const send = onSend && (
    <SendButton
      size={card.photoCaption ? undefined : 76}
      label="Отправить фото"
      disabled={disabled || !address || !validActivityAnswer(card, answer)}
      onPress={onSend}
    />
  );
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
      {card.photoCaption ? (
        // The send button stands beside the caption, as with a text answer. That leaves the photo more room.
        <View style={styles.captioned}>
          <View style={styles.filling}>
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
          </View>
          {send}
        </View>
      ) : (
        <View style={styles.send}>{send}</View>
      )}
      {viewing && <PhotoViewer values={[answer]} initialIndex={0} onClose={() => setViewing(false)} />}
    </>
  );
}

/**
 * The hidden overflow cuts the photo to the rounded corners. The remove button lies over the
 * photo, so it takes no height from it.
 */
const styles = StyleSheet.create({
  box: { borderRadius: 20, overflow: 'hidden', backgroundColor: C.card },
  filling: { flex: 1 },
  corner: { position: 'absolute', top: 6, right: 6 },
  captioned: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  send: { alignItems: 'center' },
});
