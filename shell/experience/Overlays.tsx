import { Image, StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { memberName, otherPerson } from '@/domain/pair/persons';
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
import { PairCalendarDates } from '@/features/space/calendar/PairCalendarDates';
import { ShareSheet } from '@/media/sharing/ShareSheet';
import { PointsSheet } from '@/shell/series/PointsSheet';
import { useApp } from '@/store/storeContext';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { Avatar } from '@/ui/kit/Avatar';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { MainScreen, MainScreenView } from './mainScreen';
import { NewVersionNotice } from './NewVersionNotice';
import type { Routing } from './routing';

type Props = { screen: MainScreen; routing: Routing; view: MainScreenView };

/** What opens over the tabs. A later one lies above an earlier one. */
export function Overlays({ screen, routing, view }: Props) {
  const sheet = (overlay: 'favorites' | 'profile') => ({
    full: true,
    visible: view[overlay],
    onClose: () => screen.close(overlay),
    background: <GlassBackdrop />,
  });
  // What is opened from a category or from the favourites is mounted in their sheet, which stays open beneath it.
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
  const dates = view.dateId !== undefined && (
    <DatesSheet
      id={view.dateId}
      onClose={() => screen.close('dateId')}
      onChosen={() => {
        screen.change({ dateId: undefined, favorites: false });
        screen.openDialogue();
      }}
    />
  );
  return (
    <>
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
      <Sheet {...sheet('profile')} title="Профиль">
        <Members />
      </Sheet>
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

function Members() {
  const { state } = useApp();
  const { snapshot, signOut } = useAccount();
  const { profile, pair } = snapshot ?? {};
  const own = memberName(state);
  const partner = pair?.connected ? memberName(state, otherPerson(state.activePerson)) : undefined;
  return (
    <View style={styles.members}>
      <View style={styles.portraits}>
        <Portrait name={own} photo={profile?.avatar} />
        {partner && <Portrait name={partner} photo={pair?.partner?.avatar} />}
      </View>
      <Txt role="heading" size={26} weight="serif" style={styles.names}>
        {partner ? `${own} и ${partner}` : own}
      </Txt>
      <View style={styles.dates}>
        <PairCalendarDates partnerConnected={partner !== undefined} />
      </View>
      <Button title="Выйти из аккаунта" variant="secondary" onPress={signOut} style={styles.leave} />
    </View>
  );
}

function Portrait({ name, photo }: { name: string; photo?: string | null }) {
  const uri = useCloudMediaUri(photo);
  return (
    <View style={styles.portrait}>
      {uri ? <Image source={{ uri }} style={styles.photo} /> : <Avatar name={name} size={88} />}
    </View>
  );
}

const styles = StyleSheet.create({
  members: { alignItems: 'center', paddingTop: 32 },
  portraits: { flexDirection: 'row', paddingLeft: 18 },
  /** One lies on the other, like photos on a table. */
  portrait: { marginLeft: -18, borderWidth: 4, borderColor: '#281C23', borderRadius: 48 },
  photo: { width: 88, height: 88, borderRadius: 44 },
  names: { marginTop: 18, textAlign: 'center' },
  dates: { alignSelf: 'stretch' },
  leave: { alignSelf: 'stretch', marginTop: 40 },
});
