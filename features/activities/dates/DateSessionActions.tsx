/*
 * Shows how far the session of a date has come, with the button that leads on from there.
 * `useDateSession` finds the session and carries out the changes; the code here turns its answer
 * into texts and buttons. Before the start there are two buttons, to start and to plan a surprise.
 * A running date can be ended, and an ended one offers to save a moment. While a change is pending
 * the buttons are locked, and if it fails, a button to repeat it takes their place.
 */
import { StyleSheet, View } from 'react-native';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { MomentCapture } from '@/features/space/moments/MomentCapture';
import { SaveMomentButton } from '@/features/space/moments/SaveMomentButton';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { sentOnceConnected } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { useDateSession } from './useDateSession';

type Props = {
  material: IndexedMaterial;
  /** The session to show. Without it, the one that is under way, or else a button to start one. */
  sessionId?: string;
  /**
   * While this is false, an ended date doesn't offer to save a moment.
   */
  active?: boolean;
  onPlan: () => void;
};

/**
 * The button's title while a change is being saved, looked up by the value of `pending`.
 */
const underWay = { start: 'Начинаем…', finish: 'Завершаем…' };

/** The buttons under the article of a date: to start the date, to end it, and then to save a moment of it. */
export function DateSessionActions(props: Props) {
  const { activePerson } = useApp().state;
  // Another person or session gives another key, so `Actions` mounts afresh and carries over none
  // of its own state. A date started here doesn't change the key by itself, since the key uses the
  // `sessionId` that was passed in and not the session found.
  return <Actions key={`${activePerson}:${props.sessionId}`} {...props} />;
}

function Actions({ material, sessionId, active = true, onPlan }: Props) {
  const date = useDateSession(material.id, sessionId, active);
  const { session, running, pending, celebrated } = date;
  // False without a session, so a date that hasn't begun isn't shown as over.
  const ended = session !== undefined && !running;
  // An id that leads to no session must not fall through to the start button, which would offer a
  // new date in place of the one asked for.
  if (sessionId && !session) return null;

  // An ended date keeps the main buttons as long as `pending` is set. So if the end couldn't be
  // saved, the message and the button to repeat it can still be reached.
  return (
    <>
      {session && (
        <Txt size={12} weight="semi" color={C.muted} aria-live="polite" style={styles.centred}>
          {ended ? 'Свидание состоялось' : 'Свидание идёт'}
        </Txt>
      )}
      {date.waiting && (
        <Txt size={12} color={C.muted} aria-live="polite" style={styles.centred}>
          {sentOnceConnected}
        </Txt>
      )}
      {(!ended || pending) && (
        <ActivityActions fullWidth>
          <View style={styles.group}>
            {date.failed ? (
              <>
                <Txt size={12} color={C.muted} role="alert" style={styles.centred}>
                  {ended ? 'Не удалось сохранить завершение.' : 'Не удалось сохранить. Попробуй ещё раз.'}
                </Txt>
                <Button title="Повторить" onPress={date.retry} />
              </>
            ) : (
              <>
                <Button
                  title={pending ? underWay[pending] : running ? 'Завершить свидание' : 'Начать свидание'}
                  disabled={pending !== undefined}
                  onPress={date.startOrFinish}
                />
                {!session && (
                  <Button
                    title="Сделать сюрприз"
                    variant="secondary"
                    disabled={pending !== undefined}
                    onPress={onPlan}
                  />
                )}
              </>
            )}
          </View>
        </ActivityActions>
      )}
      {ended && active && (
        <ActivityActions fullWidth order={1}>
          <SaveMomentButton source={{ kind: 'date', id: session.id }} />
        </ActivityActions>
      )}
      {celebrated && (
        <MomentCapture
          visible
          source={{ kind: 'date', id: celebrated }}
          completionKey={celebrated}
          onClose={date.stopCelebrating}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  group: { gap: 8 },
  centred: { textAlign: 'center' },
});
