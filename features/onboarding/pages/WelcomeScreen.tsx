/*
 * Greets a new person with a picture, a headline and a short text, and leads to the start or to
 * the login. The text takes the height it needs and the picture gets what remains, which is
 * measured on layout and passed to `WelcomeHero` as numbers. The start button, the login link and
 * any error stay below the scrolling part, so they don't move with it.
 */
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { WelcomeScreenProps } from '@/features/onboarding/contract/pageProps';
import { useLooking } from '@/platform/running/useLooking';
import { ConnectionMark } from '@/ui/brand/ConnectionMark';
import { GlassContent } from '@/ui/glass/GlassContent';
import { ScrollEdge } from '@/ui/glass/ScrollEdge';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { ACTIVITY_WIDTH, C, GROWTH } from '@/ui/tokens';
import { usePageFocus } from '@/ui/viewport/usePageFocus';
import { WelcomeHero } from './welcome/WelcomeHero';

/** The first page that a person ever sees. */
export function WelcomeScreen({ onStart, onLogin, error }: WelcomeScreenProps) {
  const insets = useSafeAreaInsets();
  const window = useWindowDimensions();
  // Passed to the picture as `active`, so it is told when nobody is looking.
  const looking = useLooking();
  // An estimate, so that the picture has a size before the first layout. In a window 844 high it
  // gets 844 - 415 = 429. In one 500 high the difference is only 85, so the minimum of 110
  // applies. `onLayout` then replaces both numbers.
  const [area, setArea] = useState({
    width: Math.min(window.width, ACTIVITY_WIDTH) - 2 * SIDES,
    height: Math.max(110, window.height - 415),
  });
  // The scrolling content, which the edge above the start button blurs.
  const content = useRef<View>(null);
  const page = usePageFocus();
  // Chosen by the window's height alone. The person's letter size comes on top of it, which is why
  // the text may still have to scroll.
  const { headline, paragraph } = sizesFor(window.height);
  // The scroll view is as wide as the window, since the lines behind the heart reach the window's edges.
  const aside = SIDES + Math.max(0, (window.width - ACTIVITY_WIDTH) / 2);

  return (
    <View
      ref={page}
      style={[
        styles.screen,
        { paddingTop: Math.max(insets.top, 18), paddingBottom: Math.max(insets.bottom, 16) },
      ]}
    >
      {/* It scrolls only if large letters make the text too high. */}
      <View style={[styles.scroll, { marginHorizontal: -aside }]}>
        <GlassContent ref={content} style={styles.scroll}>
          <ScrollView
            bounces={false}
            overScrollMode="never"
            showsVerticalScrollIndicator={false}
            contentContainerStyle={[styles.greeting, { paddingHorizontal: aside }]}
          >
            <Row style={styles.brand}>
              <ConnectionMark size={26} />
              <Txt size={22} style={styles.serif}>
                Kerno
              </Txt>
            </Row>
            <View
              style={styles.hero}
              onLayout={({ nativeEvent: { layout } }) =>
                setArea({ width: layout.width, height: layout.height })
              }
            >
              <View style={styles.heroPlace}>
                <WelcomeHero width={area.width} height={Math.max(1, area.height - 8)} active={looking} />
              </View>
            </View>
            <Txt
              role="heading"
              size={headline.size}
              maxFontSizeMultiplier={GROWTH.tile}
              style={[styles.serif, styles.centred, { lineHeight: headline.line }]}
            >
              {'Удовольствие\nбыть вместе'}
            </Txt>
            <Txt
              size={paragraph.size}
              color={C.muted}
              style={[styles.centred, styles.paragraph, { lineHeight: paragraph.line }]}
            >
              Ваше пространство для откровений, нежности и маленьких безумств. Kerno подскажет, как сегодня
              рассмешить, удивить и сблизиться&nbsp;– под желания вас двоих.
            </Txt>
          </ScrollView>
        </GlassContent>
        <ScrollEdge edge="bottom" height={ABOVE_BUTTON} blurTarget={content} />
      </View>
      <WelcomeStartButton onPress={onStart} />
      <Pressable role="button" aria-label="Уже есть аккаунт? Войти" onPress={onLogin} style={styles.login}>
        <Txt size={13} color={C.muted} style={styles.centred}>
          Уже есть аккаунт?{' '}
          <Txt size={13} weight="semi">
            Войти
          </Txt>
        </Txt>
      </Pressable>
      {error ? (
        <Txt role="alert" size={12} color={C.ember} style={styles.centred}>
          {error}
        </Txt>
      ) : null}
    </View>
  );
}

/**
 * Kept apart from the page and exported, so that the same button, with its title and shape, can be
 * used elsewhere.
 */
export function WelcomeStartButton({ onPress }: { onPress: () => void }) {
  return <Button title="Начать" onPress={onPress} style={styles.start} />;
}

/** In a low window the text is smaller, so that there is room for the heart. */
function sizesFor(height: number) {
  // The limits belong to the larger size: a window 660 high gets the middle sizes and one 740 high
  // the largest. Each size has its own line height, so the two must be changed together.
  if (height < 660) return { headline: { size: 28, line: 35 }, paragraph: { size: 12, line: 20 } };
  if (height < 740) return { headline: { size: 32, line: 39 }, paragraph: { size: 13, line: 24 } };
  return { headline: { size: 36, line: 43 }, paragraph: { size: 14, line: 24 } };
}

/**
 * The page's side padding. The scroll view cancels it with a negative margin and gives it back as
 * padding inside, so the text stays in line with the button. `styles` reads this constant and the
 * next as the module loads, so both must stand above it.
 */
const SIDES = 24;
/**
 * Both the height of the blurred edge and the padding under the text. As they are equal, the last
 * line is clear of the edge once scrolled to the end.
 */
const ABOVE_BUTTON = 24;

/**
 * `greeting` grows to fill the scroll view, and `hero` starts from a basis of 0 and takes the
 * height that is left. Under large letters it shrinks to 100 at the least, which leaves 100 - 8 =
 * 92 for the picture, and from there on the page scrolls.
 */
const styles = StyleSheet.create({
  centred: { textAlign: 'center' },
  screen: {
    flex: 1,
    width: '100%',
    maxWidth: ACTIVITY_WIDTH,
    alignSelf: 'center',
    paddingHorizontal: SIDES,
    backgroundColor: C.paper,
  },
  scroll: { flex: 1 },
  greeting: { flexGrow: 1, paddingBottom: ABOVE_BUTTON },
  brand: { justifyContent: 'center', gap: 8 },
  serif: { fontFamily: 'Lora_400Regular' },
  hero: { flexGrow: 1, flexBasis: 0, minHeight: 100 },
  // The picture gets its size from the view `hero` around it. In normal layout it would stretch that view in turn.
  heroPlace: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  paragraph: { maxWidth: 360, alignSelf: 'center', marginTop: 12 },
  start: { minHeight: 60, borderRadius: 30 },
  login: { minHeight: 44, justifyContent: 'center', marginTop: 6 },
});
