/** Times are in seconds. */
export type PlayerStatus = {
  loaded: boolean;
  playing: boolean;
  currentTime: number;
  /** 0 while it isn't known: for a sound that a browser has recorded, until it has played to its end. */
  duration: number;
  /** The sound stands at its end. To hear it again, seek to 0 first. */
  finished: boolean;
  /** The sound can't be fetched or decoded. Stays until the next `load` or `unload`. */
  failed: boolean;
};

/** An address that can be played, or a sound that comes with the application. */
export type SoundSource = string | number;

/** One sound that the system has opened. It holds memory until `close`. */
export type OpenSound = {
  play(): void;
  pause(): void;
  seekTo(seconds: number): Promise<void>;
  /** Plays faster or slower. The voice keeps its pitch. */
  setRate(rate: number): void;
  close(): void;
};

export type OpenSoundOptions = {
  /** Milliseconds between two reports while it plays. */
  interval: number;
  report(change: Partial<PlayerStatus>): void;
};

export type RecordingOptions = {
  extension: string;
  sampleRate: number;
  numberOfChannels: number;
  bitRate: number;
  android: { outputFormat: 'mpeg4'; audioEncoder: 'aac' };
};

/** A file in the cache folder, which the caller has to remove. */
export type RecordedSound = { uri: string; mimeType: string };

/** The microphone, taken and ready for one recording. */
export type OpenMicrophone = {
  record(): void;
  durationMillis(): number;
  /** Gives the microphone back, whatever else happens. Null when the system has written nothing that plays. */
  stop(): Promise<RecordedSound | null>;
};

/**
 * `onLost` is called when the microphone hears nothing any more, though nobody has stopped it. `stop` still gives
 * what it has heard until then.
 */
export type OpenMicrophoneFor = (options: RecordingOptions, onLost: () => void) => Promise<OpenMicrophone>;
