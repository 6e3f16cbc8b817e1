/** The title in one line, without its line breaks. */
export const activityTitleLines = (title: string): string => title.trim().replace(/\s+/g, ' ');

/** The title without «18+», for tiles on which a badge says that already. */
export const withoutAdultMark = (title: string): string =>
  activityTitleLines(title).replace(/ ?·? ?18\+$/, '');

/** The title with «18+», for screen readers, and for tiles without a badge that says so. */
export const withAdultMark = (title: string, adult: boolean): string =>
  adult && !title.includes('18+') ? `${title} · 18+` : title;

/** A title in two lines that are as alike in length as its words allow. */
export function activityTileTitle(title: string): string {
  const line = activityTitleLines(title);
  const spaces = [...line.matchAll(/ /g)].map(({ index }) => index);
  if (spaces.length === 0) return line;
  const middle = (line.length - 1) / 2;
  const cut = spaces.reduce((best, at) => (Math.abs(at - middle) < Math.abs(best - middle) ? at : best));
  return `${line.slice(0, cut)}\n${line.slice(cut + 1)}`;
}
