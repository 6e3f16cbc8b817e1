/**
 * Without a name, a browser takes the font of the element around. Manrope is our own font that comes closest, for
 * systems that have none of those before it.
 */
export const systemFace: string | undefined =
  'Roboto, -apple-system, BlinkMacSystemFont, "Segoe UI", Manrope_500Medium, sans-serif';
