import { isRecord } from '@/domain/base/shapes';
import { createWatchedState } from '@/domain/base/watchedState';
import {
  type FromPage,
  type NoteEditorConfig,
  scriptJson,
  type ToPage,
} from '@/features/space/notes/editorPage/messages';
import { readDeviceJson } from '@/host/device/deviceValues';
import { editorConfig, type PageStart } from './editorConfig';
import { nativeEditorHTML, startOf } from './nativeEditorHTML';

const READY_WAIT = 8000;

type View = {
  status: 'loading' | 'ready' | 'error';
  /** The React key of the web view. `retry` raises it, so that the page is loaded anew. */
  generation: number;
  html: string;
  start: NoteEditorConfig;
};

/** Carries messages between the screen and the editor's page. If a page fails, the next one goes on where it stopped. */
export function createPageBridge(start: PageStart, onEvent: (message: FromPage) => void) {
  const known = { ...start, sources: { ...start.sources } };
  const page = () => {
    const config = editorConfig(known);
    return { html: nativeEditorHTML(config), start: startOf(config) };
  };
  const view = createWatchedState<View>({ status: 'loading', generation: 0, ...page() });
  const waiting: ToPage[] = [];
  let deliver: (json: string) => void = () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;

  function send(message: ToPage): void {
    if (message.type === 'displayMedia') known.sources[message.id] = message.uri;
    if ('node' in message && message.node.displayUri)
      known.sources[message.node.id] = message.node.displayUri;
    if (view.get().status === 'ready') deliver(scriptJson(message));
    else waiting.push(message);
    if (message.type !== 'layout') return;
    known.contentInsets = { top: message.top, bottom: message.bottom };
    known.keyboardVisible = message.keyboardVisible;
  }

  function fail(): void {
    clearTimeout(timer);
    view.change({ status: 'error' });
    onEvent({ type: 'error' });
  }

  function receive(text: string): void {
    const read = readDeviceJson(text);
    if (!isRecord(read) || read.type === 'tools') return;
    const message = read as FromPage;
    if (message.type === 'error') {
      fail();
      return;
    }
    if (message.type === 'change' && message.document) known.initial = message.document;
    if (message.type === 'ready') {
      clearTimeout(timer);
      view.change({ status: 'ready' });
      for (const waited of waiting.splice(0)) send(waited);
    }
    onEvent(message);
  }

  return {
    view,
    send,
    receive,
    fail,
    /**
     * Connects a page that is being loaded. `way` takes messages to it. If the page isn't ready in time, a timer calls
     * `fail`. The returned function stops that timer.
     */
    attach(way: (json: string) => void): () => void {
      deliver = way;
      if (view.get().status === 'loading') timer = setTimeout(fail, READY_WAIT);
      return () => clearTimeout(timer);
    },
    retry: () => view.change({ status: 'loading', generation: view.get().generation + 1, ...page() }),
  };
}
