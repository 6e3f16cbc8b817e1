import Svg, { Defs, LinearGradient, Path, Stop } from 'react-native-svg';
import { useDrawingId } from './useDrawingId';

const body =
  'M9.4 4.2h13.2c.7 0 1.3.3 1.7.8l5 6.6c.6.8.6 1.8 0 2.6L17.6 28.7c-.8 1-2.4 1-3.2 0L2.7 14.2c-.6-.8-.6-1.8 0-2.6l5-6.6c.4-.5 1-.8 1.7-.8Z';

const facets = [
  ['M10.6 5.2H21.4L20.6 12.4H11.4Z', '#A9CFFF'],
  ['M3.4 12.4L9.2 5.4L11.4 12.4Z', '#729CFF'],
  ['M28.6 12.4L22.8 5.4L20.6 12.4Z', '#6D91FF'],
  ['M3.4 13H11.4L16 28.4Z', '#4467F1'],
  ['M28.6 13H20.6L16 28.4Z', '#658CFF'],
  ['M11.4 13H20.6L16 28.4Z', '#3357E1'],
] as const;

const lowerEdges = 'M3.4 13H6.6L16 28.4ZM28.6 13H25.4L16 28.4Z';

export const RUBY_GAIN = '#A8BFFF';

/** The gem that stands for what the pair has earned. */
export function RubyIcon({ size = 22 }: { size?: number }) {
  const face = useDrawingId('ruby-face');
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 32 32">
      <Defs>
        <LinearGradient id={face} x1="0" y1="0" x2="25.6" y2="32" gradientUnits="userSpaceOnUse">
          <Stop offset="0" stopColor="#80B7FF" />
          <Stop offset="0.48" stopColor="#5077FF" />
          <Stop offset="1" stopColor="#2748D4" />
        </LinearGradient>
      </Defs>
      <Path d={body} fill={`url(#${face})`} />
      {facets.map(([outline, fill]) => (
        <Path key={fill} d={outline} fill={fill} />
      ))}
      <Path d={lowerEdges} fill="#253DAD" opacity={0.5} />
    </Svg>
  );
}
