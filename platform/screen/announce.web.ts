/** Long enough for any screen reader to notice it. */
const STAYS = 3000;

let region: HTMLElement | undefined;

/** A browser has no call for this: it reads out what is written into a live region, which nobody sees. */
export function announce(text: string): void {
  if (!region) {
    region = document.createElement('div');
    region.setAttribute('aria-live', 'polite');
    region.style.cssText = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
    document.body.append(region);
  }
  const line = document.createElement('p');
  line.textContent = text;
  // Beside what has happened in the same moment, and hasn't been read out yet.
  region.append(line);
  // It may be of a private message, and whoever reads on to the end of the page would still find it there.
  setTimeout(() => line.remove(), STAYS);
}
