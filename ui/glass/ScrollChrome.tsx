import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import Animated, { type AnimatedStyle } from 'react-native-reanimated';
import { EdgeShade } from './EdgeShade';
import { ScrollEdge, type ScrollEdgeProps } from './ScrollEdge';

type Props = Omit<ScrollEdgeProps, 'edge'> & {
  children?: ReactNode;
  enabled?: boolean;
  contentStyle?: StyleProp<ViewStyle>;
  /** The style of the edge behind the controls, such as an animated opacity. */
  backdropStyle?: StyleProp<AnimatedStyle<ViewStyle>>;
  backdropTestID?: string;
  /** Down to this height, the scrolling content is covered completely, since the controls lie over it. */
  solid?: number;
};

/** The controls of a header, and behind them the edge in which the scrolling content fades out. */
export function ScrollChrome(props: Props) {
  const { children, enabled = true, contentStyle, backdropStyle, backdropTestID, solid, ...edge } = props;
  return (
    <>
      {enabled && (
        <Animated.View aria-hidden testID={backdropTestID} style={[styles.backdrop, backdropStyle]}>
          <ScrollEdge {...edge} />
          {solid !== undefined && <EdgeShade edge="top" solid={solid} fade={20} />}
        </Animated.View>
      )}
      <View testID={edge.testID && `${edge.testID}-controls`} style={[contentStyle, styles.controls]}>
        {children}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, zIndex: 0, pointerEvents: 'none' },
  controls: { zIndex: 1 },
});
