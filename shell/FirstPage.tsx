/*
 * Draws a page from constants alone, without props, state or context. A glow and a line lie behind
 * the brand picture, with a heading and a sentence below. The picture part is hidden from screen
 * readers, which meet the heading first.
 */
import { StyleSheet, Text, View } from 'react-native';
import Svg, { Circle, Defs, LinearGradient, Path, RadialGradient, Stop, SvgXml } from 'react-native-svg';
import { BRAND_COLOR, BRAND_SVG } from '../ui/brand';
import { C, text } from '../ui/tokens';

export function FirstPage() {
  // The viewBox is as large as the drawing, 1200 by 360, so one unit is one point and 0,0 is the
  // centre, where the 148 by 131 picture lies too. The line's gradient follows from this: offset
  // 0.465 is x = -600 + 0.465 × 1200 = -42, so the brand colour is full when the line ends at -40,
  // behind the picture.
  return (
    <View style={styles.page}>
      <View style={styles.hero} aria-hidden>
        <Svg style={styles.backdrop} width={1200} height={360} viewBox="-600 -180 1200 360">
          <Defs>
            <RadialGradient id="first-page-glow" cx="0" cy="0" r="180" gradientUnits="userSpaceOnUse">
              <Stop offset="0" stopColor={BRAND_COLOR} stopOpacity={0.2} />
              <Stop offset="0.5" stopColor={BRAND_COLOR} stopOpacity={0.07} />
              <Stop offset="1" stopColor={BRAND_COLOR} stopOpacity={0} />
            </RadialGradient>
            <LinearGradient
              id="first-page-line"
              x1="-600"
              x2="600"
              y1="0"
              y2="0"
              gradientUnits="userSpaceOnUse"
            >
              <Stop offset="0" stopColor={C.sageDark} stopOpacity={0} />
              <Stop offset="0.35" stopColor={C.sageDark} stopOpacity={0.45} />
              <Stop offset="0.465" stopColor={BRAND_COLOR} />
              <Stop offset="0.535" stopColor={BRAND_COLOR} />
              <Stop offset="0.65" stopColor={C.sageDark} stopOpacity={0.45} />
              <Stop offset="1" stopColor={C.sageDark} stopOpacity={0} />
            </LinearGradient>
          </Defs>
          <Circle r="180" fill="url(#first-page-glow)" />
          {/* The line of the heart comes in from both sides of the screen. */}
          <Path
            d="M-600 40C-420 40 -300 20 -200 36C-140 46 -88 72 -40 60M600 40C420 40 300 20 200 36C140 46 88 72 40 60"
            stroke="url(#first-page-line)"
            strokeWidth={1.2}
            fill="none"
          />
        </Svg>
        <SvgXml xml={BRAND_SVG} width={148} height={131} />
      </View>
      <Text role="heading" style={styles.title}>
        Место{'\n'}для вас двоих
      </Text>
      <Text style={styles.lead}>Разговоры, игры и маленькие нежности. Скоро всё это будет здесь.</Text>
    </View>
  );
}

/**
 * The backdrop takes no room in the layout but is still centred by `hero`. At 360 high, it reaches
 * 30 beyond the 300 of `hero` at the top and bottom, and `overflow` cuts off what is wider than
 * the page.
 */
const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    paddingBottom: 56,
    backgroundColor: C.paper,
  },
  hero: { height: 300, alignItems: 'center', justifyContent: 'center' },
  backdrop: { position: 'absolute' },
  title: { ...text(36, C.ink), fontFamily: 'Lora_400Regular', lineHeight: 43, textAlign: 'center' },
  lead: { ...text(14, C.muted), lineHeight: 24, textAlign: 'center', maxWidth: 300, marginTop: 16 },
});
