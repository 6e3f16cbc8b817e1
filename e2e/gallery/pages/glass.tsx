/*
 * Lays out glass surfaces for comparison: panels in each listed tone, rows in several colours,
 * then the satin styles for the same tones and for two inputs. They scroll inside `GlassContent`,
 * while the bottom edge, the header and the floating bar lie outside it. Those outer parts get the
 * ref of the content as the thing to blur, either as `blurTarget` or through `GlassTarget`.
 */
import { useRef } from 'react';
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { webSatinEdge, webSatinInput, webSatinSurface } from '@/ui/glass/browserSatin';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { GlassContent } from '@/ui/glass/GlassContent';
import { GlassPanel, GlassRow } from '@/ui/glass/GlassPanel';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { GlassTarget } from '@/ui/glass/glassContexts';
import type { GlassTone } from '@/ui/glass/glassTones';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { ScrollChrome } from '@/ui/glass/ScrollChrome';
import { ScrollEdge } from '@/ui/glass/ScrollEdge';
import { headerScrollEdgeHeight } from '@/ui/glass/scrollEdges';
import { C, text } from '@/ui/tokens';

/**
 * Used twice, for the glass and then for the satin, so both parts of the page show the tones in
 * the same order and can be compared.
 */
const tones: GlassTone[] = ['card', 'bubble', 'control', 'accent', 'lens', 'bar', 'sheet'];
/**
 * `as const` keeps the names as literals, so that `C[name]` is a known colour for each. 'cream' is
 * the one that gets `C.paper` for its text in place of `C.ink`.
 */
const colours = ['card', 'orangeLight', 'sage', 'lilac', 'yellow', 'cream', 'action'] as const;

/** Panels of every tone and colour, which scroll under both edges of the screen. */
export default function Glass() {
  // Shared by all the parts that float. They must stay outside the view it points to, or they
  // would become part of what they blur.
  const content = useRef<View>(null);
  // The order of the siblings matters as well: the edge, the header and the bar come after the
  // content, so they are drawn over it. The two inputs differ in the flag given to
  // `webSatinInput`, which is fixed here and doesn't follow the real focus.
  return (
    <View style={styles.page}>
      <GlassContent ref={content} style={styles.page}>
        <GlassBackdrop />
        <ScrollView contentContainerStyle={styles.content}>
          {tones.map((tone) => (
            <GlassPanel key={tone} tone={tone} style={styles.panel}>
              <Text style={text(15)}>{tone}</Text>
              <Text style={text(12, C.muted)}>Поверхность этого тона</Text>
            </GlassPanel>
          ))}
          {colours.map((name) => (
            <GlassRow key={name} style={[styles.panel, { backgroundColor: C[name] }]}>
              <Text style={text(15, name === 'cream' ? C.paper : C.ink)}>{name}</Text>
              <QuietCardFinish radius={20} />
            </GlassRow>
          ))}
          {tones.map((tone) => (
            <View key={tone} style={[styles.panel, webSatinSurface(tone), webSatinEdge]}>
              <Text style={text(15)}>{tone}</Text>
              <Text style={text(12, C.muted)}>Атлас вместо стекла</Text>
            </View>
          ))}
          {[false, true].map((focused) => (
            <TextInput
              key={`${focused}`}
              aria-label={focused ? 'Поле, в котором пишут' : 'Поле'}
              style={[styles.panel, text(15), webSatinInput(focused)]}
            />
          ))}
        </ScrollView>
      </GlassContent>
      <ScrollEdge edge="bottom" height={110} blurTarget={content} soft />
      <GlassTarget value={content}>
        <View style={styles.header}>
          <ScrollChrome
            height={headerScrollEdgeHeight(62)}
            blurTarget={content}
            soft
            contentStyle={styles.controls}
          >
            <Text style={text(20, C.ink, 'serif')}>Стекло</Text>
            <GlassPressable glassTone="bar" style={styles.chip}>
              <Text style={text(13)}>Нажми</Text>
            </GlassPressable>
          </ScrollChrome>
        </View>
        <GlassPanel tone="bar" style={styles.bar}>
          <Text style={text(14)}>Плавающая панель над текстом</Text>
        </GlassPanel>
      </GlassTarget>
    </View>
  );
}

/**
 * The header's 62 appears three times, in `header`, in `controls` and in the call of
 * `headerScrollEdgeHeight`, and the three must change together. The top padding of 84 leaves 22
 * free below the header before any scrolling. The bottom padding of 120 lets the last input scroll
 * clear of the bottom edge, which is 110 high.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { paddingTop: 84, paddingBottom: 120, paddingHorizontal: 20, gap: 12 },
  panel: { borderRadius: 20, padding: 18, gap: 4 },
  header: { position: 'absolute', left: 0, right: 0, top: 0, height: 62 },
  controls: {
    height: 62,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
  },
  chip: { borderRadius: 22, minHeight: 44, paddingHorizontal: 18, justifyContent: 'center' },
  bar: { position: 'absolute', left: 20, right: 20, bottom: 24, borderRadius: 32, padding: 22 },
});
