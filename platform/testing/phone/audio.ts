import { SharedObject } from 'expo';
import { File, Paths } from 'expo-file-system';
import { allowed, answers } from './services';

type Events = Record<string, (status: object) => void>;

/** Every sound is ten seconds long, and stands still until it is moved. */
class AudioPlayer extends SharedObject<Events> {
  id = 'player';
  isLoaded = true;
  playing = false;
  currentTime = 0;
  duration = 10;
  playbackRate = 1;

  get paused() {
    return !this.playing;
  }
  get currentStatus() {
    const { id, isLoaded, playing, currentTime, duration, playbackRate } = this;
    return { id, isLoaded, playing, currentTime, duration, playbackRate, didJustFinish: false };
  }
  play() {
    this.change({ playing: true });
  }
  pause() {
    this.change({ playing: false });
  }
  async seekTo(currentTime: number) {
    this.change({ currentTime });
  }
  setPlaybackRate(playbackRate: number) {
    this.change({ playbackRate });
  }
  replace() {
    this.change({ playing: false, currentTime: 0 });
  }
  remove() {}
  override release() {}

  private change(fields: object) {
    Object.assign(this, fields);
    this.emit('playbackStatusUpdate', this.currentStatus);
  }
}

/** Whether the system can't write what is recorded. */
export const recordings = { fail: false };

/** Hears a quiet voice for as long as the test's clock runs. */
class AudioRecorder extends SharedObject<Events> {
  id = 'recorder';
  uri: string | null = null;
  isRecording = false;
  private recorded = 0;
  private since = 0;

  get currentTime() {
    return this.getStatus().durationMillis / 1000;
  }
  async prepareToRecordAsync() {
    const file = new File(Paths.cache, 'recording.m4a');
    // Only the beginning of a real file: a server looks at no more.
    file.write('\0\0\0\x18ftypM4A \0\0\0\0M4A isom');
    this.uri = file.uri;
    this.recorded = 0;
  }
  record() {
    this.isRecording = true;
    this.since = Date.now();
  }
  pause() {
    this.recorded = this.getStatus().durationMillis;
    this.isRecording = false;
  }
  /** As the system does: `uri` goes on naming a file that couldn't be finished. */
  async stop() {
    const { url, durationMillis } = this.getStatus();
    const isWritten = durationMillis > 0 && !recordings.fail;
    this.pause();
    return { canRecord: false, isRecording: false, durationMillis, ...(isWritten && { url }) };
  }
  /** The system takes the microphone away. */
  lose() {
    this.emit('recordingStatusUpdate', { id: this.id, isFinished: true, hasError: true, url: null });
  }
  getStatus() {
    const { uri, isRecording } = this;
    const durationMillis = this.recorded + (isRecording ? Date.now() - this.since : 0);
    return { canRecord: uri !== null, isRecording, durationMillis, metering: -30, url: uri };
  }
  override release() {}
}

export const audioModule = {
  AudioPlayer,
  AudioRecorder,
  setAudioModeAsync: answers(),
  setIsAudioActiveAsync: answers(),
  getRecordingPermissionsAsync: allowed(),
  requestRecordingPermissionsAsync: allowed(),
};
