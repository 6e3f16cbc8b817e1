/*
 * Renders the closing page of an activity from an outcome that the caller has already worked out.
 * `ActivityCompletion` lays out the texts, the caller's extra content and the buttons, and
 * `Balance` explains the rubies. `Balance` compares the local total with the confirmed one, to
 * tell rubies that have been credited from those that still wait for a connection.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { isOffline } from '@/cloud/outbox/outboxItems';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { RUBY_GAIN, RubyIcon } from '@/ui/icons/RubyIcon';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';

export type ActivityOutcome = {
  /**
   * Only a missing title gives way to «Задание пройдено». An empty string would be shown as it is.
   */
  title?: string;
  /**
   * Passed through `useGenderText` before it is shown, as is `reinforcement`. The title isn't.
   */
  summary: string;
  /** What the two might do next. */
  reinforcement?: string;
};

export type ActivityCompletionProps = {
  outcome: ActivityOutcome;
  /** How many rubies have been credited, if that was recorded. */
  points?: number | null;
  /** Why there were none, if `points` is 0. */
  pointsNote?: string;
  children?: ReactNode;
  onClose: () => void;
  /** Buttons to show above the one that closes. */
  actions?: ReactNode;
  /**
   * If false, the whole card about rubies is left out, and `points` and `pointsNote` have no
   * effect.
   */
  showBalance?: boolean;
  closeTitle?: string;
  /** Makes the summary stand out, because it says who has won. */
  verdict?: boolean;
};

/**
 * `as const` keeps `'semi'` a literal type, which a plain object would widen to `string`.
 */
const verdictLook = { size: 20, weight: 'semi', color: C.gold } as const;

/** The last page of an activity. It shows how many rubies the activity has brought, but doesn't credit them. */
export function ActivityCompletion({
  outcome,
  points,
  pointsNote,
  children,
  onClose,
  actions,
  showBalance = true,
  closeTitle = 'Готово',
  verdict,
}: ActivityCompletionProps) {
  useArticleLayout();
  const worded = useGenderText();

  return (
    <View style={styles.column}>
      <Txt role="heading" size={30} weight="serif" style={styles.title}>
        {outcome.title ?? 'Задание пройдено'}
      </Txt>
      <Txt {...(verdict ? verdictLook : { size: 15 })}>{worded(outcome.summary)}</Txt>
      {showBalance && <Balance points={points} pointsNote={pointsNote} />}
      {outcome.reinforcement ? <Txt color={C.muted}>{worded(outcome.reinforcement)}</Txt> : null}
      {children}
      <ActivityActions fullWidth>
        <View style={styles.actions}>
          {actions}
          <Button title={closeTitle} onPress={onClose} />
        </View>
      </ActivityActions>
    </View>
  );
}

/**
 * Tells three cases apart. A positive number gets a plus sign, 0 is muted and may be followed by
 * the note, and null or undefined says that the record is missing. So an unknown amount must not
 * be passed as 0.
 */
function Balance({ points, pointsNote }: Pick<ActivityCompletionProps, 'points' | 'pointsNote'>) {
  const { activityPoints } = useApp().state;
  // True only when the device is offline and the confirmed total is behind the local one, say 40
  // against 45. Zero points never show the text about waiting, since nothing is to come.
  const waits = useSync(
    ({ confirmedState, status }) => isOffline(status) && confirmedState.activityPoints < activityPoints,
  );
  return (
    <Card style={styles.balance}>
      <Txt size={13} color={C.muted}>
        {points && waits ? 'Начислится, когда появится связь' : 'Начислено в общий баланс'}
      </Txt>
      {typeof points === 'number' ? (
        <View style={styles.amount}>
          <Txt size={28} weight="serif" color={points === 0 ? C.muted : RUBY_GAIN}>
            {points > 0 ? `+${points}` : String(points)}
          </Txt>
          <RubyIcon size={24} />
        </View>
      ) : (
        <Txt>Данные о начислении не сохранились.</Txt>
      )}
      {points === 0 && pointsNote && (
        <Txt size={13} color={C.muted}>
          {pointsNote}
        </Txt>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  column: { gap: 14 },
  title: { lineHeight: 38 },
  balance: { padding: 16, gap: 2 },
  amount: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  actions: { gap: 10 },
});
