import { strict as assert } from 'node:assert';
import { galleryJourney } from '@/e2e/harness/journey';

const pages = [
  '#buttons',
  '#kit',
  '#notices',
  '#pickers',
  ...['welcome', 'profile', 'features', 'notifications'].map((step) => `step=${step}#onboarding`),
  'step&choice=join#pairing',
  'step&page=invite&age=1#pairing',
  'age=1#pairing',
  '#signIn',
  'signup&page=email#signIn',
  'page=reset-password&email=sonya@example.com#signIn',
];

galleryJourney('with the largest letters, nothing reaches beyond the screen', async ({ openPhone }) => {
  const phone = await openPhone({ viewport: { width: 360, height: 740 } });
  for (const page of pages) {
    await phone.goto(new URL(`/?font=2&${page}`, phone.url()).href);
    await phone.getByRole('button').first().waitFor();
    const beyond = await phone.evaluate(() =>
      [...document.querySelectorAll('[role], [dir=auto], input')]
        .filter((element) => {
          const { left, right, width } = element.getBoundingClientRect();
          return width > 0 && (left < 0 || right > innerWidth);
        })
        .map((element) => element.textContent || element.ariaLabel),
    );
    assert.deepEqual(beyond, [], page);
  }
});
