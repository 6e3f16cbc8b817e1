import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { calmPractice, type PracticeStep } from '@/store/rewards/calmPractice';

// Reads the calm practice aloud, and writes its clips and their manifest: `npx tsx assets/source/narrate.ts`, after
// every change of the narration. It needs Debian's packages `festvox-ru` and `ffmpeg`.

const folder = join(__dirname, '..', 'practices', calmPractice.id);

/** Samples a second, as the voice has them. The sound is mono, with two bytes to a sample. */
const RATE = 16_000;
const RAW = ['-f', 's16le', '-ar', String(RATE), '-ac', '1'];
/** Slows the voice down: by itself it sounds like somebody who reads the news. */
const TEMPO = 0.92;
const AFTER_SENTENCE = 0.25;
const AFTER_PARAGRAPH = 0.5;

const run = (command: string, args: string[], input?: string | Buffer) =>
  execFileSync(command, args, { input, maxBuffer: 2 ** 26 });
const ffmpeg = (args: string[], input?: Buffer) => run('ffmpeg', ['-v', 'error', '-y', ...args], input);
const sha256 = (content: string | Buffer) => createHash('sha256').update(content).digest('hex');
const silence = (seconds: number) => Buffer.alloc(2 * Math.round(seconds * RATE));

function say(sentence: string): Buffer {
  const text = sentence.replace(/[«»]/g, '');
  const sound = run('text2wave', ['-eval', '(voice_msu_ru_nsh_clunits)', '-otype', 'raw'], text);
  // `text2wave` reports success even when it has failed.
  if (sound.length === 0) throw new Error(`Nothing was said for "${sentence}"`);
  return ffmpeg([...RAW, '-i', '-', '-af', `atempo=${TEMPO}`, ...RAW, '-'], sound);
}

function record({ id, audio }: PracticeStep) {
  const sound = Buffer.concat(
    audio.flatMap(({ text, pauseAfterSeconds = 0 }) => [
      ...text
        .split('\n\n')
        .flatMap((paragraph) => [
          ...paragraph.split(/(?<=[.!?]»?) /).flatMap((sentence) => [say(sentence), silence(AFTER_SENTENCE)]),
          silence(AFTER_PARAGRAPH),
        ]),
      silence(pauseAfterSeconds),
    ]),
  );
  const path = join(folder, `${id}.mp3`);
  const encoding = ['-ar', String(RATE), '-b:a', '24k', '-bitexact'];
  ffmpeg([...RAW, '-i', '-', '-af', 'loudnorm=I=-19:TP=-2', ...encoding, path], sound);
  const seconds = run('ffprobe', ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', path]);
  const clip = readFileSync(path);
  return {
    seconds: Number(Number(seconds.toString()).toFixed(3)),
    bytes: clip.length,
    scriptSha256: sha256(JSON.stringify(audio)),
    audioSha256: sha256(clip),
  };
}

mkdirSync(folder, { recursive: true });
const manifest = Object.fromEntries(calmPractice.steps.map((step) => [step.id, record(step)]));
writeFileSync(join(folder, 'manifest.json'), `${JSON.stringify(manifest, null, 2)}\n`);
console.table(manifest, ['seconds', 'bytes']);
