import type { DeviceMode, TableGameId } from '@/domain/records/games';

type TableGameFacts = {
  title: string;
  /** Only a person who has 18+ on can start, join or open it. */
  adult: boolean;
  /** On how many phones it can be started. */
  modes: readonly DeviceMode[];
  /** Nobody starts it any more. A match that was begun earlier still opens. */
  retired?: true;
};

const onePhone = ['one-device'] as const;
const anyPhones = ['one-device', 'two-devices'] as const;

/** The games that the partners play in turn. */
export const tableGameList: Record<TableGameId, TableGameFacts> = {
  alias: { title: 'С полуслова', adult: false, modes: onePhone },
  'tic-tac-toe': { title: 'Крестики-нолики', adult: false, modes: anyPhones },
  'truth-or-dare': { title: 'Правда или действие', adult: true, modes: anyPhones, retired: true },
  'wish-cards-dark-1': { title: 'Искушение', adult: true, modes: onePhone },
  'wish-cards-dark-2': { title: 'Табу', adult: true, modes: onePhone },
};

export const tableGameIds = Object.keys(tableGameList) as readonly TableGameId[];

export const isTableGame = (gameId: string): gameId is TableGameId => Object.hasOwn(tableGameList, gameId);

export const tableTitle = (gameId: TableGameId): string => tableGameList[gameId].title;
