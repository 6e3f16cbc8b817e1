/*
 * Turns the state of the main screen into the sheets over the tabs. Fields of `view` decide what
 * is open, closing goes through `screen.close` with the name of the field, and a choice inside a
 * sheet continues through `routing` or in the dialogue. Some sheets stay mounted and are told
 * whether to show, while others exist only as long as their field is set. The open activity and
 * the open date are prepared first, because the sheet that has to carry them depends on what else
 * is open.
 */
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { DateArticleScreen } from '@/features/activities/dates/DateArticleScreen';
import { DateSurpriseDetails } from '@/features/activities/dates/DateSurpriseDetails';
import { ActivityBrowser } from '@/features/catalogue/browser/ActivityBrowser';
import { CatalogueCategorySheet } from '@/features/catalogue/CatalogueCategorySheet';
import { DatesSheet } from '@/features/catalogue/dates/DatesSheet';
import { FavoritesSheet } from '@/features/catalogue/favourites/FavoritesSheet';
import { ActivityCategoryIntro } from '@/features/catalogue/intro/ActivityCategoryIntro';
import { MyNuancesSheet } from '@/features/catalogue/questionnaire/MyNuancesSheet';
import { MoodSheet } from '@/features/dialogue/moods/MoodSheet';
import { DailyTaskSheet } from '@/features/games/dailyTask/DailyTaskSheet';
import { GameSheet } from '@/features/games/GameSheet';
import { AccountProfileSheet } from '@/features/onboarding/profile/AccountProfileSheet';
import { ShareSheet } from '@/media/sharing/ShareSheet';
import { PointsSheet } from '@/shell/series/PointsSheet';
import { AwaitedTarget } from './AwaitedTarget';
import type { MainScreen, MainScreenView } from './mainScreen';
import { NewVersionNotice } from './NewVersionNotice';
import type { Routing } from './routing';

type Props = { screen: MainScreen; routing: Routing; view: MainScreenView };

/** The sheets that open over the tabs. When several are open, the one further down in the code lies on top. */
export function Overlays({ screen, routing, view }: Props) {
  // If the person opens an activity from the sheet of a category or of the favourites, that sheet stays open. It gets
  // `activities` as its prop `overlay`, and draws them over its own content.
  const activities = (view.gameId !== undefined || view.browse !== undefined) && (
    <>
      <GameSheet
        {...view.gameOptions}
        id={view.gameId}
        taskDay={view.gameTaskDay}
        onClose={() => screen.close('gameId')}
      />
      {view.browse && (
        <ActivityBrowser
          request={view.browse}
          onClose={() => screen.close('browse')}
          onChosen={() => {
            // The browser may be lying over the favourites as their `overlay`, so they are closed
            // as well before the dialogue opens.
            screen.close('favorites');
            screen.openDialogue();
          }}
          onMood={() => {
            screen.close('favorites');
            screen.askForMood();
          }}
        />
      )}
    </>
  );
  // Kept apart from `activities`, because the sheet of a category doesn't carry it. A date is
  // drawn over the favourites if they are open, and otherwise directly over the tabs, even when a
  // category is set.
  const dates = view.dateId !== undefined && (
    <DatesSheet
      id={view.dateId}
      onClose={() => screen.close('dateId')}
      onChosen={() => {
        // One change clears the date and the favourites that may lie beneath it.
        screen.change({ dateId: undefined, favorites: false });
        screen.openDialogue();
      }}
    />
  );
  // `activities` must appear in one place only, or the same game would be mounted twice. Open
  // favourites come first, then the sheet of a category, then the place directly over the tabs.
  // With `favorites` true and a category set, the first two conditions below are false and the
  // favourites carry it. React mounts the content anew when it moves from one of these places to
  // another. The keys of `AwaitedTarget` and `DateSurpriseDetails` have a similar effect on
  // purpose: another target or id starts with fresh state.
  return (
    <>
      {view.awaited && (
        <AwaitedTarget
          key={JSON.stringify(view.awaited)}
          target={view.awaited}
          onArrived={routing.openNotificationTarget}
          onClose={() => screen.close('awaited')}
        />
      )}
      <NewVersionNotice
        visible={view.updateNoticeOpen}
        onClose={() => screen.close('updateNoticeOpen')}
        onAvailable={(updateAvailable) => screen.change({ updateAvailable })}
      />
      {view.interestDate && (
        <DateArticleScreen
          independent
          material={view.interestDate}
          onClose={() => screen.close('interestDate')}
        />
      )}
      {view.dateSurpriseId !== undefined && (
        <DateSurpriseDetails
          key={view.dateSurpriseId}
          id={view.dateSurpriseId}
          onClose={() => screen.close('dateSurpriseId')}
        />
      )}
      <CatalogueCategorySheet
        id={view.catalogueCategory}
        onClose={() => screen.close('catalogueCategory')}
        onCollection={routing.openCollection}
        onAuthored={routing.openCollection}
        onDailyCollection={() => {
          // With the category cleared, the browser is no longer drawn as the overlay of its sheet,
          // but directly over the tabs.
          screen.close('catalogueCategory');
          routing.openBrowse('spark');
        }}
        overlay={!view.favorites && activities}
      />
      {!view.favorites && view.catalogueCategory === undefined && activities}
      {!view.favorites && dates}
      <FavoritesSheet
        visible={view.favorites}
        onClose={() => screen.close('favorites')}
        onOpen={routing.openFavorite}
        overlay={
          (activities || dates) && (
            <>
              {activities}
              {dates}
            </>
          )
        }
      />
      <AccountProfileSheet visible={view.profile} onClose={() => screen.close('profile')} />
      {view.adultNote && <AdultContentConsentSheet onClose={() => screen.close('adultNote')} />}
      <PointsSheet visible={view.points} onClose={() => screen.close('points')} />
      {view.dailyIntroOpen && (
        <ActivityCategoryIntro mode="daily" category="" onStart={() => screen.close('dailyIntroOpen')} />
      )}
      <MoodSheet
        visible={view.sparkMoodOpen}
        doneLabel={view.selectionAfterMood ? 'Открыть подборку' : 'Готово'}
        onClose={() => screen.close('sparkMoodOpen')}
        onDone={routing.afterMood}
      />
      {view.nuancesOpen && (
        <MyNuancesSheet onClose={() => screen.close('nuancesOpen')} onContinue={routing.afterNuances} />
      )}
      <DailyTaskSheet
        day={view.taskDay}
        onClose={() => screen.close('taskDay')}
        onGame={routing.openTaskGame}
      />
      <ShareSheet payload={view.share} onClose={() => screen.close('share')} onSent={screen.openDialogue} />
    </>
  );
}
