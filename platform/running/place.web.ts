import type { Place } from './place';

export type { Place };

/** Left to itself, a browser that finds nothing never answers. */
const patience = { timeout: 20_000, maximumAge: 5000 };

const position = (options: PositionOptions) =>
  new Promise<GeolocationPosition>((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(resolve, reject, options);
  });

/**
 * A browser puts its question only to who looks for the position. The time runs from the answer, and one that has
 * refused before says so only where there is some: without any it answers "timeout".
 */
export function allowPlace(): Promise<boolean> {
  return position({ timeout: 1 }).then(
    () => true,
    (failure) => failure?.code !== GeolocationPositionError.PERMISSION_DENIED,
  );
}

export async function currentPlace(): Promise<Place> {
  const { latitude, longitude } = (await position(patience)).coords;
  return { latitude, longitude };
}
