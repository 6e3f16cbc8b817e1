/** The form of a Russian noun that goes with a number: 21 материал, 3 материала, 11 материалов. */
export function countedNoun(count: number, one: string, few: string, many: string): string {
  const tens = count % 100;
  const units = count % 10;
  if (tens >= 11 && tens <= 14) return many;
  if (units === 1) return one;
  return units >= 2 && units <= 4 ? few : many;
}
