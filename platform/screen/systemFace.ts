/** The name of the system's font. A phone takes that font by itself where a style names none. */
export const systemFace: string | undefined = undefined;
