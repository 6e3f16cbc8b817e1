/*
 * Makes random fields for actions on what the pair keeps: notes, wishes, moments, memories and
 * calendar events. Makers that add a record draw a fresh id, while those that change or delete one
 * look it up in the given state and return a falsy value when nothing there fits. Saving a note, a
 * wish or an event can do either, so records are both created and overwritten. Deleting a whole
 * record goes through seldom, which leaves the lists time to fill.
 */
import { addDays, dayStamp, localClock } from '@/domain/base/localTime';
import { recurrenceOptions } from '@/domain/calendar/calendarRules';
import type { Memory, MomentSource } from '@/domain/records/moments';
import type { Note, NoteNode } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import type {
  CalendarAction,
  DateSurpriseAction,
  MemoryAction,
  MomentAction,
  NoteAction,
  WishAction,
  WishBoardAction,
} from '@/store/actions';
import { type Chances, idAmong, type Makers, seldom } from '@/store/testing/chances';
import { date, idOf, person, photo, preview, text, title } from './contents';

function noteNodes(chances: Chances): NoteNode[] {
  const runs = () => [{ text: text(chances), ...(chances.draw.chance(0.3) && { bold: true }) }];
  // The node ids are the same in every document made here, so a node is only identified together
  // with its note. That is why NOTE_LINK_PREVIEW sends both ids.
  return [
    { id: 'a', type: 'paragraph', runs: runs() },
    { id: 'b', type: 'check', runs: [{ text: title(chances) }], done: false },
    { id: 'c', type: 'link', url: 'https://example.com/', title: '' },
    { id: 'd', type: 'image', caption: '', imageKey: 'nature' },
    { id: 'e', type: 'check', runs: runs(), done: true },
  ];
}

function note(chances: Chances): Note {
  const { state, draw } = chances;
  // Aims at an existing note in up to 40% of draws. The || covers both a failed chance and a state
  // without notes, and draws a new id for either.
  const base = { id: (draw.chance(0.4) && idOf(chances, state.notes)) || draw.id(), color: '#DCE5D3' };
  const written = { ...base, title: title(chances), text: text(chances) };
  if (draw.chance(0.2)) written.text = '';
  const checks = [{ text: title(chances), done: draw.chance(0.5) }];
  // The document stands in the list twice, so about half of the notes get one, a quarter get
  // checks and a quarter have plain text only.
  return {
    ...written,
    ...draw.one([{}, { checks }, { document: noteNodes(chances) }, { document: noteNodes(chances) }]),
    visibility: draw.chance(0.2) ? 'private' : 'shared',
  };
}

export const noteActions: Makers<NoteAction['type']> = {
  NOTE_SAVE: (chances) => ({ note: note(chances) }),
  NOTE_DELETE: seldom(idAmong(({ notes }) => notes)),
  NOTE_CHECK: ({ state, draw }) => {
    // Keeps only notes with at least one check, so the index below always points at a real one:
    // three checks give 0, 1 or 2.
    const list = draw.one(state.notes.filter(({ checks }) => checks?.length));
    return list && { id: list.id, index: draw.whole(list.checks?.length ?? 0) };
  },
  NOTE_LINK_PREVIEW: (chances) => {
    // Collects the link nodes of all notes into one flat list, so that each link is equally
    // likely, however they are spread over the notes. Notes without a document add nothing.
    const links = chances.state.notes.flatMap(({ id, document = [] }) =>
      document.flatMap((node) => (node.type === 'link' ? { id, nodeId: node.id, url: node.url } : [])),
    );
    const link = chances.draw.one(links);
    return link && { ...link, preview: preview(link.url), ...person(chances) };
  },
};

function wish(chances: Chances, id: string): Wish {
  const { draw } = chances;
  // Two of the names differ only in case and outer spaces, so the state meets near duplicates of
  // one category as well as a wish without any.
  const category = draw.one(['', 'Дом', ' дом ', 'Кино']) ?? '';
  const cover = draw.one([{}, { imageUri: photo }, { imageKey: 'nature' }, { link: 'https://example.com/' }]);
  return { id, title: title(chances), subtitle: '', category, done: false, ...cover };
}

export const wishActions: Makers<(WishAction | WishBoardAction)['type']> = {
  WISH_ADD: (chances) => ({ wish: wish(chances, chances.draw.id()) }),
  // Falls back to a new id when idOf finds none, so a save may also name a wish that the state
  // doesn't hold.
  WISH_SAVE: (chances) => ({ wish: wish(chances, idOf(chances, chances.state.wishes) ?? chances.draw.id()) }),
  WISH_PREVIEW: ({ state, draw }) => {
    // Only wishes with a link qualify, and the url sent is the link the wish has now, so the
    // preview belongs to it.
    const linked = draw.one(state.wishes.filter(({ link }) => link));
    return linked?.link && { id: linked.id, url: linked.link, preview: preview(linked.link) };
  },
  WISH_TOGGLE: idAmong(({ wishes }) => wishes),
  WISH_DELETE: seldom(idAmong(({ wishes }) => wishes)),
  WISH_CATEGORY_CREATE: ({ draw }) => ({
    name: draw.one(['Дом', 'Мечты', 'Еда', `Год ${draw.whole(50)}`]) ?? '',
  }),
  // Each wish is taken with an even chance. The list may therefore be empty, or name wishes that
  // are on the board already.
  WISH_BOARD_ADD: ({ state, draw }) => ({
    wishIds: state.wishes.filter(() => draw.chance(0.5)).map(({ id }) => id),
  }),
  WISH_BOARD_PLACE: ({ state, draw }) => {
    const wishId = draw.one(state.wishes)?.id;
    // Both coordinates are hundredths from 0 to 0.99. The check is against undefined, so only a
    // missing wish stops the action.
    return wishId !== undefined && { wishId, x: draw.whole(100) / 100, y: draw.whole(100) / 100 };
  },
  WISH_BOARD_UPDATE: ({ state, draw }) => {
    const wishId = draw.one(state.wishBoard)?.wishId;
    // Much wider than the range used for placing: x runs from -10 to 9, scale from 0 to 4.9 and
    // rotation from -500 to 499. The reducer thus gets values far off the board and a scale of
    // zero.
    const patch = { x: draw.whole(20) - 10, scale: draw.whole(50) / 10, rotation: draw.whole(1000) - 500 };
    return wishId !== undefined && { wishId, patch };
  },
  WISH_BOARD_REMOVE: ({ state, draw }) => {
    const wishId = draw.one(state.wishBoard)?.wishId;
    return wishId !== undefined && { wishId };
  },
  WISH_BOARD_VIEW: ({ draw }) => ({ view: { x: draw.whole(5) - 2, y: 0.5, scale: 1 + draw.whole(3) } }),
};

function memory(chances: Chances, id: string): Memory {
  const { state, draw, now } = chances;
  const sourceMessageId = draw.chance(0.2) ? idOf(chances, state.messages) : undefined;
  return { id, title: title(chances), date: '', isoDate: dayStamp(now), imageKey: 'city', sourceMessageId };
}

export const momentActions: Makers<(MomentAction | MemoryAction)['type']> = {
  MOMENTS_CAPTURE: (chances) => ({ ...person(chances), photos: [{ id: chances.draw.id(), uri: photo }] }),
  MOMENT_SAVE: (chances) => {
    const { state, draw } = chances;
    // The first source needs nothing from the state, so there is always one to draw. The rest come
    // from what the pair has done: wishes count only once they are done, and a game is named with
    // its current round.
    const sources: MomentSource[] = [
      { kind: 'own', id: draw.id() },
      ...state.dateSessions.map(({ id }) => ({ kind: 'date' as const, id })),
      ...state.wishes.filter(({ done }) => done).map(({ id }) => ({ kind: 'wish' as const, id })),
      ...state.tableGames.map(({ id, round }) => ({ kind: 'game' as const, id, round })),
      ...state.scenarioSessions.map(({ id }) => ({ kind: 'question' as const, id })),
    ];
    const photos = draw.chance(0.3) ? [{ id: draw.id(), uri: photo }] : [];
    return { source: draw.one(sources) ?? { kind: 'own', id: 'o' }, answer: title(chances), photos };
  },
  MOMENT_ANSWER: (chances) => {
    const id = idOf(chances, chances.state.savedMoments);
    return id !== undefined && { id, answer: title(chances) };
  },
  MOMENT_DELETE: seldom(idAmong(({ savedMoments }) => savedMoments)),
  MOMENT_FROM_MESSAGE: idAmong(({ messages, momentExclusions }) =>
    messages.filter(({ id }) => momentExclusions.includes(`message:${id}`)),
  ),
  MEMORY_ADD: (chances) => ({ memory: memory(chances, chances.draw.id()) }),
  // With no memory to overwrite, the id is the fixed 'm', which MEMORIES_SAVE uses too, so the two
  // can meet on the same record.
  MEMORY_SAVE: (chances) => ({ memory: memory(chances, idOf(chances, chances.state.memories) ?? 'm') }),
  MEMORIES_SAVE: (chances) => ({ memories: [memory(chances, 'm'), memory(chances, chances.draw.id())] }),
  MEMORY_CAPTION: (chances) => {
    const id = idOf(chances, chances.state.memories);
    return id !== undefined && { id, title: title(chances) };
  },
  MEMORY_DELETE: seldom(idAmong(({ memories }) => memories)),
};

export const calendarActions: Makers<(CalendarAction | DateSurpriseAction)['type']> = {
  EVENT_SAVE: (chances) => {
    const { state, draw, now } = chances;
    // The day is today or one of the next two. The time is left empty, fixed, or ten minutes from
    // now, so that some events are close at hand.
    const event = {
      id: (draw.chance(0.5) && idOf(chances, state.sharedEvents)) || draw.id(),
      title: title(chances),
      date: '',
      isoDate: addDays(dayStamp(now), draw.whole(3)),
      time: draw.one(['', '09:30', localClock(now + 600_000)]),
      recurrence: draw.one(recurrenceOptions)?.id,
      visibility: draw.chance(0.2) ? ('private' as const) : undefined,
      reminder: draw.chance(0.7),
    };
    const birthday = { profileKey: 'birthday:me' as const, kind: 'occasion' as const, isoDate: '1995-03-08' };
    // The birthday fields are spread last, so they replace the drawn kind of event, its day and
    // its recurrence, but keep its id, title and time.
    return { event: draw.chance(0.1) ? { ...event, ...birthday, recurrence: 'yearly' } : event };
  },
  EVENT_DELETE: seldom(idAmong(({ sharedEvents }) => sharedEvents)),
  EVENT_PREVIEW: idAmong(({ sharedEvents }) => sharedEvents),
  CALENDAR_REMINDER: (chances) => {
    const id = idOf(chances, chances.state.sharedEvents);
    // An empty object leaves the timing out of the action altogether, which is a different case
    // from sending an empty time.
    const timing = chances.draw.one([{}, { time: '08:00' }, { time: '' }, { leadMinutes: 60 }]);
    return id !== undefined && { id, enabled: chances.draw.chance(0.7), ...timing };
  },
  CALENDAR_REMINDERS: ({ draw }) => ({ enabled: draw.chance(0.7) }),
  CALENDAR_TICK: () => ({}),
  // The date lies two days ahead and the longest lead is 1440 minutes, one day, so even the
  // earliest reminder is still to come. Null is one of the drawn values, and ?? only turns it into
  // null again.
  DATE_SURPRISE_CREATE: (chances) => ({
    id: chances.draw.id(),
    materialId: date(chances),
    scheduledAt: chances.now + 2 * 86_400_000,
    preparation: text(chances),
    leadMinutes: chances.draw.one([null, 60, 1440] as const) ?? null,
    timezone: 'Europe/Moscow',
  }),
};
