export type NoticeTrigger =
  | { kind: 'now' }
  | { kind: 'date'; timestamp: number }
  | { kind: 'daily'; hour: number }
  /** Weekdays count from 1 for Sunday. */
  | { kind: 'weekly'; weekday: number; hour: number }
  | { kind: 'monthly'; day: number; hour: number }
  | { kind: 'yearly'; month: number; day: number; hour: number };

export type NoticeRequest = {
  identifier: string;
  title: string;
  body: string;
  /** Notices of one thread belong together, where the system shows that. */
  thread?: string;
  data: Record<string, unknown>;
  /** One of the kinds of notices that a person can switch off in the system's settings. */
  channel: string;
  trigger: NoticeTrigger;
};

/** What the system knows of a notice that is planned, is showing or was tapped. */
export type SystemNotice = {
  identifier: string;
  /** When it came, if that is known. A daily notice has the same identifier each time, and differs only in this. */
  date?: number;
  content: { data?: Record<string, unknown> | null };
};

/** Notices outside the application: in the system's list and on the lock screen. */
export type DeviceNotifications = {
  /** Makes a channel, a kind of notices in the system's settings, or renames it. */
  setChannel(id: string, name: string): Promise<void>;
  isAllowed(): Promise<boolean>;
  /** Asks the person for the permission, and answers whether the application has it. */
  allow(): Promise<boolean>;
  schedule(request: NoticeRequest): Promise<void>;
  scheduled(): Promise<SystemNotice[]>;
  cancel(identifier: string): Promise<void>;
  shown(): Promise<SystemNotice[]>;
  dismiss(identifier: string): Promise<void>;
  dismissAll(): Promise<void>;
  /**
   * Notices for which `isSeen` answers true don't show while the application is open. Returns a
   * function that ends that.
   */
  holdBack(isSeen: (notice: SystemNotice) => boolean): () => void;
  /** The latest tap, which may have started the application, until it is forgotten. */
  lastTapped(): SystemNotice | undefined;
  forgetLastTapped(): void;
  watchTaps(listener: (notice: SystemNotice) => void): () => void;
};

/** The token that the phone's own push system gives to this device. It may change at any time. */
export type DevicePushToken = { type: string; data: unknown };

export type PushService = {
  /** False in Expo Go, which gets no push messages. */
  isAvailable: boolean;
  deviceToken(): Promise<DevicePushToken>;
  /**
   * The token by which our server reaches this phone. The server sends its notices to a push service, which hands them
   * to the phone's own system.
   */
  pushToken(device: DevicePushToken, projectId: string): Promise<string>;
  watchDeviceToken(listener: (token: DevicePushToken) => void): () => void;
  /** Notices sent to the present token arrive no more. */
  forgetDeviceToken(): Promise<void>;
};
