import type { StyleProp, TextStyle } from 'react-native';
import { syncResources } from '@/store/resources';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { refusalReason } from './refusal';
import { useSync } from './syncContext';

type Props = {
  /** What it stands at, by keys of `syncResources` such as "note:…". */
  records: readonly string[];
  style?: StyleProp<TextStyle>;
};

/** Says at a record why its last change was refused. Another change of it, or its deletion, settles that. */
export function NotSaved({ records, style }: Props) {
  const { items } = useSync();
  const refused = items.find(({ action, error }) => {
    if (!error) return false;
    const touched = syncResources(action);
    return records.some((record) => touched.has(record));
  });
  return refused ? (
    <Txt size={12} color={C.ember} style={style}>
      {`Не сохранено. ${refusalReason(refused.error)}.`}
    </Txt>
  ) : null;
}
