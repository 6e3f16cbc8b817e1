/**
 * A browser has to be told, or it goes on with the face around. Of systems that have none of these, the closest of
 * our own.
 */
export const systemFace: string | undefined =
  'Roboto, -apple-system, BlinkMacSystemFont, "Segoe UI", Manrope_500Medium, sans-serif';
