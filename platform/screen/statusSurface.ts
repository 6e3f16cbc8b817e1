/**
 * Gives a browser's own bars the colour of the surface beside them, until the returned function is called. A phone
 * draws its bars over the surface itself, so there is nothing to colour.
 */
export function colourStatusSurface(_colour: string, _level: number): () => void {
  return () => {};
}
