import { createWatchedState } from '@/domain/base/watchedState';
import type { ChatFile, ChatLocation, ChatMessage } from '@/domain/records/dialogue';
import { photoProblem } from '@/media/photos/photoKeeping';
import type { PickedPhoto } from '@/platform/files/photoPicker';
import { fileSizeLabel, LARGEST_FILE, validChatLocation } from './attachmentRules';

/** What an attachment adds to a new message. Its `text` is empty, so that half-written text in the field isn't sent. */
export type AttachmentExtras = Pick<ChatMessage, 'text' | 'imageUri' | 'file' | 'location'>;

export type AttachmentSource = 'camera' | 'library' | 'file';

export type AttachmentServices = {
  allowCamera(): Promise<boolean>;
  pickPhoto(source: 'camera' | 'library'): Promise<PickedPhoto | null>;
  keepPhoto(photo: PickedPhoto): Promise<string>;
  pickDocument(): Promise<ChatFile | null>;
  keepChatFile(file: ChatFile): Promise<ChatFile>;
  allowPlace(): Promise<boolean>;
  currentPlace(): Promise<ChatLocation>;
};

/** What the screen gives the panel. It is read anew for every use, so that it is never outdated. */
type Surroundings = {
  onSend(extras: AttachmentExtras): void;
  toast(text: string): void;
  /** Closes the panel, and calls `after` once it has gone. */
  close(after?: () => void): void;
};

export type AttachmentView = {
  page: 'menu' | 'location';
  busy: boolean;
  location?: ChatLocation;
  locationError?: string;
};

const NO_PLACE = 'Не удалось определить геопозицию. Попробуй ещё раз.';

/** Thrown when a chosen file can't be sent, with the reason to show to the person. */
class Unfit extends Error {}

function failureText(source: AttachmentSource, error: unknown): string {
  if (error instanceof Unfit) return error.message;
  return source === 'file'
    ? 'Не удалось прикрепить файл. Попробуй ещё раз.'
    : photoProblem(error, 'Не удалось открыть фото. Попробуй ещё раз.');
}

/** The attachments panel, from opening to closing. Choosing a file takes time, and only the newest request counts. */
export function createAttachmentPanel(services: AttachmentServices, around: () => Surroundings) {
  const view = createWatchedState<AttachmentView>({ page: 'menu', busy: false });
  let generation = 0;
  let leaving = false;

  /** Begins a new request and ends all earlier ones. The returned function tells whether it is still the newest. */
  function renew(): () => boolean {
    const own = ++generation;
    return () => own === generation;
  }

  /** Sends `extras` and closes the panel. Works only once, since its buttons can still be pressed while it closes. */
  function leave({ extras, after }: { extras?: AttachmentExtras; after?: () => void }): void {
    if (leaving) return;
    leaving = true;
    renew();
    if (extras) around().onSend(extras);
    around().close(after);
  }

  /** Lets the person choose a file or a photo. Gives nothing if they have cancelled that. */
  async function choose(source: AttachmentSource, counts: () => boolean) {
    if (source === 'file') {
      const file = await services.pickDocument();
      if (file?.size === 0) throw new Unfit('Файл пустой, отправить нечего.');
      if ((file?.size ?? 0) > LARGEST_FILE) {
        throw new Unfit(`Файл слишком большой. Можно отправить до ${fileSizeLabel(LARGEST_FILE)}.`);
      }
      return file && counts() ? { text: '', file: await services.keepChatFile(file) } : undefined;
    }
    const photo = await services.pickPhoto(source);
    return photo && counts() ? { text: '', imageUri: await services.keepPhoto(photo) } : undefined;
  }

  async function findPlace(counts: () => boolean): Promise<Partial<AttachmentView>> {
    if (!(await services.allowPlace())) {
      return { locationError: 'Разреши доступ к геопозиции в настройках устройства.' };
    }
    const location = counts() ? await services.currentPlace() : undefined;
    return validChatLocation(location) ? { location } : { locationError: NO_PLACE };
  }

  return {
    view,

    /** Closes the panel and then calls `after`, which opens the editor of a note, a wish or a drawing. */
    leaveFor: (after: () => void) => leave({ after }),

    async pick(source: AttachmentSource): Promise<void> {
      if (leaving) return;
      const counts = renew();
      view.change({ busy: true });
      let failure: string;
      try {
        const allowed = source !== 'camera' || (await services.allowCamera());
        if (allowed && counts()) {
          const extras = await choose(source, counts);
          if (counts()) leave({ extras });
          return;
        }
        failure = 'Разреши доступ к камере в настройках телефона.';
      } catch (error) {
        failure = failureText(source, error);
      }
      if (!counts()) return;
      around().toast(failure);
      view.change({ busy: false });
    },

    async locate(): Promise<void> {
      if (leaving) return;
      const counts = renew();
      view.change({ page: 'location', busy: true, location: undefined, locationError: undefined });
      const found = await findPlace(counts).catch(() => ({ locationError: NO_PLACE }));
      if (counts()) view.change({ ...found, busy: false });
    },

    sendLocation(): void {
      const { location } = view.get();
      if (location) leave({ extras: { text: '', location } });
    },

    back(): void {
      renew();
      view.change({ page: 'menu', busy: false });
    },

    /** To be called when the panel has gone: a request that is still under way has no effect any more. */
    abandon(): void {
      renew();
    },
  };
}
