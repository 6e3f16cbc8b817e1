/** People upload what they like. A browser shows pictures and plays sound; all else it only downloads. */
export const isShownInPlace = (mimeType: string): boolean => /^(image|audio)\//.test(mimeType);
