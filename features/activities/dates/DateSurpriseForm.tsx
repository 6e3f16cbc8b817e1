/*
 * Takes the plan of a surprise date from the first choice to the confirmed record. The chosen
 * times and the text on preparation are kept as drafts, and together they make the action that is
 * dispatched. From then on the form is locked and follows the fate of that action. Once it is
 * confirmed or waits for a connection, a notice is shown, the drafts are cleared and the sheet
 * closes. If it is refused or overtaken, the drafts stay and the footer offers another try.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { serverNow } from '@/domain/base/clocks';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { PairState } from '@/domain/records/pairState';
import { useKeptChoices } from '@/host/device/useKeptChoices';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import type { DateSurpriseAction, StoreAction } from '@/store/actions';
import { uid } from '@/store/newIds';
import { useActivityDraft, useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { fateOf } from '@/ui/sync/fate';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { DayAndTimeField } from './DayAndTimeField';
import { PlannedSurprise } from './PlannedSurprise';
import { firstSurprisePlan, surpriseAction, surprisePlanFault, timesToCome } from './surprisePlan';

type Props = { material: IndexedMaterial; onClose: () => void };

/**
 * The form in which a person plans a date in secret. After «Пригласить», it stays open until the server has the plan.
 * If there is no connection, it closes at once, and the plan is sent later.
 */
export function DateSurpriseForm(props: Props) {
  const { activePerson } = useApp().state;
  // The person who opened the form, held for as long as it is mounted. If the active person
  // changes, `OwnForm` is gone from that very render and the effect then closes the sheet, so the
  // other one doesn't get to see the secret plan.
  const [planner] = useState(activePerson);
  const close = useLatest(props.onClose);
  const isOwn = planner === activePerson;
  useEffect(() => {
    if (!isOwn) close();
  }, [isOwn, close]);
  return isOwn ? <OwnForm {...props} /> : null;
}

function OwnForm({ material, onClose }: Props) {
  const now = useNow();
  // The time of the first render, which doesn't move with the clock. The suggested meeting is
  // worked out from it, so it doesn't shift while the person is filling in the form.
  const [opened] = useState(now);
  const times = useKeptChoices(`draft:surprise-times:${material.id}`, (kept) => timesToCome(kept, opened));
  // Unless another time is chosen, the invitation is sent at once. So `sending` follows the clock.
  const plan = { ...firstSurprisePlan(opened), sending: firstSurprisePlan(now).sending, ...times.choices };
  // Made once and used for every try, so a repeated invitation is still the same surprise and not
  // a second one. It is also how the form finds its own record in the state.
  const [id] = useState(uid);
  const [sent, setSent] = useState<DateSurpriseAction>();
  // A ref and not state, or two taps within one frame would both get through.
  const dispatched = useRef(false);
  const { state, dispatch, toast } = useApp();
  const draftKey = `surprise:${material.id}`;
  const preparation = useActivityDraft(draftKey);
  const person = state.activePerson;
  // The text lives in the store under the material and the person, and not in this component, so
  // each partner has a draft of their own.
  const prepare = (text: string) => dispatch({ type: 'QUESTION_DRAFT', key: draftKey, person, text });

  const sync = useSync();
  // Asks for the author as well as the id, so a record made by the other person doesn't count as
  // this one.
  const confirmedIn = ({ dateSurprises }: PairState) =>
    dateSurprises.find((each) => each.id === id && each.createdBy === person);
  const isIn = (action: StoreAction) => action.type === 'DATE_SURPRISE_CREATE' && action.id === id;
  const fate =
    sent && fateOf({ isIn, isConfirmed: (confirmed) => confirmedIn(confirmed) !== undefined }, sync);
  // Read from the confirmed state. The local `state` won't do here, as it may hold the surprise
  // before the server has it.
  const saved = confirmedIn(sync.confirmedState);

  const sheet = useRef<SheetCloseHandle>(null);
  // `notifiedAt` tells whether the invitation has gone out already. Without it, the record is
  // saved but the message is still to come.
  const kept =
    saved && (saved.notifiedAt === undefined ? 'Приглашение запланировано' : 'Приглашение отправлено');
  // Undefined while the fate is open and after a failure. That is what keeps the sheet open.
  const notice = fate === 'waiting' ? `Приглашение готово. ${sentOnceConnected}.` : kept;
  const tell = useLatest(toast);
  const forget = useLatest(() => {
    prepare('');
    times.forget();
  });
  // Runs when there is a notice, and again if its text changes. The drafts are cleared here and
  // not in `send`, or a refused invitation would lose its text.
  useEffect(() => {
    if (!notice) return;
    tell(notice);
    forget();
    sheet.current?.dismiss();
  }, [notice, tell, forget]);

  // Every try makes a new action. If the time for the invitation has passed since the last try, the new action leaves
  // that time out, because the store refuses a time in the past.
  const send = () => {
    // Uses the server's time at the moment of sending, because `now` dates from the last render
    // and from the device's side of the form.
    const action = surpriseAction({ ...plan, preparation }, { id, materialId: material.id }, serverNow());
    setSent(action);
    dispatch(action);
  };
  const invite = () => {
    // Checks the plan again, as a time that was still to come when the button was drawn may have
    // passed by the tap. The ref is set only after this check, so a faulty plan doesn't block the
    // next tap. It isn't reset later: further tries go through `tryAgain`.
    if (dispatched.current || surprisePlanFault(plan, serverNow())) return;
    dispatched.current = true;
    send();
  };

  // An overtaken action is replaced by a new one with the same id, while a refused one is sent
  // again as it is. A rejection of that retry is dropped here, since the footer goes by `fate`.
  const tryAgain = () => {
    if (fate === 'overtaken') send();
    else void sync.retry(isIn).catch(() => {});
  };

  // The one that is planned right here isn't in the way of itself.
  const planned = state.dateSurprises.filter(
    ({ id: each, materialId, createdBy, scheduledAt, withdrawn }) =>
      each !== id && materialId === material.id && createdBy === person && scheduledAt > now && !withdrawn,
  );

  // Stays true after a failure too, because `sent` is never cleared. So the fields can't drift
  // from what was sent.
  const locked = sent !== undefined;
  // Once sent, the plan is no longer checked. Otherwise a time that passes while the server is
  // answering would bring up a fault that the person can't mend in locked fields.
  const fault = locked ? undefined : surprisePlanFault(plan, now);
  const footer =
    fate === 'refused' || fate === 'overtaken' ? (
      <View style={styles.footer}>
        <Txt size={12} color={C.muted} role="alert">
          Не удалось сохранить приглашение. Подготовка осталась здесь.
        </Txt>
        <Button title="Повторить" onPress={tryAgain} />
      </View>
    ) : (
      <View style={styles.footer}>
        {fault && (
          <Txt size={12} color={C.muted} role="alert">
            {fault}
          </Txt>
        )}
        <Button
          title={locked ? 'Сохраняем…' : 'Пригласить'}
          disabled={locked || fault !== undefined}
          onPress={invite}
        />
      </View>
    );

  return (
    <Sheet visible full title="Подготовь сюрприз" footer={footer} closeHandle={sheet} onClose={onClose}>
      <Txt size={13} color={C.muted}>
        Партнёр увидит только время встречи и то, как подготовиться.
      </Txt>
      {planned.map((surprise) => (
        <PlannedSurprise key={surprise.id} surprise={surprise} />
      ))}
      <Field title="Когда встречаемся">
        <DayAndTimeField
          dayTitle="Дата свидания"
          timeTitle="Время свидания"
          value={plan.meeting}
          onChange={(meeting) => times.choose({ meeting })}
          disabled={locked}
          now={now}
        />
      </Field>
      <Field title="Как подготовиться">
        <GlassInput
          aria-label="Как подготовиться к свиданию"
          placeholder="Что надеть, что взять и что не забыть?"
          multiline
          maxLength={3000}
          editable={!locked}
          value={preparation}
          onChangeText={prepare}
          style={[areaStyle, styles.preparation]}
        />
      </Field>
      <Field title="Когда отправить приглашение в чат">
        <DayAndTimeField
          dayTitle="Дата отправки"
          timeTitle="Время отправки"
          value={plan.sending}
          onChange={(sending) => times.choose({ sending })}
          disabled={locked}
          now={now}
        />
      </Field>
    </Sheet>
  );
}

/**
 * Groups a title with its control, and gives the group the same name for screen readers.
 */
function Field({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View role="group" aria-label={title} style={styles.field}>
      <Txt weight="semi">{title}</Txt>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: 10, marginTop: 24 },
  preparation: { minHeight: 116 },
  footer: { gap: 8 },
});
