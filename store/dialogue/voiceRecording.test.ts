/*
 * Drives the recording state machine with a fake microphone and compares the phases, device calls,
 * sent messages and drafts that result. `prepare`, `stop`, `save` and `close` stay pending until a
 * test answers them, so a cancel, a release or a move to the background can be placed exactly
 * inside one of these waits. Answers have to follow the order in which the machine asks, since
 * answering a question that nobody has asked throws. Many calls on the machine aren't awaited,
 * because their promises settle only after later answers.
 */
import type { ChatVoice } from '@/domain/records/dialogue';
import { ChatVoiceError, ChatVoiceRecording, type VoiceState, voiceGesture } from './voiceRecording';

const raw: ChatVoice = { uri: 'file:///cache/1.m4a', seconds: 2, mimeType: 'audio/mp4' };
const kept: ChatVoice = { ...raw, uri: 'brenta-file:1.m4a' };

/** A microphone whose every answer has to be given by the test. */
function device(usable = () => true) {
  const calls: string[] = [];
  const states: string[] = [];
  const sent: ChatVoice[] = [];
  const drafts: (string | undefined)[] = [];
  // Keyed by name, so only one question of each kind can wait: a second one would replace the
  // first.
  const waiting = new Map<string, { resolve: (value: never) => void; reject: (error: Error) => void }>();
  const asked = <T>(name: string) =>
    new Promise<T>((resolve, reject) => {
      // Logged when the question is asked, not when it is answered.
      calls.push(name);
      waiting.set(name, { resolve, reject });
    });
  const machine: ChatVoiceRecording = new ChatVoiceRecording({
    canUse: () => usable(),
    onChange: ({ phase, error }: VoiceState) => states.push(error ? `${phase}: ${error}` : phase),
    onSend: (voice) => sent.push(voice),
    onDraft: (voice) => drafts.push(voice?.uri),
    prepare: () => asked('prepare'),
    start: () => calls.push('start'),
    stop: () => asked('stop'),
    save: () => asked('save'),
    discard: async () => calls.push('discard'),
    remove: async ({ uri }) => calls.push(`remove ${uri}`),
    close: () => asked('close'),
  });
  // `setImmediate` fires after the pending promise callbacks, so the machine has gone as far as it
  // can before the test looks.
  const rest = () => new Promise((resolve) => setImmediate(resolve));
  const answer = async (name: string, value?: unknown) => {
    const question = waiting.get(name);
    if (!question) throw new Error(`Nobody waits for "${name}"`);
    // Has to happen before `rest`, during which the machine may ask the same question anew.
    waiting.delete(name);
    if (value instanceof Error) question.reject(value);
    else question.resolve(value as never);
    await rest();
  };
  const hold = async () => {
    void machine.begin();
    await answer('prepare', true);
  };
  return { machine, calls, states, sent, drafts, answer, hold, rest };
}

test('what is said while the finger holds is sent when it lets go', async () => {
  const { machine, calls, states, sent, answer, hold } = device();
  await hold();
  void machine.release();
  await answer('stop', raw);
  await answer('save', kept);
  expect(sent).toEqual([kept]);
  // The microphone isn't released yet.
  void machine.begin();
  // Until this answer `finishing` is set, so the second `begin` returned at once and left no other
  // "preparing" in the list.
  await answer('close');
  expect(states).toEqual(['preparing', 'holding', 'stopping', 'idle']);
  expect(calls).toEqual(['prepare', 'start', 'stop', 'save', 'discard', 'close']);
});

test('a locked recording outlives the finger and ends in a preview', async () => {
  const { machine, states, sent, answer } = device();
  void machine.begin();
  // 64 upwards is just enough to lock. The second move finds the recording locked and gives
  // nothing, though the phase is still "preparing".
  expect([machine.move(0, -64), machine.move(0, -70)]).toEqual(['lock', undefined]);
  await answer('prepare', true);
  // Ignored because the recording is locked; it is `stop` that ends it.
  void machine.release();
  void machine.stop();
  await answer('stop', raw);
  await answer('save', kept);
  await answer('close');
  expect(machine.state).toEqual({ phase: 'preview', voice: kept });
  void machine.begin();
  machine.sendPreview();
  // The first call has made the phase "idle", so the voice goes out once.
  machine.sendPreview();
  expect(sent).toEqual([kept]);
  expect(states).toEqual(['preparing', 'locked', 'stopping', 'preview', 'idle']);
});

test('a preview outlives the application, until it is sent or deleted', async () => {
  const { machine, calls, drafts, answer, hold } = device();
  await hold();
  void machine.background();
  await answer('stop', raw);
  await answer('save', kept);
  await answer('close');
  // `dispose` clears `live` before it cancels. So the draft isn't withdrawn and the kept file
  // isn't removed.
  void machine.dispose();
  expect(drafts).toEqual([kept.uri]);

  // A fresh machine plays the restarted application: it knows the voice only through `recall`.
  const next = device();
  next.machine.recall(kept);
  next.machine.sendPreview();
  expect([next.sent, next.drafts]).toEqual([[kept], [kept.uri, undefined]]);
  next.machine.recall(kept);
  await next.machine.cancel();
  expect([next.calls, next.drafts.at(-1)]).toEqual([[`remove ${kept.uri}`], undefined]);
  expect(calls.at(-1)).toBe('close');
});

describe('nothing is sent', () => {
  test('after a tap', async () => {
    const { machine, calls, states, answer } = device();
    void machine.begin();
    // The microphone is still being prepared, so this cancels. `begin` then sees an outdated
    // generation and closes without starting.
    void machine.release();
    await answer('prepare', true);
    await answer('close');
    expect(states).toEqual(['preparing', 'stopping', 'idle']);
    expect(calls).not.toContain('start');
  });

  test('that is too short to say anything', async () => {
    const { machine, calls, answer, hold } = device();
    await hold();
    void machine.release();
    // 0.3 is below `SHORTEST_VOICE`, 0.35, so `save` is never asked and needs no answer.
    await answer('stop', { ...raw, seconds: 0.3 });
    await answer('close');
    expect(machine.state.error).toBe('Удерживай микрофон, чтобы записать сообщение.');
    expect(calls).toContain('discard');
  });

  test.each(['stop', 'save'])('when it was cancelled while waiting for "%s"', async (step) => {
    const { machine, calls, states, sent, answer, hold } = device();
    await hold();
    void machine.release();
    if (step === 'save') await answer('stop', raw);
    // The ending already under way isn't started again; only its generation and intent become
    // outdated.
    void machine.cancel();
    await answer(step, step === 'stop' ? raw : kept);
    await answer('close');
    expect(sent).toEqual([]);
    expect(states.at(-1)).toBe('idle');
    expect(calls.slice(-2)).toEqual(['discard', 'close']);
    // Only after `save` is there a kept file to remove. What the recorder wrote is discarded in
    // both cases.
    expect(calls.includes(`remove ${kept.uri}`)).toBe(step === 'save');
  });

  test('from the background: it waits as a preview', async () => {
    const { machine, sent, answer, hold } = device();
    await hold();
    void machine.release();
    await answer('stop', raw);
    void machine.background();
    // Coming back doesn't revive the sending: `background` has already changed the intent to
    // "preview".
    machine.resume();
    await answer('save', kept);
    expect(sent).toEqual([]);
    expect(machine.state.phase).toBe('preview');
  });

  test('once the composer is gone', async () => {
    const { machine, calls, states, sent, answer, hold } = device();
    await hold();
    void machine.dispose();
    await answer('stop', raw);
    await answer('close');
    // No phase is reported after `dispose`, yet the recording is still stopped and discarded and
    // the microphone closed.
    expect([states, sent]).toEqual([['preparing', 'holding'], []]);
    expect(calls.slice(-2)).toEqual(['discard', 'close']);
    void machine.begin();
    expect(calls.at(-1)).toBe('close');
  });
});

test('leaving the dialogue drops what is being said, but not what is on its way', async () => {
  let open = true;
  const { machine, sent, answer, hold } = device(() => open);
  const leave = () => {
    open = false;
    // In the first round the finger is up, so `sending` is true and the message goes on although
    // `canUse` now gives false. In the second round the recording is cancelled and never reaches
    // `save`.
    if (!machine.sending) void machine.cancel();
  };
  for (const letGo of [true, false]) {
    open = true;
    await hold();
    if (letGo) void machine.release();
    leave();
    await answer('stop', raw);
    if (letGo) await answer('save', kept);
    await answer('close');
    expect(machine.state.phase).toBe('idle');
  }
  expect(sent).toEqual([kept]);
});

describe('a microphone that cannot be had', () => {
  const refused = 'Разреши микрофон в настройках, чтобы записать голосовое.';

  test.each([
    [refused, new ChatVoiceError(refused)],
    ['Не удалось начать запись. Проверь доступ к микрофону.', new Error('busy')],
  ])('%s', async (text, error) => {
    const { machine, answer } = device();
    void machine.begin();
    await answer('prepare', error);
    // The phase is "idle" by now, so this neither cancels anything nor clears the error.
    void machine.release();
    // A failing `close` is swallowed, and the earlier error stays on show.
    await answer('close', new Error('nothing to close'));
    expect(machine.state).toEqual({ phase: 'idle', error: text });
  });

  test('does not disturb the next try', async () => {
    const { machine, calls, states, answer, rest } = device();
    void machine.begin();
    await answer('prepare', new Error('busy'));
    // Allowed, as the phase is "idle", but it waits for the pending `close` before it asks for the
    // microphone. Hence no second "prepare" in the calls yet.
    void machine.begin();
    await rest();
    expect(calls).toEqual(['prepare', 'close']);
    await answer('close');
    // The first `begin` ends here too. It sees that `starts` has moved on and doesn't reset the
    // new attempt to "idle".
    expect(states.at(-1)).toBe('preparing');
    await answer('prepare', true);
    expect(machine.state.phase).toBe('holding');
  });
});

test.each(['stop', 'save'])('a recording that is lost at "%s" is reported', async (step) => {
  const { machine, answer, hold } = device();
  await hold();
  void machine.release();
  // An empty answer counts as a failure just like a rejected `save`, and gives the same text.
  await answer('stop', step === 'stop' ? null : raw);
  if (step === 'save') await answer('save', new Error('full'));
  await answer('close');
  expect(machine.state).toEqual({ phase: 'idle', error: 'Не удалось сохранить запись. Попробуй ещё раз.' });
});

// Cancelling needs 72 to the left and more movement across than along, so -71 is one short and the
// tie at -72, -72 goes to locking. The last finger is 64 up, but 90 across outweighs that, and
// sliding right means nothing.
test.each([
  [-72, 0, 'cancel'],
  [-71, 0, undefined],
  [-80, -30, 'cancel'],
  [-80, -90, 'lock'],
  [-72, -72, 'lock'],
  [90, -64, undefined],
])('a finger moved by %d and %d means %s', (dx, dy, gesture) => {
  expect(voiceGesture(dx, dy)).toBe(gesture);
});
