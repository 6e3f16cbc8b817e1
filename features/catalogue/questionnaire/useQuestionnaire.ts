/*
 * Holds the state of the questionnaire form for the active person. The current question and the
 * answers are not React state: each render reads them from the draft text on the device, and each
 * change writes the whole draft back. After the last question the answers are dispatched under a
 * new revision. That revision is then looked for in the sync state until the save has settled,
 * which clears the draft and ends editing.
 */
import { useEffect, useRef, useState } from 'react';
import {
  cleanMyNuancesAnswers,
  emptyMyNuancesAnswers,
  type MyNuancesDraft,
  myNuancesAnswered,
  myNuancesDraftKey,
  myNuancesQuestions,
  readMyNuancesDraft,
} from '@/domain/questionnaire/questionnaire';
import type { MyNuancesAnswer } from '@/domain/records/preferences';
import { keyboard } from '@/platform/input/keyboard';
import { usePlace } from '@/platform/views/coveringWindows';
import { uid } from '@/store/newIds';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { fateOf } from '@/ui/sync/fate';
import { useSync } from '@/ui/sync/syncContext';

export type Questionnaire = ReturnType<typeof useQuestionnaire>;

/** For filling in the questionnaire. The draft holds all that is on the screen, so the sheet can close at any time. */
export function useQuestionnaire() {
  const { state, deviceValues, dispatch, toast } = useApp();
  const sync = useSync();
  const { confirmedState, items, retry } = sync;
  const person = state.activePerson;
  const own = state.personalNuances[person];
  const confirmedRevision = confirmedState.personalNuances[person]?.revision;
  const draftText = useDeviceValue(deviceValues, myNuancesDraftKey);
  const { index, answers } = readMyNuancesDraft(draftText, own);
  const answer = answers[index] as MyNuancesAnswer;

  const [editing, setEditing] = usePlace('questionnaire open', !own);
  const [savingRevision, setSavingRevision] = useState<string>();
  // A ref, because two quick taps can both come before the render in which `saving` is true. The
  // second tap then finds the lock set and dispatches nothing.
  const saveLock = useRef(false);
  const saving = savingRevision !== undefined;

  const saves = items.flatMap(({ action, localSaved }) =>
    action.type === 'MY_NUANCES_SAVE' && action.person === person
      ? { revision: action.revision, localSaved }
      : [],
  );
  const queued = saves.length > 0;

  const fate =
    saving &&
    fateOf(
      {
        isIn: (action) => action.type === 'MY_NUANCES_SAVE' && action.revision === savingRevision,
        isConfirmed: ({ personalNuances }) => personalNuances[person]?.revision === savingRevision,
      },
      sync,
    );
  // The answers count as saved once they are stored on the device, since there may be no connection. "overtaken" means
  // that the person has since saved different answers on another phone.
  const settled =
    fate === 'saved' ||
    fate === 'overtaken' ||
    saves.some(({ revision, localSaved }) => localSaved && revision === savingRevision);
  // Resetting `savingRevision` turns `settled` false again, so the toast shows once per save.
  // Until then the lock and the draft stay as they are, also after a refusal.
  useEffect(() => {
    if (!settled) return;
    saveLock.current = false;
    setSavingRevision(undefined);
    setEditing(false);
    deviceValues.set(myNuancesDraftKey, null);
    toast('Твои тонкости сохранены на устройстве');
  }, [settled, deviceValues, toast, setEditing]);

  // The draft holds nothing but the saved answers.
  const stale =
    !editing &&
    !queued &&
    Boolean(draftText) &&
    own !== undefined &&
    own.revision === confirmedRevision &&
    JSON.stringify(cleanMyNuancesAnswers(answers)) === JSON.stringify(own.answers);
  useEffect(() => {
    if (stale) deviceValues.set(myNuancesDraftKey, null);
  }, [stale, deviceValues]);

  const write = (draft: MyNuancesDraft) => {
    // `before` is taken anew with each write: the answers saved at that moment, or empty ones.
    // During a save nothing is written, so the draft can't drift from what was sent.
    const before = own?.answers ?? emptyMyNuancesAnswers();
    if (!saving) deviceValues.set(myNuancesDraftKey, JSON.stringify({ ...draft, before }));
  };
  const goTo = (place: number) => write({ answers, index: place });

  return {
    own,
    index,
    answers,
    answer,
    hasDraft: Boolean(draftText),
    editing,
    saving,
    saveError: fate === 'refused',
    queued,
    goTo,

    update: (changed: MyNuancesAnswer) =>
      write({ answers: answers.map((old, place) => (place === index ? changed : old)), index }),

    advance: () => {
      if (saving || !myNuancesAnswered(answer)) return;
      keyboard.dismiss();
      // With three questions, indexes 0 and 1 lead onward and index 2 goes on to the save.
      if (index < myNuancesQuestions.length - 1) return goTo(index + 1);
      const cleaned = cleanMyNuancesAnswers(answers);
      if (!cleaned || saveLock.current) return;
      saveLock.current = true;
      const revision = uid();
      setSavingRevision(revision);
      dispatch({ type: 'MY_NUANCES_SAVE', person, revision, answers: cleaned, before: own?.answers });
    },

    edit: () => {
      // This stores a draft equal to the saved answers. It would count as stale at once if
      // `editing` didn't become true in the same handler.
      goTo(0);
      setEditing(true);
    },

    // An error needs no handling here: `saveError` stays true as long as the answers are refused.
    retry: () => void retry(({ type }) => type === 'MY_NUANCES_SAVE').catch(() => {}),
  };
}
