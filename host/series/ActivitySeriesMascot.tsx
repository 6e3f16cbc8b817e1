/*
 * Draws the mascot as a stack of absolutely placed layers: the halo, what moves behind the
 * picture, the picture itself, then what moves before it. `mascotLayers` gives the box and the
 * moves of the particles and flames, and one loop state goes to each `LoopLayer`, so that they run
 * and pause together. The aura is drawn apart from the mascot and has a loop state of its own, but
 * takes its colour from the same table.
 */
import { memo } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { type MascotLayer, mascotLayers, swell } from './mascotLayers';
import { LoopLayer, useMascotLoop } from './mascotLoop';
import { activitySeriesArt, type SeriesState, seriesLight } from './seriesArt';
import { Crystal, Glow, Spark } from './seriesShapes';

type Props = {
  state: SeriesState;
  size?: number;
  /** False stops the mascot's animation. */
  active?: boolean;
  glow?: boolean;
  onImageLoad?: () => void;
  onImageError?: () => void;
};

const halo = { width: 100, height: 100, cx: 50, cy: 50, r: 50 };
/**
 * Made once, outside the component, because `LoopLayer` remembers keyframes by the object: a new
 * object in each render would have them made again.
 */
const haloMoves = { offset: 0, opacity: swell(0.65, 0.95) };
/**
 * The light's centre is 245 / 900, about 27 per cent, down the screen. Its radius of 350 is more
 * than half the width, so the sides cut it off, and it fades out at 595 / 900, about 66 per cent.
 */
const aura = { width: 400, height: 900, cx: 200, cy: 245, r: 350 };
const auraMoves = { offset: 0, opacity: swell(0.7, 1) };

/** Shows how the pair's series is doing: frozen, alive or aflame. The picture is larger than the view of `size`. */
export function ActivitySeriesMascot(props: Props) {
  const { state, size = 98, active = true, glow = true, onImageLoad, onImageError } = props;
  const loop = useMascotLoop(active);
  const { behind, before } = mascotLayers(state, size);
  // The state is part of the key, so a change of state mounts new layers instead of giving an old
  // one other keyframes. `behind` and `before` are separate lists of children, so both may have an
  // index 0.
  const draw = (layer: MascotLayer, index: number) => (
    <LoopLayer key={`${state}-${index}`} loop={loop} moves={layer.moves} style={[styles.layer, layer.box]}>
      <Shape {...layer} />
    </LoopLayer>
  );
  const haloBox = { left: -0.3 * size, top: -0.2 * size, width: 1.6 * size, height: 1.5 * size };
  // Reaches 0.16 of the size beyond both sides, and ends at the view's bottom: 0.12 + 0.88 = 1.
  const pictureBox = { left: -0.16 * size, top: 0.12 * size, width: 1.32 * size, height: 0.88 * size };
  return (
    <View
      aria-hidden
      testID={`activity-series-mascot-${state}`}
      style={[styles.untouched, { width: size, height: size }]}
    >
      {glow && (
        <LoopLayer loop={loop} moves={haloMoves} style={[styles.layer, haloBox]}>
          <Glow color={seriesLight[state]} strength={[0.34, 0.17]} canvas={halo} />
        </LoopLayer>
      )}
      {behind.map(draw)}
      <Image
        testID="activity-series-heart"
        source={activitySeriesArt[state]}
        resizeMode="contain"
        fadeDuration={0}
        onLoad={onImageLoad}
        onError={onImageError}
        style={[styles.layer, pictureBox]}
      />
      {before.map(draw)}
    </View>
  );
}

/** The mascot's light over a whole screen. */
export function ActivitySeriesAura({ state, active = true }: Pick<Props, 'state' | 'active'>) {
  const loop = useMascotLoop(active);
  return (
    <LoopLayer testID="activity-series-screen-glow" loop={loop} moves={auraMoves} style={styles.aura}>
      <Glow color={seriesLight[state]} strength={[state === 'normal' ? 0.22 : 0.29, 0.13]} canvas={aura} />
    </LoopLayer>
  );
}

/** Memoized, so that the thirty layers don't render their shapes again whenever the loop stops or goes on. */
const Shape = memo(function Shape({ shape, box: { width, height } }: MascotLayer) {
  switch (shape) {
    case 'haze':
    case 'flame':
      return (
        <Image
          source={activitySeriesArt.fire}
          resizeMode="stretch"
          fadeDuration={0}
          blurRadius={shape === 'haze' ? 2 : 0}
          style={{ width, height }}
        />
      );
    case 'crystal':
      return <Crystal width={width} height={height} />;
    case 'ember':
      // An ember's box is square, so half its width as the radius makes it a circle.
      return <View style={[styles.ember, { borderRadius: width / 2 }]} />;
    default:
      return <Spark size={width} ice={shape === 'glint'} />;
  }
});

const styles = StyleSheet.create({
  untouched: { pointerEvents: 'none' },
  layer: { position: 'absolute' },
  aura: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  ember: { flex: 1, backgroundColor: '#FFE0A4' },
});
