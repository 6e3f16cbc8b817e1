import { useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import { formatLocal } from '@/domain/base/localTime';
import { countedNoun } from '@/domain/language/countedNoun';
import { authorName } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import type { PointHistoryEntry } from '@/domain/records/rewards';
import { earnedRubies, hasRubies } from '@/domain/rewards/rubies';
import { ActivitySeriesAura, ActivitySeriesMascot } from '@/host/series/ActivitySeriesMascot';
import type { SeriesState } from '@/host/series/seriesArt';
import { usePairActivitySeries } from '@/host/series/usePairActivitySeries';
import { useApp } from '@/store/storeContext';
import { RUBY_GAIN, RubyIcon } from '@/ui/icons/RubyIcon';
import { Card } from '@/ui/kit/Card';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { Sheet } from '@/ui/sheet/Sheet';
import { C, GROWTH } from '@/ui/tokens';
import { beforeRubies, earningRules, seriesExplanation } from './earningRules';

const DOUBLE_TAP = 400;
const LONGEST_HISTORY = 30;
const stateAfter: Record<SeriesState, SeriesState> = { cold: 'normal', normal: 'warm', warm: 'cold' };
const caption = { color: C.muted, maxFontSizeMultiplier: GROWTH.heading };
const previewAction = [{ name: 'preview', label: 'Следующее состояние маскота' }];

/** The pair's rubies and series, how they come about, and what has been earned lately. */
export function PointsSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  // Mounted anew whenever it opens, so that no previewed mascot and no unfolded history is left from the last time.
  return visible ? <OpenPointsSheet onClose={onClose} /> : null;
}

function OpenPointsSheet({ onClose }: { onClose: () => void }) {
  const { state } = useApp();
  const { count, mascot } = usePairActivitySeries();
  const { width } = useWindowDimensions();
  const [preview, setPreview] = useState<SeriesState>();
  const lastTap = useRef<DeviceTime>(undefined);

  const shown = preview ?? mascot;
  const previewNext = () => setPreview(stateAfter[shown]);
  const pressRuby = () => {
    const second = lastTap.current !== undefined && timeSince(lastTap.current) <= DOUBLE_TAP;
    lastTap.current = second ? undefined : deviceNow();
    if (second) previewNext();
  };

  const begun = hasRubies(state);
  const rubies = earnedRubies(state);
  const days = countedNoun(count, 'день', 'дня', 'дней');
  // Long numbers fill their half of the row already, so they don't grow with the letters of the system.
  const isLong = rubies >= 10_000 || count >= 100;
  const size = width >= 360 ? 32 : isLong ? 24 : 30;
  const figure = { size, maxFontSizeMultiplier: isLong ? 1 : 1.3, style: styles.figure };
  return (
    <Sheet
      full
      visible
      title="Рубины и серия"
      onClose={onClose}
      background={<ActivitySeriesAura state={shown} />}
    >
      <View style={styles.mascot}>
        <ActivitySeriesMascot state={shown} size={Math.min(width - 48, 320)} glow={false} />
      </View>
      <Row style={styles.figures}>
        <View style={styles.column}>
          <Row>
            <Pressable
              role="button"
              aria-label="Посмотреть состояния маскота"
              accessibilityHint="Дважды нажмите на рубин, чтобы переключить состояние"
              accessibilityActions={previewAction}
              onAccessibilityAction={previewNext}
              onPress={pressRuby}
              style={styles.ruby}
            >
              <RubyIcon size={28} />
            </Pressable>
            <Txt {...figure} aria-label={`Ваши баллы: ${rubies}`}>
              {`${rubies}`}
            </Txt>
          </Row>
          <Txt {...caption}>Ваши баллы</Txt>
        </View>
        <View style={styles.column}>
          <Txt {...figure} testID="pair-series-label" aria-label={`${count} ${days}`}>
            {`${count} `}
            <Txt {...figure} size={Math.min(22, size - 6)}>
              {days}
            </Txt>
          </Txt>
          <Txt {...caption}>Ваша серия</Txt>
        </View>
      </Row>

      <Card style={styles.explanation}>
        <Txt role="heading" size={17} weight="semi">
          Ваши действия в Kerno
        </Txt>
        <Txt color={C.muted}>{begun ? seriesExplanation : beforeRubies}</Txt>
      </Card>
      {(begun ? earningRules : []).map(([label, amount, description]) => (
        <Row key={label} style={styles.line}>
          <Label title={label} note={description} />
          <Txt size={16} weight="semi" color={RUBY_GAIN}>
            {amount}
          </Txt>
          <RubyIcon size={18} />
        </Row>
      ))}
      <History
        entries={begun ? state.pointHistory : []}
        names={{ me: authorName(state, 'me'), partner: authorName(state, 'partner') }}
      />
    </Sheet>
  );
}

function History({ entries, names }: { entries: PointHistoryEntry[]; names: Record<Person, string> }) {
  const [expanded, setExpanded] = useState(false);
  return (
    <View>
      <Txt role="heading" size={22} weight="serif" style={styles.heading}>
        История
      </Txt>
      {entries.length === 0 && <Txt color={C.muted}>Здесь появятся ваши начисления.</Txt>}
      {entries
        .slice(0, expanded ? LONGEST_HISTORY : 1)
        .map(({ id, label, person, amount, createdAt }, index) => (
          <Row key={id} style={styles.line}>
            <Label
              title={label}
              note={`${names[person]} · ${formatLocal(createdAt, { day: 'numeric', month: 'short' })}`}
            />
            <Txt size={16} weight="semi" color={amount > 0 ? RUBY_GAIN : C.muted}>
              {amount > 0 ? `+${amount}` : `${amount}`}
            </Txt>
            {index === 0 && entries.length > 1 && (
              <CircleButton
                icon={expanded ? 'chevron-up' : 'chevron-down'}
                label={expanded ? 'Свернуть историю' : 'Раскрыть историю'}
                size={36}
                onPress={() => setExpanded(!expanded)}
              />
            )}
          </Row>
        ))}
    </View>
  );
}

function Label({ title, note }: { title: string; note: string }) {
  return (
    <View style={styles.label}>
      <Txt size={15} weight="semi" maxFontSizeMultiplier={GROWTH.heading}>
        {title}
      </Txt>
      <Txt size={13} color={C.muted}>
        {note}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({
  mascot: { alignItems: 'center' },
  figures: { marginTop: 12, alignItems: 'flex-end', gap: 12 },
  column: { flex: 1, alignItems: 'center' },
  figure: { fontFamily: 'Lora_400Regular', fontVariant: ['tabular-nums'] },
  ruby: { width: 44, height: 44, marginLeft: -8, alignItems: 'center', justifyContent: 'center' },
  explanation: { marginTop: 24, marginBottom: 10, padding: 18, gap: 8 },
  line: { gap: 6, paddingVertical: 12, borderBottomWidth: StyleSheet.hairlineWidth, borderColor: C.line },
  label: { flex: 1, gap: 2, paddingRight: 10 },
  heading: { marginTop: 28, marginBottom: 4 },
});
