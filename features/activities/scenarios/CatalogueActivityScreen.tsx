import { useContext, useEffect, useRef, useState } from 'react';
import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import type { SharedEvent } from '@/domain/records/calendar';
import { DateActivityPreview } from '@/features/activities/dates/DateActivityPreview';
import { DatePlanSheet } from '@/features/activities/dates/DatePlanSheet';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { ActivityTripletContext } from '@/features/activities/questions/activityTripletContext';
import { SingleQuestionScreen } from '@/features/activities/questions/SingleQuestionScreen';
import { useResumable } from '@/features/activities/questions/useResumable';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { usePlace } from '@/platform/views/coveringWindows';
import { uid } from '@/store/newIds';
import { nextSessionId } from '@/store/sessions/beginnings';
import { useApp } from '@/store/storeContext';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import CalendarTimePicker from '@/ui/pickers/CalendarTimePicker';
import { doing } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { EVENING, foundSession, plannedEvent, startedSession } from './catalogueSession';
import { ScenarioRunner } from './ScenarioRunner';
import { ScenarioStartCard } from './ScenarioStartCard';
import { SparkAdultConsent } from './SparkAdultConsent';
import { SurprisePreparation } from './SurprisePreparation';

type Props = {
  material: IndexedMaterial;
  /** A session to show, and the card of it to show first. */
  sessionId?: string;
  stepId?: string;
  onClose: () => void;
  /** The navigation of the activity browser, if this screen is one of its cards. */
  browsing?: CardNavigation;
  /** Whether this is the card that the person sees. */
  active?: boolean;
  /** Called with true while a session or a form is open here, which a swipe to another card would leave. */
  onPlayingChange?: (playing: boolean) => void;
  /** Set if the material is the task of a day: that day. */
  taskDay?: DayStamp;
  /** Where the material was found, if not in its own collection. */
  contextCollectionId?: string;
};

/** One material of the catalogue: a date to read about, a question, or a scenario before and after its start. */
export function CatalogueActivityScreen(props: Props) {
  const { material, sessionId, onClose, browsing, active = true, taskDay } = props;
  const { state, dispatch } = useApp();
  const tellSent = useSentNotice();
  const catalogue = useCatalogue();
  const collection =
    catalogue.collection(props.contextCollectionId) ?? catalogue.collection(material.collectionId);
  const tripletId = useContext(ActivityTripletContext)?.sessionIdFor(material.id);
  const found = foundSession(useResumable(), material.id, { tripletId, sessionId, taskDay }, useNow());

  // `found` is read only once: if the partner starts a session while this person reads the card, the card stays.
  const [heldId, setHeldId] = usePlace(`session of ${material.id}`, found?.id);
  const [planned, setPlanned] = usePlace<SharedEvent | undefined>(`plan of ${material.id}`, undefined);
  const [revealTime, setRevealTime] = useState(EVENING);
  const [pickingTime, setPickingTime] = useState(false);
  const started = useRef(false);

  const playing = heldId !== undefined || planned !== undefined;
  const tellPlaying = useLatest((now: boolean) => props.onPlayingChange?.(now));
  useEffect(() => {
    if (active) tellPlaying(playing);
  }, [active, playing, tellPlaying]);

  if (planned) return <DatePlanSheet planned={planned} onClose={() => setPlanned(undefined)} />;

  if (catalogue.adult(material) && !adultActivityAllowed(state)) {
    const choose = (choice: 'allowed' | 'blocked') =>
      dispatch({ type: 'SPARK_ADULT', person: state.activePerson, choice });
    const decline = () => {
      choose('blocked');
      onClose();
    };
    return (
      <ActivitySheet feedbackOnly materialTitle="Карточка 18+" navigation={browsing} onClose={onClose}>
        {active && (
          <SparkAdultConsent
            controls={browsing}
            onAllow={() => choose('allowed')}
            onDecline={decline}
            onClose={onClose}
          />
        )}
      </ActivitySheet>
    );
  }

  const isScenario = material.format === 'scenario';
  const question = isScenario ? undefined : catalogue.read(() => catalogueQuestion(material.id));
  const isRead = material.date && !(isScenario && sessionId);
  if (question && !isRead) {
    return (
      <SingleQuestionScreen
        {...{ question, taskDay, onClose, active }}
        sessionId={sessionId}
        controls={browsing}
        contextTitle={collection?.title}
        onPlayingChange={props.onPlayingChange}
      />
    );
  }

  const start = () => {
    if (started.current) return;
    started.current = true;
    // The partner may have started a session while this person was still reading.
    if (found) return setHeldId(found.id);
    const subject = taskDay ? ([taskDay, material.id] as const) : ([material.id] as const);
    const id = tripletId ?? nextSessionId(state.scenarioSessions, 'scenario', ...subject);
    const session = startedSession(state, material, { id, taskDay, revealTime, now: serverNow() });
    dispatch({ type: 'SCENARIO_START', session });
    setHeldId(id);
  };
  const invite = () => {
    dispatch({ type: 'INVITE', gameId: material.id, title: material.title });
    // Whether the invitation was sent is read from the outbox. The dialogue may show an earlier invitation to the same
    // activity.
    const inviting = doing((action) => action.type === 'INVITE' && action.gameId === material.id);
    tellSent(inviting, 'Приглашение в диалоге.');
  };
  const held = state.scenarioSessions.find(({ id }) => id === heldId);

  return (
    <ActivitySheet
      materialTitle={material.title}
      materialText={material.prompt}
      favorite={{ kind: 'game', id: material.id }}
      navigation={browsing}
      onClose={onClose}
    >
      {isRead ? (
        <DateActivityPreview material={material} collection={collection} active={active} />
      ) : held ? (
        <>
          {material.surprise && <SurprisePreparation session={held} />}
          <ScenarioRunner
            id={held.id}
            requestedStep={props.stepId}
            category={collection?.title}
            active={active}
            onClose={onClose}
          />
        </>
      ) : (
        <ScenarioStartCard
          material={material}
          category={collection?.title}
          revealTime={revealTime}
          onRevealTime={() => setPickingTime(true)}
          onStart={start}
          onInvite={invite}
          onPlan={() => setPlanned(plannedEvent(material, uid(), dayStamp()))}
        />
      )}
      {pickingTime && (
        <CalendarTimePicker
          title="Когда открыть сюрприз"
          value={revealTime}
          onClose={() => setPickingTime(false)}
          onSelect={(time = revealTime) => {
            setRevealTime(time);
            setPickingTime(false);
          }}
        />
      )}
    </ActivitySheet>
  );
}
