import MaskedView from '@react-native-masked-view/masked-view';
import { BlurTargetView, type BlurTint, BlurView } from 'expo-blur';
import { type ReactNode, type RefObject, useContext, useEffect, useState } from 'react';
import { type StyleProp, StyleSheet, type View, type ViewProps, type ViewStyle } from 'react-native';
import { TargetsAround } from './blurTargets';
import { LinearGradient } from './gradient';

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
  const around = useContext(TargetsAround);
  return (
    <TargetsAround value={[...around, props.ref]}>
      <BlurTargetView {...props} />
    </TargetsAround>
  );
}

/**
 * Shows the part of its target that lies behind it, blurred. Without a target, and on older phones, it has the
 * colour of its style alone.
 */
export function LiveBlur({ target, ...rest }: LiveBlurProps) {
  // Drawing a target that contains its own blur would never end.
  const usable = useContext(TargetsAround).includes(target) ? null : target;
  // The library reads a reference only when it first gets it. The target may not be mounted yet at that moment, so the
  // blur gets a new reference in this effect.
  const [found, setFound] = useState<RefObject<View | null>>();
  useEffect(() => setFound(usable?.current ? { current: usable.current } : undefined), [usable]);
  return <BlurView {...rest} blurTarget={found} blurMethod={found ? 'dimezisBlurViewSdk31Plus' : 'none'} />;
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
