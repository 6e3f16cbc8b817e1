import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import Svg, { Circle, Path, Rect } from 'react-native-svg';

export type GlyphProps = { size: number; color: string };

type Drawing = {
  strokeWidth: number;
  /** Outlines on a square of 24. */
  paths: string;
};

const pin =
  'M7.6 2.8h8.8M9.2 2.8v5.4c0 1-.5 1.9-1.3 2.4l-1 .7c-.9.6-1.5 1.7-1.5 2.8v.8h13.2v-.8c0-1.1-.6-2.2-1.5-2.8l-1-.7c-.8-.5-1.3-1.4-1.3-2.4V2.8M12 14.9V22';

const drawings = {
  bitingLip: {
    strokeWidth: 1.65,
    paths: [
      'M1.8 11.6C4.6 10.4 6.3 6.6 9.1 6.6c1.2 0 1.9 1 2.9 1s1.7-1 2.9-1c2.8 0 4.5 3.8 7.3 5',
      'M1.8 11.6C4.4 15.6 7.7 18.4 12 18.4s7.6-2.8 10.2-6.8',
      'M1.8 11.6c2.9-.4 5 .5 7.2.5 1.3 0 1.9-.6 3-.6s1.7.6 3 .6c2.2 0 4.3-.9 7.2-.5',
      'M13.1 11.8v2a1.5 1.5 0 0 0 3 0v-1.8',
      'M8.4 14.9c.6.5 1.2.8 1.9.9',
    ].join(''),
  },
  spark: {
    strokeWidth: 1.8,
    paths: 'M12 2L14.7 9.3L22 12L14.7 14.7L12 22L9.3 14.7L2 12L9.3 9.3Z',
  },
  flame: {
    strokeWidth: 1.8,
    paths:
      'M12 2C12.2 5.2 14.4 6.9 16.6 9.1C18.7 11.2 20 12.8 20 15.1C20 19 16.5 22 12 22S4 19 4 15C4 12.4 5.2 10.5 6.9 8.7C6.9 10.5 7.5 11.7 8.8 12.2C8.2 8.2 9 4.4 12 2Z',
  },
  check: { strokeWidth: 3.5, paths: 'M4.2 12.9L9.7 18.2L19.8 6.4' },
  pin: { strokeWidth: 1.8, paths: pin },
  pinOff: { strokeWidth: 1.8, paths: `${pin}M3 3L21 21` },
} satisfies Record<string, Drawing>;

type FrameProps = GlyphProps & { strokeWidth: number; children: ReactNode };

function Frame({ size, color, strokeWidth, children }: FrameProps) {
  return (
    <Svg
      aria-hidden
      width={size}
      height={size}
      viewBox="0 0 24 24"
      style={styles.glyph}
      fill="none"
      stroke={color}
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {children}
    </Svg>
  );
}

function drawn({ strokeWidth, paths }: Drawing) {
  return (props: GlyphProps) => (
    <Frame {...props} strokeWidth={strokeWidth}>
      <Path d={paths} />
    </Frame>
  );
}

export const BitingLipIcon = drawn(drawings.bitingLip);
export const SparkIcon = drawn(drawings.spark);
export const FlameIcon = drawn(drawings.flame);
export const CheckIcon = drawn(drawings.check);
export const PinIcon = drawn(drawings.pin);
export const PinOffIcon = drawn(drawings.pinOff);

/** A filled bookmark, since the icon font has only its outline. */
export function BookmarkIcon(props: GlyphProps) {
  return (
    <Frame {...props} strokeWidth={0}>
      <Path
        d="M19 1.7q.3 0 .6.1 1 .4 1 1.4v17.3q0 1-1 1.4-.3.1-.6.1-.6 0-1.1-.5L12 15.9l-5.9 5.6q-.5.5-1.1.5-.3 0-.6-.1-1-.4-1-1.4V3.2q0-1 1-1.4.3-.1.6-.1z"
        fill={props.color}
      />
    </Frame>
  );
}

const pips = [
  [12, 12],
  [8, 8],
  [16, 8],
  [8, 16],
  [16, 16],
] as const;

export function DiceIcon(props: GlyphProps) {
  return (
    <Frame {...props} strokeWidth={1.8}>
      <Rect x={3} y={3} width={18} height={18} rx={4} />
      {pips.map(([x, y]) => (
        <Circle key={`${x} ${y}`} cx={x} cy={y} r={1} fill={props.color} stroke="none" />
      ))}
    </Frame>
  );
}

const styles = StyleSheet.create({ glyph: { flexShrink: 0 } });
