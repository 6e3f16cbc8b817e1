import type { StyleProp, TextStyle } from 'react-native';
import { meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { type OneRecord, recordOf } from '@/store/resources';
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
  const refused = items.find(
    ({ action, error }) => error && placesOf(action).some((place) => records.includes(place)),
  );
  return refused ? (
    <Txt size={12} color={C.ember} style={style}>
      {`Не сохранено. ${refusalReason(refused.error)}.`}
    </Txt>
  ) : null;
}

/** What it is about, and not what it only refers to: a note is there when the message that passes it on was refused. */
function placesOf(action: StoreAction): string[] {
  const record = recordOf(action as OneRecord);
  const photos = meaningOf(action).photos?.(action) ?? [];
  return [...(record ? [record] : []), ...photos.map((photo) => placesOfPhoto(photo).inDialogue)];
}
