/*
 * Shows one switch whose position is computed from the store, and each press dispatches
 * `SPARK_ADULT` for the active person. The line below it tells what is still missing, be it the
 * partner's age or the person's own.
 */
import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import {
  adultContentAge,
  adultContentAllowed,
  isMinorAmong,
  WAIT_FOR_PARTNER,
} from '@/domain/pair/adultContent';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { SwitchRow } from './SwitchRow';

const notes = {
  adult: undefined,
  minor: 'Контент 18+ доступен с 18 лет.',
  unknown: 'Укажи полную дату рождения в профиле, чтобы показывать 18+.',
};

/** The switch for adult content (18+). Anybody may turn it off, but only an adult may turn it on. */
export function ProfileAdultContent() {
  const { state, dispatch } = useApp();
  const worded = useGenderText();
  const age = adultContentAge(state);
  // Somebody with the age 'minor' for whom this is true can still press the switch to turn it off.
  // Where it is false, the same person finds it disabled.
  const allowed = adultContentAllowed(state);
  return (
    <Card style={styles.card}>
      <SwitchRow
        title="Показывать 18+"
        detail={allowed && isMinorAmong(state) ? worded(WAIT_FOR_PARTNER) : notes[age]}
        value={allowed}
        disabled={age !== 'adult' && !allowed}
        onChange={(on) =>
          dispatch({ type: 'SPARK_ADULT', person: state.activePerson, choice: on ? 'allowed' : 'blocked' })
        }
      />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { marginTop: 16 } });
