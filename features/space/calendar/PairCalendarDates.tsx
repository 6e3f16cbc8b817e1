import { useRef } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { eventDayLabel } from '@/domain/calendar/calendarRules';
import { memberName, otherPerson, persons } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { SectionTitle } from '@/ui/kit/SectionTitle';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { deleting, doing } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { C } from '@/ui/tokens';
import { type EventEditorHandle, SharedEventEditor } from './SharedEventEditor';

type PairDate = { key: NonNullable<SharedEvent['profileKey']>; title: string; event?: SharedEvent };

function pairDates(state: PairState, partnerConnected: boolean): PairDate[] {
  const birthdays = (partnerConnected ? persons : [state.activePerson]).map(
    (person): PairDate => ({
      key: `birthday:${person}`,
      title: `День рождения · ${memberName(state, person)}`,
    }),
  );
  // The partner's birthday shows only once the partner has added it, since this person can't.
  const partnersOwn = `birthday:${otherPerson(state.activePerson)}`;
  return [...birthdays, { key: 'anniversary', title: 'Годовщина' } as const]
    .map((date) => ({ ...date, event: state.sharedEvents.find(({ profileKey }) => profileKey === date.key) }))
    .filter(({ key, event }) => (event ? canReadEntry(event, state.activePerson) : key !== partnersOwn));
}

function newOccasion({ key, title }: PairDate, togetherSince: PairState['togetherSince']): SharedEvent {
  return {
    id: `pair-date:${key}`,
    title,
    date: '',
    isoDate: (key === 'anniversary' && togetherSince) || '',
    kind: 'occasion',
    profileKey: key,
    recurrence: 'yearly',
    reminder: false,
  };
}

/** The two birthdays and the anniversary, for the profile. */
export function PairCalendarDates({ partnerConnected }: { partnerConnected: boolean }) {
  const { activePerson } = useApp().state;
  return <Dates key={activePerson} partnerConnected={partnerConnected} />;
}

function Dates({ partnerConnected }: { partnerConnected: boolean }) {
  const { state, dispatch, toast } = useApp();
  const tellSent = useSentNotice();
  const [edited, setEdited] = usePlace<SharedEvent | null>('date of the pair', null);
  const stored = state.sharedEvents.find(({ id }) => id === edited?.id);
  const sheet = useRef<SheetCloseHandle>(null);
  const editor = useRef<EventEditorHandle>(null);
  const scroll = useRef<ScrollView>(null);
  // The notice comes once the sheet has closed. If it appeared on the sheet, it would disappear with it.
  const finish = (notice: string) => sheet.current?.dismiss(() => toast(notice));
  return (
    <View>
      <SectionTitle title="Ваши даты" />
      <Card>
        {pairDates(state, partnerConnected).map((date, index) => (
          <DateRow
            key={date.key}
            date={date}
            ruled={index > 0}
            onPress={() => setEdited(date.event ?? newOccasion(date, state.togetherSince))}
          />
        ))}
      </Card>
      {edited && (
        <Sheet
          visible
          full
          title="Важная дата"
          closeHandle={sheet}
          scrollRef={scroll}
          beforeClose={(proceed) => editor.current?.leave(proceed)}
          onClose={() => setEdited(null)}
        >
          <SharedEventEditor
            key={edited.id}
            handle={editor}
            scroll={scroll}
            initial={stored ?? edited}
            existing={stored !== undefined}
            onSave={(event, edit) => {
              dispatch({ type: 'EVENT_SAVE', event, edit });
              const saving = doing((action) => action.type === 'EVENT_SAVE' && action.event.id === event.id);
              sheet.current?.dismiss(() => tellSent(saving, 'Дата сохранена.'));
            }}
            onDelete={() =>
              // Deletes only once the sheet has closed. Otherwise it would say «Этой даты больше нет» while closing.
              sheet.current?.dismiss(() => {
                const deletion = { type: 'EVENT_DELETE', id: edited.id } as const;
                dispatch(deletion);
                tellSent(deleting(deletion), 'Дата убрана из календаря.');
              })
            }
            onReminderSave={() => finish('Напоминание сохранено.')}
            onGone={() => finish('Этой даты больше нет.')}
          />
        </Sheet>
      )}
    </View>
  );
}

function DateRow({ date, ruled, onPress }: { date: PairDate; ruled: boolean; onPress: () => void }) {
  const { key, title, event } = date;
  return (
    <MotionPressable role="button" onPress={onPress} style={[styles.row, ruled && styles.ruled]}>
      <Icon name={key === 'anniversary' ? 'heart' : 'gift'} color={C.sageDark} />
      <View style={styles.texts}>
        <Txt size={15} weight="medium">
          {title}
        </Txt>
        {event && (
          <Txt size={13} color={C.muted}>
            {eventDayLabel(event)}
          </Txt>
        )}
      </View>
      <Icon name={event ? 'chevron-right' : 'plus'} size={18} color={C.muted} />
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 64,
    marginHorizontal: 16,
    paddingVertical: 10,
  },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: C.line },
  texts: { flex: 1 },
});
