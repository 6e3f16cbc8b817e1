import { useEffect } from 'react';
import { useHasPartner, useWasLeft } from '@/cloud/account/useAccount';
import {
  clearRetiredNotifications,
  flushPushOpens,
  scheduleRitualReminders,
  subscribeToNotifications,
} from '@/cloud/notifications/deviceNotifications';
import { readablePlan } from '@/domain/activities/adultSubjects';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { isLowMood } from '@/domain/moods/moodRules';
import { todaysMoods } from '@/domain/moods/todaysMoods';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { useNow, useTimeZone, useToday } from '@/platform/running/useNow';
import { personalCalendarEvent } from '@/store/calendar/calendarRecords';
import { useApp } from '@/store/storeContext';
import { buildReminderPlan } from './reminderPlan';

/** For failures of the calls below. The person isn't told: each call is made again, at the next start at the latest. */
const ignore = () => {};

/** Tells the main screen which notice was tapped, and keeps the device's reminders in step with the calendar. */
export function NotificationBridge({ onOpen }: { onOpen: (target: OpenTarget) => void }) {
  const { state } = useApp();
  const { hydrated, notificationsEnabled, reminders, sharedEvents } = state;
  const { activePerson, calendarPreferences, calendarRemindersEnabled, customGames } = state;
  const adultAllowed = adultContentAllowed(state);
  const hasPartner = useHasPartner();
  const wasLeft = useWasLeft();
  const low = todaysMoods(state, useNow()).some(isLowMood);
  const today = useToday();
  const timeZone = useTimeZone();

  const tapped = useLatest(onOpen);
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: `buildReminderPlan` also depends on the day and the time zone.
  useEffect(() => {
    if (!hydrated) return;
    const wishes = { activePerson, calendarPreferences, calendarRemindersEnabled };
    // The anniversary stays in the calendar in case the partner returns. Somebody who was left isn't reminded of it.
    const coming = sharedEvents.filter(({ profileKey }) => !wasLeft || profileKey !== 'anniversary');
    const events = coming.map((event) =>
      personalCalendarEvent(wishes, readablePlan({ customGames }, event, adultAllowed)),
    );
    const plan = buildReminderPlan(reminders, events, undefined, activePerson, hasPartner, low);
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
    wasLeft,
    low,
    today,
    timeZone,
  ]);
  return null;
}
