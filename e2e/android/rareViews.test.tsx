/*
 * Mounts views one at a time from a table, directly and not by walking through the application. An
 * error while mounting fails the test of that view, and where the table names a text, the text has
 * to be on the screen too. The props are the least that the views need, with handlers that do
 * nothing.
 */
import { screen } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { catalogueSections, guessCollections } from '@/domain/catalogue/liveCatalogue';
import ActivityScene from '@/e2e/gallery/pages/activityScene';
import Collections from '@/e2e/gallery/pages/collections';
import Kit from '@/e2e/gallery/pages/kit';
import { AiSelectionIntro } from '@/features/catalogue/aiSelection/AiSelectionIntro';
import { CatalogueCategorySheet } from '@/features/catalogue/CatalogueCategorySheet';
import { ActivityTone } from '@/features/catalogue/favourites/ActivityTone';
import type { OnboardingController } from '@/features/onboarding/flow/onboardingController';
import type { OnboardingState } from '@/features/onboarding/flow/onboardingState';
import { AccountFailure, ProfileFailure, RestoreFailure } from '@/features/onboarding/OnboardingFailure';
import { RegistrationPage } from '@/features/onboarding/pairing/RegistrationPage';
import { Crystal } from '@/host/series/seriesShapes';
import { mountScreen } from '@/host/testing/mountScreen';

// No other test mounts these views, and only what is mounted can break the phone's rules for styles and texts.

const stay = () => {};
/**
 * Shared by the three failure views. The casts hide that only the two messages are filled in: a
 * view that starts to read another field while it mounts gets undefined here, and the compiler
 * won't tell.
 */
const failed = {
  flow: {} as OnboardingController,
  state: { restoreMessage: 'Не вышло', account: { error: 'Не вышло' } } as OnboardingState,
};
/**
 * Takes the id of the first section of the kind "guess" from the live catalogue, so it doesn't
 * depend on a fixed id. The row that uses it expects the title of the first guessing collection,
 * read from the catalogue as well.
 */
const guesses = {
  id: catalogueSections.find(({ kind }) => kind === 'guess')?.id,
  ...{ onClose: stay, onCollection: stay, onAuthored: stay, onDailyCollection: stay },
};

/**
 * The key becomes part of the test's name. A row without `text` checks only that the view mounts.
 */
const views: Record<string, { view: ReactElement; text?: string }> = {
  'the kit': { view: <Kit />, text: 'НОВОЕ' },
  'all forms of a collection': { view: <Collections /> },
  'the scene behind a card': { view: <ActivityScene /> },
  "the mascot's crystal": { view: <Crystal width={16} height={38} /> },
  'the mark of a spicy favourite': { view: <ActivityTone tier="spicy" /> },
  'the offer of selections': { view: <AiSelectionIntro onAllow={stay} />, text: 'Разрешить и создать' },
  'the list of guessing games': {
    view: <CatalogueCategorySheet {...guesses} />,
    text: guessCollections[0]?.title,
  },
  'a page with a name and a place': {
    view: <RegistrationPage title="Начнём" brand progress="3/4" />,
    text: '3/4',
  },
  'a draft that is unreadable': { view: <RestoreFailure {...failed} />, text: 'Повторить' },
  'an account that is out of reach': { view: <AccountFailure {...failed} />, text: 'Повторить' },
  'a profile that is out of reach': {
    view: <ProfileFailure {...failed} />,
    text: 'Не удалось открыть профиль',
  },
};

// Each row is a test of its own, so one broken view doesn't hide the others. `%s` takes the key,
// as in "a phone takes the kit".
test.each(Object.entries(views))('a phone takes %s', async (_name, { view, text }) => {
  await mountScreen(view, { reducedMotion: true });
  // `getByText` throws when the text is missing and also when it is there twice, so a row needs a
  // text that its view shows exactly once.
  if (text) expect(screen.getByText(text)).toBeOnTheScreen();
});
