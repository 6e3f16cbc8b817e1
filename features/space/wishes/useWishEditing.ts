import { useEffect, useState, useSyncExternalStore } from 'react';
import { nativeMediaFile } from '@/cloud/media/localMedia';
import type { Wish } from '@/domain/records/wishes';
import { requestLinkPreview } from '@/features/space/links/requestLinkPreview';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { usePhotoPicker } from '@/media/photos/usePhotoPicker';
import { files } from '@/platform/files/files';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { createWishEditing, type WishEditingServices, wishEditingKey } from './wishEditing';

const device: Pick<WishEditingServices, 'requestPreview' | 'keepPicture'> = {
  requestPreview: (url, signal) => requestLinkPreview(url, undefined, signal),
  // The partner's phone may have written `address`. If it leads to a private file of the application, such as the
  // database, `nativeMediaFile` refuses it.
  keepPicture: async (address) => keepPhoto({ uri: await nativeMediaFile(files, address) }),
};

/**
 * The editing of a wish, for as long as the component is mounted. `current` is false once somebody else has signed in,
 * or the person has joined another pair. Then the wish is neither shown nor saved.
 */
export function useWishEditing(initial: Wish) {
  const { state, deviceValues, toast } = useApp();
  const [opened] = useState({ deviceValues, person: state.activePerson });
  const current = opened.deviceValues === deviceValues && opened.person === state.activePerson;
  const isCurrent = useLatest(() => current);
  const wishes = useLatest(() => state.wishes);
  const picker = usePhotoPicker('wish', wishEditingKey(initial, state.wishes));
  const pickPicture = useLatest(async (wanted: () => boolean) => {
    const picked = await picker.pick('library');
    return picked && wanted() ? keepPhoto(picked) : undefined;
  });
  const [editing] = useState(() =>
    createWishEditing(initial, state.wishes, {
      ...device,
      pickPicture,
      deviceValues,
      isCurrent,
      wishes,
      toast,
    }),
  );

  useEffect(() => editing.start(), [editing]);
  useEffect(() => watchLifecycle((now) => now !== 'active' && editing.flushDraft()), [editing]);
  const view = useSyncExternalStore(editing.view.subscribe, editing.view.get);
  return { editing, current, ...view };
}
