/** A browser doesn't tell whether a person needs more time. */
export const readingTime = async (time: number): Promise<number> => time;
