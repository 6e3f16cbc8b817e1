import type { Edit } from '@/domain/base/edits';
import { createWatchedState } from '@/domain/base/watchedState';
import type { Note, NoteBase } from '@/domain/records/notes';
import type { Person } from '@/domain/records/pairState';
import type { Wish, WishDigest } from '@/domain/records/wishes';
import { canReadEntry, noteIsList } from '@/domain/space/sharedRecords';
import type { SpaceTarget } from '@/host/tabs/openRequests';
import type { SharePayload } from '@/media/sharing/sharePayload';
import { uid } from '@/store/newIds';
import { checkLines } from '@/store/notes/noteOperations';
import type { Store } from '@/store/storeContext';
import { C } from '@/ui/tokens';
import type { Period } from './moments/timelinePeriods';
import { wishEditingKey } from './wishes/wishEditing';

export type SubTab = 'memory' | 'note' | 'wish';

export const SUB_TAB_KEY = 'space-tab';

export const subTabOf = (stored?: string | null): SubTab =>
  stored === 'note' || stored === 'wish' ? stored : 'memory';

/** What the machine needs from `SpaceScreen`. It asks for the current values whenever it does something. */
export type SpaceSurroundings = Pick<Store, 'state' | 'dispatch' | 'toast' | 'deviceValues'> & {
  openTarget?: SpaceTarget;
  onCloseTarget(): void;
  onShare(payload: SharePayload): void;
};

type SpaceView = {
  /** The month being read in the timeline. The toolbar shows it in place of the sub-tabs. */
  period?: Period;
  /** `MomentsSection` opens this target if its kind is "calendar", and `MomentsTimeline` any other. */
  momentTarget?: SpaceTarget;
  openWishId?: string;
  editedWish?: Wish;
  /** Set while the page shows only the wishes that one message in the dialogue has announced. */
  wishDay?: WishDigest;
  editedNote?: Note;
  /** Grows with every saved wish. The gallery then starts anew without a chosen category, which could hide the wish. */
  galleryGeneration: number;
};

const WISH_GONE = 'Этого желания больше нет.';

const noEditors = { editedNote: undefined, openWishId: undefined, editedWish: undefined };

export type SpaceMachine = ReturnType<typeof createSpaceMachine>;

/**
 * Decides what is open in the pair's space. The main screen may ask for a target, such as the note that a notice is
 * about, and takes it for open until `onCloseTarget` is called. The machine calls that for every target: when the
 * person closes the note, or at once if there was nothing to open.
 */
export function createSpaceMachine(around: () => SpaceSurroundings, firstPerson: Person) {
  const view = createWatchedState<SpaceView>({ galleryGeneration: 0 });
  const { change } = view;
  let person = firstPerson;
  let answered: SpaceTarget | undefined;
  /** The copy that the editor got when a note was last opened. */
  let lastNote: Note | undefined;

  function reportClosed(...kinds: SpaceTarget['kind'][]): void {
    const { openTarget, onCloseTarget } = around();
    if (openTarget && kinds.includes(openTarget.kind)) onCloseTarget();
  }

  function closeMoment(): void {
    change({ momentTarget: undefined });
    reportClosed('memory', 'saved-moment', 'calendar');
  }

  function closeWish(): void {
    change({ openWishId: undefined });
    reportClosed('wish');
  }

  function show(subTab: SubTab): void {
    const { deviceValues } = around();
    // Outside the timeline ("memory"), no month is being read.
    if (subTab !== 'memory') change({ period: undefined });
    deviceValues.set(SUB_TAB_KEY, subTab);
  }

  /** Opens a copy of the note in the editor. Returns false if this person may not read the note. */
  function openNote(note: Note): boolean {
    if (!canReadEntry(note, around().state.activePerson)) return false;
    const checks = note.checks?.map((check) => ({ ...check }));
    lastNote = { ...note, kind: noteIsList(note) ? 'list' : 'note', ...(checks && { checks }) };
    change({ editedNote: lastNote });
    return true;
  }

  /** Opens a target. Returns whether something is open now that will call `onCloseTarget` when it closes. */
  function open(target: SpaceTarget): boolean {
    const { state, toast } = around();
    const { wishes, notes } = state;
    switch (target.kind) {
      case 'wish':
        if (!wishes.some(({ id }) => id === target.id)) {
          toast(WISH_GONE);
          return false;
        }
        show('wish');
        change({ openWishId: target.id });
        return true;
      case 'wish-day': {
        const { wishAuthor: author, wishDay: day, wishIds } = target;
        if (!author || !day) return false;
        show('wish');
        change({ openWishId: undefined, wishDay: { author, day, wishIds } });
        return false;
      }
      case 'note': {
        const note = notes.find(({ id }) => id === target.id);
        if (!note) {
          toast('Этой заметки больше нет.');
          return false;
        }
        show('note');
        return openNote(note);
      }
      case 'calendar':
        change({ momentTarget: target });
        return true;
      default:
        show('memory');
        change({ ...noEditors, momentTarget: target });
        return true;
    }
  }

  return {
    view: view.get,
    subscribe: view.subscribe,
    openNote,
    closeMoment,

    /**
     * Opens a new target, after closing what the one before has opened, except an editor: it may hold unsaved words.
     */
    answer(target: SpaceTarget | undefined): void {
      if (target?.serial === answered?.serial) return;
      const { openWishId, editedWish } = view.get();
      if (answered?.kind === 'wish' && answered.id === openWishId && !editedWish)
        change({ openWishId: undefined });
      change({ momentTarget: undefined });
      answered = target;
      if (target && !open(target)) around().onCloseTarget();
    },

    /** Called with the person who uses the phone. If that is another one than before, everything open is closed. */
    belongTo(next: Person): void {
      if (next === person) return;
      person = next;
      change({ ...noEditors, wishDay: undefined, momentTarget: undefined, period: undefined });
      if (around().openTarget) around().onCloseTarget();
    },

    select(subTab: SubTab): void {
      // The timeline may still be scrolling to a moment that the main screen has asked for. Leaving the timeline ends
      // that, so `closeMoment` tells the main screen that the moment isn't open.
      if (view.get().momentTarget) closeMoment();
      show(subTab);
      if (subTab === 'wish') change({ wishDay: undefined });
    },

    setPeriod: (period: Period | undefined) => change({ period }),

    openAdd(kind: 'note' | 'wish'): void {
      const blank = { id: uid(), title: '', visibility: 'shared' } as const;
      if (kind === 'note') {
        change({
          editedNote: { ...blank, text: '', color: C.yellow, kind, owner: around().state.activePerson },
        });
      } else {
        const editedWish = {
          ...blank,
          description: '',
          subtitle: '',
          category: '',
          imageKey: '',
          done: false,
        };
        change({ editedWish, wishDay: undefined });
      }
    },

    share(payload: SharePayload): void {
      change({ editedNote: undefined, openWishId: undefined });
      reportClosed('wish', 'note');
      around().onShare(payload);
    },

    // When a person taps a notice, the editor in which they were writing closes. Once they have looked at what the
    // notice is about, `returnToWish` or `returnToNote` opens the editor again.

    returnToWish(edited: Wish): void {
      const { state, deviceValues } = around();
      const typed = deviceValues.get(wishEditingKey(edited, state.wishes));
      if (typed) change({ editedWish: state.wishes.find(({ id }) => id === edited.id) ?? edited });
    },
    /** Opens the note again. The editor saved it when it closed. */
    returnToNote(left: Note): void {
      // If the notice was about this same note, the person has just closed it again, so it stays closed. `lastNote` is
      // then the copy that the notice has opened.
      if (lastNote?.id === left.id && lastNote !== left) return;
      const note = around().state.notes.find(({ id }) => id === left.id);
      if (note) openNote(note);
    },

    // Ticking, saving and closing notes

    checkNote(id: string, index: number): void {
      const { state, dispatch } = around();
      const note = state.notes.find((other) => other.id === id);
      const line = note && checkLines(note)[index];
      dispatch({ type: 'NOTE_CHECK', id, index, item: note?.checks?.[index], line });
    },

    saveNote(note: Note, silent = false, base?: NoteBase): void {
      const { dispatch, toast } = around();
      dispatch({ type: 'NOTE_SAVE', note, base });
      if (!silent) toast(note.visibility === 'private' ? 'Сохранено только тебе.' : 'Запись сохранена.');
    },

    closeNote(): void {
      change({ editedNote: undefined });
      reportClosed('note');
    },

    // Opening, saving and closing wishes

    openWish: ({ id }: Wish) => change({ openWishId: id }),
    editWish: (wish: Wish) => change({ editedWish: { ...wish } }),
    closeWishEditor: () => change({ editedWish: undefined }),
    showAllWishes: () => change({ wishDay: undefined }),

    saveWish(wish: Wish, edit?: Edit): void {
      const { state, dispatch, toast } = around();
      const existed = state.wishes.some(({ id }) => id === wish.id);
      dispatch({ type: 'WISH_SAVE', wish, edit });
      change({
        editedWish: undefined,
        galleryGeneration: view.get().galleryGeneration + 1,
        ...(existed && { openWishId: wish.id }),
      });
      toast('Желание сохранено.');
    },

    closeWish,

    /** The partner has deleted the wish that is open. */
    wishGone(): void {
      closeWish();
      around().toast(WISH_GONE);
    },
  };
}
