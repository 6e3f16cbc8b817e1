import { createContext, useContext } from 'react';

/** The category of the cards below that name none. */
export const ActivityCardCategory = createContext('Задание');

/** Their kind, such as "Игра" or "Свидание". */
export const ActivityCardKind = createContext<string | undefined>(undefined);

/** Names of font families. */
export type ActivityCardFont = { title: string; body: string };

/** Other letters for the faces below. Without it they are set in Lora and Manrope. */
export const ActivityCardFontContext = createContext<ActivityCardFont | null>(null);

export const useActivityCardFont = () => useContext(ActivityCardFontContext);
