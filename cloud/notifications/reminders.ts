import { currentTimeZone } from '@/domain/base/localTime';
import { createTurns } from '@/domain/base/turns';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import type {
  DeviceNotifications,
  NoticeRequest,
  NoticeTrigger,
} from '@/platform/notifications/notificationTypes';

export type Reminder = {
  /** Differs from the ids of all other reminders in the same `ReminderPlan`. */
  id: string;
  title: string;
  body: string;
  target: OpenTarget;
  trigger: Exclude<NoticeTrigger, { kind: 'now' }>;
};

/** All reminders that the device itself has to show. Plans and reminders are compared by their JSON text. */
export type ReminderPlan = readonly Reminder[];

const PREFIX = 'brenta-ritual-';

export const isReminder = (identifier: string) => identifier.startsWith(PREFIX);

/**
 * Keeps the system's list of planned notices equal to the plan, and touches only what differs. After each start and
 * each change of the time zone it plans them all anew: Android may have dropped their alarms, and doesn't move them to
 * the new zone.
 */
export function createReminders(system: DeviceNotifications) {
  /** The text of the plan that the system has, or undefined after a start, a failure or a clearing. */
  let applied: string | undefined;
  /** The time zone for which this process has set the alarms. */
  let alarmsSetIn: string | undefined;
  const inTurn = createTurns();

  const planned = async () => (await system.scheduled()).filter(({ identifier }) => isReminder(identifier));

  return {
    scheduleRitualReminders(enabled: boolean | undefined, plan: ReminderPlan): Promise<void> {
      const wantedPlan = enabled ? plan : [];
      const zone = currentTimeZone();
      const text = zone + JSON.stringify(wantedPlan);
      return inTurn(async () => {
        if (text === applied) return;
        applied = undefined;
        const wanted = new Map(
          wantedPlan.map((reminder) => [PREFIX + reminder.id, JSON.stringify(reminder)]),
        );
        const kept = new Set<string>();
        for (const { identifier, content } of await planned()) {
          const same = wanted.has(identifier) && wanted.get(identifier) === content.data?.ritualPlan;
          if (!same) await system.cancel(identifier);
          else if (alarmsSetIn === zone) kept.add(identifier);
        }
        for (const reminder of wantedPlan) {
          if (!kept.has(PREFIX + reminder.id)) await system.schedule(noticeOf(reminder));
        }
        applied = text;
        alarmsSetIn = zone;
      });
    },

    /** For a user who has signed out or left the pair: removes all planned reminders and all notices that show. */
    clearAccountNotifications(): Promise<void> {
      return inTurn(async () => {
        applied = undefined;
        await Promise.all((await planned()).map(({ identifier }) => system.cancel(identifier)));
        await system.dismissAll();
      });
    },
  };
}

function noticeOf(reminder: Reminder): NoticeRequest {
  const { id, title, body, target, trigger } = reminder;
  const kind = kindOf(target);
  return {
    identifier: PREFIX + id,
    title,
    body,
    thread: `kernomo:local:${kind}`,
    data: { ...target, ritualPlan: JSON.stringify(reminder) },
    channel: kind === 'dialogue' ? 'couple' : kind,
    trigger,
  };
}

function kindOf({ targetId, eventKind }: OpenTarget): 'mood' | 'routine' | 'dialogue' {
  if (targetId === 'mood') return 'mood';
  return eventKind === 'calendar' ? 'dialogue' : 'routine';
}
