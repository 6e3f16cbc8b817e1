import type { Page } from 'playwright-core';

/** Matches a timer that has come to this second or later. */
export const fromSecond = (second: number) => new RegExp(`^0:(0[${second}-9]|[1-5]\\d)$`);

/** Slows down every sound that starts during `look`, so that a short recording still plays while the test looks. */
export async function whileItPlays(phone: Page, look: () => Promise<unknown>) {
  await phone.evaluate(`{
    const { play } = Audio.prototype;
    const started = [];
    const pace = (sound, rate) => (sound.playbackRate = sound.defaultPlaybackRate = rate);
    Audio.prototype.play = function () {
      started.push(this);
      pace(this, 1 / 16);
      return play.call(this);
    };
    globalThis.playOn = () => {
      Audio.prototype.play = play;
      for (const sound of started) pace(sound, 1);
    };
    undefined;
  }`);
  await look();
  await phone.evaluate('playOn()');
}
