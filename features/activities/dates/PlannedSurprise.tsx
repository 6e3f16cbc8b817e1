import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DateSurprise } from '@/domain/records/dates';
import { dateSurpriseKey, dateSurpriseWhen } from '@/store/dates/dateSurprises';
import { useApp } from '@/store/storeContext';
import { InlineAction } from '@/ui/kit/InlineAction';
import { Txt } from '@/ui/kit/Txt';
import { deleting } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';

/** A secret date that the person has planned already, with the way to call it off. */
export function PlannedSurprise({ surprise }: { surprise: DateSurprise }) {
  const { dispatch } = useApp();
  const tellSent = useSentNotice();
  const [asked, setAsked] = useState(false);
  const callOff = () => {
    const deletion = { type: 'MESSAGE_DELETE', id: dateSurpriseKey(surprise.id) } as const;
    dispatch(deletion);
    const waiting = 'Отменится, когда появится связь';
    tellSent({ ...deleting(deletion), waiting }, 'Приглашение отменено.');
  };
  return (
    <View style={styles.plan}>
      <Txt weight="semi">{`Уже запланировано: ${dateSurpriseWhen(surprise)}`}</Txt>
      {asked ? (
        <>
          <Txt role="alert">Отменить приглашение?</Txt>
          <View style={styles.answers}>
            <InlineAction title="Отменить приглашение" onPress={callOff} />
            <InlineAction title="Оставить" onPress={() => setAsked(false)} />
          </View>
        </>
      ) : (
        <InlineAction title="Отменить приглашение" onPress={() => setAsked(true)} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  plan: { gap: 8, marginTop: 20 },
  answers: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24 },
});
