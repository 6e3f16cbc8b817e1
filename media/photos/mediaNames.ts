/** The type of an image, such as "image/png", as its address tells it. */
export function photoMime(address: string, fallback = 'image/jpeg'): string {
  const [, announced] = /^data:(image\/[^;,]+)/i.exec(address) ?? [];
  if (announced) return announced;
  const [, extension = ''] = /\.(png|gif|webp|jpe?g)(?:\?|$)/i.exec(address) ?? [];
  if (!extension) return fallback;
  return `image/${extension.toLowerCase().replace('jpg', 'jpeg')}`;
}

type Address = string | null | undefined;

/**
 * The address at which a stored picture or recording can be shown. Throws when this device can't show the file now.
 *
 * @param resolve finds that address, as `cloudMediaUri` does
 */
export function mediaSource(value: Address, resolve: (value: string) => Address): string | undefined {
  if (!value) return undefined;
  const found = resolve(value);
  if (!found || found.startsWith('brenta-file:')) throw new Error('Media unavailable');
  return found;
}

/**
 * The address at which the note editor's page can show a picture. The page can't read files of the device, so
 * `localize` makes an address that contains the file.
 */
export async function editorImageSource(
  value: Address,
  resolve: (value: string) => Address,
  localize?: (address: string) => Promise<string>,
): Promise<string | undefined> {
  const source = mediaSource(value, resolve);
  return source && localize && /^(?:file|blob):/.test(source) ? localize(source) : source;
}

const photoExtension = /^image\/(png|webp|gif|heic|heif|avif)$/;

export function activityMediaName(kind: string, mimeType: string): string {
  const type = (mimeType.split(';')[0] ?? '').trim().toLowerCase();
  if (kind === 'photo') return `Ответ.${photoExtension.exec(type)?.[1] ?? 'jpg'}`;
  return `Ответ.${/webm|ogg|wav/.exec(type)?.[0] ?? 'm4a'}`;
}
