import { blurred, shape, sprayed, within } from '@/assets/source/paint';
import { type Line, touches } from '@/assets/source/vector';

/** Flames along a line that rises to a tip and falls to a hollow by turns. It begins and ends behind the heart. */
function flames(line: Line): string {
  const points = touches(line);
  let path = '';
  points.forEach(([x, y], index) => {
    const last = points[index - 1];
    if (!last) {
      path = `M${x} ${y}`;
    } else if (index % 2) {
      const rise = last[1] - y;
      path += `C${last[0] - rise * 0.22} ${last[1] - rise * 0.35} ${x + (last[0] - x) * 0.1 + rise * 0.14} ${y + rise * 0.45} ${x} ${y}`;
    } else {
      const fall = y - last[1];
      path += `C${last[0] + fall * 0.06} ${last[1] + fall * 0.42} ${x + fall * 0.24} ${y - fall * 0.4} ${x} ${y}`;
    }
  });
  return `${path}L880 500H245Z`;
}

/** The band of fire that burns behind the heart and licks round its shoulders. */
export function fire(): string {
  const layer = (line: Line, fill: string, glow: string) => {
    const d = flames(line);
    return within(
      [d],
      shape(d, fill) + shape(d, glow, `transform="translate(0 64)" ${sprayed(glow, 16, 2.2)}`),
    );
  };
  return (
    shape(
      'M190 470C70 300 300 170 560 150C830 170 1060 300 935 470Z',
      '#FF6A2E',
      `opacity=".35" ${blurred(36)}`,
    ) +
    layer(
      '210 480, 58 190, 196 306, 190 86, 322 226, 398 30, 492 172, 572 6, 660 166, 806 40, 846 226, 974 80, 944 306, 1070 184, 915 480',
      '#B3203A',
      '#E5402F',
    ) +
    layer(
      '215 470, 96 280, 226 330, 236 158, 362 250, 430 92, 520 200, 600 64, 682 196, 776 104, 830 256, 932 150, 915 336, 1028 270, 910 470',
      '#F0562F',
      '#FF9A45',
    ) +
    layer(
      '225 450, 150 352, 270 330, 296 216, 400 236, 470 150, 560 190, 628 122, 710 188, 760 158, 818 252, 884 212, 880 340, 972 342, 900 450',
      '#FFA548',
      '#FFD98A',
    )
  );
}
