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

/** Removes what a recorder or a picker has left. A file outside the cache is not ours to remove. */
export async function discardVoiceCache({ uri }: { uri: string }): Promise<void> {
  if (uri.startsWith(files.cache)) await files.remove(uri);
}

/**
 * Removes a recording that nobody wants any more from this device. One that has been uploaded is left to the server.
 */
export async function removeVoice({ uri }: { uri: string }): Promise<void> {
  if (uri.startsWith(files.documents)) await files.remove(uri);
}
