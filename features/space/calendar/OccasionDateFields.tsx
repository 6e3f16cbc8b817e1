/*
 * Lets a date be put together from three separate lists, in any order. The parts live in the
 * parent: a choice is merged into them by `withPart` and reported, and the fields show what comes
 * back. The one thing kept here is which list is open. As long as the date is incomplete but
 * begun, a line below names what is left to choose.
 */
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useToday } from '@/platform/running/useNow';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ChoiceSheet } from './ChoiceSheet';
import { type DatePart, type DateParts, partChoices, partTitle, withPart } from './occasionDate';

type Props = {
  /**
   * A part that is undefined hasn't been chosen yet.
   */
  parts: DateParts;
  /** The year may be left out. */
  birthday?: boolean;
  disabled?: boolean;
  /**
   * Gets the whole set of parts, not just the changed one.
   */
  onChange: (parts: DateParts) => void;
};

/**
 * Sets the order of the fields and also that of the names in the hint.
 */
const dateOrder = ['day', 'month', 'year'] as const;

const captions: Record<DatePart, string> = { day: 'День', month: 'Месяц', year: 'Год' };

/** The width of the longest text in each field. With large letters, a field that doesn't fit goes into a second row. */
const textWidths: Record<DatePart, number> = { day: 30, month: 76, year: 40 };
/**
 * Used for the padding of a field and for its minimum width, which have to agree or the text
 * wouldn't fit.
 */
const SIDES = 12;

/** Day, month and year, each from a list of its own. */
export function OccasionDateFields({ parts, birthday = false, disabled = false, onChange }: Props) {
  // Holds a single part, so no two lists can be open together.
  const [open, setOpen] = useState<DatePart | null>(null);
  // `parseInt` stops at the first dash: a day such as 2025-03-08 gives 2025.
  const thisYear = Number.parseInt(useToday(), 10);
  // At scale 1 the minimum widths are 54, 100 and 64, with two gaps 234 in all. At scale 2 they
  // are 84, 176 and 104, or 380 with the gaps, which is too much for a narrow row, so it wraps.
  const { fontScale } = useWindowDimensions();
  const missing = dateOrder.filter((part) => parts[part] === undefined);
  // True with one or two parts missing. With just the day chosen, the hint reads «Осталось выбрать
  // месяц и год.»; an untouched or complete date shows none.
  const begun = missing.length > 0 && missing.length < dateOrder.length;
  return (
    <View style={styles.date}>
      <Row style={styles.row}>
        {dateOrder.map((part) => {
          const chosen = parts[part];
          const title = chosen === undefined ? undefined : partTitle(part, chosen);
          return (
            <GlassPressable
              key={part}
              role="button"
              aria-label={`${captions[part]}: ${title?.toLowerCase() ?? 'не выбран'}`}
              disabled={disabled}
              onPress={() => setOpen(part)}
              style={[
                styles.field,
                { minWidth: 2 * SIDES + textWidths[part] * fontScale },
                part === 'month' && styles.month,
                disabled && styles.disabled,
              ]}
            >
              <Txt size={12} color={C.muted}>
                {captions[part]}
              </Txt>
              <Txt size={16} weight="medium">
                {title ?? '–'}
              </Txt>
            </GlassPressable>
          );
        })}
        {open && (
          <ChoiceSheet
            title={captions[open]}
            choices={partChoices(open, parts, { thisYear, yearOptional: birthday })}
            current={parts[open]}
            maxHeight={340}
            onChoose={(chosen) => onChange(withPart(parts, open, chosen))}
            onClose={() => setOpen(null)}
          />
        )}
      </Row>
      {begun && (
        <Txt aria-live="polite" size={13} color={C.muted}>
          {`Осталось выбрать ${missing.map((part) => captions[part].toLowerCase()).join(' и ')}.`}
        </Txt>
      )}
    </View>
  );
}

/**
 * The month gets a larger share of the spare width because its names are the longest texts.
 */
const styles = StyleSheet.create({
  date: { gap: 8 },
  row: { flexWrap: 'wrap', alignItems: 'stretch', gap: 8 },
  field: {
    flex: 1,
    gap: 2,
    paddingHorizontal: SIDES,
    paddingVertical: 12,
    borderRadius: 20,
    backgroundColor: C.card,
  },
  month: { flex: 1.4 },
  disabled: { opacity: 0.55 },
});
