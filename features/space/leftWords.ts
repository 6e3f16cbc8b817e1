import { isPermanent, type OutboxItem } from '@/cloud/outbox/outboxItems';
import { isInOwnWords } from '@/domain/activities/answers';
import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import { sessionDraftKey } from '@/domain/recommendation/questionPool';
import type { Note, NoteNode } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { readDeviceJson, whenRead } from '@/host/device/deviceValues';
import { otherWindows } from '@/platform/storage/openWindows';
import { uid } from '@/store/newIds';
import { documentNote } from '@/store/notes/noteDocument';
import { normalizeNote } from '@/store/notes/noteOperations';
import { PLAIN_NOTE_COLOR } from '@/store/notes/restoreNotes';
import { arrivedIn, KEPT_ANSWER, type SubmissionTarget } from '@/store/sessions/arrivedAnswer';
import type { DeviceValues } from '@/store/storeContext';
import { eventDraftKey, restoreEventChoices } from './calendar/eventChoices';
import { answerKey, readCaptureDraft, wishCaptureKey } from './moments/captureDraft';
import { leftNote, noteDraftKey } from './notes/drafts/noteDraft';
import { leftWish, wishDraftKey } from './wishes/wishDraft';

/**
 * Drafts that no screen leads to any more become private notes, such as changes to a note, a wish or a date that the
 * partner has deleted. An editor that is still open takes care of its words itself.
 */

export type Records = Pick<
  PairState,
  'activePerson' | 'notes' | 'wishes' | 'sharedEvents' | 'savedMoments' | 'scenarioSessions'
>;

const held = new Set<string>();

/** Marks a draft as open in an editor until the returned function is called. The browser's other windows see it too. */
export function holdDraft(key: string): () => void {
  held.add(key);
  let letGo = () => {};
  const closed = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void otherWindows?.alone(key, () => closed);
  return () => {
    held.delete(key);
    letGo();
  };
}

const isHeld = async (key: string) => held.has(key) || Boolean(await otherWindows?.isBusy(key));

type Words = { title: string; texts: (string | undefined)[]; photos?: string[] };

export function noteOf({ title, texts, photos = [] }: Words): Note {
  const lines = texts.flatMap((text) => text?.trim().split('\n') ?? []);
  const nodes: NoteNode[] = [
    ...lines.map((text) => ({ id: uid(), type: 'paragraph' as const, runs: [{ text }] })),
    ...photos.map((uri) => ({ id: uid(), type: 'image' as const, uri, caption: '' })),
  ];
  const blank: Note = { id: uid(), title: '', text: '', color: PLAIN_NOTE_COLOR, visibility: 'private' };
  return normalizeNote(documentNote(blank, { title, nodes }));
}

/** A note made of words that somebody had typed and not saved, and the notice that tells them so. */
type Left = { note: Note; notice: string };

/**
 * Makes notes of the drafts whose records are in `before` and no longer in `now`, and removes those drafts. If the
 * browser has several windows open, only one of them gets the notes.
 */
export async function leftWords(...gone: Parameters<typeof takeWords>): Promise<Left[]> {
  const take = () => takeWords(...gone);
  return otherWindows ? otherWindows.alone('left-words', take) : take();
}

async function takeWords(
  deviceValues: DeviceValues,
  before: Records,
  now: Records,
  outbox: () => readonly OutboxItem[],
): Promise<Left[]> {
  const found: Left[] = [];
  async function take<Entry extends { id: string }>(
    [old, left]: [readonly Entry[], readonly Entry[]],
    keyOf: (id: string) => string,
    read: (text: string, gone: Entry) => Note | undefined,
    noticeOf = ({ title }: Note) =>
      `Записи «${title}» больше нет. Твоя версия сохранена в заметках: её видишь только ты.`,
  ) {
    const ids = new Set(left.map(({ id }) => id));
    for (const gone of old) {
      const key = keyOf(gone.id);
      if (ids.has(gone.id) || (await isHeld(key))) continue;
      await whenRead(deviceValues, key);
      const text = deviceValues.get(key);
      const note = text ? read(text, gone) : undefined;
      if (note) found.push({ note, notice: noticeOf(note) });
      if (text) deviceValues.set(key, null);
    }
  }
  const readable = ({ notes, activePerson }: Records) =>
    notes.filter((note) => canReadEntry(note, activePerson));
  await take([readable(before), readable(now)], (id) => noteDraftKey(id, true), leftNote);
  await take(
    [before.wishes, now.wishes],
    (id) => wishDraftKey(id, true),
    (text, gone) => {
      const wish = leftWish(text, gone);
      const photos = wish?.imageUri && wish.imageUri !== gone.imageUri ? [wish.imageUri] : [];
      return wish && noteOf({ title: wish.title, texts: [wish.description, wish.link], photos });
    },
  );
  const answerTo = (text: string, { title, question }: { title?: string; question?: string }) => {
    const draft = readCaptureDraft(text);
    const photos = draft?.photos.map(({ uri }) => uri);
    return draft && noteOf({ title: question ?? title ?? '', texts: [draft.text], photos });
  };
  await take([before.wishes, now.wishes], wishCaptureKey, answerTo);
  await take([before.savedMoments, now.savedMoments], answerKey, answerTo);
  await take([before.sharedEvents, now.sharedEvents], eventDraftKey, (text, gone) => {
    const { title, note } = restoreEventChoices(readDeviceJson(text), true, '');
    if (title === undefined && note === undefined) return undefined;
    return noteOf({ title: title ?? gone.title, texts: [note ?? gone.note] });
  });
  await take(
    [openSteps(before), openSteps(now)],
    (id) => `draft:${id}`,
    (text, { card, sessionId }) => {
      const session = now.scenarioSessions.find(({ id }) => id === sessionId);
      const given = { sessionId, cardId: card.id, person: now.activePerson, answer: text.trim() };
      // No note is needed if the pair has this answer, even in another session about the same question, or if the
      // outbox is still sending it.
      const isSeenTo = arrivedIn(now, given) || outbox().some(gives(given));
      const isGivenUp = session?.skippedSteps?.[card.id]?.includes(now.activePerson);
      if (isSeenTo || isGivenUp || !isInOwnWords(card, text)) return undefined;
      return noteOf({ title: card.prompt, texts: [text] });
    },
    () => KEPT_ANSWER,
  );
  return found;
}

const gives =
  ({ sessionId, cardId, answer }: SubmissionTarget) =>
  ({ action, error }: OutboxItem) =>
    action.type === 'SCENARIO_ANSWER' &&
    action.id === sessionId &&
    action.cardId === cardId &&
    action.answer === answer &&
    !isPermanent(error);

/** The steps in which an answer can still be given or changed. */
function openSteps({ scenarioSessions }: Records) {
  return scenarioSessions.flatMap((session) => {
    const card = session.cards[session.index];
    const isOpen = card && !session.endedAt && !scenarioStepRevealed(session, card.id);
    return isOpen ? [{ id: sessionDraftKey(session.id, card.id), sessionId: session.id, card }] : [];
  });
}
