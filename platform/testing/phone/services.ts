// Stand-ins for a phone's services. Their person allows everything, chooses nothing, and is in the middle of Moscow.

export const answers = <Answer>(answer?: Answer) => jest.fn(async () => answer);
/** Answers that it is allowed, without asking anybody. For a question to the person see `askPerson`. */
export const allowed = () => answers<{ granted: boolean }>({ granted: true });
const subscription = () => jest.fn(() => ({ remove: jest.fn() }));

export const notifications = {
  AndroidImportance: { DEFAULT: 5 },
  AndroidNotificationVisibility: { PRIVATE: 2 },
  SchedulableTriggerInputTypes: {
    DATE: 'date',
    DAILY: 'daily',
    WEEKLY: 'weekly',
    MONTHLY: 'monthly',
    YEARLY: 'yearly',
  },
  setNotificationHandler: jest.fn(),
  setNotificationChannelAsync: answers(null),
  getPermissionsAsync: allowed(),
  requestPermissionsAsync: allowed(),
  scheduleNotificationAsync: answers('notice'),
  getAllScheduledNotificationsAsync: answers([]),
  cancelScheduledNotificationAsync: answers(),
  getPresentedNotificationsAsync: answers([]),
  dismissNotificationAsync: answers(),
  dismissAllNotificationsAsync: answers(),
  getLastNotificationResponse: jest.fn(() => null),
  clearLastNotificationResponse: jest.fn(),
  addNotificationResponseReceivedListener: subscription(),
  getExpoPushTokenAsync: answers({ type: 'expo', data: 'ExponentPushToken[device]' }),
  addPushTokenListener: subscription(),
  setAutoServerRegistrationEnabledAsync: answers(),
  unregisterForNotificationsAsync: answers(),
};

const notOnAndroid = () => jest.fn(() => Promise.reject(new Error('Not available on Android')));

export const speech = {
  maxSpeechInputLength: 4000,
  VoiceQuality: { Default: 'Default', Enhanced: 'Enhanced' },
  speak: jest.fn(),
  stop: answers(),
  pause: notOnAndroid(),
  resume: notOnAndroid(),
  isSpeakingAsync: answers(false),
  getAvailableVoicesAsync: answers([{ identifier: 'ru', name: 'ru', quality: 'Default', language: 'ru-RU' }]),
};

export const network = {
  NetworkStateType: { NONE: 'NONE', WIFI: 'WIFI', CELLULAR: 'CELLULAR' },
  addNetworkStateListener: subscription(),
  getNetworkStateAsync: answers({ type: 'WIFI', isConnected: true }),
};

/** What keeps the screen on, by tag. */
export const awake = new Set<string>();

export const screen = {
  activateKeepAwakeAsync: async (tag: string) => void awake.add(tag),
  deactivateKeepAwake: async (tag: string) => void awake.delete(tag),
  // A development build keeps its screen on, whatever the application does.
  useKeepAwake: () => {},
};

const position = { coords: { latitude: 55.7558, longitude: 37.6173, accuracy: 20 }, timestamp: 0 };

export const location = {
  Accuracy: { Lowest: 1, Low: 2, Balanced: 3, High: 4, Highest: 5, BestForNavigation: 6 },
  getForegroundPermissionsAsync: allowed(),
  requestForegroundPermissionsAsync: allowed(),
  hasServicesEnabledAsync: answers(true),
  getLastKnownPositionAsync: answers(position),
  getCurrentPositionAsync: answers(position),
  geocodeAsync: answers([position.coords]),
  reverseGeocodeAsync: answers([{ city: 'Москва', country: 'Россия', isoCountryCode: 'RU' }]),
};

export const documentPicker = { getDocumentAsync: answers({ canceled: true, assets: null }) };

export const intentLauncher = { startActivityAsync: answers({ resultCode: 0 }) };
