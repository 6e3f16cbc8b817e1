import { shouldFinishEdgeSwipe } from '@/host/tabs/edgeSwipe';

const OPENING = 270;
const CLOSING = 240;
const RETURNING = 190;
const RETURNING_ALONE = 160;

export type SlidePhase =
  | 'hidden'
  | 'opening'
  | 'shown'
  | 'dragging'
  | 'returning'
  | 'closing'
  /** The dialogue is out of sight and `onBack` was called, but the shell has not changed the tab yet. */
  | 'left';

export type SlideSurface = {
  /** Puts the dialogue at this offset at once: 0 when it is in view, minus its width when it is out of sight. */
  place(offset: number): void;
  /** Moves the dialogue to this offset and then calls `done`, unless the returned function is called before. */
  move(to: number, duration: number, done: () => void): () => void;
  dismissKeyboard(): void;
  /** Called once the dialogue has slid out of sight. */
  onBack(): void;
  /** Called when a swipe is about to close the dialogue. If it returns true, the dialogue stays. */
  staysFor(): boolean;
  onPhase(phase: SlidePhase): void;
};

/** How the dialogue comes in from the left, and leaves the same way. */
export function createDialogueSlide(surface: () => SlideSurface) {
  let phase: SlidePhase = 'hidden';
  let width = 390;
  let cancel = () => {};

  function enter(next: SlidePhase): void {
    if (phase === next) return;
    phase = next;
    surface().onPhase(next);
  }

  function halt(): void {
    cancel();
    cancel = () => {};
  }

  function move(through: SlidePhase, to: number, duration: number, done: () => void): void {
    halt();
    enter(through);
    cancel = surface().move(to, duration, done);
  }

  function leave(): void {
    enter('left');
    surface().onBack();
  }

  const settle = () => enter('shown');

  function close(): void {
    if (phase === 'hidden' || phase === 'closing' || phase === 'left') return;
    surface().dismissKeyboard();
    move('closing', -width, CLOSING, leave);
  }

  /**
   * Ends a movement at once, so that the dialogue doesn't stay halfway: when the application goes to the background or
   * comes back, and when the person turns animations off.
   */
  function recover(): void {
    halt();
    const stays = phase !== 'hidden' && phase !== 'closing' && phase !== 'left';
    surface().place(stays ? 0 : -width);
    if (stays) settle();
    if (phase === 'closing') leave();
  }

  return {
    measure(measured: number): void {
      if (measured > 0) width = measured;
    },
    /** @param pulled a finger is pulling the dialogue in from the left edge, so no animation has to bring it in */
    show(pulled: boolean): void {
      if (pulled) {
        halt();
        settle();
      } else if (phase === 'hidden') {
        surface().place(-width);
        move('opening', 0, OPENING, settle);
      }
    },
    hide(): void {
      halt();
      enter('hidden');
    },
    close,
    recover,

    /** A finger begins to push the dialogue away. The `travel` of `drag` and `release` is positive to the left. */
    grab(): void {
      if (phase !== 'shown' && phase !== 'returning') return;
      halt();
      surface().dismissKeyboard();
      enter('dragging');
    },
    drag(travel: number): void {
      if (phase === 'dragging') surface().place(-Math.max(0, Math.min(width, travel)));
    },
    /** @param speed undefined if the gesture was cancelled */
    release(travel: number, dy: number, speed?: number): void {
      if (phase !== 'dragging') return;
      if (speed === undefined) move('returning', 0, RETURNING_ALONE, settle);
      else if (shouldFinishEdgeSwipe(travel, dy, speed, width) && !surface().staysFor()) close();
      else move('returning', 0, RETURNING, settle);
    },
  };
}
