import { particles } from './confetti';

test('the particles fly as they were designed', () => {
  expect(particles).toHaveLength(88);
  expect([0, 44, 87].map((index) => particles[index])).toMatchObject([
    { fromLeft: true, round: true, color: '#FF554D', seed: 0, delay: 330, duration: 2200 },
    { fromLeft: true, round: false, color: '#C96B8C', seed: 0.12, delay: 594, duration: 2260 },
    { fromLeft: false, round: false, color: '#F0AE52', seed: 0.88, delay: 616, duration: 2640 },
  ]);
});
