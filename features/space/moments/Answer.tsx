/*
 * Shows a partner's name above an answer that is either a photo or text. `answerPhoto` decides
 * which from the value alone: a photo opens through `onOpen`, while a long text starts folded and
 * gets a button that unfolds it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { InlineAction } from '@/ui/kit/InlineAction';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { answerPhoto } from './story';

/**
 * Counted in characters of the string, not in lines: 500 are shown whole, 501 are folded to six
 * lines.
 */
const LONG_ANSWER = 500;

type Props = { name: string; value: string; onOpen: (photoUri: string) => void };

/** What one partner has said of a moment. */
export function Answer({ name, value, onOpen }: Props) {
  const [expanded, setExpanded] = useState(false);
  const photo = answerPhoto(value);
  // A photo is never folded, however long the value that describes it.
  const long = !photo && value.length > LONG_ANSWER;
  return (
    <View>
      <AnswerName name={name} />
      {photo ? (
        <Pressable role="button" aria-label={`Открыть фотоответ: ${name}`} onPress={() => onOpen(photo)}>
          <Photo uri={photo} style={styles.photo} />
        </Pressable>
      ) : (
        <Txt size={16} lines={long && !expanded ? 6 : undefined}>
          {value}
        </Txt>
      )}
      {long && <InlineAction title={expanded ? 'Свернуть' : 'Ещё'} onPress={() => setExpanded(!expanded)} />}
    </View>
  );
}

export function AnswerName({ name }: { name: string }) {
  return (
    <Txt size={12} weight="semi" color={C.muted}>
      {name}
    </Txt>
  );
}

const styles = StyleSheet.create({ photo: { marginTop: 6, borderRadius: 14 } });
