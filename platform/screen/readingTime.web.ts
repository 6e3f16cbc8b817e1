/** A browser knows nothing of the person's own time. */
export const readingTime = async (time: number): Promise<number> => time;
