import { createContext, useContext } from 'react';

/** The category for cards without one of their own. */
export const ActivityCardCategory = createContext('Задание');

/** The kind for cards without one of their own, such as "Игра" or "Свидание". */
export const ActivityCardKind = createContext<string | undefined>(undefined);

/** Names of font families. */
export type ActivityCardFont = { title: string; body: string };

/** The fonts of cards, if they aren't Lora and Manrope. */
export const ActivityCardFontContext = createContext<ActivityCardFont | null>(null);

export const useActivityCardFont = () => useContext(ActivityCardFontContext);
