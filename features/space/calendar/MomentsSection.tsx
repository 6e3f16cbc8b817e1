/*
 * Shows one calendar entry in a sheet and lets it be edited in the same sheet. The target from
 * outside selects the entry, which is looked up in the store on each render, so a deletion by the
 * partner is noticed at once. Reading ends with such a deletion, but editing doesn't: `edited`
 * holds its own copy and keeps the sheet open. Closing goes through the sheet's handle, and work
 * that must wait for it, such as a launch, a deletion or a notice, is passed to `dismiss`.
 */
import { useEffect, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { activityInfo } from '@/domain/activities/activityInfo';
import { readablePlan } from '@/domain/activities/adultSubjects';
import { eventScheduleLabel } from '@/domain/calendar/calendarRules';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import type { PlannedActivity, SharedEvent } from '@/domain/records/calendar';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { useCatalogue } from '@/host/state/useCatalogue';
import type { SpaceTarget } from '@/host/tabs/openRequests';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { plannedActivity } from '@/store/calendar/calendarRecords';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { deleting } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { C, GROWTH } from '@/ui/tokens';
import type { EventChoices } from './eventChoices';
import { type EventEditorHandle, SharedEventEditor } from './SharedEventEditor';

type Props = {
  /** A target of the kind "calendar". Its entry is shown for as long as the target is given. */
  openTarget?: SpaceTarget;
  onCloseTarget: () => void;
  /**
   * Runs after the sheet has closed, when the target has already been given up.
   */
  onLaunch: (activity: PlannedActivity) => void;
};

/** The calendar entry that a reminder or a message leads to, first to read and then to change. */
export function MomentsSection({ openTarget, onCloseTarget, onLaunch }: Props) {
  const { state, dispatch, toast } = useApp();
  const tellSent = useSentNotice();
  // The entry as it was when editing began. Null means that the sheet is for reading.
  const [edited, setEdited] = useState<SharedEvent | null>(null);
  /** What was filled in when the editor closed. */
  const left = useRef<EventChoices>(undefined);
  // Handed to the editor when it is opened again, to restore what was filled in. Undefined for a
  // fresh start from the entry.
  const [resumed, setResumed] = useState<EventChoices>();
  const sheet = useRef<SheetCloseHandle>(null);
  // Set while the editor is mounted. Closing asks it first, through `leave`, and goes straight
  // ahead when there is none.
  const editor = useRef<EventEditorHandle>(null);
  const scroll = useRef<ScrollView>(null);
  // Gives undefined for an unknown or absent id and for an entry that the active person may not
  // read. Otherwise `readablePlan` has the last word, with the current permission for adult
  // content.
  const readable = (id?: string) => {
    const event = state.sharedEvents.find((each) => each.id === id);
    if (!event || !canReadEntry(event, state.activePerson)) return undefined;
    return readablePlan(state, event, adultContentAllowed(state));
  };
  // If the partner deletes the entry while it is being read, this turns undefined and `inVain`
  // becomes the target, which closes it with a toast. While it is being edited, `inVain` stays
  // undefined.
  const shown = readable(openTarget?.id);

  // For an entry that is gone, no sheet opens that could call `onCloseTarget`. So `giveUp` calls it.
  const inVain = openTarget && !shown && !edited ? openTarget : undefined;
  const giveUp = useLatest(() => {
    onCloseTarget();
    // A target without an id names no entry that could be missing, so it is closed silently.
    if (openTarget?.id) toast('Этого напоминания больше нет.');
  });
  // Depends on the target object, not on its id: a new request for the same missing entry is
  // answered again.
  useEffect(() => {
    if (inVain) giveUp();
  }, [inVain, giveUp]);

  // The event comes as an argument, since `onClose` has reset `edited` by the time the sheet is
  // gone.
  const goOn = useLatest((event: SharedEvent) => {
    // If the partner has deleted the entry, the editor stays closed: `leftWords` has saved the typed words as a note.
    if (!readable(event.id)) return;
    // This alone makes the sheet visible again; the target isn't needed for it.
    setEdited(event);
    setResumed(left.current);
  });

  // The current version of the entry being edited. Once it is deleted, the editor falls back on
  // the copy in `edited`, and the title changes from changing to adding.
  const stored = readable(edited?.id);
  const existing = stored !== undefined;
  const editorTitle = existing ? 'Изменить напоминание' : 'Добавить напоминание';
  // The toast waits until the sheet has closed.
  const finish = (notice: string) => sheet.current?.dismiss(() => toast(notice));
  return (
    <Sheet
      full
      visible={Boolean(shown || edited)}
      title={edited ? editorTitle : 'Напоминание'}
      closeHandle={sheet}
      scrollRef={scroll}
      beforeClose={(proceed) => (editor.current ? editor.current.leave(proceed) : proceed())}
      onClose={() => {
        // Read before the editor goes: resetting `edited` unmounts it. After mere reading there is
        // no editor, and this clears what an earlier one left.
        left.current = editor.current?.choices;
        setEdited(null);
        setResumed(undefined);
        onCloseTarget();
      }}
      onReturn={edited ? () => goOn(edited) : undefined}
    >
      {edited ? (
        <SharedEventEditor
          key={edited.id}
          handle={editor}
          scroll={scroll}
          compact
          resumed={resumed}
          initial={stored ?? edited}
          existing={existing}
          onSave={(event, edit) => {
            // Stored while the sheet is still open; just the notice waits for the closing.
            dispatch({ type: 'EVENT_SAVE', event, edit });
            finish('Напоминание сохранено.');
          }}
          onDelete={() =>
            // Deletes only once the sheet has closed. Otherwise it would show «Добавить напоминание» while closing.
            sheet.current?.dismiss(() => {
              // `edited` is the value from the render in which the button was pressed, so its id
              // is still there although `onClose` has reset the state. The same action object is
              // dispatched and then used to follow its fate.
              const deletion = { type: 'EVENT_DELETE', id: edited.id } as const;
              dispatch(deletion);
              tellSent(deleting(deletion), 'Событие убрано из календаря.');
            })
          }
          onReminderSave={() => finish('Напоминание сохранено.')}
          onGone={() => finish('Этого напоминания больше нет.')}
        />
      ) : (
        shown && (
          <Entry
            event={shown}
            onEdit={() => setEdited(shown)}
            onLaunch={(activity) => sheet.current?.dismiss(() => onLaunch(activity))}
          />
        )
      )}
    </Sheet>
  );
}

/**
 * The reading view. It changes nothing itself: both buttons report to the section, which switches
 * to the editor or closes the sheet before launching.
 */
function Entry({
  event,
  onEdit,
  onLaunch,
}: { event: SharedEvent; onEdit: () => void } & Pick<Props, 'onLaunch'>) {
  const catalogue = useCatalogue();
  const now = useNow();
  // An entry without an activity shows just the edit button. An activity without a title takes its
  // name from the catalogue.
  const activity = plannedActivity(event);
  return (
    <View style={styles.entry}>
      <Txt
        role="heading"
        size={30}
        weight="serif"
        maxFontSizeMultiplier={GROWTH.heading}
        style={styles.title}
      >
        {event.title}
      </Txt>
      <Txt size={16} weight="medium" color={C.sageDark}>
        {eventScheduleLabel(event, now)}
      </Txt>
      {event.note ? (
        <Txt size={16} selectable>
          {event.note}
        </Txt>
      ) : null}
      <View style={styles.actions}>
        {activity && (
          <Button
            title={activity.title || catalogue.read(() => activityInfo(activity.id).title)}
            variant="secondary"
            icon="arrow-right"
            onPress={() => onLaunch(activity)}
          />
        )}
        <Button title="Изменить" variant="secondary" icon="edit-2" onPress={onEdit} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  entry: { gap: 12, paddingTop: 12 },
  title: { lineHeight: 38 },
  actions: { gap: 10, marginTop: 16 },
});
