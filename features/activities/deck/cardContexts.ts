import { createContext, useContext } from 'react';

/** The category of those cards inside that name none themselves. */
export const ActivityCardCategory = createContext('Задание');

/** The kind of those cards inside that name none themselves, such as "Игра" or "Свидание". */
export const ActivityCardKind = createContext<string | undefined>(undefined);

/** Names of font families. */
export type ActivityCardFont = { title: string; body: string };

/** Other fonts for the cards inside. Without it they are set in Lora and Manrope. */
export const ActivityCardFontContext = createContext<ActivityCardFont | null>(null);

export const useActivityCardFont = () => useContext(ActivityCardFontContext);
