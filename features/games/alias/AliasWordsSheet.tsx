import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { fields, isText, listOf } from '@/domain/base/shapes';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { KeepSheet } from '@/features/space/KeepSheet';
import { readDeviceJson } from '@/host/device/deviceValues';
import { keyboard } from '@/platform/input/keyboard';
import { LONGEST_WORD, MOST_TOGETHER, MOST_WORDS, normalizeAliasWords } from '@/store/games/ownAliasWords';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

const KEY = 'draft:alias-words';

/** What has been typed, and the pair's stored words at the moment when the typing began. */
type Draft = { text: string; before: string[] };

const isDraft = fields<Draft>({ text: isText, before: listOf(isText) });

/**
 * The pair's own words, one a line. They come up in the games that are started later. Unsaved words are kept as a draft
 * if the phone ends the application.
 */
export function AliasWordsSheet({ onClose }: { onClose: () => void }) {
  const { deviceValues } = useApp();
  const stored = useDeviceValue(deviceValues, KEY);
  if (stored === undefined) return null;
  const draft = readDeviceJson(stored);
  return <Words begun={isDraft(draft) ? draft : undefined} onClose={onClose} />;
}

function Words({ begun, onClose }: { begun?: Draft; onClose: () => void }) {
  const { state, dispatch, deviceValues } = useApp();
  const worded = useGenderText();
  const [before] = useState(begun?.before ?? normalizeAliasWords(state.aliasWords ?? [], MOST_TOGETHER));
  const [text, setText] = useState(begun?.text ?? before.join('\n'));
  const write = (typed: string) => {
    setText(typed);
    deviceValues.set(KEY, JSON.stringify({ text: typed, before }));
  };
  const forget = () => deviceValues.set(KEY, null);
  const [asking, setAsking] = useState(false);
  const sheet = useRef<SheetCloseHandle>(null);

  const lines = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const fault = faultOf(lines);
  const words = normalizeAliasWords(lines, MOST_TOGETHER);
  const changed = words.join('\n') !== before.join('\n');
  const save = () => {
    if (changed) dispatch({ type: 'ALIAS_WORDS_SAVE', words, before });
    forget();
    onClose();
  };
  return (
    <ActivitySheet
      standard
      scene
      title="Наши слова"
      closeHandle={sheet}
      beforeClose={(proceed) => {
        if (!changed) {
          forget();
          return proceed();
        }
        keyboard.dismiss();
        setAsking(true);
      }}
      onClose={onClose}
      footer={<Button title="Сохранить" disabled={Boolean(fault)} onPress={save} />}
    >
      <View style={styles.form}>
        <Txt size={15}>
          {worded(
            'Добавьте слова и фразы, понятные вам обоим. Они появятся в игре: их тоже нужно будет объяснить и угадать. Например, кличка питомца, место вашей поездки или ваша общая шутка.',
          )}
        </Txt>
        <GlassInput
          multiline
          aria-label="Наши слова"
          placeholder={'Барсик\nСочи\n«Я на пять минут»'}
          maxLength={MOST_TOGETHER * (LONGEST_WORD + 1)}
          value={text}
          onChangeText={write}
          style={[areaStyle, styles.field]}
        />
        <Txt size={13} color={C.muted} aria-live="polite">
          {`${lines.length} / ${MOST_WORDS}${fault ?? ''}`}
        </Txt>
      </View>
      {asking && (
        <KeepSheet
          title="Сохранить слова?"
          text="Ты уходишь, а новые слова ещё не сохранены."
          unfit={Boolean(fault)}
          onKeep={save}
          onDrop={() => {
            forget();
            sheet.current?.dismiss();
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </ActivitySheet>
  );
}

/** Why the words can't be saved. The text begins with a dot, since it follows the number of words on the same line. */
function faultOf(lines: string[]): string | undefined {
  if (lines.length > MOST_WORDS) return ' · Можно добавить до 50 слов';
  if (lines.some(({ length }) => length > LONGEST_WORD)) return ' · Сократите строки длиннее 80 символов';
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  // As high as the room above the keyboard on a small phone. If higher, Android moves the first lines under the header.
  field: { height: 144 },
});
