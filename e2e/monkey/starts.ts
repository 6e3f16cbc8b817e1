import { activityCatalog } from '@/domain/activities/builtInGames';
import { addDays, dayStamp } from '@/domain/base/localTime';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import { albumPhotos, oldMoment } from '@/e2e/steps/album';
import { longPast } from '@/e2e/steps/dialogue';
import { wish } from '@/features/space/wishes/testing/wish';
import { isTableGame } from '@/store/games/tableGameList';
import type { Dice } from './dice';

/** Gives a pair something of each kind that can be changed and deleted, and a dialogue of more than two pages. */
export function livedIn(state: PairState): PairState {
  const answers = ['Чай', 'Советы', 'Гулять'].map((text) => ({ choices: [], text }));
  const nuances = { version: 1, revision: 'first', answers, updatedAt: Date.now() } as const;
  const checks = ['Хлеб', 'Чай'].map((text) => ({ text, done: false }));
  return {
    ...longPast(120)(state),
    personalNuances: { me: nuances, partner: nuances },
    activitySpark: { ...state.activitySpark, adult: { me: 'allowed', partner: 'allowed' } },
    favoriteActivities: [{ kind: 'date', id: 'date-1' }],
    memories: albumPhotos(3),
    savedMoments: [oldMoment({ kind: 'wish', id: 'sea' }, 3, 'Солёный ветер')],
    wishes: [
      wish({ done: true }),
      wish({ id: 'bike', title: 'Велосипед', owner: 'partner', author: 'partner' }),
    ],
    notes: [{ id: 'shop', title: 'Продукты', text: 'На выходные', checks, color: '#403022' }],
    sharedEvents: [
      ...state.sharedEvents,
      { id: 'play', title: 'Театр', date: '', isoDate: addDays(dayStamp(), 3) },
    ],
  };
}

/**
 * How the monkey gets to a place where it begins anew. Either it taps a notification with this data, or it goes to the
 * first tab and presses these controls one after the other. A text is the beginning of a control's name.
 */
export type Start = Record<string, string> | string[];

const ids = (list: readonly { id: string }[]) => list.map(({ id }) => id);
const games = [...ids(activityCatalog), 'guess-game'];
const longGames = games.filter((id) => isTableGame(id) || id === 'guess-game');

/** Picks a place to begin anew. Left alone, the monkey would stay among the countless cards of the first tab. */
export function pickStart({ pick }: Dice): Start {
  const opening = (gameIds: string[]) => ({ gameId: pick(gameIds) ?? '' });
  const starts: Start[] = [
    ['Активности'],
    ['Открыть подборку'],
    ['О чём поговорить'],
    ['Игры'],
    ['Диалог'],
    ['Диалог'],
    ['Диалог', 'Прикрепить к сообщению'],
    ['Диалог', 'Прикрепить к сообщению'],
    ['Наше', 'Моменты'],
    ['Наше', 'Заметки'],
    ['Наше', 'Заметки', 'Добавить заметку'],
    ['Наше', 'Желания'],
    ['Наше', 'Желания', 'Добавить желание'],
    ['Наше', 'Желания', 'Доска желаний'],
    [pick(['Профиль и участники', 'Избранные активности', 'Общие рубины']) ?? ''],
    opening(games),
    opening(longGames),
    opening(longGames),
    opening(longGames),
    opening(ids(catalogueMaterials)),
    opening(ids(catalogueMaterials.filter(({ interaction }) => interaction))),
    opening(ids(catalogueMaterials.filter(({ date }) => date))),
    { targetId: 'mood' },
    { targetId: 'daily:' },
    pick([
      { eventKind: 'calendar', targetId: 'play' },
      { eventKind: 'note', targetId: 'shop' },
      { eventKind: 'wish', targetId: 'bike' },
      { eventKind: 'memory', targetId: 'photo-0' },
    ]) ?? {},
  ];
  return pick(starts) ?? [];
}
