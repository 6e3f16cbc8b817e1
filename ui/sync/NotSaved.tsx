import type { StyleProp, TextStyle } from 'react-native';
import { ownRecords } from '@/store/resources';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { refusalReason } from './refusal';
import { useSync } from './syncContext';

type Props = {
  /** The records beside which this text shows, by their keys in `syncResources`, such as "note:…". */
  records: readonly string[];
  style?: StyleProp<TextStyle>;
};

/**
 * Says beside a record why a change of it was refused, until the person changes the record again or deletes it. When only a
 * message that shares the record was refused, it says nothing: the record itself is saved.
 */
export function NotSaved({ records, style }: Props) {
  const { items } = useSync();
  const refused = items.find(
    ({ action, error }) => error && ownRecords(action).some((place) => records.includes(place)),
  );
  return refused ? (
    <Txt size={12} color={C.ember} style={style}>
      {`Не сохранено. ${refusalReason(refused.error)}.`}
    </Txt>
  ) : null;
}
