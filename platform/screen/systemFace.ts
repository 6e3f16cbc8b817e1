/** The face of the system. A phone takes it where none is named. */
export const systemFace: string | undefined = undefined;
