import { fieldsOf } from '@/domain/base/shapes';
import type { ChatLocation, ChatMessage } from '@/domain/records/dialogue';
import { settings } from '@/platform/build/settings';

const within = (degrees: unknown, limit: number) => typeof degrees === 'number' && Math.abs(degrees) <= limit;

export function validChatLocation(location: unknown): location is ChatLocation {
  const { latitude, longitude } = fieldsOf(location);
  return within(latitude, 90) && within(longitude, 180);
}

/** The link that shows a place on a map. Empty if there is no place with these coordinates. */
export function locationURL(location: ChatLocation | null | undefined): string {
  if (!validChatLocation(location)) return '';
  const query = encodeURIComponent(`${location.latitude},${location.longitude}`);
  return `${settings.mapAddress}/maps/search/?api=1&query=${query}`;
}

const KILOBYTE = 1024;
const MEGABYTE = 1024 * KILOBYTE;

/** In bytes. The server takes files of up to 30 MB, so this limit leaves some room to spare. */
export const LARGEST_FILE = 29 * MEGABYTE;

export function fileSizeLabel(bytes?: number | null): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return '';
  if (bytes < KILOBYTE) return `${bytes} Б`;
  if (bytes < MEGABYTE) return `${Math.ceil(bytes / KILOBYTE)} КБ`;
  return `${(bytes / MEGABYTE).toLocaleString('ru-RU', { maximumFractionDigits: 1 })} МБ`;
}

export function attachmentCopyText(message: Pick<ChatMessage, 'text' | 'file' | 'location'>): string {
  return [message.text, message.file?.name, locationURL(message.location)].filter(Boolean).join('\n');
}
