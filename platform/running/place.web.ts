import type { Place } from './place';

export type { Place };

/** Without a time limit, a browser that can't find the position never answers. */
const patience = { timeout: 20_000, maximumAge: 5000 };

const position = (options: PositionOptions) =>
  new Promise<GeolocationPosition>((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(resolve, reject, options);
  });

/**
 * A browser asks for the permission only when a page wants the position, so this asks for the position. The
 * timeout begins once the person has answered. It isn't 0, since then a browser that was refused earlier would
 * answer "timeout" and not "denied".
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
