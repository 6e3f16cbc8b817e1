/**
 * The fonts of the different systems: a browser takes the first one that it has. The last is Manrope, which comes with
 * the application, for systems that have none of the others.
 */
export const systemFace: string | undefined =
  'Roboto, -apple-system, BlinkMacSystemFont, "Segoe UI", Manrope_500Medium, sans-serif';
