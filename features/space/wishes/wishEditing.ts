import type { LinkPreview } from '@/domain/base/common';
import type { Edit } from '@/domain/base/edits';
import { createWatchedState, type Task } from '@/domain/base/watchedState';
import { linkURL } from '@/domain/links/linkPreview';
import type { Wish } from '@/domain/records/wishes';
import { applyWishPreview, categoryName, wishDescription } from '@/domain/space/wishes';
import { holdDraft } from '@/features/space/leftWords';
import { photoProblem } from '@/media/photos/photoKeeping';
import type { DeviceValues } from '@/store/storeContext';
import { removeSavedDraft, restoreWishDraft, wishDraftKey, wishEdit, writeWishDraft } from './wishDraft';

/** A debounce: the draft is written, and the page of a link asked for, once nothing has changed for so long. */
const REST = 350;

export type WishEditingServices = {
  deviceValues: DeviceValues;
  /** False once another person or pair has the phone. */
  isCurrent(): boolean;
  wishes(): Wish[];
  toast(text: string): void;
  requestPreview(url: string, signal: AbortSignal): Promise<LinkPreview>;
  /** The address at which the picked picture is kept. Nothing when there is none, or it is no longer `wanted`. */
  pickPicture(wanted: () => boolean): Promise<string | undefined>;
  /** Brings a file that may be cleared away to where it stays. */
  keepPicture(address: string): Promise<string>;
};

type View = {
  wish: Wish;
  /** A picture is being picked or kept, or the wish is on its way out. */
  busy: boolean;
  previewLoading: boolean;
  /** How often a stored draft has taken the place of the fields. */
  restored: number;
};

export type WishEditing = ReturnType<typeof createWishEditing>;

/**
 * Only a blank wish shares the draft of new ones. It would overwrite the fields of a wish that is prepared from an
 * answer, and what was typed into a wish that the partner has deleted meanwhile.
 */
export const wishEditingKey = ({ id, title }: Wish, wishes: Wish[]): string =>
  wishDraftKey(id, title !== '' || wishes.some((wish) => wish.id === id));

/** One opening of the editor: its draft, and all that may change it after a wait. */
export function createWishEditing(initial: Wish, wishes: Wish[], services: WishEditingServices) {
  const { deviceValues } = services;
  const key = wishEditingKey(initial, wishes);
  /** As the pair had it when the editor was opened. */
  const stored = wishes.find(({ id }) => id === initial.id);
  let written = deviceValues.get(key);
  const view = createWatchedState<View>({
    wish: restoreWishDraft(written, initial, wishes).wish,
    busy: false,
    previewLoading: false,
    restored: 0,
  });

  let open = false;
  let changed = false;
  let picks = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopWork = () => {};
  /** Has passed the checks of a save, and waits until the sheet has gone. */
  let finished: Wish | undefined;

  /** A draft that was taken up counts as well. */
  const isChanged = () => changed || Boolean(written);
  const live = () => open && services.isCurrent();
  const editable = () => live() && !finished;

  function write(text: string): void {
    if (text === written) return;
    written = text;
    deviceValues.set(key, text);
  }

  function flushDraft(): void {
    clearTimeout(timer);
    if (changed && open && !finished) write(writeWishDraft(view.get().wish, stored));
  }

  /** The device may answer after the editor has opened. What was typed until then wins. */
  function restore(): void {
    if (changed || !editable()) return;
    removeSavedDraft(deviceValues, key, services.wishes());
    const text = deviceValues.get(key);
    if (!text || text === written) {
      written = text;
      return;
    }
    written = text;
    view.change({ wish: restoreWishDraft(text, initial).wish, restored: view.get().restored + 1 });
  }

  /**
   * A change that the person has not made, and that leaves no draft by itself: saving that draft some day would
   * undo whatever the partner has changed since.
   */
  function show(changes: Partial<Wish>): void {
    if (!editable()) return;
    view.change({ wish: { ...view.get().wish, ...changes } });
    clearTimeout(timer);
    if (changed) timer = setTimeout(flushDraft, REST);
  }

  function edit(changes: Partial<Wish>): void {
    if (!editable()) return;
    changed = true;
    show(changes);
  }

  const preview: Task<View> = {
    key({ wish, restored }) {
      const url = linkURL(wish.link ?? '');
      return url && `${restored} ${url}`;
    },
    start() {
      const { link = '', linkPreview: known } = view.get().wish;
      const url = linkURL(link);
      if (!url || (known?.url === url && known.preview === 'ready' && known.imageUri)) return;
      const request = new AbortController();
      const wait = setTimeout(async () => {
        const loaded = await services.requestPreview(url, request.signal);
        if (request.signal.aborted) return;
        show(applyWishPreview(view.get().wish, url, loaded));
        view.change({ previewLoading: false });
      }, REST);
      view.change({ previewLoading: true });
      return () => {
        clearTimeout(wait);
        request.abort();
        view.change({ previewLoading: false });
      };
    },
  };

  function stop(): void {
    flushDraft();
    open = false;
    picks += 1;
    stopWork();
  }

  return {
    view,
    edit,
    flushDraft,

    /** Until the returned function is called. */
    start(): () => void {
      open = true;
      const letGo = holdDraft(key);
      const unsubscribe = deviceValues.subscribe(key, restore);
      restore();
      const stopTasks = view.run([preview]);
      stopWork = () => {
        letGo();
        unsubscribe();
        stopTasks();
      };
      return stop;
    },

    editLink(link: string): void {
      const { wish } = view.get();
      edit(linkURL(link) === linkURL(wish.link ?? '') ? { link } : { link, linkPreview: undefined });
    },

    isChanged,

    /** Leaves nothing that would come back. */
    forget(): void {
      changed = false;
      clearTimeout(timer);
      deviceValues.set(key, null);
    },

    removePicture: () => edit({ imageUri: undefined, imageKey: '', imageCrop: undefined }),

    async pick(): Promise<void> {
      const mine = ++picks;
      const wanted = () => live() && mine === picks;
      view.change({ busy: true });
      try {
        const imageUri = await services.pickPicture(wanted);
        if (imageUri && wanted()) edit({ imageUri, imageKey: '', imageCrop: undefined });
      } catch (error) {
        if (live()) {
          services.toast(photoProblem(error, 'Не удалось сохранить изображение. Попробуй ещё раз.'));
        }
      }
      if (wanted()) view.change({ busy: false });
    },

    /** Whether the wish is ready, so that the sheet may go. `close` then hands it over. */
    async save(): Promise<boolean> {
      const { wish: shown, busy } = view.get();
      // What the page behind the link says is no change of the person's.
      const wish = stored && !isChanged() ? stored : shown;
      if (!editable() || busy || !wish.title.trim()) return false;
      const link = linkURL(wish.link ?? '');
      if (!link && wish.link?.trim()) {
        services.toast('Проверь ссылку: нужен адрес http:// или https://.');
        return false;
      }
      view.change({ busy: true });
      let { imageUri } = wish;
      try {
        if (imageUri?.startsWith('file:') && !imageUri.includes('/brenta-photos/')) {
          imageUri = await services.keepPicture(imageUri);
        }
      } catch {
        view.change({ busy: false });
        if (live()) services.toast('Не удалось сохранить желание. Попробуй ещё раз.');
        return false;
      }
      if (!live()) return false;
      flushDraft();
      const description = wishDescription(wish).trim();
      finished = {
        ...wish,
        imageUri,
        link,
        title: wish.title.trim(),
        description,
        subtitle: description,
        category: categoryName(wish.category),
        // The partner may have marked it while it was open here.
        done: (services.wishes().find(({ id }) => id === wish.id) ?? wish).done,
      };
      return true;
    },

    /** What has been changed in a wish that the pair had. */
    editIn: (saved: Wish): Edit | undefined => stored && wishEdit(stored, saved),

    /** The end of the editing. Answers the wish to be saved, if there is one. */
    close(): Wish | undefined {
      const saved = live() ? finished : undefined;
      stop();
      if (saved) {
        write(writeWishDraft(saved, stored, true));
        // A save that changes nothing will never show in the state.
        removeSavedDraft(deviceValues, key, services.wishes());
      }
      return saved;
    },
  };
}
