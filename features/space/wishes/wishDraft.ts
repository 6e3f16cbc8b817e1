import type { LinkPreview } from '@/domain/base/common';
import { type Edit, type EditedIn, editBetween, isIdleEdit, withEdit } from '@/domain/base/edits';
import { sameContent } from '@/domain/base/sameContent';
import { fields, fieldsOf, isText, optional } from '@/domain/base/shapes';
import type { Wish } from '@/domain/records/wishes';
import { wishFields } from '@/domain/records/writtenFields';
import { mergedCrop, wishDescription } from '@/domain/space/wishes';
import { readDeviceJson } from '@/host/device/deviceValues';
import { isLinkPreview } from '@/store/dialogue/storedMessages';
import type { DeviceValues } from '@/store/storeContext';
import { wishImageCropFrom } from './wishImageCrop';

type DraftFields = ReturnType<typeof draftFields>;

export type WishDraft = {
  version: 1;
  fields: DraftFields;
  /** For a stored wish: what its fields were when the draft was begun. */
  before?: DraftFields;
  /** Set when the wish is handed to the store. The draft stays until the pair's wishes contain what was written. */
  submitted?: { id: string };
};

/** The id of a new wish isn't used, since each opening of the editor makes another one. */
export const wishDraftKey = (id: string, exists: boolean) =>
  `draft:wish:v1:${exists ? `existing:${encodeURIComponent(id)}` : 'new'}`;

function draftFields(wish: Wish) {
  return {
    title: wish.title,
    description: wishDescription(wish),
    category: wish.category,
    link: wish.link,
    imageKey: wish.imageKey ?? '',
    imageUri: wish.imageUri,
    imageCrop: wishImageCropFrom(wish.imageCrop),
    linkPreview: wish.linkPreview as unknown,
  } satisfies Record<EditedIn<typeof wishFields>, unknown>;
}

/** @param before the wish as the pair had it when the draft was begun */
export function writeWishDraft(wish: Wish, before?: Wish, isSubmitted = false): string {
  const draft: WishDraft = {
    version: 1,
    fields: draftFields(wish),
    before: before && draftFields(before),
    submitted: isSubmitted ? { id: wish.id } : undefined,
  };
  return JSON.stringify(draft);
}

const areFields = fields<DraftFields>({
  title: isText,
  description: isText,
  category: isText,
  imageKey: isText,
  link: optional(isText),
  imageUri: optional(isText),
});
const isDraft = fields<WishDraft>({
  version: (version) => version === 1,
  fields: areFields,
  before: optional(areFields),
});

export const wishEdit = (before: Wish, after: Wish): Edit => editOf(draftFields(before), draftFields(after));

const editOf = (before: DraftFields, after: DraftFields): Edit => editBetween(before, after, wishFields);

function readDraft(text: string | null | undefined): WishDraft | undefined {
  const draft = readDeviceJson(text);
  return isDraft(draft) ? draft : undefined;
}

/** Whether the stored wish contains what the person has written. It may also contain words of the partner. */
function isSaved({ submitted, fields: written, before }: WishDraft, wishes: Wish[]): boolean {
  const { id } = fieldsOf(submitted);
  const saved = wishes.find((wish) => wish.id === id);
  // Without `before`, the draft was of a new wish.
  if (!saved || !before) return saved !== undefined;
  const { fields: changed, words } = editOf(before, written);
  const typed = { fields: changed.filter((field) => Object.hasOwn(words, field)), words };
  const now = draftFields(saved);
  return sameContent(withEdit(now, written, typed, 'description'), now);
}

/** The wish that an editor shows first. `consumed` means that there is a draft, but it has been saved already. */
export function restoreWishDraft(
  text: string | null | undefined,
  initial: Wish,
  wishes: Wish[] = [],
): { wish: Wish; consumed: boolean } {
  const draft = readDraft(text);
  if (!draft || isSaved(draft, wishes)) {
    return { wish: { ...initial, description: wishDescription(initial) }, consumed: Boolean(draft) };
  }
  // The draft, together with what the partner has changed since it was begun.
  const written = draft.before
    ? withEdit(draftFields(initial), draft.fields, editOf(draft.before, draft.fields), 'description')
    : draft.fields;
  const { title, description, category, link, imageKey, imageUri, linkPreview } = written;
  const preview = isLinkPreview(linkPreview) ? (linkPreview as LinkPreview) : undefined;
  const crop = mergedCrop(...([written, draft.fields, initial] as [Wish, Wish, Wish]));
  // Every field is named here, since a field that the person has emptied may be missing in the stored draft. Otherwise
  // `initial` would fill it again.
  const restored: DraftFields & Pick<Wish, 'linkPreview'> = {
    title,
    description,
    category,
    link,
    imageKey,
    imageUri,
    imageCrop: wishImageCropFrom(crop),
    linkPreview: preview?.url === link ? preview : undefined,
  };
  return { wish: { ...initial, ...restored }, consumed: false };
}

/** The deleted wish `gone` with the changes from its draft `text`. Undefined if the draft has no unsaved changes. */
export function leftWish(text: string, gone: Wish): Wish | undefined {
  if (readDraft(text)?.submitted) return undefined;
  const { wish } = restoreWishDraft(text, gone);
  return isIdleEdit(wishEdit(gone, wish)) ? undefined : wish;
}

/** Puts a picture into the draft under `key`. If there is none, it begins a draft for the wish with this key. */
export function addPictureToWishDraft(
  deviceValues: DeviceValues,
  key: string,
  wishes: Wish[],
  imageUri: string,
): void {
  const stored = wishes.find(({ id }) => wishDraftKey(id, true) === key);
  const blank: Wish = { id: '', title: '', subtitle: '', category: '', done: false };
  const { wish } = restoreWishDraft(deviceValues.get(key), stored ?? blank, wishes);
  const next = { ...wish, imageUri, imageKey: '', imageCrop: undefined };
  deviceValues.set(key, writeWishDraft(next, stored));
}

export function removeSavedDraft(deviceValues: DeviceValues, key: string, wishes: Wish[]): void {
  const draft = readDraft(deviceValues.get(key));
  if (draft && isSaved(draft, wishes)) deviceValues.set(key, null);
}
