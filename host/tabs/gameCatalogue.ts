import { createContext } from 'react';
import type { TableGameId } from '@/domain/records/games';

/** Whether the main screen shows the tab with the games. */
export const GameCatalogueSurface = createContext(false);

export const gameCatalogueColors = {
  background: '#181D29',
  iconInk: '#243C70',
  description: '#B9C7DE',
  accent: '#80B7FF',
  badge: '#17243D',
  badgeText: '#F0F5FF',
} as const;

type TileLook = { description: string; surface: string; iconSurface: string };

export const gameCataloguePresentation = {
  alias: { description: 'Объясняй и угадывай.', surface: '#293D61', iconSurface: '#A6C6FF' },
  'tic-tac-toe': { description: 'Три знака в ряд.', surface: '#233963', iconSurface: '#80B7FF' },
  'truth-or-dare': { description: 'Вопрос или вызов?', surface: '#2A3E6A', iconSurface: '#A9CFFF' },
  draw: { description: 'Ваша история в рисунке.', surface: '#254758', iconSurface: '#8CC8DB' },
  'wish-cards-dark-1': { description: 'Угадайте ответы.', surface: '#343B67', iconSurface: '#A7B7F6' },
  'wish-cards-dark-2': { description: 'Смелые сценарии.', surface: '#293B60', iconSurface: '#98ACF1' },
  'guess-partner': { description: 'Узнайте друг друга.', surface: '#274758', iconSurface: '#95C2F0' },
} satisfies Record<TableGameId, TileLook> & Record<string, TileLook>;
