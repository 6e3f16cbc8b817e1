/*
 * Offers a button that reads a text aloud or stops it, beside a choice of speed. The outer
 * component words the text and holds the speed; the inner one holds whether a reading is going on.
 * Because the inner one has the worded text as its key, its state begins anew with another text,
 * while the speed outlives it.
 */
import { useEffect, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { speech } from '@/platform/sound/speech';
import { Icon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';

type Props = { text: string; label?: string; compact?: boolean; style?: StyleProp<ViewStyle> };

/**
 * The initial `rate` has to be one of these, or no speed would show as chosen.
 */
const RATES = [1, 1.5];

/** Reads a text aloud, at one of two speeds. */
export function AudioControls({ text, ...props }: Props) {
  const worded = useGenderText()(text);
  const [rate, setRate] = useState(1);
  // Another text gets a new `Reader`, which stops reading the old one. The chosen speed stays.
  return <Reader key={worded} {...props} text={worded} rate={rate} onRate={setRate} />;
}

function Reader(props: Props & { rate: number; onRate: (rate: number) => void }) {
  const { text, label = 'Прослушать пояснение', compact, style, rate, onRate } = props;
  const [speaking, setSpeaking] = useState(false);
  // True after a reading that ended without a voice. The button then says that the phone doesn't
  // read aloud, until the next reading begins.
  const [silent, setSilent] = useState(false);
  // Does nothing at the start and hands `stop` to React as the cleanup, so the voice ends when
  // this component goes away.
  useEffect(() => speech.stop, []);

  const read = (speed: number) => {
    // Stopping comes before the flags are set. If it ends an earlier reading through that
    // reading's `onEnd`, the lines below still have the last word.
    speech.stop();
    setSpeaking(true);
    setSilent(false);
    speech.read(text, {
      rate: speed,
      onEnd(withoutVoice) {
        // The only place that turns `speaking` off. The stop button sets no state itself and
        // relies on this call.
        setSpeaking(false);
        setSilent(withoutVoice);
      },
    });
  };

  // The short label doesn't say what will be played, so screen readers get a longer one.
  const offer = label === 'Прослушать' ? 'Прослушать аудио' : label;
  const words = silent ? 'Телефон не читает вслух' : label;
  return (
    <Row style={[styles.row, { marginVertical: compact ? 0 : 12 }, style]}>
      <MotionPressable
        role="button"
        aria-label={speaking ? 'Остановить аудио' : silent ? `${words}. ${offer}` : offer}
        onPress={() => (speaking ? speech.stop() : read(rate))}
        style={styles.main}
      >
        <Icon name={speaking ? 'square' : 'headphones'} size={18} color={C.sageDark} />
        <Txt weight="medium" color={C.sageDark} maxFontSizeMultiplier={GROWTH.panel} style={styles.label}>
          {speaking ? 'Остановить' : words}
        </Txt>
      </MotionPressable>
      <View role="radiogroup" style={styles.rates}>
        {RATES.map((speed) => {
          // Written with a decimal comma: 1.5 becomes ×1,5, and 1 stays ×1.
          const written = `×${String(speed).replace('.', ',')}`;
          return (
            <MotionPressable
              key={speed}
              role="radio"
              aria-label={`Скорость ${written}`}
              aria-checked={speed === rate}
              onPress={() => {
                onRate(speed);
                // A reading gets its speed when it begins, so a change in the middle starts the
                // text again. `speed` is passed on directly, because `rate` holds the old value
                // until the next render.
                if (speaking) read(speed);
              }}
              style={[styles.rate, speed === rate && styles.chosen]}
            >
              <Txt
                size={13}
                weight="semi"
                color={speed === rate ? C.ink : C.muted}
                maxFontSizeMultiplier={GROWTH.panel}
              >
                {written}
              </Txt>
            </MotionPressable>
          );
        })}
      </View>
    </Row>
  );
}

const styles = StyleSheet.create({
  row: { justifyContent: 'space-between', gap: 8 },
  main: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  label: { flexShrink: 1 },
  rates: { flexDirection: 'row', gap: 2 },
  rate: { minWidth: 44, minHeight: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  chosen: { backgroundColor: 'rgba(240,232,222,.12)' },
});
