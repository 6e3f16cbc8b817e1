import type { PairState } from '@/domain/records/pairState';
import { freshState } from './initialState';
import { inOtherSlots } from './otherSlots';
import { reducer } from './reducer';
import { drawFrom } from './testing/chances';
import { actionKinds, possibleAction } from './testing/possibleActions';

/** The parts of a state that are compared. Ids and rewards are left out, since some are made of "me" and "partner". */
const told = ({ notes, wishes, sharedEvents, memories, ...state }: PairState) =>
  JSON.parse(
    JSON.stringify({
      ...{ notes, wishes, sharedEvents, memories },
      said: state.messages.filter(({ from }) => from !== 'system'),
      answered: [state.scenarioSessions, state.dailyTasks, state.moods, state.personalNuances],
      met: [state.dateSessions, state.dateSurprises],
      chosen: [state.favoriteActivities, state.activitySpark, state.aiPreferences, state.calendarPreferences],
    }),
    (key, value) => (/^(id|key|sourceId|participants|awardedPoints)$/.test(key) ? undefined : value),
  );

/**
 * Actions that aren't compared. They stay on the phone, or take "me" for the organiser where a session of an older
 * version names nobody.
 */
const apart = /^(PERSON|RESET|HYDRATE|SCENARIO_PROPOSE)$/;

test('whoever does the same with the other slot has the same', () => {
  let now = new Date(2026, 4, 10, 12).getTime();
  jest.spyOn(Date, 'now').mockImplementation(() => now);
  for (const seed of ['a', 'b', 'c', 'd']) {
    const draw = drawFrom(seed);
    let state: PairState = { ...freshState(), activePerson: 'me' };
    for (let count = 0; count < 200; count += 1) {
      now += 5000;
      const type = draw.one(draw.one(actionKinds) ?? []);
      const action = type && possibleAction(type, { state, draw, now });
      if (!action || apart.test(type)) continue;
      const other: PairState = { ...inOtherSlots(state), activePerson: 'partner' };
      state = reducer(state, action);
      const seen = { seed, action };
      expect({ ...seen, ...told(reducer(other, inOtherSlots(action))) }).toEqual({
        ...seen,
        ...told(inOtherSlots(state)),
      });
    }
  }
});
