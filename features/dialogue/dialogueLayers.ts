import type { View } from 'react-native';
import { skippedAnswer } from '@/domain/activities/answers';
import { questionDialogueView } from '@/domain/activities/questionSteps';
import { createWatchedState } from '@/domain/base/watchedState';
import { cardKind } from '@/domain/dialogue/cardKind';
import type { ChatFile, ChatMessage } from '@/domain/records/dialogue';
import type { MoodValue } from '@/domain/records/moods';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import { measurePhotoOrigin } from '@/media/viewer/measurePhotoOrigin';
import type { PhotoOrigin } from '@/media/viewer/photoGeometry';
import { sharedNoteSnapshot } from '@/store/notes/sharedNotes';
import { locationURL } from './composer/attachmentRules';
import type { MessageRoutes, ShellRoutes } from './messages/messageRoutes';
import { isAboutMood } from './messages/messageSides';

/**
 * What is open over the dialogue. A menu or a photo is named by the id of its message, so it closes by itself when that
 * message is deleted. A wish or a note stays open: it exists without its message, and the person may be editing it.
 */
export type LayersView = {
  menu?: string;
  /** The message on which a finger is down. */
  touched?: string;
  attachments?: boolean;
  drawing?: boolean;
  pairing?: boolean;
  partnerMood?: boolean;
  mood?: { seed?: MoodValue };
  newEntry?: { kind: 'note'; value: Note } | { kind: 'wish'; value: Wish };
  wish?: ChatMessage;
  note?: ChatMessage;
  photo?: { id: string; origin?: PhotoOrigin };
};

export type LayerSurroundings = ShellRoutes &
  Pick<MessageRoutes, 'replyTo' | 'jumpTo'> & {
    state: PairState;
    active: boolean;
    hasPartner: boolean;
    toast(text: string): void;
  };

export type LayerServices = {
  dismissKeyboard(): void;
  haptic(): void;
  openChatFile(file: ChatFile): Promise<unknown>;
  openLink(address: string): Promise<unknown>;
};

export type DialogueLayers = ReturnType<typeof createDialogueLayers>;
export type ShownLayers = ReturnType<typeof shownLayers>;

/** In milliseconds. After an answer, the sheet has this time to close before the dialogue scrolls to the question. */
const ANSWER_RETURN = 180;

/** The sheets, viewers and editors of the dialogue, and the ways from a pressed message to them. */
export function createDialogueLayers(around: () => LayerSurroundings, services: LayerServices) {
  const view = createWatchedState<LayersView>({});
  const photoViews = new Map<string, View>();
  /** The question that the person has opened to answer it. It is `covered` while its sheet lies over the dialogue. */
  let answerReturn: { id: string; sessionId: string; stepId: string; covered?: boolean } | undefined;
  let returning: ReturnType<typeof setTimeout> | undefined;

  function show(layer: LayersView): void {
    services.dismissKeyboard();
    view.change(layer);
  }

  const close = (layer: keyof LayersView) => view.change({ [layer]: undefined });

  const messageRoutes: MessageRoutes = {
    onOpenEvent: (message) => around().onOpenEvent(message),
    onTask: (day) => around().onTask(day),
    onGame: (id) => around().onGame(id),
    onDate: (id) => around().onDate(id),
    jumpTo: (id) => around().jumpTo(id),
    chooseMood: (seed) => show({ mood: { seed } }),
    openSharedNote: (note) => show({ note }),
    invitePair: () => show({ pairing: true }),
    moodRoutes: {
      onOpenMaterial(material) {
        close('partnerMood');
        around().onOpenMaterial(material);
      },
    },

    openMenu({ id }) {
      services.haptic();
      show({ menu: id });
    },

    replyTo(message) {
      close('menu');
      services.haptic();
      around().replyTo(message);
    },

    open(message) {
      const { state, hasPartner, onTask, onOpenEvent } = around();
      const question = questionDialogueView(state, message);
      if (question?.kind === 'question' && question.requiresAnswer) {
        answerReturn = { id: message.id, sessionId: question.sessionId, stepId: question.stepId };
      }
      const kind = cardKind(message);
      if (message.sharedWish) show({ wish: message });
      else if (message.sharedNote || kind === 'note') messageRoutes.openSharedNote(message);
      else if (kind === 'step' && !message.scenarioReveal && !hasPartner) messageRoutes.invitePair();
      else if (isAboutMood(message)) messageRoutes.chooseMood();
      else if (message.dailyTaskId) onTask(message.dailyTaskId);
      else onOpenEvent(message.forwardedFrom?.from === 'system' ? { ...message, from: 'system' } : message);
    },

    async openPhoto({ id }) {
      const origin = await measurePhotoOrigin(photoViews.get(id), 12);
      if (around().active) show({ photo: { id, origin } });
    },

    async openAttachment({ file, location }) {
      const map = locationURL(location);
      try {
        if (file) await services.openChatFile(file);
        else if (map) await services.openLink(map);
      } catch {
        around().toast(
          file ? 'Не удалось открыть файл. Попробуй ещё раз.' : 'Не удалось открыть карту. Попробуй ещё раз.',
        );
      }
    },

    touch(id, active) {
      if (active || view.get().touched === id) view.change({ touched: active ? id : undefined });
    },

    showPhotoIn(id, photoView) {
      if (photoView) photoViews.set(id, photoView);
      else photoViews.delete(id);
    },
  };

  return {
    view,
    messageRoutes,
    show,
    close,

    /**
     * To be called when something covers the dialogue, and when it is uncovered again. If the person has answered a
     * question in between, the dialogue scrolls back to it.
     */
    coverChanged(uncovered: boolean): void {
      clearTimeout(returning);
      if (!answerReturn) return;
      const { id, sessionId, stepId, covered } = answerReturn;
      if (!uncovered) answerReturn.covered = true;
      if (!uncovered || !covered) return;
      answerReturn = undefined;
      const { scenarioSessions, activePerson } = around().state;
      const answer = scenarioSessions.find((each) => each.id === sessionId)?.answers[stepId]?.[activePerson];
      if (answer && answer !== skippedAnswer) returning = setTimeout(messageRoutes.jumpTo, ANSWER_RETURN, id);
    },

    leave(): void {
      clearTimeout(returning);
      answerReturn = undefined;
      view.change({ newEntry: undefined, note: undefined, photo: undefined, touched: undefined });
    },
  };
}

/** The open layers with the messages that they show. Without its message, a menu or a photo doesn't show. */
export function shownLayers(
  view: LayersView,
  state: PairState,
  visible: readonly ChatMessage[],
  active: boolean,
) {
  const find = (wanted?: string) =>
    wanted === undefined ? undefined : visible.find(({ id }) => id === wanted);
  const menuMessage = active ? find(view.menu) : undefined;
  const photoMessage = active ? find(view.photo?.id) : undefined;
  const sharedWish = active ? view.wish?.sharedWish : undefined;
  const noteMessage = active ? view.note : undefined;
  const ownNote =
    noteMessage?.eventKind === 'note' && state.notes.find(({ id }) => id === noteMessage.targetId);
  const sharedNote = noteMessage?.sharedNote ?? (ownNote ? sharedNoteSnapshot(ownNote) : undefined);
  const sheet =
    view.attachments || view.drawing || view.pairing || view.partnerMood || view.mood || view.newEntry;
  const overlayFree = !(sheet || menuMessage || photoMessage || sharedWish || sharedNote);
  return { ...view, menuMessage, photoMessage, sharedWish, sharedNote, overlayFree };
}
