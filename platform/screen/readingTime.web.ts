/** A browser doesn't tell whether a person needs longer to read. */
export const readingTime = async (time: number): Promise<number> => time;
