import type { ComponentType } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { C } from '@/ui/tokens';
import { type FontGlyphName, fontGlyph } from './fontGlyphs';
import {
  BitingLipIcon,
  BookmarkIcon,
  CheckIcon,
  DiceIcon,
  FlameIcon,
  type GlyphProps,
  PinIcon,
  PinOffIcon,
  SparkIcon,
} from './vectorGlyphs';

export type IconName = keyof typeof ownGlyphs | FontGlyphName;

export type IconProps = { name: IconName; size?: number; color?: string };

/** Icons that the icon font lacks, or draws in another way. */
const ownGlyphs = {
  'bookmark-filled': BookmarkIcon,
  'biting-lip': BitingLipIcon,
  spark: SparkIcon,
  sparkles: Sparkles,
  dice: DiceIcon,
  flame: FlameIcon,
  'check-circle': CheckIcon,
  pin: PinIcon,
  'pin-off': PinOffIcon,
} satisfies Record<string, ComponentType<GlyphProps>>;

const isOwn = (name: string): name is keyof typeof ownGlyphs => Object.hasOwn(ownGlyphs, name);
const isIconName = (name: string): name is IconName => isOwn(name) || fontGlyph(name) !== null;

/** The icon that the catalogue or a stored record names, or `fallback` if this version has no icon of that name. */
export function iconName(name: string | null | undefined, fallback: IconName = 'spark'): IconName {
  return name && isIconName(name) ? name : fallback;
}

/** A glyph by its name: one of our own, else one of the Feather font. Screen readers pass it over. */
export function Icon({ name, size = 20, color = C.ink }: IconProps) {
  if (isOwn(name)) {
    const Own = ownGlyphs[name];
    return <Own size={size} color={color} />;
  }
  const glyph = fontGlyph(name);
  if (!glyph) return <View style={{ width: size, height: size }} />;
  const { fontFamily, character } = glyph;
  return (
    <Text
      aria-hidden
      selectable={false}
      allowFontScaling={false}
      style={[styles.glyph, { width: size, fontFamily, fontSize: size, lineHeight: size, color }]}
    >
      {character}
    </Text>
  );
}

/** An icon within a text, as large as its letters. */
export function InlineIcon({ name, color }: Pick<IconProps, 'name' | 'color'>) {
  const glyph = fontGlyph(name);
  return glyph && <Text style={{ fontFamily: glyph.fontFamily, color }}>{glyph.character}</Text>;
}

function Sparkles({ size, color }: GlyphProps) {
  return (
    <View aria-hidden style={[styles.sparkles, { width: size, height: size }]}>
      <View style={styles.large}>
        <SparkIcon size={0.74 * size} color={color} />
      </View>
      <View style={styles.middle}>
        <SparkIcon size={0.38 * size} color={color} />
      </View>
      <View style={[styles.small, { bottom: 0.08 * size }]}>
        <SparkIcon size={0.24 * size} color={color} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  glyph: { flexShrink: 0, textAlign: 'center', includeFontPadding: false },
  sparkles: { flexShrink: 0 },
  large: { position: 'absolute', left: 0, bottom: 0 },
  middle: { position: 'absolute', right: 0, top: 0 },
  small: { position: 'absolute', right: 0 },
});
