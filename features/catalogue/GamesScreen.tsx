/*
 * Lays out the catalogue tab as one scrolling list. The first steps, the entry to the AI selection
 * and the first section form a block whose lower end is reported through a context; the further
 * sections follow it. Sections share one set of callbacks, and a step is answered by its index.
 * The pairing sheet stands outside the list and is opened by the first step.
 */
import { useContext } from 'react';
import { ScrollView, View } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { CloudPairSheet } from '@/features/onboarding/pairing/CloudPairSheet';
import { FirstControlsEnd, useMainListScroll } from '@/host/tabs/mainListScroll';
import type { BrowseSection } from '@/host/tabs/openRequests';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { GLASS_SCROLL_BOTTOM, SCREEN_TOP, useScreenTop } from '@/ui/glass/glassContexts';
import { usePageMargins } from '@/ui/viewport/usePageMargins';
import { AiSelectionEntry } from './aiSelection/AiSelectionEntry';
import { ActivityOnboardingCard } from './firstSteps/ActivityOnboardingCard';
import type { FirstSteps } from './firstSteps/activityOnboarding';
import { ScenarioCoversSection } from './practices/ScenarioCoversSection';
import { shownSectionIds } from './sections/catalogueSections';
import { RankedSection } from './sections/RankedSection';

type Props = {
  /** Which first steps are done. Without it, `stepsSeenIn` reads them from the pair's state. */
  onboarding?: FirstSteps;
  onboardingReady?: boolean;
  /** Opens the questionnaire «Мои тонкости». */
  onFirstTask: () => void;
  onMood?: () => void;
  onBrowse: (section: BrowseSection, startKey?: string, category?: string, topic?: string) => void;
  onCollection: (id: string) => void;
  onCategory: (id: string) => void;
  /**
   * Handed on to the practices only; the other sections do not learn of it.
   */
  active?: boolean;
};

/**
 * Split once, when the module loads. The empty default keeps the id a string if no section is
 * shown.
 */
const [firstSection = '', ...furtherSections] = shownSectionIds;

/** The tab "Активности": the first steps, and the catalogue in the order that suits today's moods. */
export function GamesScreen(props: Props) {
  const { onboarding, onboardingReady = true, onMood, active = true } = props;
  const { state } = useApp();
  const joined = useHasPartner();
  const [pairing, setPairing] = usePlace('pairing', false);

  const onCollection = useLatest(props.onCollection);
  const onCategory = useLatest(props.onCategory);
  const onQuestionnaire = useLatest(props.onFirstTask);
  const onDailyCollection = useLatest(() => props.onBrowse('spark'));
  const ways = { onCollection, onCategory, onQuestionnaire, onDailyCollection };
  // The order has to match the flags of `stepsSeenIn`: partner, questionnaire, mood, daily
  // collection. `onMood` may be undefined, which is why the card's handler calls a step with `?.`.
  const steps = [() => setPairing(true), onQuestionnaire, onMood, onDailyCollection];

  const tellEnd = useContext(FirstControlsEnd);
  const { paddingLeft, paddingRight } = usePageMargins();
  // The larger margin is used on both sides to keep the content centred: margins of 44 and 16 give
  // 44 twice.
  const gutter = Math.max(paddingLeft, paddingRight);
  const paddingTop = useScreenTop() + SCREEN_TOP;
  return (
    <>
      <ScrollView
        testID="catalogue"
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={useMainListScroll()}
        contentContainerStyle={{ paddingTop, paddingBottom: GLASS_SCROLL_BOTTOM, paddingHorizontal: gutter }}
      >
        <View onLayout={({ nativeEvent: { layout } }) => tellEnd(layout.y + layout.height)}>
          <ActivityOnboardingCard
            done={onboarding ?? stepsSeenIn(state, joined)}
            ready={onboardingReady}
            onStep={(index) => steps[index]?.()}
          />
          <AiSelectionEntry />
          <RankedSection id={firstSection} gutter={gutter} ways={ways} />
        </View>
        {furtherSections.map((id) =>
          id === 'scenario-covers' ? (
            <ScenarioCoversSection key={id} active={active} />
          ) : (
            <RankedSection key={id} id={id} gutter={gutter} ways={ways} />
          ),
        )}
      </ScrollView>
      <CloudPairSheet visible={pairing} onClose={() => setPairing(false)} />
    </>
  );
}

/**
 * Missing entries count as not done. The last step has no record in the state to be read from, so
 * it stays open unless `onboarding` says otherwise.
 */
function stepsSeenIn({ activePerson, personalNuances, moods }: PairState, joined: boolean): FirstSteps {
  return [joined, Boolean(personalNuances[activePerson]), Boolean(moods[activePerson]), false];
}
