/*
 * Builds one made-up state when the module loads, and hands out copies of it with current times.
 * The examples are laid over `emptyState`, the seed wishes and memories are normalised on the way
 * in, and the finished object then goes through the calendar migration and the linking of messages
 * with memories. `initialState` keeps the times of the moment of loading, so `freshState` sets the
 * heart and the start of the calendar anew.
 */
import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { memoryDay, normalizeSharedMemory, syncMomentMessages } from '@/domain/space/memories';
import { memories, wishes } from '@/domain/space/seed';
import { normalizeSharedWish } from '@/domain/space/wishes';
import { migratePairCalendar } from './calendar/calendarMigration';
import { restoreChatRead } from './dialogue/readMarks';
import { emptyState } from './emptyState';

/**
 * Must stay above `initialState`: that constant calls `createInitialState` while the module loads,
 * and a `const` can't be read before its own line has run. The picture of `m2` is what ties it to
 * a seed memory, so changing the key would undo that link.
 */
const messages: ChatMessage[] = [
  { id: 'm1', from: 'system', text: 'Теперь вы здесь вдвоём. Начать можно с любой глупости.', time: '10:00' },
  { id: 'm2', from: 'partner', text: 'Смотри, где я сейчас', time: '10:24', imageKey: 'nature' },
  { id: 'm3', from: 'me', text: 'Стой там, я выезжаю', time: '10:26' },
  {
    id: 'm4',
    from: 'system',
    text: `Оля добавила желание «${wishes[0]?.title}»`,
    time: '11:40',
    eventKind: 'wish',
    targetId: 'wish-1',
    actor: 'partner',
  },
  { id: 'm5', from: 'partner', text: 'Тебе взять кофе или ты опять «только глоточек»?', time: '12:08' },
];

/**
 * A made-up state with examples of everything. Pairs never see it, since their state comes from the server. "RESET"
 * goes back to it, and `hydrate` takes some missing fields from it.
 */
export const initialState: PairState = createInitialState();

function createInitialState(): PairState {
  // One reading of the clock serves the mood day, the start of the calendar and the heart, so
  // these agree with each other.
  const now = serverNow();
  const state: PairState = {
    ...emptyState,
    selfName: 'Миша',
    partnerName: 'Оля',
    togetherSince: '2024-08-17',

    messages,
    chatRead: restoreChatRead(messages, undefined),
    moodDay: dayStamp(now),

    notes: [
      {
        id: 'note-1',
        title: 'В дорогу',
        text: 'Выезжаем в восемь. Значит, в девять.',
        color: '#F3D9C9',
        checks: [
          { text: 'Термос', done: true },
          { text: 'Плед', done: false },
          { text: 'Плейлист, за который не стыдно', done: false },
        ],
      },
      {
        id: 'note-2',
        title: 'Что любит Оля',
        text: 'Мандарины, первый ряд в кино и когда кофе приносят в постель без повода.',
        color: '#DCE5D3',
      },
      {
        id: 'note-3',
        title: 'Воскресный завтрак',
        text: 'Кто проснулся вторым, тот моет сковородку.',
        color: '#D9DFEF',
        checks: [
          { text: 'Яйца', done: false },
          { text: 'Хлеб из пекарни на углу', done: true },
          { text: 'Малина', done: false },
        ],
      },
    ],
    wishes: wishes.map(normalizeSharedWish),
    memories: memories.map((memory) => {
      // A memory whose day can't be told stays as it is, rather than getting a key `isoDate`
      // without a value.
      const isoDate = memoryDay(memory);
      return normalizeSharedMemory(isoDate ? { ...memory, isoDate } : memory);
    }),

    sharedEvents: [
      {
        id: 'event-dinner',
        title: 'Ужин без телефонов',
        date: '30 октября 2026',
        isoDate: '2026-10-30',
        note: 'Столик у окна. Телефоны остаются в куртках.',
      },
    ],
    calendarStartedAt: now,
    savedDates: ['date-1'],
    favoriteActivities: [{ kind: 'date', id: 'date-1' }],

    activityPoints: 460,
    heart: { basis: 460, at: now, seenAt: now },
    reminders: {
      ...emptyState.reminders,
      'event-1': true,
      'event-2': true,
      'event-3': true,
      'event-4': true,
    },

    checkins: [
      { id: 'c1', date: 'Сентябрь', closeness: 7, attention: 6, fun: 8, note: 'Много смеялись, мало спали' },
      { id: 'c2', date: 'Октябрь', closeness: 8, attention: 7, fun: 7, note: 'Научились молчать вдвоём' },
    ],
  };
  // Adds what these examples lack, as `hydrate` does for an old state, such as the anniversary in the calendar.
  return syncMomentMessages({ ...state, ...migratePairCalendar(state, { schemaVersion: 9 }) });
}

/**
 * Copies the top level only. The lists inside are the same objects as in `initialState`, so a
 * reducer that changed one in place would change the examples as well. `basis` is set to the
 * balance, 460, just as in the examples.
 */
export function freshState(): PairState {
  const now = serverNow();
  return {
    ...initialState,
    heart: { basis: initialState.activityPoints, at: now, seenAt: now },
    calendarStartedAt: now,
    hydrated: true,
  };
}
