import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageStamp } from '@/features/dialogue/bubbles/MessageStamp';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { messagePressProps } from '@/ui/kit/messagePress';
import { Pressable } from '@/ui/motion/Pressable';

export const PHOTO_RADIUS = 12;

type Props = {
  photos: string[];
  card: MaterialCard | undefined;
  message: ChatMessage;
  onOpen: (index: number, thumbnail: View | null) => void;
  onMenu: () => void;
};

/** The photos with which both partners have answered a question, side by side. */
export function PhotoAnswers({ photos, message, ...props }: Props) {
  return (
    <>
      <View style={styles.photos}>
        {photos.map((value, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: each of the two has a fixed place
          <PhotoAnswer key={index} value={value} index={index} {...props} />
        ))}
      </View>
      <View style={styles.stamp}>
        <MessageStamp message={message} />
      </View>
    </>
  );
}

type AnswerProps = Omit<Props, 'photos' | 'message'> & { value: string; index: number };

function PhotoAnswer({ value, index, card, onOpen, onMenu }: AnswerProps) {
  const thumbnail = useRef<View>(null);
  return (
    <Pressable
      ref={thumbnail}
      role="button"
      aria-label={`Открыть фото ${index + 1}`}
      onPress={() => onOpen(index, thumbnail.current)}
      {...messagePressProps(onMenu, true)}
      style={styles.photo}
    >
      <ActivityAnswer value={value} card={card} previewHeight={150} photoResizeMode="cover" />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  photos: { flexDirection: 'row', gap: 3, overflow: 'hidden', borderRadius: PHOTO_RADIUS },
  // The photo has its height before its file is loaded, so that the messages around it don't move then.
  photo: { flex: 1, minHeight: 150 },
  stamp: { alignSelf: 'flex-end' },
});
