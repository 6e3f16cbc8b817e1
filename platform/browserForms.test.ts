import { readdirSync } from 'node:fs';

/** Compiles only when the browser's form of a module can stand in for the phone's. */
const standsIn = <Phone, _Browser extends Phone>() => true;

const forms = {
  localServer: standsIn<typeof import('./localServer'), typeof import('./localServer.web')>(),
  secureStorage: standsIn<typeof import('./secureStorage'), typeof import('./secureStorage.web')>(),
  storage: standsIn<typeof import('./storage'), typeof import('./storage.web')>(),
};

test('every module with a form for the browser is compared with its form for the phone', () => {
  const files = readdirSync(__dirname).filter((name) => /\.web\.tsx?$/.test(name));
  expect(Object.keys(forms)).toEqual(files.map((name) => name.replace(/\.web\.tsx?$/, '')).sort());
});
