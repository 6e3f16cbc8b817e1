import MaskedView from '@react-native-masked-view/masked-view';
import { BlurTargetView, type BlurTint, BlurView } from 'expo-blur';
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode, RefObject } from 'react';
import { type StyleProp, StyleSheet, type View, type ViewProps, type ViewStyle } from 'react-native';

export type LiveBlurProps = {
  /** The view that is shown blurred. It must not contain the blur itself. */
  target?: RefObject<View | null> | null;
  tint: BlurTint;
  /** From 0 to 100. */
  intensity: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

export type FadingBlurProps = Omit<LiveBlurProps, 'children'> & {
  /** Colours from top to bottom: where they are opaque, the blur is whole. */
  mask: readonly [string, string, ...string[]];
  stops: readonly [number, number, ...number[]];
};

/** A view whose content other views can show blurred. */
export function BlurTarget(props: ViewProps & { ref?: RefObject<View | null> }) {
  return <BlurTargetView {...props} />;
}

/**
 * Shows the part of its target that lies behind it, blurred. Without a target, and on older phones, it has the
 * colour of its style alone.
 */
export function LiveBlur({ target, ...rest }: LiveBlurProps) {
  const method = target ? 'dimezisBlurViewSdk31Plus' : 'none';
  return <BlurView {...rest} blurTarget={target ?? undefined} blurMethod={method} />;
}

/** A blur that fades out from top to bottom as its mask says. */
export function FadingBlur({ mask, stops, style, ...blur }: FadingBlurProps) {
  return (
    <MaskedView
      style={style}
      androidRenderingMode="hardware"
      maskElement={<LinearGradient colors={mask} locations={stops} style={StyleSheet.absoluteFill} />}
    >
      <LiveBlur {...blur} style={StyleSheet.absoluteFill} />
    </MaskedView>
  );
}
