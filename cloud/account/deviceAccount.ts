import { forgetAnalytics, setAnalyticsOwner } from '@/cloud/analytics/deviceAnalytics';
import { reportDiagnostic, setDiagnosticOwner } from '@/cloud/analytics/deviceDiagnostics';
import * as cloud from '@/cloud/deviceCloud';
import { clearKeptFiles, clearOfflineAccountMedia, setCloudMedia } from '@/cloud/media/deviceMedia';
import { clearAccountNotifications, flushPushRegistration } from '@/cloud/notifications/deviceNotifications';
import { currentTimeZone } from '@/domain/base/localTime';
import { incomingLinks } from '@/platform/outside/incomingLinks';
import { lifecycle, watchLifecycle } from '@/platform/running/lifecycle';
import { otherWindows } from '@/platform/storage/openWindows';
import { storage } from '@/platform/storage/storage';
import type { NoticeQueue } from '@/ui/notices/noticeQueue';
import { type Account, createAccount } from './account';
import type { AccountServices } from './accountServices';
import { takeEarlyCopy } from './earlyCopy';

/** Only `AccountProvider` calls this, and only once. */
export function openDeviceAccount(
  loadPairedCloud: AccountServices['loadPairedCloud'],
  notices?: NoticeQueue,
): Account {
  return createAccount({
    getCloudClient: cloud.getCloudClient,
    readPersistedCloudSession: cloud.readPersistedCloudSession,
    forgetCloudSession: cloud.forgetCloudSession,
    call: cloud.cloudCall,
    firstScreen: cloud.firstScreen,
    watchRow: cloud.watchRow,
    loadPairedCloud,
    foreground: { lifecycle, watchLifecycle },
    foregroundPolling: cloud.foregroundPolling,
    storage,
    windows: otherWindows,
    takeEarlyCopy,
    timeZone: currentTimeZone,
    beginWithZone: cloud.beginWithZone,
    setCloudMedia,
    uploadProfilePhoto: cloud.uploadProfilePhoto,
    clearOfflineAccountMedia,
    clearKeptFiles,
    notices,
    setDiagnosticOwner,
    reportDiagnostic,
    setAnalyticsOwner,
    forgetAnalytics,
    clearAccountNotifications,
    flushPushRegistration,
    links: incomingLinks,
  });
}
