import { createDialogueSlide } from './dialogueSlide';

/** A dialogue on a screen 390 wide. Its motions end when the test says so. */
function dialogue() {
  const told = { at: 0, left: 0, resting: false, stays: false, arrive: () => {} };
  const slide = createDialogueSlide(() => ({
    place: (offset) => {
      told.at = offset;
    },
    move(to, _duration, done) {
      let cancelled = false;
      told.arrive = () => {
        if (cancelled) return;
        told.at = to;
        done();
      };
      return () => {
        cancelled = true;
      };
    },
    dismissKeyboard: () => {},
    onBack: () => {
      told.left += 1;
    },
    staysFor: () => told.stays,
    onPhase: (phase) => {
      told.resting = phase === 'shown';
    },
  }));
  return Object.assign(told, { slide });
}

function shown() {
  const told = dialogue();
  told.slide.show(false);
  told.arrive();
  return told;
}

test('it slides in, and says once that it has left', () => {
  const told = dialogue();
  told.slide.close();
  told.slide.show(false);
  expect([told.at, told.resting]).toEqual([-390, false]);
  told.arrive();
  expect([told.at, told.resting]).toEqual([0, true]);
  told.slide.close();
  told.slide.close();
  told.arrive();
  told.slide.close();
  expect([told.at, told.resting, told.left]).toEqual([-390, false, 1]);
  told.slide.hide();
  told.slide.show(false);
  told.arrive();
  expect(told.resting).toBe(true);
});

test.each([
  ['a short way', 100, 0, 0],
  ['less far, but fast', 40, 0.7, 1],
  ['far', 115, 0, 1],
  ['far, until the finger is taken away', 115, undefined, 0],
  ['far, but something comes back over it', 115, 0, 0, true],
])('pushed %s, it knows where to go', (_name, travel, speed, left, stays = false) => {
  const told = Object.assign(shown(), { stays });
  told.slide.grab();
  told.slide.drag(-30);
  expect(told.at).toBeCloseTo(0);
  told.slide.drag(travel);
  expect(told.at).toBe(-travel);
  told.slide.release(travel, 0, speed);
  told.arrive();
  expect([told.at, told.left]).toEqual([left ? -390 : 0, left]);
});

test('nothing stays halfway when the application has been away', () => {
  const opening = dialogue();
  opening.slide.show(false);
  opening.slide.recover();
  opening.arrive();
  expect([opening.at, opening.resting, opening.left]).toEqual([0, true, 0]);

  const closing = shown();
  closing.slide.close();
  closing.slide.recover();
  closing.arrive();
  expect([closing.at, closing.left]).toEqual([-390, 1]);
});
