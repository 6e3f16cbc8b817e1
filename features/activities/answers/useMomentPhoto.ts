/*
 * Picks a photo from the library, keeps it and dispatches it as a moment, with `busy` set
 * meanwhile. `add` and the unmount cleanup both raise one counter, and a run whose number is no
 * longer the current one stops at its next check.
 */
import { useEffect, useRef, useState } from 'react';
import type { Person } from '@/domain/base/common';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { photoProblem } from '@/media/photos/photoKeeping';
import { photoPicker } from '@/platform/files/photoPicker';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';

/** Adds a photo from the library to the pair's moments. If the screen closes before that is done, nothing is added. */
export function useMomentPhoto(person: Person) {
  const { dispatch, toast } = useApp();
  const [busy, setBusy] = useState(false);
  const attempts = useRef(0);
  useEffect(
    () => () => {
      attempts.current += 1;
    },
    [],
  );

  const add = async () => {
    attempts.current += 1;
    const attempt = attempts.current;
    const wanted = () => attempts.current === attempt;
    const capture = async () => {
      const photo = await photoPicker.pick('library');
      // Without a photo the run ends quietly, and `busy` is still cleared below.
      if (!photo || !wanted()) return;
      const uri = await keepPhoto(photo);
      if (!wanted()) return;
      dispatch({ type: 'MOMENTS_CAPTURE', person, photos: [{ id: uid(), uri }] });
      toast('Фото добавлено в моменты');
    };
    setBusy(true);
    await capture().catch(
      (error) => wanted() && toast(photoProblem(error, 'Не удалось добавить фото. Попробуй ещё раз.')),
    );
    // If run 2 has begun, run 1 must leave `busy` alone, as run 2 still needs it.
    if (wanted()) setBusy(false);
  };
  return { busy, add };
}
