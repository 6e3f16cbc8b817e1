/** For how long a text stays in the page, in milliseconds: enough for any screen reader to notice it. */
const STAYS = 3000;

let region: HTMLElement | undefined;

/**
 * Has a screen reader say a text. In a browser, it says whatever is written into a "live region", which is invisible.
 */
export function announce(text: string): void {
  if (!region) {
    region = document.createElement('div');
    region.setAttribute('aria-live', 'polite');
    region.style.cssText = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
    document.body.append(region);
  }
  const line = document.createElement('p');
  line.textContent = text;
  // The texts before it stay, since they may not have been read out yet.
  region.append(line);
  // The text may be from a private message. Whoever reads the page to its end must not find it there later.
  setTimeout(() => line.remove(), STAYS);
}
