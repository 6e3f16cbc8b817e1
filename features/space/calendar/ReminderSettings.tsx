import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Recurrence } from '@/domain/records/calendar';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { ChoiceSheet } from './ChoiceSheet';
import {
  type EventForm,
  leadChoices,
  leadLabel,
  type ReminderLead,
  recurrenceChoices,
  shownRecurrence,
} from './eventForm';

type Props = {
  form: EventForm;
  onRecurrence: (recurrence: Recurrence) => void;
  onLead: (lead: ReminderLead) => void;
};

const RECURRENCE = 'Когда повторять';
const LEAD = 'Напоминать за';

/** How often a plan comes back, and how long ahead this person is reminded. */
export function ReminderSettings({ form, onRecurrence, onLead }: Props) {
  const [open, setOpen] = useState<'recurrence' | 'lead' | null>(null);
  const close = () => setOpen(null);
  const { kind } = form.event;
  const recurrence = shownRecurrence(form);
  return (
    <>
      <Card>
        {kind === 'plan' && (
          <Setting
            title={RECURRENCE}
            value={recurrenceChoices.find(({ value }) => value === recurrence)?.title ?? ''}
            onPress={() => setOpen('recurrence')}
          />
        )}
        <Setting
          title={LEAD}
          value={leadLabel(form)}
          ruled={kind === 'plan'}
          onPress={() => setOpen('lead')}
        />
      </Card>
      {open === 'recurrence' && (
        <ChoiceSheet
          title={RECURRENCE}
          choices={recurrenceChoices}
          current={recurrence}
          onChoose={onRecurrence}
          onClose={close}
        />
      )}
      {open === 'lead' && (
        <ChoiceSheet
          title={LEAD}
          choices={leadChoices(form)}
          current={form.lead}
          onChoose={onLead}
          onClose={close}
        />
      )}
    </>
  );
}

function Setting({
  title,
  value,
  ruled,
  onPress,
}: {
  title: string;
  value: string;
  ruled?: boolean;
  onPress: () => void;
}) {
  return (
    <MotionPressable
      role="button"
      aria-label={`${title}: ${value}`}
      onPress={onPress}
      style={[styles.setting, ruled && styles.ruled]}
    >
      <View style={styles.texts}>
        <Txt size={15} style={styles.text}>
          {title}
        </Txt>
        <Txt color={C.sageDark} style={styles.text}>
          {value}
        </Txt>
      </View>
      <Icon name="chevron-right" size={16} color={C.muted} />
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  setting: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 56,
    marginHorizontal: 16,
    paddingVertical: 8,
  },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: C.line },
  // A value that finds no room beside its title goes below it.
  texts: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 6,
  },
  text: { flexShrink: 1 },
});
