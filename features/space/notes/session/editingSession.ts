import type { LinkPreview, Visibility } from '@/domain/base/common';
import { createWatchedState } from '@/domain/base/watchedState';
import { linkHost, linkURL } from '@/domain/links/linkPreview';
import type { Note, NoteBase, NoteImage, NoteLink } from '@/domain/records/notes';
import {
  draftNote,
  hasUnsaved,
  type NoteDraft,
  noteHasContent,
  noteToCommit,
  type RestoredDraft,
  unaskedDraft,
} from '@/features/space/notes/drafts/noteDraft';
import type { FromPage, ToPage } from '@/features/space/notes/editorPage/messages';
import { shareNote } from '@/features/space/sharing/sharePayloads';
import { photoProblem } from '@/media/photos/photoKeeping';
import type { SharePayload } from '@/media/sharing/sharePayload';
import type { Lifecycle } from '@/platform/running/lifecycle';
import type { ActionOf } from '@/store/actions';
import { uid } from '@/store/newIds';
import { isTooMuchForOne, mergedNote, noteBase, noteInLinesOf, noteVersion } from '@/store/notes/mergeNotes';
import { cleanNoteNodes } from '@/store/notes/noteDocument';
import { checkLines, normalizeNote, noteContentKey, toggleNoteCheck } from '@/store/notes/noteOperations';
import type { DeviceValues } from '@/store/storeContext';
import { createDraftKeeper } from './draftKeeper';
import { createFigureFeed, type FigureServices } from './figureFeed';
import { limitNotice } from './noteLimits';

const SNAPSHOT_WAIT = 1500;
const LONGEST_PHOTO_ADDRESS = 5_000_000;

/** What is open over the note, such as the form for a link or the photo viewer. */
export type Layer =
  | { kind: 'access' | 'delete' }
  | { kind: 'share'; payload: SharePayload }
  | { kind: 'link'; url: string; title: string }
  | { kind: 'photos'; images: NoteImage[]; index: number };

type View = {
  visibility: Visibility;
  pageReady: boolean;
  canUndo: boolean;
  photoBusy: boolean;
  layer?: Layer;
};

type PageChange = Extract<FromPage, { type: 'change' }>;

/**
 * Why the note is saved. "background": nobody has asked for it, since the person has left the application or tapped a
 * notification.
 */
type CommitAction = 'close' | 'share' | 'background';

export type Opening = {
  restored: RestoredDraft;
  scope: DeviceValues;
  draftKey: string;
  /** Whether the editor opens with a draft that has not been saved. */
  unsaved: boolean;
  /** The note in the pair's state, if it is there. */
  stored: Note | undefined;
};

export type SessionServices = FigureServices & {
  /** The note in the pair's state now. `allowed` is false once it is deleted or this person may no longer read it. */
  standing(): { stored: Note | undefined; allowed: boolean; hasPartner: boolean };
  /** The private copy of the note that this person may have got when the partner made the note private. */
  leftOver(): Note | undefined;
  send(message: ToPage): void;
  hideKeyboard(): void;
  /** The address at which the chosen photo is kept, or null when the person changes their mind. */
  choosePhoto(): Promise<string | null>;
  openLink(url: string): Promise<unknown>;
  toast(text: string): void;
  /** `base` is the version that this person has changed. A new note has none. */
  save(note: Note, base: NoteBase | undefined): void;
  tick(check: Omit<ActionOf<'NOTE_CHECK'>, 'type'>): void;
  remove(id: string): void;
  leave(): void;
  openDialogue(): void;
};

/** The ids of the notes for which «Для двоих» has waited in the draft since the application started. */
const waitedForBoth = new Set<string>();

/** One opening of the editor: what is written there, and when it becomes a draft or a note. */
export function createEditingSession(opening: Opening, services: SessionServices) {
  const { base, draft: opened } = opening.restored;
  const { send, toast, hideKeyboard } = services;
  // If the application was ended while «Для двоих» waited, the person knows the note only as the list shows it. So it
  // opens as «Только мне», and they are asked once more.
  const asksAgain =
    opening.stored?.visibility === 'private' && opened.visibility === 'shared' && !waitedForBoth.has(base.id);
  const view = createWatchedState<View>({
    visibility: asksAgain ? 'private' : opened.visibility,
    pageReady: false,
    canUndo: false,
    photoBusy: false,
    ...(asksAgain && { layer: { kind: 'access' } }),
  });
  let document = opened.document;
  /** The base of the three-way merge: the note as it was saved last, by either of the two. */
  let basis = opening.stored ?? base;
  /** Set while the editor's page merges the partner's version, `stored`, into what this person has written. */
  let merging: { from: Note; stored: Note } | undefined;
  /**
   * The note in the pair's state just before the last save here. The state shows the saved note only a moment later.
   * Until then `followPartner` ignores this older version, which would undo the save.
   */
  let outdated: Note | undefined;
  let saved = opening.stored !== undefined;
  let running = false;
  /** The editor is about to close: after the save that may be under way, nothing is saved or inserted any more. */
  let closing = false;
  /** The person has pressed «Перейти в диалог», which opens once the editor has gone. */
  let leadsOn = false;
  let pending: { action: CommitAction; requestId: string; timer: ReturnType<typeof setTimeout> } | undefined;
  let overLimit: string | undefined;

  /**
   * Whether this person has chosen «Только мне» for a shared note and not saved that yet. Until the save, the page
   * takes over nothing that the partner writes.
   */
  const isBeingHidden = () => view.get().visibility === 'private' && basis.visibility !== 'private';
  /**
   * The version of the note on which the restored draft was begun. Undefined after the first save. `basis` may be newer.
   */
  let draftBase = opened.base;
  /** The version with which a save is compared, to see what this person has changed. */
  const begunOn = () => (isBeingHidden() && draftBase) || noteBase(basis);

  const isCurrent = () => running && services.standing().allowed;
  const written = (): NoteDraft => ({
    document,
    visibility: view.get().visibility,
    ...(saved && { base: begunOn() }),
  });
  const draft = createDraftKeeper(opening.scope, opening.draftKey, written, opening.unsaved);
  const figures = createFigureFeed(services, send, () => isCurrent() && !closing);

  function show(layer: Layer | undefined): void {
    hideKeyboard();
    view.change({ layer });
  }

  function requestCommit(action: Exclude<CommitAction, 'background'>): void {
    if (!isCurrent() || closing || pending) return;
    const empty = action === 'share' && !noteHasContent(document);
    if (empty || view.get().photoBusy) {
      toast(empty ? 'Добавь текст или фото, чтобы поделиться.' : 'Дождись добавления фото.');
      return;
    }
    closing = action !== 'share';
    draft.flush();
    hideKeyboard();
    if (!view.get().pageReady) {
      finishCommit(action);
      return;
    }
    // The last letters may still be on their way from the page.
    pending = { action, requestId: uid(), timer: setTimeout(() => finishCommit(action), SNAPSHOT_WAIT) };
    send({ type: 'snapshot', requestId: pending.requestId });
  }

  function commit(isAsked: boolean): Note | undefined {
    if (!draft.isDirty()) return undefined;
    const { stored, hasPartner } = services.standing();
    const wanted = written();
    const isMeant = isAsked && noteHasContent(document);
    const given = isMeant || !hasPartner ? wanted : unaskedDraft(wanted, saved ? basis : stored);
    const note = noteToCommit(stored ?? base, given, basis, saved);
    if (note) {
      const begun = saved ? begunOn() : undefined;
      outdated = stored;
      draft.submit({ id: note.id }, () => services.save(note, begun));
      basis = note;
      draftBase = undefined;
      saved = true;
    }
    // «Для двоих» stays in the draft until the person closes the note, with something in it.
    if (saved && given.visibility !== wanted.visibility) {
      waitedForBoth.add(base.id);
      draft.changed();
    } else if (!note) draft.clear();
    return note;
  }

  function finishCommit(action: CommitAction): void {
    clearTimeout(pending?.timer);
    pending = undefined;
    if (!isCurrent()) return;
    let note: Note | undefined;
    try {
      note = commit(action !== 'background');
    } catch {
      closing = false;
      draft.flush();
      toast('Не удалось сохранить заметку. Изменения остались в черновике.');
      return;
    }
    if (action === 'share') {
      show({ kind: 'share', payload: shareNote(note ?? services.standing().stored ?? basis) });
    } else if (action !== 'background') {
      services.leave();
    }
  }

  async function pickPhoto(): Promise<void> {
    if (view.get().photoBusy) return;
    view.change({ photoBusy: true });
    try {
      const uri = await services.choosePhoto();
      if (uri === null || !isCurrent()) return;
      if (!uri) toast('Не удалось прочитать фото. Попробуй другое.');
      else if (uri.length > LONGEST_PHOTO_ADDRESS) toast('Выбери уменьшенную копию фото.');
      else await figures.insert({ id: uid(), type: 'image', uri, caption: '' });
    } catch (error) {
      if (isCurrent()) toast(photoProblem(error, 'Не удалось открыть фото. Попробуй ещё раз.'));
    } finally {
      view.change({ photoBusy: false });
    }
  }

  /** Brings what the partner has saved into the page, one change at a time. */
  function followPartner(): void {
    const { stored } = services.standing();
    if (!isCurrent() || closing || merging || !view.get().pageReady) return;
    if (!stored || stored === outdated || isBeingHidden()) return;
    if (noteContentKey(stored) === noteContentKey(basis)) return;
    // Merged, the two versions would be too long for one note, which would lose its end. So this person's version isn't
    // merged here, and becomes a note of its own when it is saved.
    if (isTooMuchForOne(noteBase(basis), document, noteVersion(stored))) return;
    merging = { from: basis, stored };
    send({ type: 'merge', base: noteBase(basis), theirs: noteVersion(stored) });
  }

  function finishMerge({ from, stored }: { from: Note; stored: Note }): void {
    const { visibility } = view.get();
    if (visibility === (basis.visibility ?? 'shared'))
      view.change({ visibility: stored.visibility ?? 'shared' });
    // If this device has saved during the merge, the new base combines that save with the partner's version.
    basis = noteInLinesOf(document, basis === from ? stored : mergedNote(noteBase(from), basis, stored));
    merging = undefined;
    void figures.stream(document.nodes);
  }

  /** Saves ticks at once, since two people may shop with one list. Other changes wait until the note is saved. */
  function saveTicks(): void {
    const { stored } = services.standing();
    if (!stored) return;
    const nodes = new Map(document.nodes.map((node) => [node.id, node]));
    const before = normalizeNote(basis);
    const places = new Map(checkLines(before).map((id, place) => [id, place]));
    // A line that both have written in may have another id in the editor than in the pair's state.
    const here = checkLines(noteInLinesOf(document, stored));
    for (const [index, line] of checkLines(stored).entries()) {
      const node = nodes.get(here[index] ?? '');
      const place = places.get(here[index] ?? '') ?? -1;
      const item = before.checks?.[place];
      if (node?.type !== 'check' || !item || item.done === node.done) continue;
      basis = toggleNoteCheck(normalizeNote(basis), place);
      outdated = stored;
      services.tick({ id: stored.id, index, item, line });
    }
  }

  function takeChange({ document: reported, merged, requestId }: PageChange): void {
    document = { title: reported.title, nodes: cleanNoteNodes(reported.nodes) };
    if (merged && merging) finishMerge(merging);
    saveTicks();
    if (merged ? draft.isDirty() : requestId === undefined) draft.changed();
    const notice = limitNotice(reported);
    // The person is told when they pass the limit, and again when the note is saved and its end is cut off.
    if (notice && (notice !== overLimit || requestId !== undefined)) toast(notice);
    overLimit = notice;
    if (pending && pending.requestId === requestId) finishCommit(pending.action);
    followPartner();
  }

  function onEvent(message: FromPage): void {
    if (!isCurrent()) return;
    switch (message.type) {
      case 'ready':
        view.change({ pageReady: true, canUndo: false });
        if (document.title !== opened.document.title) send({ type: 'setTitle', title: document.title });
        figures.catchUp(document.nodes);
        merging = undefined;
        followPartner();
        break;
      case 'error':
        view.change({ pageReady: false });
        break;
      case 'change':
        view.change({ canUndo: message.canUndo });
        takeChange(message);
        break;
      case 'photo':
        void pickPhoto();
        break;
      case 'openPhoto': {
        const images = document.nodes.filter((node) => node.type === 'image');
        const index = images.findIndex(({ id }) => id === message.id);
        if (index >= 0) show({ kind: 'photos', images, index });
        break;
      }
      case 'link': {
        const url = linkURL(message.selection);
        view.change({ layer: { kind: 'link', url: url ?? '', title: url ? '' : message.selection } });
        break;
      }
      case 'resolveLink':
        void figures.resolveLink(message.node);
        break;
      case 'openLink': {
        const url = linkURL(message.url);
        if (url) services.openLink(url).catch(() => toast('Сейчас не удалось открыть ссылку.'));
        break;
      }
    }
  }

  return {
    noteId: base.id,
    view,
    show,
    onEvent,
    requestCommit,
    followPartner,

    start(): () => void {
      running = true;
      if (opening.restored.consumed) draft.clear();
      void figures.stream(opened.document.nodes);
      return () => {
        // When the person closes the editor, the note is saved before that. But a tapped notification closes it, too.
        if (draft.isDirty()) finishCommit(pending?.action ?? 'background');
        running = false;
        clearTimeout(pending?.timer);
        draft.flush();
        if (leadsOn) services.openDialogue();
      };
    },

    /** The notice that offers this may outlast the editor. */
    toDialogue(): void {
      requestCommit('close');
      if (running) leadsOn = closing;
      else services.openDialogue();
    },

    chooseAccess(visibility: Visibility): void {
      view.change({ visibility, layer: undefined });
      draft.changed();
      followPartner();
    },

    async addLink(url: string, title: string, preview: Promise<LinkPreview>): Promise<void> {
      show(undefined);
      const link: NoteLink = {
        id: uid(),
        type: 'link',
        url,
        title: title.trim() || linkHost(url),
        preview: 'unavailable',
      };
      await figures.insert(link);
      await figures.resolveLink(link, preview);
    },

    onLifecycle(state: Lifecycle): void {
      if (state === 'active' || !isCurrent()) return;
      if (!closing && !pending && !view.get().photoBusy) finishCommit('background');
      draft.flush();
    },

    deleteNote(): void {
      closing = true;
      // The draft is deleted first. Otherwise `noteLost`, which is called once the note is gone, would save it as a
      // private note.
      draft.clear();
      services.remove(base.id);
    },

    /** The partner has deleted the note, or made it private. What was typed here becomes a private note. */
    noteLost(): void {
      if (draft.isDirty() && hasUnsaved(written(), basis)) {
        const copy = services.leftOver();
        const fresh = copy ?? { id: uid(), title: '', text: '', color: base.color };
        services.save(draftNote(fresh, { document, visibility: 'private' }), copy && noteBase(basis));
        toast('Этой заметки больше нет. Твоя версия сохранена: её видишь только ты.');
      } else if (!closing) {
        toast('Этой заметки больше нет.');
      }
      closing = true;
      draft.clear();
    },
  };
}

export type EditingSession = ReturnType<typeof createEditingSession>;
