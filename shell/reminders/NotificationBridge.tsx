import { useEffect, useState } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import {
  clearRetiredNotifications,
  flushPushOpens,
  scheduleRitualReminders,
  subscribeToNotifications,
} from '@/cloud/notifications/deviceNotifications';
import { readablePlan } from '@/domain/activities/adultSubjects';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import { watchLifecycle } from '@/platform/lifecycle';
import { useLatest } from '@/platform/useLatest';
import { useTimeZone, useToday } from '@/platform/useNow';
import { personalCalendarEvent } from '@/store/calendar/calendarRecords';
import { dateSurpriseKey } from '@/store/dates/dateSurprises';
import { useApp } from '@/store/storeContext';
import { buildReminderPlan } from './reminderPlan';

/** Nothing here is worth a word to the person: it is all tried again at the next occasion. */
const ignore = () => {};

/** How long a notice may be ahead of what it tells of. */
const PATIENCE = 5000;

/** A notice wakes the phone, which may not have heard yet of the record that the partner has just made. */
function isThere(state: PairState, { eventKind, targetId }: OpenTarget): boolean {
  const { wishes, notes, memories, sharedEvents, dateSurprises } = state;
  const dates = dateSurprises.map(({ id }) => ({ id: dateSurpriseKey(id) }));
  const records = { wish: wishes, note: notes, memory: memories, calendar: [...sharedEvents, ...dates] };
  if (!targetId || !eventKind || !Object.hasOwn(records, eventKind)) return true;
  return records[eventKind as keyof typeof records].some(({ id }) => id === targetId);
}

/** Hands on the taps on notices, and keeps the device's reminders in step with the calendar. */
export function NotificationBridge({ onOpen }: { onOpen: (target: OpenTarget) => void }) {
  const { state, toast } = useApp();
  const { hydrated, notificationsEnabled, reminders, sharedEvents } = state;
  const { activePerson, calendarPreferences, calendarRemindersEnabled, customGames } = state;
  const adultAllowed = adultContentAllowed(state);
  const hasPartner = useHasPartner();
  const today = useToday();
  const timeZone = useTimeZone();

  const [awaited, setAwaited] = useState<OpenTarget>();
  const open = useLatest((target: OpenTarget) => {
    setAwaited(undefined);
    onOpen(target);
  });
  const tapped = useLatest((target: OpenTarget) => {
    if (isThere(state, target)) open(target);
    else setAwaited(target);
  });
  const giveUp = useLatest(() => {
    setAwaited(undefined);
    toast('Запись не открылась: её удалили или нет связи.');
  });
  const arrived = awaited !== undefined && isThere(state, awaited);
  useEffect(() => {
    if (!awaited) return;
    const timer = arrived ? setTimeout(open, 0, awaited) : setTimeout(giveUp, PATIENCE);
    return () => clearTimeout(timer);
  }, [awaited, arrived, open, giveUp]);

  useEffect(() => {
    if (!hydrated) return;
    flushPushOpens().catch(ignore);
    clearRetiredNotifications().catch(ignore);
    const stops = [
      watchLifecycle((now) => now === 'active' && flushPushOpens().catch(ignore)),
      subscribeToNotifications(tapped),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [hydrated, tapped]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new day makes room for later reminders, and in another zone all have other times.
  useEffect(() => {
    if (!hydrated) return;
    const wishes = { activePerson, calendarPreferences, calendarRemindersEnabled };
    const events = sharedEvents.map((event) =>
      personalCalendarEvent(wishes, readablePlan({ customGames }, event, adultAllowed)),
    );
    const plan = buildReminderPlan(reminders, events, undefined, activePerson, hasPartner);
    scheduleRitualReminders(notificationsEnabled, plan).catch(ignore);
  }, [
    hydrated,
    notificationsEnabled,
    reminders,
    sharedEvents,
    activePerson,
    calendarPreferences,
    calendarRemindersEnabled,
    customGames,
    adultAllowed,
    hasPartner,
    today,
    timeZone,
  ]);
  return null;
}
