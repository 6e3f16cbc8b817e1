import { fileSharing } from '@/platform/files/fileSharing';
import { files } from '@/platform/files/files';
import { openLink } from '@/platform/outside/openLink';
import { calendarFile, googleCalendarLink, type Invitation, outlookCalendarLink } from './calendarExport';

export type CalendarTarget = 'google' | 'outlook' | 'file';

/** Opens the person's own calendar with a secret date to add. Fails if the system can't open it. */
export async function addInvitationToCalendar(
  surprise: Invitation,
  target: CalendarTarget,
): Promise<unknown> {
  if (target === 'google') return openLink(googleCalendarLink(surprise));
  if (target === 'outlook') return openLink(outlookCalendarLink(surprise));

  const { name, text } = calendarFile(surprise);
  // Encoded, because the file system decodes addresses: the name has an id from the partner's phone, which might
  // otherwise lead to another folder.
  const address = files.cache + encodeURIComponent(name);
  const mimeType = 'text/calendar';
  await files.write(address, { text, mimeType });
  const file = { mimeType, uti: 'com.apple.ical.ics', title: 'Добавить в календарь', name };
  return fileSharing.open(address, file);
}
