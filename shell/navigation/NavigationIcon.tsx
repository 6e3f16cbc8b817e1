import Svg, { Circle, Path, Rect } from 'react-native-svg';
import { tabOutlines } from '@/ui/icons/tabOutlines';
import type { TabId } from './tabs';

const pips = [
  [9, 9],
  [19, 9],
  [14, 14],
  [9, 19],
  [19, 19],
] as const;

export function NavigationIcon({ id, color }: { id: TabId; color: string }) {
  return (
    <Svg
      aria-hidden
      width={28}
      height={28}
      viewBox="0 0 28 28"
      fill="none"
      stroke={color}
      strokeWidth={1.9}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {id === 'play' ? (
        <>
          <Rect x={4} y={4} width={20} height={20} rx={5} />
          {pips.map(([x, y]) => (
            <Circle key={`${x} ${y}`} cx={x} cy={y} r={1} fill={color} stroke="none" />
          ))}
        </>
      ) : (
        <Path d={tabOutlines[id]} />
      )}
    </Svg>
  );
}
