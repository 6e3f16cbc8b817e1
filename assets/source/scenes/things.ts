import { shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { glow } from './stage';

/** A wine glass, 120 high, its foot at the origin; `wine` is how full it is, from 0 to 1. */
export function wineGlass(wine: number, colour = '#B01F3C'): string {
  const bowl = 'M-25 -122C-33 -84 -26 -54 0 -50C26 -54 33 -84 25 -122Z';
  const top = -52 - wine * 60;
  return (
    `<ellipse cx="0" cy="0" rx="24" ry="6" fill="#FFE3C4" opacity=".35"/>` +
    stroke('0 -52 5, 0 -30 3, 0 -4 5', '#FFE9CF', 'opacity=".6"') +
    shape(bowl, '#FFE3C4', 'opacity=".13"') +
    within(
      [bowl],
      shape(`M-40 ${top}H40V-40H-40Z`, colour) +
        shape(`M0 ${top}H40V-40H-10Z`, '#5E0A26', sprayed('#5E0A26', 6)) +
        `<ellipse cx="0" cy="${top}" rx="29" ry="5" fill="#E0505A"/>`,
    ) +
    stroke('-23 -116 1, -25 -90 2.6, -19 -66 1.5', '#FFF4E4', 'opacity=".85"') +
    stroke('25 -120 1, 27.5 -94 1.6, 25 -74 1', '#FFF4E4', 'opacity=".6"') +
    `<ellipse cx="0" cy="-122" rx="25" ry="5" fill="none" stroke="#FFF4E4" stroke-width="1.4" opacity=".7"/>` +
    stroke('-22 2 1, 0 6 2, 22 2 1', '#FFF4E4', 'opacity=".7"')
  );
}

/** A candle that has burnt for a while, its foot at the origin. */
export function candle(height: number): string {
  const top = -height;
  return (
    solid(
      `M-13 0V${top + 8}C-13 ${top} -6 ${top + 4} 0 ${top + 2}C8 ${top - 2} 13 ${top + 2} 13 ${top + 8}V0Z`,
      { base: '#F3D9BE', light: '#FFF6E0', shade: '#C98A72' },
      7,
      [0, -1],
    ) +
    stroke(`-10 ${top + 6} 5, -11 ${top + 24} 6, -10 ${top + 34} 3`, '#FFF2DC') +
    stroke(`0 ${top + 2} 2, 1 ${top - 8} 1.5`, '#3A1530') +
    glow(0, top - 24, 60, '#FFB35C', 0.75) +
    shape(
      `M0 ${top - 4}C-13 ${top - 14} -8 ${top - 30} 1 ${top - 48}C9 ${top - 30} 13 ${top - 14} 0 ${top - 4}Z`,
      '#FFB04A',
    ) +
    shape(
      `M0 ${top - 5}C-7 ${top - 12} -4 ${top - 22} 1 ${top - 34}C5 ${top - 22} 7 ${top - 12} 0 ${top - 5}Z`,
      '#FFF3CF',
    )
  );
}

/** A heart, as one draws it with a finger. */
export const scribble = (colour: string, attributes = '') =>
  stroke(
    '2 -14 3.4, 10 -28 4, 28 -28 4, 32 -10 4, 18 12 4, -2 28 4, -22 10 4, -32 -12 4, -26 -28 4, -8 -28 4, 3 -12 3',
    colour,
    attributes,
  );

/** A plump heart, 60 wide, about its middle. */
export const HEART = 'M0 -14C6 -32 32 -30 30 -8C28 6 12 16 0 28C-12 16 -28 6 -30 -8C-32 -30 -6 -32 0 -14Z';
