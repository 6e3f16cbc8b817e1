/** How much of a field taller than the visible area has to show. */
const TALL_FIELD_SHOWS = 44;

/**
 * How far a form must scroll for a field to show between the top and the bottom of the visible area. Positive
 * is further down the content.
 */
export function formScrollDelta(
  areaTop: number,
  areaBottom: number,
  fieldTop: number,
  fieldHeight: number,
): number {
  if (areaBottom <= areaTop) return 0;
  if (fieldHeight > areaBottom - areaTop) {
    if (fieldTop < areaTop) return fieldTop - areaTop;
    return Math.max(0, fieldTop - (areaBottom - TALL_FIELD_SHOWS));
  }
  if (fieldTop + fieldHeight > areaBottom) return fieldTop + fieldHeight - areaBottom;
  return Math.min(0, fieldTop - areaTop);
}
