/**
 * The fonts of the different systems: a browser takes the first one that it has. If it has none of them, it takes
 * Manrope, which comes with the application.
 */
export const systemFace: string | undefined =
  'Roboto, -apple-system, BlinkMacSystemFont, "Segoe UI", Manrope_500Medium, sans-serif';
