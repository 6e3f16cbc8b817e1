/**
 * Gives a browser's own bars the colour of the surface beside them, until the returned function is called. Where
 * surfaces lie over each other, the one with the highest `level` counts. A phone draws its bars over the surface
 * itself, so there is nothing to colour.
 */
export function colourStatusSurface(_colour: string, _level: number): () => void {
  return () => {};
}
