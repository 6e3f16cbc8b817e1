/*
 * Draws one page of the photo viewer and tells the viewer when its picture is ready and how large
 * it is. `useAlbumItem` supplies the address, the size and the loading state, and the image's load
 * and error events go back to it. The shared values in `motion` move three nested views: the outer
 * one follows paging and pulling, the middle one zooms, and the inner one grows from the photo's
 * origin to its final frame. Zoom and reveal affect the active page alone.
 */
import { useEffect } from 'react';
import { ActivityIndicator, Image, StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { DrawingArtwork } from '@/media/drawing/DrawingArtwork';
import { useLatest } from '@/platform/running/useLatest';
import { Txt } from '@/ui/kit/Txt';
import { type PhotoOrigin, photoRevealFrames, type Size } from './photoGeometry';
import type { AlbumValues } from './useAlbum';
import { type AlbumItem, useAlbumItem } from './useAlbumItem';

type Props = {
  value: AlbumItem;
  index: number;
  count: number;
  /** It is the shown page. */
  active: boolean;
  viewport: Size;
  motion: AlbumValues;
  initialOrigin?: PhotoOrigin | null;
  onReady: () => void;
  onSize: (index: number, size: Size) => void;
};

/** One page of the photo viewer. It takes no touches. */
export function AlbumPhoto(props: Props) {
  const { value, index, count, active, viewport, motion, initialOrigin, onReady, onSize } = props;
  // Until the item has a size, the viewport's stands in for it, so `onSize` may first report the
  // viewport and later the picture.
  const { drawing, address, size = viewport, unavailable, ready, loaded, failed } = useAlbumItem(value);

  useEffect(() => onSize(index, size), [onSize, index, size]);
  // Runs again when the person returns to a page that is already loaded, so `onReady` has to bear
  // repeated calls.
  useEffect(() => {
    if (active && ready) onReady();
  }, [active, ready, onReady]);

  // These functions stay the same at every render: in a browser, new ones would load the picture again.
  const onLoad = useLatest(({ nativeEvent }: { nativeEvent: { source?: Size } }) =>
    loaded(nativeEvent.source),
  );
  const onError = useLatest(failed);

  const { place, pull, zoomX, zoomY, scale, reveal } = motion;
  const pageWidth = viewport.width;
  const { from, to } = photoRevealFrames(viewport, size, initialOrigin);
  // `place` counts in pages and may be a fraction. With a width of 400 and a place of 1.25, page 1
  // stands at -100 and page 2 at 300.
  const inStrip = useAnimatedStyle(() => ({
    transform: [{ translateX: (index - place.get()) * pageWidth }, { translateY: pull.get() }],
  }));
  // The shifts come before the scale, so they are in screen points and don't grow with the zoom.
  const zoomed = useAnimatedStyle(() => ({
    transform: [
      { translateX: active ? zoomX.get() : 0 },
      { translateY: active ? zoomY.get() : 0 },
      { scale: active ? scale.get() : 1 },
    ],
  }));
  // Changes the frame's real width and height instead of scaling it, so the picture is cropped
  // anew at each step and isn't distorted when the origin has other proportions.
  const framed = useAnimatedStyle(() => {
    // The part of the way that is still to go: 1 at the origin, 0 at the final frame. With
    // `reveal` at 0.25, `from.x` at 40 and `to.x` at 0, the frame's left edge is at 30.
    const left = active ? 1 - reveal.get() : 0;
    return {
      left: to.x + (from.x - to.x) * left,
      top: to.y + (from.y - to.y) * left,
      width: to.width + (from.width - to.width) * left,
      height: to.height + (from.height - to.height) * left,
      borderRadius: from.radius * left,
    };
  });

  // The spinner and the message lie outside the zoomed view: they travel with the page but keep
  // their size and stay in its middle.
  return (
    <Animated.View aria-hidden={!active} style={[styles.page, inStrip]}>
      <Animated.View style={[StyleSheet.absoluteFill, zoomed]}>
        <Animated.View style={[styles.frame, framed]}>
          {drawing && <DrawingArtwork paths={drawing} crop />}
          {address && ready && !unavailable && <View style={styles.ground} />}
          {address && !unavailable ? (
            <Image
              source={{ uri: address }}
              aria-label={`Фото ${index + 1} из ${count}`}
              resizeMode="cover"
              // Keeps all pixels: the frame is still small when the picture is decoded, and may be zoomed later.
              resizeMethod="scale"
              fadeDuration={0}
              onLoad={onLoad}
              onError={onError}
              style={styles.image}
            />
          ) : null}
        </Animated.View>
      </Animated.View>
      {!ready && (
        <View style={styles.middle}>
          <ActivityIndicator aria-label="Загрузка" color="#FFFFFF" />
        </View>
      )}
      {unavailable && (
        <View style={styles.middle}>
          <Txt size={13} color="#D0C8C8" style={styles.unavailable}>
            Фото недоступно на этом устройстве.
          </Txt>
        </View>
      )}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  page: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
  frame: { position: 'absolute', overflow: 'hidden' },
  image: { width: '100%', height: '100%' },
  /**
   * Stands behind transparent pictures, such as a QR code or a signature: both black and white can be seen on this
   * grey. Other pictures cover it.
   */
  ground: { position: 'absolute', inset: 1, backgroundColor: '#8C8783' },
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  unavailable: { padding: 28, textAlign: 'center' },
});
