import type { Session, SupabaseClient } from '@supabase/supabase-js';
import type { DiagnosticCode } from '@/cloud/analytics/diagnostics';
import type { FirstScreen } from '@/cloud/client/firstScreen';
import type { ForegroundPolling, LifecycleWatch } from '@/cloud/client/foregroundPolling';
import type { WatchRow } from '@/cloud/client/rowWatch';
import type { MakeRemoteStore } from '@/cloud/remote/remoteStore';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { OtherWindows } from '@/platform/storage/openWindows';
import type { DeviceStorage } from '@/platform/storage/storageTypes';
import type { CloudCall } from '@/store/functionContract';
import type { NoticeQueue } from '@/ui/notices/noticeQueue';
import type { StoredSnapshot } from './snapshotCache';

/** Code that needs the rules of a pair, and so the whole catalogue. It is loaded only when there is a pair. */
export type PairedCloud = {
  makeRemoteStore: MakeRemoteStore;
  recentDialogueMedia(messages: readonly ChatMessage[], state?: PairState): string[];
};

export type AccountServices = {
  /** Undefined when this build has no cloud. */
  getCloudClient(): SupabaseClient | undefined;
  readPersistedCloudSession(): Promise<Session | undefined>;
  /**
   * Removes the session from this device, without telling the server. Answers false when the device can't remove it.
   */
  forgetCloudSession(): Promise<boolean>;
  call: CloudCall;
  firstScreen: Pick<FirstScreen, 'isBeingDrawn'>;
  watchRow: WatchRow;
  /** Loads the code that only a pair needs (code splitting). */
  loadPairedCloud(): Promise<PairedCloud>;
  foreground: LifecycleWatch;
  foregroundPolling: ForegroundPolling;
  storage: DeviceStorage;
  /** The other windows of the same browser. Signing in or out in one counts for all of them. */
  windows?: OtherWindows;
  /** The device's copy of this user's account, if it has been read while the application was starting. */
  takeEarlyCopy?(userId: string): Promise<StoredSnapshot> | undefined;
  /** Such as "Europe/Moscow". */
  timeZone(): string;
  /**
   * Takes the time zone that the server has stored for a user. If the phone is in another one, `call` tells the server
   * before the next operation.
   */
  beginWithZone(userId: string, zone: string): void;

  setCloudMedia(
    userId: string | null,
    urls?: Readonly<Record<string, string>>,
    first?: readonly string[],
  ): void;
  uploadProfilePhoto(address: string, userId: string): Promise<string>;
  clearOfflineAccountMedia(userId: string): Promise<void>;
  clearKeptFiles(): Promise<void>;

  /** Missing where the account is used without a `NoticeProvider`. */
  notices?: Pick<NoticeQueue, 'push' | 'scope'>;
  setDiagnosticOwner(userId: string | null): void;
  reportDiagnostic(code: DiagnosticCode): void;
  setAnalyticsOwner(userId: string | null): void;
  forgetAnalytics(): void;

  clearAccountNotifications(): Promise<void>;
  /**
   * Ends the push notices for this user on this device. Answers the push token that the application has registered for
   * them since it was started, if there is one.
   */
  flushPushRegistration(userId: string): Promise<string | undefined>;

  links: {
    launchLink(): Promise<string | null>;
    watchLinks(listener: (link: string) => void): () => void;
  };
};
