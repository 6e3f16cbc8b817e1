import { fileSharing } from '@/platform/files/fileSharing';
import { files } from '@/platform/files/files';
import { openLink } from '@/platform/outside/openLink';
import { calendarFile, googleCalendarLink, type Invitation, outlookCalendarLink } from './calendarExport';

export type CalendarTarget = 'google' | 'outlook' | 'file';

/** Hands a secret date to the person's own calendar. Fails when the system doesn't take it. */
export async function addInvitationToCalendar(
  surprise: Invitation,
  target: CalendarTarget,
): Promise<unknown> {
  if (target === 'google') return openLink(googleCalendarLink(surprise));
  if (target === 'outlook') return openLink(outlookCalendarLink(surprise));

  const { name, text } = calendarFile(surprise);
  // An address is decoded on its way to the disk, and the id in the name comes from the partner's phone.
  const address = files.cache + encodeURIComponent(name);
  const mimeType = 'text/calendar';
  await files.write(address, { text, mimeType });
  const file = { mimeType, uti: 'com.apple.ical.ics', title: 'Добавить в календарь', name };
  return fileSharing.open(address, file);
}
