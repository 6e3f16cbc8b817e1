import { readdirSync } from 'node:fs';

/** Compiles only when the browser's form of a module can stand in for the phone's. */
const standsIn = <Phone, _Browser extends Phone>() => true;

const forms = {
  arrowKeys: standsIn<typeof import('./arrowKeys'), typeof import('./arrowKeys.web')>(),
  authBrowser: standsIn<typeof import('./authBrowser'), typeof import('./authBrowser.web')>(),
  backKey: standsIn<typeof import('./backKey'), typeof import('./backKey.web')>(),
  blur: standsIn<typeof import('./blur'), typeof import('./blur.web')>(),
  browserDraft: standsIn<typeof import('./browserDraft'), typeof import('./browserDraft.web')>(),
  browserKeyboard: standsIn<typeof import('./browserKeyboard'), typeof import('./browserKeyboard.web')>(),
  browserTab: standsIn<typeof import('./browserTab'), typeof import('./browserTab.web')>(),
  browserWindow: standsIn<typeof import('./browserWindow'), typeof import('./browserWindow.web')>(),
  chosenButton: standsIn<typeof import('./chosenButton'), typeof import('./chosenButton.web')>(),
  clipboard: standsIn<typeof import('./clipboard'), typeof import('./clipboard.web')>(),
  fileSharing: standsIn<typeof import('./fileSharing'), typeof import('./fileSharing.web')>(),
  files: standsIn<typeof import('./files'), typeof import('./files.web')>(),
  focusedField: standsIn<typeof import('./focusedField'), typeof import('./focusedField.web')>(),
  haptic: standsIn<typeof import('./haptic'), typeof import('./haptic.web')>(),
  heldControl: standsIn<typeof import('./heldControl'), typeof import('./heldControl.web')>(),
  incomingLinks: standsIn<typeof import('./incomingLinks'), typeof import('./incomingLinks.web')>(),
  invertedList: standsIn<typeof import('./invertedList'), typeof import('./invertedList.web')>(),
  keyControl: standsIn<typeof import('./keyControl'), typeof import('./keyControl.web')>(),
  keyboardHeight: standsIn<typeof import('./keyboardHeight'), typeof import('./keyboardHeight.web')>(),
  lateFonts: standsIn<typeof import('./lateFonts'), typeof import('./lateFonts.web')>(),
  localServer: standsIn<typeof import('./localServer'), typeof import('./localServer.web')>(),
  messageField: standsIn<typeof import('./messageField'), typeof import('./messageField.web')>(),
  modalWindow: standsIn<typeof import('./modalWindow'), typeof import('./modalWindow.web')>(),
  newVersion: standsIn<typeof import('./newVersion'), typeof import('./newVersion.web')>(),
  notifications: standsIn<typeof import('./notifications'), typeof import('./notifications.web')>(),
  orientation: standsIn<typeof import('./orientation'), typeof import('./orientation.web')>(),
  outOfSight: standsIn<typeof import('./outOfSight'), typeof import('./outOfSight.web')>(),
  ownTouches: standsIn<typeof import('./ownTouches'), typeof import('./ownTouches.web')>(),
  pageAddress: standsIn<typeof import('./pageAddress'), typeof import('./pageAddress.web')>(),
  pagePreview: standsIn<typeof import('./pagePreview'), typeof import('./pagePreview.web')>(),
  pictureAddress: standsIn<typeof import('./pictureAddress'), typeof import('./pictureAddress.web')>(),
  pictures: standsIn<typeof import('./pictures'), typeof import('./pictures.web')>(),
  place: standsIn<typeof import('./place'), typeof import('./place.web')>(),
  preloadImage: standsIn<typeof import('./preloadImage'), typeof import('./preloadImage.web')>(),
  pressGuard: standsIn<typeof import('./pressGuard'), typeof import('./pressGuard.web')>(),
  screenPlace: standsIn<typeof import('./screenPlace'), typeof import('./screenPlace.web')>(),
  scrollKeyboard: standsIn<typeof import('./scrollKeyboard'), typeof import('./scrollKeyboard.web')>(),
  secureStorage: standsIn<typeof import('./secureStorage'), typeof import('./secureStorage.web')>(),
  shareText: standsIn<typeof import('./shareText'), typeof import('./shareText.web')>(),
  sheetTouches: standsIn<typeof import('./sheetTouches'), typeof import('./sheetTouches.web')>(),
  sound: standsIn<typeof import('./sound'), typeof import('./sound.web')>(),
  statusSurface: standsIn<typeof import('./statusSurface'), typeof import('./statusSurface.web')>(),
  storage: standsIn<typeof import('./storage'), typeof import('./storage.web')>(),
  systemSettings: standsIn<typeof import('./systemSettings'), typeof import('./systemSettings.web')>(),
  textSelection: standsIn<typeof import('./textSelection'), typeof import('./textSelection.web')>(),
  uncaughtErrors: standsIn<typeof import('./uncaughtErrors'), typeof import('./uncaughtErrors.web')>(),
  unloadGuard: standsIn<typeof import('./unloadGuard'), typeof import('./unloadGuard.web')>(),
  webConnection: standsIn<typeof import('./webConnection'), typeof import('./webConnection.web')>(),
  webCrypto: standsIn<typeof import('./webCrypto'), typeof import('./webCrypto.web')>(),
  webPage: standsIn<typeof import('./webPage'), typeof import('./webPage.web')>(),
  webUrl: standsIn<typeof import('./webUrl'), typeof import('./webUrl.web')>(),
  wheelZoom: standsIn<typeof import('./wheelZoom'), typeof import('./wheelZoom.web')>(),
};

test('every module with a form for the browser is compared with its form for the phone', () => {
  const files = readdirSync(__dirname).filter((name) => /\.web\.tsx?$/.test(name));
  expect(Object.keys(forms)).toEqual(files.map((name) => name.replace(/\.web\.tsx?$/, '')).sort());
});
