import { dateInterestMaterial } from '@/domain/activities/dateInterest';
import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { nextOccurrences, validDate } from '@/domain/calendar/calendarRules';
import { materialAdult } from '@/domain/catalogue/liveCatalogue';
import { cardKind } from '@/domain/dialogue/cardKind';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { adultContentAge, HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { isMyNuancesSession, myNuancesGameId } from '@/domain/questionnaire/questionnaire';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MaterialReference } from '@/domain/records/moods';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import type { FavoriteActivity } from '@/domain/records/preferences';
import { rubyDay } from '@/domain/rewards/rubies';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { wishDigestTarget } from '@/domain/space/wishes';
import { deckOfGame } from '@/features/games/namedGame';
import type { BrowseRequest, BrowseSection, SpaceTarget } from '@/host/tabs/openRequests';
import { currentMood } from '@/store/moods/currentMood';
import type { Store } from '@/store/storeContext';
import { hasArrived } from './arrival';
import type { GameOptions, MainScreen } from './mainScreen';

/**
 * What the functions of `createRouting` need of the store. They ask for it at each call, since the screens keep the
 * same functions while the store changes.
 */
export type Surroundings = Pick<Store, 'state' | 'dispatch' | 'toast'> & {
  /** In the list of first steps, ticks off the one to open today's selection of activities. */
  markSparkOpened(): void;
};

export type Routing = ReturnType<typeof createRouting>;

const ACTIVITY_GONE = 'Эта активность больше недоступна.';
const spaceKinds = ['wish', 'note', 'memory', 'calendar'] as const;

/** Leads from whatever was tapped, a notice, a message, a tile or a plan, to the screen that shows it. */
export function createRouting(screen: MainScreen, around: () => Surroundings) {
  const { change } = screen;
  let browseSerial = 0;

  function browse(request: Omit<BrowseRequest, 'serial'>): void {
    browseSerial += 1;
    change({ browse: { ...request, serial: browseSerial } });
  }

  const showGame = (gameId: string | undefined, gameOptions: GameOptions = {}) =>
    change({ gameId, gameOptions, gameTaskDay: undefined });
  const openDate = (dateId: string) => change({ dateId });
  const openNuances = () => change({ nuancesOpen: true });

  function openGame(id: string): void {
    const deck = deckOfGame(id);
    showGame(deck ? undefined : id);
    if (deck) browse(deck);
  }

  function openBrowse(section: BrowseSection, startKey?: string, category?: string, topic?: string) {
    screen.dismissKeyboard();
    if (section === 'spark') {
      if (needsNuances(around().state)) return openNuances();
      around().markSparkOpened();
      change({ sparkOpened: true });
    }
    browse({ section, startKey, category, topic });
    // This comes last, so that there is always a window open. Without one, those that a notice had closed would open.
    screen.close('dateId');
  }

  function openTask(asked?: DayStamp) {
    const { state, dispatch } = around();
    const today = rubyDay(state);
    const day = asked && validDate(asked) && Object.hasOwn(state.dailyTasks, asked) ? asked : today;
    if (day === today && needsNuances(state)) return openNuances();
    dispatch({ type: 'TASK_ENSURE', day });
    change({ taskDay: day });
  }

  function openSpaceTarget(target: Omit<SpaceTarget, 'serial'>): void {
    screen.dismissKeyboard();
    // These two are places on the page «Наше» itself. Everything else opens in a sheet over the page that shows.
    if (target.kind === 'wish-day' || target.kind === 'saved-moment') screen.selectTab('space');
    change({ spaceTarget: { ...target, serial: serverNow() } });
  }

  /** Opens the next plan. If there is none, it opens the ideas for dates, so that the pair can plan one. */
  function openPlans(): void {
    const { state } = around();
    const now = serverNow();
    const [next] = state.sharedEvents
      .filter((event) => event.kind !== 'occasion' && canReadEntry(event, state.activePerson))
      .flatMap((event) => {
        // A plan without a time counts as coming until its day is over.
        const [time] = nextOccurrences({ ...event, time: event.time || '23:59' }, now, 1);
        return time === undefined ? [] : { id: event.id, time };
      })
      .sort((a, b) => a.time - b.time);
    if (next) openSpaceTarget({ kind: 'calendar', id: next.id, calendarDay: dayStamp(next.time) });
    else openBrowse('dates');
  }

  /** Opens what a notice, a message or a plan leads to: by the first rule that fits, or else the dialogue. */
  function openTarget(target: OpenTarget, openDialogue = screen.openDialogue): void {
    const { eventKind, targetId = '', gameId, dateId, scenarioSessionId, calendarDay } = target;
    const named = (prefix: string) =>
      targetId.startsWith(prefix) ? targetId.slice(prefix.length) : undefined;
    const [surprise, dateSession, tableGame, taskDay] = [
      'date-surprise:',
      'date-session:',
      'table-game:',
      'daily:',
    ].map(named);
    const kind = spaceKinds.find((known) => known === eventKind);

    if (gameId === myNuancesGameId || isMyNuancesSession(scenarioSessionId)) openNuances();
    else if (surprise !== undefined) change({ dateSurpriseId: surprise });
    else if (target.checkinSessionId || targetId === 'checkin') around().toast(ACTIVITY_GONE);
    else if (gameId && dateSession !== undefined) showGame(gameId, { dateSessionId: dateSession });
    else if (gameId && tableGame !== undefined) showGame(gameId, { sessionId: tableGame });
    else if (gameId && target.scenarioSessionId) {
      showGame(gameId, { sessionId: target.scenarioSessionId, stepId: target.scenarioStepId });
    } else if (targetId === 'mood' || targetId.startsWith('mood-proposal:')) screen.askForMood();
    else if (taskDay !== undefined) openTask(taskDay);
    else if (dateId) openDate(dateId);
    else if (gameId) openGame(gameId);
    else if (kind === 'calendar' && !targetId) openPlans();
    else if (kind) openSpaceTarget({ kind, id: targetId, calendarDay });
    else openDialogue();
  }

  /**
   * Closes what is open, since the person has tapped a notice. Editors open again later. So does whatever else the
   * person was in the middle of, unless the notice leads to a game or to the task of the day (`daily:`).
   */
  const makeWayFor = ({ gameId, targetId }: OpenTarget) =>
    screen.closeOverlays(!gameId && !targetId?.startsWith('daily:'));

  function openNotificationTarget(target: OpenTarget): void {
    makeWayFor(target);
    screen.openInstead(() => {
      openTarget(target, screen.openNewest);
      // If the target is gone, nothing has opened. Then the windows that were closed for it open again at once.
      screen.comeBack();
    });
  }

  function openMessage(message: ChatMessage): void {
    const { state, toast } = around();
    const kind = cardKind(message);
    const wanted = dateInterestMaterial(message);

    if (message.text === HIDDEN_SUBJECT) change({ adultNote: true });
    else if (wanted) {
      // `GameSheet` asks whether the person wants to see adult content before it shows the idea for a date.
      if (materialAdult(wanted) && !choseAdultContent(state)) openGame(wanted.id);
      else change({ interestDate: wanted });
    } else if (kind === 'wishes') {
      const wishes = wishDigestTarget(state, message);
      if (wishes) openSpaceTarget(wishes);
      else toast('Эти желания больше недоступны.');
    } else if (kind === 'step' || kind === 'checkin') openTarget(message);
    else if (isCheckupNotice(message)) toast(ACTIVITY_GONE);
    else {
      const { eventKind, targetId, gameId, dateId, scheduledFor } = message;
      const calendarDay = scheduledFor ? dayStamp(scheduledFor) : undefined;
      openTarget({ eventKind, targetId, gameId, dateId, calendarDay });
    }
  }

  return {
    openGame,
    openBrowse,
    openDate,
    openNuances,
    openTask,
    openTarget,
    openMessage,

    openCollection(collectionId: string): void {
      if (deckOfGame(collectionId)) openGame(collectionId);
      else browse({ section: 'collection', collectionId });
    },

    openFavorite({ kind, id }: FavoriteActivity): void {
      if (kind === 'game') openGame(id);
      else if (kind === 'date') openDate(id);
    },

    /** For a day whose task is a game: opens the game in place of the task's sheet. */
    openTaskGame(gameId: string, gameTaskDay: DayStamp): void {
      change({ taskDay: undefined, gameId, gameOptions: {}, gameTaskDay });
    },

    openMoodMaterial({ kind, id }: Pick<MaterialReference, 'kind' | 'id'>): void {
      if (kind === 'game') openGame(id);
      else if (kind === 'date') openDate(id);
      else if (kind === 'task') openTask(id);
      else openSpaceTarget({ kind: kind === 'check' ? 'note' : kind === 'event' ? 'calendar' : kind, id });
    },

    openContentDialogue(messageId?: string): void {
      change({ dialogueTarget: messageId === undefined ? undefined : { id: messageId } });
      screen.openDialogue();
    },

    openSavedMoment(id: string): void {
      const { state, toast } = around();
      if (state.savedMoments.some((moment) => moment.id === id)) {
        screen.closeOverlays();
        screen.openInstead(() => openSpaceTarget({ kind: 'saved-moment', id }));
      } else toast('Этот момент больше недоступен.');
    },

    /** Opens what a notice leads to. If its record isn't on this device yet, `AwaitedTarget` waits for it. */
    openNotice(target: OpenTarget): void {
      if (hasArrived(around().state, target)) openNotificationTarget(target);
      else {
        makeWayFor(target);
        screen.openInstead(() => change({ awaited: target }));
      }
    },

    openNotificationTarget,

    /**
     * The questionnaire is answered: opens today's selection of activities, or first asks for the mood if that is still
     * unknown.
     */
    afterNuances(): void {
      const { state } = around();
      if (currentMood(state, state.activePerson)) openBrowse('spark');
      else change({ selectionAfterMood: true, sparkMoodOpen: true });
      screen.close('nuancesOpen');
    },

    afterMood(): void {
      if (screen.view().selectionAfterMood) openBrowse('spark');
      screen.close('sparkMoodOpen');
    },
  };
}

const needsNuances = (state: PairState) => !state.personalNuances[state.activePerson];

/** A choice that was made before the birthday was known doesn't make a minor an adult. */
const choseAdultContent = (state: PairState) =>
  state.activitySpark.adult[state.activePerson] === 'allowed' && adultContentAge(state) !== 'minor';

/** Whether a message is about a check-up. The application has no such activity, but old dialogues still mention it. */
const isCheckupNotice = ({ from, scheduledEventId, targetId, text }: ChatMessage) =>
  from === 'system' && !scheduledEventId && (targetId === 'checkin' || text.toLowerCase().includes('чекап'));
