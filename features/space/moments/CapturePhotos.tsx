/*
 * Offers the camera and the gallery as sources and shows the chosen photos, each with a button to
 * remove it. The component keeps no state: it reports presses through `onPick` and `onRemove`, and
 * the view changes only when the caller passes other `photos`. While `busy` is set, only the two
 * sources are blocked; `locked` blocks removal as well.
 */
import { StyleSheet, View } from 'react-native';
import type { MomentPhoto } from '@/domain/space/moments';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Photo } from '@/ui/kit/Photo';
import { Row } from '@/ui/kit/Row';

type Props = {
  photos: MomentPhoto[];
  /** Photos are being chosen or copied. */
  busy: boolean;
  /** The moment is being saved, so its photos can't be changed. */
  locked: boolean;
  onPick: (from: 'camera' | 'gallery') => void;
  onRemove: (id: string) => void;
};

export function CapturePhotos({ photos, busy, locked, onPick, onRemove }: Props) {
  // One photo takes the full width at a height of 220. From two on, each takes half the width at
  // 150, so three photos make two rows with the last one alone on the left.
  const single = photos.length === 1;
  return (
    <>
      <Row style={styles.sources}>
        <ActivityCircleAction
          icon="camera"
          label="Сделать фото"
          size={64}
          disabled={busy || locked}
          onPress={() => onPick('camera')}
        />
        <ActivityCircleAction
          icon="image"
          label="Выбрать из галереи"
          size={64}
          disabled={busy || locked}
          onPress={() => onPick('gallery')}
        />
      </Row>
      {photos.length > 0 && (
        <View style={styles.photos}>
          {photos.map(({ id, uri }) => (
            <View key={id} style={[styles.place, { width: single ? '100%' : '50%' }]}>
              <Photo uri={uri} style={[styles.photo, { height: single ? 220 : 150 }]} />
              <View style={styles.remove}>
                <CircleButton
                  icon="x"
                  label="Убрать изображение"
                  size={32}
                  iconSize={16}
                  disabled={locked}
                  onPress={() => onRemove(id)}
                />
              </View>
            </View>
          ))}
        </View>
      )}
    </>
  );
}

/**
 * The margin of -4 cancels the padding of 4 around each photo at the outer edges, while neighbours
 * stay 8 apart. Change both together, or the grid no longer lines up with what surrounds it.
 */
const styles = StyleSheet.create({
  sources: { justifyContent: 'center', gap: 20 },
  photos: { flexDirection: 'row', flexWrap: 'wrap', margin: -4 },
  place: { padding: 4 },
  photo: { borderRadius: 18 },
  remove: { position: 'absolute', top: 6, right: 6 },
});
