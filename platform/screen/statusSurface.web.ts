type Surface = { colour: string; level: number };

const surfaces: Surface[] = [];
let page: string | undefined;

/** The browser's own bars take the colour of the highest surface, and of the latest among equals. */
function paint() {
  const bars = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (!bars) return;
  page ??= bars.content;
  const [top] = surfaces.toReversed().sort((a, b) => b.level - a.level);
  bars.content = top?.colour ?? page;
}

export function colourStatusSurface(colour: string, level: number): () => void {
  const surface = { colour, level };
  surfaces.push(surface);
  paint();
  return () => {
    surfaces.splice(surfaces.indexOf(surface), 1);
    paint();
  };
}
