import { createElement, type ReactElement } from 'react';
import Svg, { G, Path } from 'react-native-svg';
import { accent, clay, type Shape } from './shapes';

type Props = { viewBox: string; shape: Shape; accent?: string };

/** A drawing, as large as its box allows and in the middle of it. */
export function Picture({ viewBox, shape, accent: accentColour = clay }: Props) {
  return (
    <Svg aria-hidden width="100%" height="100%" viewBox={viewBox} preserveAspectRatio="xMidYMid meet">
      <G strokeLinecap="round" strokeLinejoin="round">
        {drawn(shape, accentColour)}
      </G>
    </Svg>
  );
}

function drawn(shape: Shape, accentColour: string): ReactElement {
  if ('shapes' in shape) {
    const { shapes, ...looks } = shape;
    // The order of the shapes never changes, so React needs no keys for them.
    return createElement(G, looks, ...shapes.map((part) => drawn(part, accentColour)));
  }
  const { d, width, dashes } = shape;
  const colour = shape.colour === accent ? accentColour : shape.colour;
  if (!width) return <Path d={d} fill={colour} />;
  return <Path d={d} fill="none" stroke={colour} strokeWidth={width} strokeDasharray={dashes} />;
}
