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

/** A debounce in ms: after such a pause, the draft is written to the device and a link's preview is loaded. */
const REST = 350;

export type WishEditingServices = {
  deviceValues: DeviceValues;
  /** False once somebody else has signed in, or the person has joined another pair. */
  isCurrent(): boolean;
  wishes(): Wish[];
  toast(text: string): void;
  requestPreview(url: string, signal: AbortSignal): Promise<LinkPreview>;
  /** The address at which the picked picture is kept. Nothing when there is none, or it is no longer `wanted`. */
  pickPicture(wanted: () => boolean): Promise<string | undefined>;
  /** Copies a picture to where the application keeps its photos, and returns the new address. */
  keepPicture(address: string): Promise<string>;
};

type View = {
  wish: Wish;
  /** A picture is being chosen or stored, or the wish is being saved. */
  busy: boolean;
  previewLoading: boolean;
  /** Grows when a draft from the device replaces the wish shown. The picture and link preview then start anew. */
  restored: number;
};

export type WishEditing = ReturnType<typeof createWishEditing>;

/**
 * The key of a wish's draft. All new wishes that begin blank share one draft. Stored wishes have their own, and so has
 * a new one that begins with a title: the shared draft would replace its title.
 */
export const wishEditingKey = ({ id, title }: Wish, wishes: Wish[]): string =>
  wishDraftKey(id, title !== '' || wishes.some((wish) => wish.id === id));

/** One opening of the wish editor: its fields, their draft, and the picture and link preview that arrive later. */
export function createWishEditing(initial: Wish, wishes: Wish[], services: WishEditingServices) {
  const { deviceValues } = services;
  const key = wishEditingKey(initial, wishes);
  /** The wish as the pair had it when the editor was opened. */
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
  /** Set by `save` once the wish is ready. `close` returns it when the sheet has closed. */
  let finished: Wish | undefined;

  /** Whether there is anything to save: a change made now, or an earlier draft with which the editor has opened. */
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

  /** Takes up the draft. The device may deliver it only after the editor has opened. What was typed until then wins. */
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
   * Shows a change that the person has not made, such as a link preview. It goes into the draft only together with a
   * change of their own.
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
      if (linkURL(link) === linkURL(wish.link ?? '')) {
        edit({ link });
        return;
      }
      // The picture of the old page goes, and its crop with it.
      const imageCrop = wish.imageUri || wish.imageKey ? wish.imageCrop : undefined;
      edit({ link, linkPreview: undefined, imageCrop });
    },

    isChanged,

    /** Deletes the draft, so that nothing of it comes back when the editor is opened again. */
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

    /** Prepares the wish for saving. Returns true if the caller can close the sheet: `close` then returns the wish. */
    async save(): Promise<boolean> {
      const { wish: shown, busy } = view.get();
      // If the person has changed nothing, the stored wish is taken, without the preview that has been loaded here.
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
        // The partner may have marked the wish as fulfilled while it was open here.
        done: (services.wishes().find(({ id }) => id === wish.id) ?? wish).done,
      };
      return true;
    },

    /** What `saved` changes in the wish that the pair had. Undefined for a new wish. */
    editIn: (saved: Wish): Edit | undefined => stored && wishEdit(stored, saved),

    /** Ends the editing. Returns the wish that the caller has to save, if there is one. */
    close(): Wish | undefined {
      const saved = live() ? finished : undefined;
      stop();
      if (saved) {
        write(writeWishDraft(saved, stored, true));
        // Usually the draft is removed when the pair's state changes. But if the person has saved the wish without a
        // change, the state stays the same, and the draft has to be removed here.
        removeSavedDraft(deviceValues, key, services.wishes());
      }
      return saved;
    },
  };
}
