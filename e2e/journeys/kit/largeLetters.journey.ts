/*
 * Opens the gallery's pages on a narrow screen with enlarged letters and measures whether anything
 * sticks out. The measuring runs inside the page and returns the texts of the offending elements,
 * so an empty list means that everything fits. Each page is measured at both font sizes, and a
 * failure names the page and the size.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { galleryJourney } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';

/**
 * Each entry is put behind the font size: `step=welcome#onboarding` becomes
 * `/?font=1.3&step=welcome#onboarding`. What belongs to the query must therefore stand before the
 * `#`.
 */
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

/** The texts of all elements that reach beyond the screen, and of the buttons that are too small for their text. */
const spilled = (phone: Page): Promise<(string | null)[]> =>
  phone.evaluate(() => {
    const beyond = [...document.querySelectorAll('[role], [dir=auto], input')].filter((element) => {
      const { left, right, width } = element.getBoundingClientRect();
      // Elements without a width aren't drawn and can't stick out.
      return width > 0 && (left < 0 || right > innerWidth);
    });
    const tight = [...document.querySelectorAll('[role=button]')].filter((button) => {
      if (!button.textContent) return false;
      // A range measures the text itself, which can be larger than the button around it.
      const text = document.createRange();
      text.selectNodeContents(button);
      const inner = text.getBoundingClientRect();
      const { left, right, top, bottom } = button.getBoundingClientRect();
      // One pixel of leeway keeps rounded positions from counting as a fault.
      return (
        inner.left < left - 1 || inner.right > right + 1 || inner.top < top - 1 || inner.bottom > bottom + 1
      );
    });
    // An input has no text content, so it is reported by its label.
    return [...beyond, ...tight].map((element) => element.textContent || element.ariaLabel);
  });

galleryJourney(
  'with large letters, nothing reaches beyond the screen or its button',
  async ({ openPhone }) => {
    const phone = await openPhone({ viewport: { width: 360, height: 640 } });
    for (const font of [1.3, 2]) {
      for (const page of pages) {
        await phone.goto(new URL(`/?font=${font}&${page}`, phone.url()).href);
        await phone.getByRole('button').first().waitFor();
        assert.deepEqual(await spilled(phone), [], `${page} at ${font}`);
      }
      // The sheet «Карточки» has two buttons beside each other.
      await phone.goto(new URL(`/?font=${font}#sheets`, phone.url()).href);
      await press(phone, 'Карточки');
      await phone.getByRole('button', { name: 'Подробнее' }).waitFor();
      assert.deepEqual(await spilled(phone), [], `two buttons at ${font}`);
    }
  },
);
