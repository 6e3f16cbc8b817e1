/*
 * Shows the photos of one idea as a strip that pages sideways, with a counter and a row of dots
 * over it. The frame measures itself first. Until a width is known, or when there are fewer than
 * two photos, a plain photo fills it instead. The measured width is the width of a page, and it
 * links position and index both ways: the scroll offset divided by it gives the photo shown, and
 * an index times it gives the offset that a dot scrolls to.
 */
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';

type Props = { images: readonly string[]; title: string };

/**
 * Width divided by height. The frame and the pages share it, so a page of width 360 is 200 high,
 * just like the frame around it.
 */
const ASPECT = 1.8;

/** The photos of a date idea, one at a time. */
export function DateGallery({ images, title }: Props) {
  // Zero stands for "not measured yet". The strip must not be mounted then, as its pages would
  // have no size and the offset would be divided by zero.
  const [width, setWidth] = useState(0);
  return (
    <View
      testID="date-gallery"
      onLayout={(event) => setWidth(event.nativeEvent.layout.width)}
      style={styles.frame}
    >
      {images.length > 1 && width > 0 ? (
        // Another width mounts a new strip: the old one would stay scrolled to a place between two photos.
        <Strip key={width} images={images} title={title} width={width} />
      ) : (
        <Photo imageKey={images[0]} style={styles.photo} />
      )}
    </View>
  );
}

/**
 * Expects a width above zero and at least two images, which the gallery checks before mounting it.
 * The image strings are the keys of pages and dots, so a list must not hold the same one twice.
 */
function Strip({ images, title, width }: Props & { width: number }) {
  const reduced = useReducedMotion();
  const strip = useRef<ScrollView>(null);
  // Changed by scroll events alone: a dot only scrolls the strip, and the counter follows. With
  // two photos at width 300, offset 140 rounds to index 0 and 160 to index 1, while 900 would give
  // 3 and is held at 1.
  const [shown, setShown] = useState(0);
  const count = images.length;
  return (
    <>
      <ScrollView
        ref={strip}
        horizontal
        pagingEnabled
        nestedScrollEnabled
        directionalLockEnabled
        bounces={false}
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={({ nativeEvent: { contentOffset } }) =>
          setShown(Math.max(0, Math.min(count - 1, Math.round(contentOffset.x / width))))
        }
      >
        {images.map((image, index) => (
          <View
            key={image}
            accessible
            role="img"
            aria-label={`${title}: фото ${index + 1} из ${count}`}
            aria-hidden={index !== shown}
            style={{ width, height: width / ASPECT }}
          >
            <Photo imageKey={image} style={styles.photo} />
          </View>
        ))}
      </ScrollView>
      <View accessible aria-live="polite" aria-label={`Фото ${shown + 1} из ${count}`} style={styles.badge}>
        <Txt size={11} weight="medium" color={C.white}>
          {`${shown + 1} / ${count}`}
        </Txt>
      </View>
      <View style={styles.dots}>
        {images.map((image, index) => (
          <Pressable
            key={image}
            role="button"
            aria-label={`Показать фото ${index + 1}`}
            onPress={() => strip.current?.scrollTo({ x: index * width, animated: !reduced })}
            style={styles.target}
          >
            <View style={[styles.dot, index === shown && styles.shownDot]} />
          </Pressable>
        ))}
      </View>
    </>
  );
}

/**
 * The dots are 5 points wide inside touch targets of 44. The targets may shrink, so ten photos,
 * which would need 440 points, still fit into a narrower frame.
 */
const styles = StyleSheet.create({
  frame: {
    width: '100%',
    aspectRatio: ASPECT,
    borderRadius: 22,
    overflow: 'hidden',
    backgroundColor: C.card,
  },
  photo: { height: '100%' },
  badge: {
    position: 'absolute',
    top: 12,
    right: 12,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: 12,
    pointerEvents: 'none',
    backgroundColor: 'rgba(9,6,9,.55)',
  },
  dots: { position: 'absolute', bottom: 0, alignSelf: 'center', flexDirection: 'row', maxWidth: '100%' },
  target: { flexShrink: 1, width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 5, height: 5, borderRadius: 2.5, backgroundColor: 'rgba(255,255,255,.45)' },
  shownDot: { width: 15, backgroundColor: C.white },
});
