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
  /** Away, and the shell knows it, but has not changed the tab yet. */
  | 'left';

export type SlideSurface = {
  /** Puts the dialogue there at once: 0 when it is in, minus the width when it is out. */
  place(offset: number): void;
  /** Moves it there, and gives the way to end that without a word. */
  move(to: number, duration: number, done: () => void): () => void;
  dismissKeyboard(): void;
  /** The dialogue has left. */
  onBack(): void;
  /** Whether whoever swipes the dialogue away is led to something over it first. */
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

  /** Nothing may stay halfway when the application comes back, or stops to move. */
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
    /** @param pulled somebody else moves it: a finger from the other edge */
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

    /** A finger has taken hold of it. From here on, distances and speeds are those to the left. */
    grab(): void {
      if (phase !== 'shown' && phase !== 'returning') return;
      halt();
      surface().dismissKeyboard();
      enter('dragging');
    },
    drag(travel: number): void {
      if (phase === 'dragging') surface().place(-Math.max(0, Math.min(width, travel)));
    },
    /** @param speed nothing when the finger was taken away */
    release(travel: number, dy: number, speed?: number): void {
      if (phase !== 'dragging') return;
      if (speed === undefined) move('returning', 0, RETURNING_ALONE, settle);
      else if (shouldFinishEdgeSwipe(travel, dy, speed, width) && !surface().staysFor()) close();
      else move('returning', 0, RETURNING, settle);
    },
  };
}
