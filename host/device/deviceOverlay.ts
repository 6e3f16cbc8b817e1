import type { Person } from '@/domain/base/common';
import type { PairState } from '@/domain/records/pairState';
import type { DeviceValues } from '@/store/storeContext';
import { restoreBoardView } from '@/store/wishes/boardGeometry';
import { deviceRecent, readDeviceJson } from './deviceValues';

/**
 * Puts into the pair's state what only this device knows: how the person has moved the wish board, and which
 * suggestions they have seen here. As long as nothing has changed, the result is the same object, so that no screen
 * renders again.
 */
export function createDeviceOverlay(deviceValues: DeviceValues, person: Person) {
  const boardView = keepingLast((text?: string | null) => {
    const view = readDeviceJson(text);
    return view ? restoreBoardView(view) : undefined;
  });
  const seenHere = keepingLast((text?: string | null) => deviceRecent(text, person));
  const spark = keepingLast((shared: PairState['activitySpark'], seen: ReturnType<typeof seenHere>) =>
    seen ? { ...shared, recent: { ...shared.recent, [person]: seen } } : shared,
  );
  const overlaid = keepingLast(
    (
      state: PairState,
      wishBoardView: PairState['wishBoardView'],
      activitySpark: PairState['activitySpark'],
    ): PairState => ({ ...state, wishBoardView, activitySpark }),
  );

  return (state: PairState): PairState =>
    overlaid(
      state,
      boardView(deviceValues.get('board-view')) ?? state.wishBoardView,
      spark(state.activitySpark, seenHere(deviceValues.get('recent'))),
    );
}

/** Memoizes the function's last result. */
function keepingLast<Inputs extends unknown[], Result>(work: (...inputs: Inputs) => Result) {
  let last: { inputs: Inputs; result: Result } | undefined;
  return (...inputs: Inputs): Result => {
    const { inputs: known } = last ?? {};
    if (!last || !inputs.every((input, index) => input === known?.[index])) {
      last = { inputs, result: work(...inputs) };
    }
    return last.result;
  };
}
