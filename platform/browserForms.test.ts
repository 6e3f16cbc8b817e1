import { readdirSync } from 'node:fs';

/** Compiles only when the browser's form of a module can stand in for the phone's. */
const standsIn = <Phone, _Browser extends Phone>() => true;

const forms = {
  afterFrame: standsIn<typeof import('./screen/afterFrame'), typeof import('./screen/afterFrame.web')>(),
  announce: standsIn<typeof import('./screen/announce'), typeof import('./screen/announce.web')>(),
  arrowKeys: standsIn<typeof import('./input/arrowKeys'), typeof import('./input/arrowKeys.web')>(),
  authBrowser: standsIn<typeof import('./outside/authBrowser'), typeof import('./outside/authBrowser.web')>(),
  backKey: standsIn<typeof import('./input/backKey'), typeof import('./input/backKey.web')>(),
  blur: standsIn<typeof import('./screen/blur'), typeof import('./screen/blur.web')>(),
  browserDraft: standsIn<
    typeof import('./storage/browserDraft'),
    typeof import('./storage/browserDraft.web')
  >(),
  browserKeyboard: standsIn<
    typeof import('./input/browserKeyboard'),
    typeof import('./input/browserKeyboard.web')
  >(),
  browserTab: standsIn<typeof import('./outside/browserTab'), typeof import('./outside/browserTab.web')>(),
  browserWindow: standsIn<
    typeof import('./running/browserWindow'),
    typeof import('./running/browserWindow.web')
  >(),
  chosenButton: standsIn<
    typeof import('./screen/chosenButton'),
    typeof import('./screen/chosenButton.web')
  >(),
  clipboard: standsIn<typeof import('./outside/clipboard'), typeof import('./outside/clipboard.web')>(),
  clipped: standsIn<typeof import('./screen/clipped'), typeof import('./screen/clipped.web')>(),
  fieldPadding: standsIn<typeof import('./input/fieldPadding'), typeof import('./input/fieldPadding.web')>(),
  files: standsIn<typeof import('./files/files'), typeof import('./files/files.web')>(),
  fileSharing: standsIn<typeof import('./files/fileSharing'), typeof import('./files/fileSharing.web')>(),
  focusedField: standsIn<typeof import('./input/focusedField'), typeof import('./input/focusedField.web')>(),
  focusReturn: standsIn<typeof import('./input/focusReturn'), typeof import('./input/focusReturn.web')>(),
  gradient: standsIn<typeof import('./screen/gradient'), typeof import('./screen/gradient.web')>(),
  haptic: standsIn<typeof import('./input/haptic'), typeof import('./input/haptic.web')>(),
  heldControl: standsIn<typeof import('./input/heldControl'), typeof import('./input/heldControl.web')>(),
  incomingLinks: standsIn<
    typeof import('./outside/incomingLinks'),
    typeof import('./outside/incomingLinks.web')
  >(),
  invertedList: standsIn<typeof import('./views/invertedList'), typeof import('./views/invertedList.web')>(),
  keyboardHeight: standsIn<
    typeof import('./input/keyboardHeight'),
    typeof import('./input/keyboardHeight.web')
  >(),
  keyControl: standsIn<typeof import('./input/keyControl'), typeof import('./input/keyControl.web')>(),
  laidOutApart: standsIn<
    typeof import('./screen/laidOutApart'),
    typeof import('./screen/laidOutApart.web')
  >(),
  laterFiles: standsIn<typeof import('./build/laterFiles'), typeof import('./build/laterFiles.web')>(),
  localServer: standsIn<typeof import('./build/localServer'), typeof import('./build/localServer.web')>(),
  messageField: standsIn<typeof import('./input/messageField'), typeof import('./input/messageField.web')>(),
  messageOrigin: standsIn<
    typeof import('./screen/messageOrigin'),
    typeof import('./screen/messageOrigin.web')
  >(),
  modalWindow: standsIn<typeof import('./views/modalWindow'), typeof import('./views/modalWindow.web')>(),
  newVersion: standsIn<typeof import('./build/newVersion'), typeof import('./build/newVersion.web')>(),
  notifications: standsIn<
    typeof import('./notifications/notifications'),
    typeof import('./notifications/notifications.web')
  >(),
  openWindows: standsIn<typeof import('./storage/openWindows'), typeof import('./storage/openWindows.web')>(),
  orientation: standsIn<typeof import('./screen/orientation'), typeof import('./screen/orientation.web')>(),
  outOfSight: standsIn<typeof import('./screen/outOfSight'), typeof import('./screen/outOfSight.web')>(),
  ownTouches: standsIn<typeof import('./input/ownTouches'), typeof import('./input/ownTouches.web')>(),
  pageAddress: standsIn<typeof import('./outside/pageAddress'), typeof import('./outside/pageAddress.web')>(),
  pagePreview: standsIn<typeof import('./outside/pagePreview'), typeof import('./outside/pagePreview.web')>(),
  pairMark: standsIn<typeof import('./storage/pairMark'), typeof import('./storage/pairMark.web')>(),
  phoneCrypto: standsIn<typeof import('./running/phoneCrypto'), typeof import('./running/phoneCrypto.web')>(),
  phoneUrl: standsIn<typeof import('./outside/phoneUrl'), typeof import('./outside/phoneUrl.web')>(),
  pictureAddress: standsIn<
    typeof import('./files/pictureAddress'),
    typeof import('./files/pictureAddress.web')
  >(),
  pictures: standsIn<typeof import('./files/pictures'), typeof import('./files/pictures.web')>(),
  place: standsIn<typeof import('./running/place'), typeof import('./running/place.web')>(),
  preloadImage: standsIn<typeof import('./files/preloadImage'), typeof import('./files/preloadImage.web')>(),
  readingTime: standsIn<typeof import('./screen/readingTime'), typeof import('./screen/readingTime.web')>(),
  screenPlace: standsIn<typeof import('./screen/screenPlace'), typeof import('./screen/screenPlace.web')>(),
  scriptNonce: standsIn<typeof import('./build/scriptNonce'), typeof import('./build/scriptNonce.web')>(),
  scrollKeyboard: standsIn<
    typeof import('./input/scrollKeyboard'),
    typeof import('./input/scrollKeyboard.web')
  >(),
  secureStorage: standsIn<
    typeof import('./storage/secureStorage'),
    typeof import('./storage/secureStorage.web')
  >(),
  shareText: standsIn<typeof import('./outside/shareText'), typeof import('./outside/shareText.web')>(),
  sheetTouches: standsIn<typeof import('./input/sheetTouches'), typeof import('./input/sheetTouches.web')>(),
  slanted: standsIn<typeof import('./screen/slanted'), typeof import('./screen/slanted.web')>(),
  sound: standsIn<typeof import('./sound/sound'), typeof import('./sound/sound.web')>(),
  startMemory: standsIn<typeof import('./storage/startMemory'), typeof import('./storage/startMemory.web')>(),
  statusSurface: standsIn<
    typeof import('./screen/statusSurface'),
    typeof import('./screen/statusSurface.web')
  >(),
  storage: standsIn<typeof import('./storage/storage'), typeof import('./storage/storage.web')>(),
  systemFace: standsIn<typeof import('./screen/systemFace'), typeof import('./screen/systemFace.web')>(),
  systemSettings: standsIn<
    typeof import('./outside/systemSettings'),
    typeof import('./outside/systemSettings.web')
  >(),
  textSelection: standsIn<
    typeof import('./input/textSelection'),
    typeof import('./input/textSelection.web')
  >(),
  uncaughtErrors: standsIn<
    typeof import('./running/uncaughtErrors'),
    typeof import('./running/uncaughtErrors.web')
  >(),
  unloadGuard: standsIn<typeof import('./running/unloadGuard'), typeof import('./running/unloadGuard.web')>(),
  useFaces: standsIn<typeof import('./screen/useFaces'), typeof import('./screen/useFaces.web')>(),
  webConnection: standsIn<
    typeof import('./running/webConnection'),
    typeof import('./running/webConnection.web')
  >(),
  webPage: standsIn<typeof import('./views/webPage'), typeof import('./views/webPage.web')>(),
  wheelZoom: standsIn<typeof import('./input/wheelZoom'), typeof import('./input/wheelZoom.web')>(),
};

test('every module with a form for the browser is compared with its form for the phone', () => {
  const files = readdirSync(__dirname, { recursive: true, encoding: 'utf8' });
  const names = files.flatMap((file) => /(\w+)\.web\.tsx?$/.exec(file)?.[1] ?? []);
  expect(Object.keys(forms).sort()).toEqual(names.sort());
});
