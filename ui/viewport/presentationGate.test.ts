/*
 * Checks when the gate lets prompts open by themselves, and which prompt goes first. The gate gets
 * its delay from outside, so fake timers can step through it.
 */
import { createPresentationGate, nextAutomaticPrompt } from './presentationGate';

test('the gate opens once the last holder has been gone for a while', () => {
  jest.useFakeTimers();
  const gate = createPresentationGate((callback) => {
    const timer = setTimeout(callback, 350);
    return () => clearTimeout(timer);
  });
  // Listeners hear only of changes, so the second `acquire` adds no entry.
  const changes: boolean[] = [];
  gate.subscribe(() => changes.push(gate.ready()));

  const releaseSheet = gate.acquire();
  const releaseMenu = gate.acquire();
  releaseSheet();
  // The second call finds its holder gone and does nothing, so the menu still keeps the gate shut.
  releaseSheet();
  jest.advanceTimersByTime(1000);
  expect(changes).toEqual([false]);
  releaseMenu();
  jest.advanceTimersByTime(349);
  // One millisecond before the delay ends, this cancels the timer. The gate never became ready, so
  // no change is reported.
  const releaseNext = gate.acquire();
  jest.advanceTimersByTime(1000);
  expect(changes).toEqual([false]);
  releaseNext();
  jest.advanceTimersByTime(350);
  expect(changes).toEqual([false, true]);
});

test('the daily introduction comes before the update, and nothing while something is open', () => {
  const waiting = { blocked: false, dailyDue: true, updateAvailable: true };
  expect(nextAutomaticPrompt({ ...waiting, blocked: true })).toBeNull();
  expect(nextAutomaticPrompt(waiting)).toBe('daily');
  expect(nextAutomaticPrompt({ ...waiting, dailyDue: false })).toBe('web-update');
});
