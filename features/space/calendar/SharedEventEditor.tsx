import {
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import { useGenderText } from '@/cloud/account/useGenderText';
import { type Edit, isIdleEdit } from '@/domain/base/edits';
import { dayStamp } from '@/domain/base/localTime';
import { comingDay, parseCalendarDate, repeats } from '@/domain/calendar/calendarRules';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import { KeepSheet } from '@/features/space/KeepSheet';
import { holdDraft } from '@/features/space/leftWords';
import { LinkPreviews } from '@/features/space/links/LinkPreviews';
import { useKeptChoices } from '@/host/device/useKeptChoices';
import { useNow } from '@/platform/running/useNow';
import { newPlanId } from '@/store/calendar/calendarRecords';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { areaStyle, GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import type { Dismiss } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { ActivityPicker } from './ActivityPicker';
import {
  type EventChoices,
  eventDraftKey,
  restoreEventChoices,
  withChoices,
  withWordsBefore,
  writing,
} from './eventChoices';
import { eventEdit, finishEvent, liesAhead, reminderProblem, startEventForm } from './eventForm';
import type { ActivityCategory } from './linkableActivities';
import { OccasionDateFields } from './OccasionDateFields';
import { dateParts } from './occasionDate';
import { PlanDateFields } from './PlanDateFields';
import { ReminderSettings } from './ReminderSettings';

/** What the sheet around the editor needs: `leave` for its `beforeClose`, and what has been filled in. */
export type EventEditorHandle = { leave: (proceed: Dismiss) => void; choices: EventChoices };

type Props = {
  /**
   * The entry as the pair has it now. What this person hasn't changed in the form follows the partner's changes.
   * If the editor may go on to another entry, its `key` has to be the entry's id. Otherwise the form would keep what
   * was filled in for the first one.
   */
  initial: SharedEvent;
  /** False for a new entry. It also becomes false when the partner deletes the entry while the editor is open. */
  existing?: boolean;
  /** What was filled in earlier, if a notice had led the person away from the editor and it opens again now. */
  resumed?: EventChoices;
  /** Has to store the entry. The editor itself stores this person's reminder right after. */
  onSave: (event: SharedEvent, edit?: Edit) => void;
  onDelete?: () => void;
  /** Shows the fields for an activity and for a note only if the entry already has them. */
  compact?: boolean;
  /** The plan is for the activity in `initial` and has its title. Neither can be changed here. */
  fixedActivity?: boolean;
  /** Called instead of `onSave` for the partner's birthday, where this person can only set their own reminder. */
  onReminderSave?: () => void;
  /**
   * Called instead of `onSave` and `onReminderSave` if the partner has deleted the entry, and this person has changed
   * nothing in it.
   */
  onGone?: () => void;
  handle?: Ref<EventEditorHandle>;
  /** The scroll view around the editor. It scrolls to the question that asks before the entry is deleted. */
  scroll?: RefObject<ScrollView | null>;
};

/** The one form for plans and occasions. Until "Сохранить", what is filled in stays on this device. */
export function SharedEventEditor(props: Props) {
  const {
    initial,
    existing = false,
    resumed,
    compact = false,
    fixedActivity = false,
    onSave,
    onDelete,
    onReminderSave,
    onGone,
    handle,
    scroll,
  } = props;
  const { state, dispatch, toast } = useApp();
  const hasPartner = useHasPartner();
  // Whether the pair had this entry when the editor opened. The partner may delete it while the editor is open.
  const [existed] = useState(existing);
  const [known] = useState(state);
  const gone = existed && !existing;
  // When the partner deletes the entry, this person's reminder goes too. This person may save the entry again, so the
  // form then takes the reminder from `known`.
  const start = startEventForm(gone ? known : state, initial, existed);
  const [openedOn] = useState(() => dayStamp());
  const [picking, setPicking] = useState(false);
  const [category, setCategory] = useState<ActivityCategory>('Задания');
  // A new entry can get another id each time the editor opens, so the key of its draft doesn't contain the id.
  const key = existed ? initial.id : `new:${initial.profileKey ?? initial.activity?.id ?? ''}`;
  const { choices, choose, forget } = useKeptChoices(
    eventDraftKey(key),
    (kept) => restoreEventChoices(kept, existed, openedOn),
    resumed,
  );
  useEffect(() => holdDraft(eventDraftKey(key)), [key]);

  const write = (words: Parameters<typeof writing>[0]) => choose(writing(words, initial, choices));

  const now = useNow();
  const form = withChoices(start, choices, now);
  const { event, dateInput, lead } = form;
  const shownDay = comingDay({ ...event, isoDate: dateInput }, now);
  const fixed = fixedActivity ? initial.activity : undefined;
  const title = fixed?.title ?? event.title;
  const readOnly = event.profileKey === `birthday:${otherPerson(state.activePerson)}`;
  const wholePlan = !compact && event.kind === 'plan';
  const tooEarly = liesAhead(form, dayStamp(now));
  const inVain = reminderProblem(form, state.reminders, now);
  const ready = Boolean(title.trim() && parseCalendarDate(dateInput)) && !tooEarly;

  // If the partner has deleted the entry, closing the editor would lose this person's changes. So it asks first.
  const [leaving, setLeaving] = useState<{ proceed: Dismiss }>();
  const isChanged = !readOnly && Object.keys(choices).some((name) => name !== 'lead');
  useImperativeHandle(handle, () => ({
    choices,
    leave(proceed) {
      if (!gone || !isChanged) return proceed();
      setPicking(false);
      setLeaving({ proceed });
    },
  }));

  const submit = () => {
    const result = finishEvent({ ...form, event: { ...event, title } }, dayStamp());
    if ('missing' in result) return toast(result.missing);
    forget();
    const changes = existed ? eventEdit(withWordsBefore(initial, choices), result.event) : undefined;
    if (gone && (readOnly || isIdleEdit(changes))) return onGone?.();
    const id = fixed && !existed ? newPlanId(known, result.event) : event.id;
    if (!readOnly) onSave({ ...result.event, id }, changes);
    dispatch({
      type: 'CALENDAR_REMINDER',
      id,
      enabled: lead !== 'off',
      ...(typeof lead === 'number' && { leadMinutes: lead }),
    });
    if (readOnly) onReminderSave?.();
  };

  if (picking) {
    return (
      <ActivityPicker
        adultAllowed={adultActivityAllowed(state)}
        category={category}
        onCategory={setCategory}
        onBack={() => setPicking(false)}
        onChoose={(activity) => {
          choose({ activity });
          if (!event.title) write({ title: activity.title });
          setPicking(false);
        }}
      />
    );
  }
  return (
    <View style={styles.form}>
      {gone && (
        <Txt role="alert" size={13} color={C.muted}>
          Этой даты больше нет в календаре. Если что-то изменить и сохранить, она появится снова.
        </Txt>
      )}
      {readOnly ? (
        <View>
          <Txt size={22} weight="serif">
            {title}
          </Txt>
          <Txt color={C.muted}>Дату рождения меняет сам партнёр</Txt>
        </View>
      ) : fixed ? (
        <Card style={styles.card}>
          <Txt size={19} weight="serif">
            {title}
          </Txt>
        </Card>
      ) : (
        <GlassInput
          aria-label="Название"
          placeholder="Название"
          maxLength={90}
          value={title}
          onChangeText={(text) => write({ title: text })}
          style={inputStyle}
        />
      )}

      {event.kind === 'occasion' ? (
        <>
          <OccasionDateFields
            parts={choices.parts ?? dateParts(start.dateInput)}
            birthday={event.profileKey?.startsWith('birthday:')}
            disabled={readOnly}
            onChange={(parts) => choose({ parts })}
          />
          {tooEarly && (
            <Txt role="alert" size={13} color={C.muted}>
              Этот день ещё не наступил.
            </Txt>
          )}
          <Txt role="heading" size={15} weight="semi" style={styles.apart}>
            Добавьте напоминание в календарь
          </Txt>
        </>
      ) : (
        <PlanDateFields
          dateInput={shownDay}
          time={event.time}
          onDate={(day) => choose({ day })}
          onTime={(time = '') => choose({ time })}
        />
      )}
      <ReminderSettings
        form={form}
        onRecurrence={(recurrence) => choose({ recurrence })}
        onLead={(chosen) => choose({ lead: chosen })}
      />
      {inVain && (
        <Txt aria-live="polite" size={13} color={C.muted}>
          {inVain}
        </Txt>
      )}

      {!fixed && (wholePlan || event.activity) && (
        <Card onPress={() => setPicking(true)}>
          <Row style={styles.card}>
            <Icon name="link" size={18} color={C.sageDark} />
            <Txt color={event.activity ? C.ink : C.muted} style={styles.linked}>
              {event.activity?.title || 'Связать активность · необязательно'}
            </Txt>
          </Row>
        </Card>
      )}
      {!fixed && event.activity && (
        <Button
          title="Убрать связь с активностью"
          variant="ghost"
          compact
          onPress={() => choose({ activity: null })}
        />
      )}
      {!fixed && (wholePlan || Boolean(initial.note)) && (
        <>
          <GlassInput
            aria-label="Примечание"
            placeholder="Примечание"
            multiline
            value={event.note ?? ''}
            onChangeText={(note) => write({ note })}
            style={areaStyle}
          />
          <LinkPreviews text={event.note ?? ''} />
        </>
      )}

      <ActivityActions>
        <Button title="Сохранить" prominent disabled={!ready} onPress={submit} style={styles.apart} />
      </ActivityActions>
      {existing && !readOnly && onDelete && (
        <Removal
          occasion={initial.kind === 'occasion'}
          repeats={repeats(initial)}
          shared={hasPartner && initial.visibility !== 'private'}
          onDelete={() => {
            forget();
            onDelete();
          }}
          scroll={scroll}
        />
      )}
      {leaving && (
        <KeepSheet
          title="Этой даты больше нет"
          text="Её удалили, пока ты пишешь. Можно сохранить твою версию как новую дату."
          unfit={!ready}
          onKeep={submit}
          onDrop={() => {
            forget();
            leaving.proceed();
          }}
          onClose={() => setLeaving(undefined)}
        />
      )}
    </View>
  );
}

/** The button that deletes the entry. When it is pressed, a question takes its place. */
function Removal({
  occasion,
  repeats,
  shared,
  onDelete,
  scroll,
}: Pick<Props, 'scroll'> & {
  occasion: boolean;
  repeats: boolean;
  shared: boolean;
  onDelete: () => void;
}) {
  const worded = useGenderText();
  const [asked, setAsked] = useState(false);
  const title = occasion ? 'Удалить дату' : 'Отменить план';
  if (!asked) return <Button title={title} variant="ghost" onPress={() => setAsked(true)} />;
  const question = repeats ? `${title} и ${occasion ? 'её' : 'его'} повторы?` : `${title}?`;
  return (
    <BroughtIntoView scroll={scroll}>
      <Card style={styles.card}>
        <Txt role="alert" size={15} weight="medium">
          {question}
        </Txt>
        {shared && <Txt color={C.muted}>{worded(`${occasion ? 'Она' : 'Он'} исчезнет у вас обоих.`)}</Txt>}
        <Button title={title} variant="secondary" onPress={onDelete} />
        <Button title="Оставить" variant="ghost" compact onPress={() => setAsked(false)} />
      </Card>
    </BroughtIntoView>
  );
}

/**
 * Stands at the end of the form. When it appears, the form scrolls to its end, since on a small phone `children` would
 * be below the edge. This happens only once, so that the person can scroll away again.
 */
function BroughtIntoView({ scroll, children }: Pick<Props, 'scroll'> & { children: ReactNode }) {
  const reduced = useReducedMotion();
  const isThere = useRef(false);
  const show = () => {
    if (!isThere.current) scroll?.current?.scrollToEnd({ animated: !reduced });
    isThere.current = true;
  };
  return <View onLayout={show}>{children}</View>;
}

const styles = StyleSheet.create({
  form: { gap: 12 },
  card: { gap: 12, padding: 16 },
  apart: { marginTop: 10 },
  linked: { flex: 1 },
});
