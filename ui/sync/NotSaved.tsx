import type { StyleProp, TextStyle } from 'react-native';
import { meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { type OneRecord, recordOf } from '@/store/resources';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { refusalReason } from './refusal';
import { useSync } from './syncContext';

type Props = {
  /** The records beside which this text shows, by their keys in `syncResources`, such as "note:…". */
  records: readonly string[];
  style?: StyleProp<TextStyle>;
};

/** Says beside a record why a change of it was refused, until the person changes the record again or deletes it. */
export function NotSaved({ records, style }: Props) {
  const { items } = useSync();
  const refused = items.find(
    ({ action, error }) => error && placesOf(action).some((place) => records.includes(place)),
  );
  return refused ? (
    <Txt size={12} color={C.ember} style={style}>
      {`Не сохранено. ${refusalReason(refused.error)}.`}
    </Txt>
  ) : null;
}

/**
 * The records that the action itself changes, and not those to which it only refers: when a message that shares a note
 * is refused, the note is still saved.
 */
function placesOf(action: StoreAction): string[] {
  const record = recordOf(action as OneRecord);
  const photos = meaningOf(action).photos?.(action) ?? [];
  return [...(record ? [record] : []), ...photos.map((photo) => placesOfPhoto(photo).inDialogue)];
}
