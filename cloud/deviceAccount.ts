import { currentTimeZone } from '../domain/localTime';
import { incomingLinks } from '../platform/incomingLinks';
import { lifecycle, watchLifecycle } from '../platform/lifecycle';
import { storage } from '../platform/storage';
import type { NoticeQueue } from '../ui/notices/noticeQueue';
import { type Account, createAccount } from './account';
import { setAnalyticsOwner } from './analytics/deviceAnalytics';
import * as cloud from './deviceCloud';
import { reportDiagnostic, setDiagnosticOwner } from './deviceDiagnostics';
import { clearOfflineAccountMedia, setCloudMedia } from './media/deviceMedia';
import { clearAccountNotifications, flushPushRegistration } from './notifications/deviceNotifications';

/** The account on this device. Its provider makes the only one. */
export function openDeviceAccount(notices?: NoticeQueue): Account {
  return createAccount({
    getCloudClient: cloud.getCloudClient,
    readPersistedCloudSession: cloud.readPersistedCloudSession,
    forgetCloudSession: cloud.forgetCloudSession,
    call: cloud.cloudCall,
    watchRow: cloud.watchRow,
    makeRemoteStore: cloud.makeRemoteStore,
    foreground: { lifecycle, watchLifecycle },
    foregroundPolling: cloud.foregroundPolling,
    storage,
    timeZone: currentTimeZone,
    setCloudMedia,
    uploadProfilePhoto: cloud.uploadProfilePhoto,
    clearOfflineAccountMedia,
    notices,
    setDiagnosticOwner,
    reportDiagnostic,
    setAnalyticsOwner,
    clearAccountNotifications,
    flushPushRegistration,
    links: incomingLinks,
  });
}
