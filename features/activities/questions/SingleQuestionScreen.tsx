import { useContext } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { materialAudienceAllows } from '@/domain/activities/catalogueDisplay';
import { type PoolQuestion, questionCategory } from '@/domain/activities/questionCategories';
import type { DayStamp } from '@/domain/base/common';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useVisitDay } from '@/platform/running/useNow';
import { useApp } from '@/store/storeContext';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { ActivityTripletContext } from './activityTripletContext';
import { SingleAnswer } from './SingleAnswer';

type Props = {
  question: PoolQuestion;
  sessionId?: string;
  onClose: () => void;
  controls?: CardNavigation;
  active?: boolean;
  onPlayingChange?: (playing: boolean) => void;
  /** Has no effect: whether a question for adults opens depends only on the person's age and setting. */
  adultApproved?: boolean;
  /** The title under which the person found the question, such as that of a collection or a topic. */
  contextTitle?: string;
  taskDay?: DayStamp;
};

/** One question in the frame of an activity. A person for whom it isn't meant sees a short note instead. */
export function SingleQuestionScreen(props: Props) {
  const { question, sessionId, onClose, controls, active = true, taskDay } = props;
  const { state } = useApp();
  const gender = useAccount().snapshot?.profile.gender;
  const catalogue = useCatalogue();
  const triplet = useContext(ActivityTripletContext);
  const day = useVisitDay();

  const material = catalogue.material(question.sourceGameId);
  // If the partner waits for an answer, the question opens even if it was written for the other gender.
  const isAsked = state.scenarioSessions.some(({ id }) => id === sessionId);
  if (!isAsked && !materialAudienceAllows(material, gender)) {
    return (
      <ActivitySheet materialTitle="Активность" onClose={onClose}>
        <EmptyScreen note="Эта карточка недоступна." />
      </ActivitySheet>
    );
  }
  if (questionCategory(question.category)?.adult && !adultActivityAllowed(state)) {
    return <AdultContentConsentSheet onClose={onClose} />;
  }

  return (
    <ActivitySheet
      headerTitle={taskDay ? 'Шаг к близости' : undefined}
      favorite={catalogue.material(question.id) && { kind: 'game', id: question.id }}
      materialTitle={question.prompt}
      adult={questionCategory(question.category)?.adult}
      navigation={controls}
      onClose={onClose}
    >
      <SingleAnswer
        // The day is part of the key, so that a question left open overnight begins anew.
        key={triplet?.sessionIdFor(question.id) ?? sessionId ?? `${question.id}:${day}`}
        question={question}
        initialSessionId={sessionId}
        categoryTitle={props.contextTitle ?? catalogue.collection(material?.collectionId)?.title}
        controls={controls}
        active={active}
        taskDay={taskDay}
        onPlayingChange={props.onPlayingChange}
        onClose={onClose}
      />
    </ActivitySheet>
  );
}
