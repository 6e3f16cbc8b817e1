import { cloudMediaUri } from '@/cloud/media/deviceMedia';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import { type NoteFigure, pictureOf } from '@/features/space/notes/editorPage/noteFigures';
import { editorImageSource, photoMime } from '@/media/photos/mediaNames';
import { readBundled } from '@/platform/files/bundledFiles';
import { files } from '@/platform/files/files';
import { faces } from '@/ui/faces';
import { builtInPhoto } from '@/ui/kit/photos';
import { F } from '@/ui/tokens';

/** The editor's page can read no files, so it gets fonts and pictures as data URLs. */

async function fontFace(name: keyof typeof faces): Promise<string> {
  const { base64 } = await readBundled(faces[name]);
  return `@font-face{font-family:${name};src:url(data:font/ttf;base64,${base64})}`;
}

let fonts: string | undefined;

/** The fonts as CSS, which is long and so is made only once. Empty if one can't be read: the page uses the system's. */
export async function pageFonts(): Promise<string> {
  try {
    fonts ??= (await Promise.all([F.regular, F.semi, F.bold, F.serif].map(fontFace))).join('');
    return fonts;
  } catch {
    return '';
  }
}

/** What `pageFonts` gives, but without waiting: undefined until the fonts have been encoded. */
export const writtenFonts = () => fonts;

function written({ base64, mimeType }: { base64: string; mimeType: string }, name: string): string {
  return `data:${mimeType.startsWith('image/') ? mimeType : photoMime(name)};base64,${base64}`;
}

/** The address at which the page can show a figure's picture. Rejects if the device can't get the picture now. */
export async function sourceFor(figure: NoteFigure): Promise<string | undefined> {
  const own = pictureOf(figure);
  if (!own) {
    const builtIn = builtInPhoto(figure.imageKey);
    return builtIn ? written(await readBundled(builtIn), '') : undefined;
  }
  const resolve = (address: string) => (isRemoteMedia(address) ? cloudMediaUri(address) : address);
  return editorImageSource(own, resolve, async (file) => written(await files.read(file), file));
}
