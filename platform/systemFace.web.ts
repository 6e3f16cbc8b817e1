/** A browser has to be told: where none is named it goes on with the face around. */
export const systemFace: string | undefined = 'system-ui, -apple-system, Roboto, "Segoe UI", sans-serif';
