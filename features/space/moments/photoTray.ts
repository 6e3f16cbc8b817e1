/*
 * Gathers photos from the camera or the gallery into a watched state, keeping each through
 * `keepPhoto` first. `pick` lets one gathering run at a time and publishes its outcome in one
 * change, so a failure reaches the view as text.
 */
import { createWatchedState } from '@/domain/base/watchedState';
import type { MomentPhoto } from '@/domain/space/moments';
import { photoProblem } from '@/media/photos/photoKeeping';
import type { PickedPhoto } from '@/platform/files/photoPicker';
import { uid } from '@/store/newIds';

const MOMENT_PHOTO_LIMIT = 40;
const UNREADABLE = 'Не удалось сохранить фото. Попробуй ещё раз.';

export type TrayServices = {
  picker: {
    allowCamera(): Promise<boolean>;
    pick(source: 'camera'): Promise<PickedPhoto | null>;
    pickMany(): Promise<PickedPhoto[]>;
  };
  keepPhoto(photo: PickedPhoto): Promise<string>;
};

type TrayView = { photos: MomentPhoto[]; busy: boolean; error?: string };

/** The photos that are gathered for a moment. */
export function createPhotoTray({ picker, keepPhoto }: TrayServices, opened: MomentPhoto[] = []) {
  const state = createWatchedState<TrayView>({ photos: opened, busy: false });
  let takeLate: ((photos: MomentPhoto[]) => void) | undefined;

  async function gather(from: 'camera' | 'gallery'): Promise<Partial<TrayView>> {
    if (from === 'camera' && !(await picker.allowCamera())) {
      return { error: 'Разреши доступ к камере в настройках телефона.' };
    }
    // A cancelled camera gives null, which becomes an empty list here.
    const picked = from === 'camera' ? [(await picker.pick('camera')) ?? []].flat() : await picker.pickMany();
    const room = MOMENT_PHOTO_LIMIT - state.get().photos.length;
    const added: MomentPhoto[] = [];
    const problems: string[] = [];
    for (const photo of picked) {
      // Photos over the limit aren't even copied: the copies would stay on the device for long.
      if (added.length >= room) problems.push(`В одном моменте их может быть до ${MOMENT_PHOTO_LIMIT}.`);
      else {
        // Handling the rejection here lets the loop go on. Waiting for each photo keeps their
        // order and the count against `room` exact.
        await keepPhoto(photo).then(
          (uri) => added.push({ id: uid(), uri }),
          (error) => problems.push(photoProblem(error, UNREADABLE)),
        );
      }
    }
    // Read again, since `remove` may have taken a photo out during the waiting, and an older list
    // would bring it back.
    const photos = [...state.get().photos, ...added];
    if (problems.length === 0 || picked.length === 1) return { photos, error: problems[0] };
    // The count covers each photo left out, but equal reasons are told once: 20 over the limit
    // give one sentence.
    return { photos, error: [`Не добавлено фото: ${problems.length}.`, ...new Set(problems)].join(' ') };
  }

  return {
    view: state.get,
    subscribe: state.subscribe,

    async pick(from: 'camera' | 'gallery'): Promise<void> {
      if (state.get().busy) return;
      state.change({ busy: true, error: undefined });
      const outcome: Partial<TrayView> = await gather(from).catch((error) => ({
        error: photoProblem(error, UNREADABLE),
      }));
      state.change({ ...outcome, busy: false });
      // Does nothing before `leave`. A refused camera or a failed picker has no `photos`, so
      // nothing is handed over then.
      if (outcome.photos) takeLate?.(outcome.photos);
    },

    remove: (id: string) => state.change({ photos: state.get().photos.filter((photo) => photo.id !== id) }),

    /** Called when the form closes. If photos are still being chosen, `late` gets all photos of the form afterwards. */
    leave(late: (photos: MomentPhoto[]) => void): void {
      takeLate = late;
    },
  };
}
