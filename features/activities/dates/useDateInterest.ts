import { useContext, useRef, useState } from 'react';
import { isAdultActivity } from '@/domain/activities/adultSubjects';
import { dateInterestId, dateInterestText, todaysDateInterest } from '@/domain/activities/dateInterest';
import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { noonOfDay } from '@/domain/base/localTime';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { ADULT_NOTE } from '@/domain/pair/adultContent';
import { OpenDialogueMessage } from '@/host/tabs/openDialogueMessage';
import { useToday } from '@/platform/running/useNow';
import type { StoreAction } from '@/store/actions';
import { timeNow, uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { deliveryOf, useSync } from '@/ui/sync/syncContext';

const DOUBLE_TAP = 1000;

type InterestButton = { title: string; disabled?: boolean; onPress: () => void };

/** The button that tells the partner "I want this date", once a day, and then leads to that message. */
export function useDateInterest({ id: materialId, title }: IndexedMaterial): InterestButton {
  const { state, dispatch, toast } = useApp();
  const { activePerson: person, messages } = state;
  const sync = useSync();
  const openMessage = useContext(OpenDialogueMessage);
  const today = useToday();
  const [sent, setSent] = useState<{ id: string; materialId: string; person: Person }>();
  const tappedAt = useRef<DeviceTime>(undefined);

  // Once the message is in the dialogue, only `messages` says whether it was sent today, as it may be deleted there.
  if (sent && messages.some(({ id }) => id === sent.id)) setSent(undefined);
  const interest =
    sent?.materialId === materialId && sent.person === person
      ? sent
      : todaysDateInterest(messages, person, materialId, noonOfDay(today));
  const queued = interest && deliveryOf(sync, interest.id);

  const send = () => {
    if (tappedAt.current && timeSince(tappedAt.current) < DOUBLE_TAP) return;
    tappedAt.current = deviceNow();
    const id = dateInterestId(materialId, uid());
    dispatch({
      type: 'MESSAGE',
      message: { id, from: person, time: timeNow(), text: dateInterestText(title) },
    });
    setSent({ id, materialId, person });
    if (isAdultActivity(state, materialId)) toast(ADULT_NOTE);
  };

  if (!interest) return { title: 'Хочу это свидание', onPress: send };
  if (queued?.error) {
    const isMeant = (action: StoreAction) => action === queued.action;
    const again = () => sync.retry(isMeant).catch(() => toast('Не удалось отправить. Попробуй ещё раз.'));
    return { title: 'Повторить отправку', onPress: again };
  }
  const open = () => openMessage?.(interest.id);
  if (!messages.some(({ id }) => id === interest.id)) {
    return { title: 'Добавляем в диалог…', disabled: true, onPress: open };
  }
  return {
    title: openMessage ? 'Открыть в диалоге' : 'Добавлено в диалог',
    disabled: !openMessage,
    onPress: open,
  };
}
