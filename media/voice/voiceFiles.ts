import { keepChatFile } from '@/cloud/media/deviceMedia';
import { files } from '@/platform/files/files';
import type { RecordedSound } from '@/platform/sound/soundTypes';

type Voice = RecordedSound & { seconds: number };

export function voiceFile({ uri, mimeType }: RecordedSound): RecordedSound & { name: string } {
  const extension = ['webm', 'ogg', 'wav'].find((name) => mimeType.includes(name)) ?? 'm4a';
  return { uri, mimeType, name: `Голосовое сообщение.${extension}` };
}

/** Stores a recording for the dialogue in `files.documents`. The result has its address there. */
export async function keepChatVoice(voice: Voice): Promise<Voice> {
  const { uri } = await keepChatFile(voiceFile(voice));
  return { uri, mimeType: voice.mimeType, seconds: voice.seconds };
}

/** Removes a recorded or picked file from the cache. Does nothing when the file lies elsewhere. */
export async function discardVoiceCache({ uri }: { uri: string }): Promise<void> {
  if (uri.startsWith(files.cache)) await files.remove(uri);
}

/** Removes a recording from this device. Does nothing when `uri` names an uploaded file on the server. */
export async function removeVoice({ uri }: { uri: string }): Promise<void> {
  if (uri.startsWith(files.documents)) await files.remove(uri);
}
