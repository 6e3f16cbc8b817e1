/*
 * Turns the insets and the toolbar's measured height into CSS variables, and scrolls when the
 * caret leaves the room between them. New insets and resizes both end in `reveal`, which puts off
 * measuring until the next animation frame. `stop` ends the observing and drops a pending frame.
 */
import { type PageInsets, TOOLBAR_HEIGHT } from './messages';

type Parts = { page: HTMLElement; scroller: HTMLElement; tools: HTMLElement; area: HTMLElement };

/**
 * Missing, negative or non-numeric insets become 0, so `apply` never writes `NaNpx`.
 */
const pixels = (value: unknown) => Math.max(0, Number(value) || 0);

/** Leaves room for the screen's header above the text and the page's toolbar below. Keeps the caret in sight. */
export function createLayout({ page, scroller, tools, area }: Parts) {
  let top = 0;
  let bottom = 0;
  let toolsHeight = TOOLBAR_HEIGHT;
  let frame = 0;

  function revealNow(): void {
    frame = 0;
    const { focusNode, focusOffset = 0 } = getSelection() ?? {};
    if (!focusNode || !area.contains(focusNode) || !area.contains(document.activeElement)) return;
    const point = document.createRange();
    point.setStart(focusNode, focusOffset);
    // In an empty row the caret has no measures of its own, but the break there has.
    const beside = focusNode.childNodes[focusOffset];
    const caret = (beside instanceof HTMLBRElement ? beside : point).getBoundingClientRect();
    if (caret.height === 0) return;
    const view = scroller.getBoundingClientRect();
    // With a view bottom of 800, a bottom inset of 34 and tools of 61, the limit is 693: a caret
    // ending at 710 scrolls by 17.
    const below = caret.bottom - (view.bottom - bottom - toolsHeight - 12);
    const above = view.top + top + 8 - caret.top;
    if (below > 0) scroller.scrollTop += below;
    else if (above > 0) scroller.scrollTop -= above;
  }

  function reveal(): void {
    // Calls before the next frame share one request; `revealNow` zeroes `frame` so that later
    // calls can schedule again.
    frame ||= requestAnimationFrame(revealNow);
  }

  const observer = new ResizeObserver(() => {
    toolsHeight = tools.offsetHeight;
    page.style.setProperty('--tools', `${toolsHeight}px`);
    reveal();
  });
  observer.observe(tools);
  observer.observe(scroller);

  return {
    reveal,
    apply(insets: PageInsets): void {
      top = pixels(insets.top);
      bottom = pixels(insets.bottom);
      page.style.setProperty('--top', `${top}px`);
      page.style.setProperty('--bottom', `${bottom}px`);
      page.classList.toggle('keyboard', insets.keyboardVisible);
      reveal();
    },
    stop(): void {
      observer.disconnect();
      cancelAnimationFrame(frame);
    },
  };
}
