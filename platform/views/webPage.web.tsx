import { useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { scriptNonce } from '@/platform/build/scriptNonce';
import { useLatest } from '@/platform/running/useLatest';
import type { WaitingPageProps, WebPageProps } from './webPageTypes';

/**
 * Gives the page in the frame the same message channel as a phone's web view. Keys that are pressed in a frame are
 * heard only there, so it also reports Escape, which stands for the back key.
 */
const channel = (receiver: string) => `<script nonce="${scriptNonce}">
window.ReactNativeWebView = { postMessage: (text) => parent.postMessage(text, '*') };
addEventListener('message', ({ source, data }) => {
  if (source !== parent) return;
  if (typeof data === 'string') return window.${receiver}.receive(JSON.parse(data));
  window.${receiver}.begin(data.start);
  if (data.rest) rest();
});
const rest = () => parent.postMessage({ rests: true }, '*');
addEventListener('load', rest);
addEventListener('keydown', (event) => {
  if (event.key === 'Escape' && !event.repeat && !event.isComposing) parent.postMessage({ escape: true }, '*');
});
</script>`;

/** A sandboxed frame: it has no origin, and so nothing of what the application keeps in this browser. */
function openFrame(html: string, receiver: string): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-scripts');
  frame.srcdoc = html.replace(
    '<head>',
    `<head><meta name="color-scheme" content="dark">${channel(receiver)}`,
  );
  // A frame is transparent only while its colour scheme is that of the document inside.
  frame.style.cssText = 'flex: 1; width: 100%; min-height: 0; border: 0; color-scheme: dark';
  return frame;
}

type Lent = { frame: HTMLIFrameElement; giveBack: () => void };

/** The frame of the `WaitingPage`, while no `WebPage` has borrowed it. */
let waiting: Lent | undefined;

function borrow(): Lent | undefined {
  const lent = waiting;
  waiting = undefined;
  return lent;
}

/** Whether the browser has `moveBefore`. A frame that is moved in any other way loads its page again. */
const canMove = 'moveBefore' in Element.prototype;

const fills = { display: 'flex', flex: 1, minHeight: 0 } as const;

export function WebPage({ ref, title, html, receiver, start, onMessage }: WebPageProps) {
  const place = useRef<HTMLDivElement>(null);
  const page = useRef<HTMLIFrameElement>(null);
  const hear = useLatest(onMessage);
  useImperativeHandle(ref, () => ({
    deliver: (json) => page.current?.contentWindow?.postMessage(json, '*'),
    blur: () => leave(page.current),
  }));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the page is loaded once, from the first `html` and `start`
  useLayoutEffect(() => {
    const lent = borrow();
    const frame = lent?.frame ?? openFrame(html, receiver);
    const listen = ({ source, data }: MessageEvent) => {
      if (!source || source !== frame.contentWindow) return;
      if (typeof data === 'string') hear(data);
      else if (data?.escape) document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    };
    addEventListener('message', listen);
    frame.title = title;
    page.current = frame;
    if (lent) {
      place.current?.moveBefore(frame, null);
      frame.contentWindow?.postMessage({ start }, '*');
    } else {
      place.current?.append(frame);
    }
    return () => {
      removeEventListener('message', listen);
      leave(frame);
      lent?.giveBack();
    };
  }, []);
  return <div ref={place} style={fills} />;
}

function leave(frame: HTMLIFrameElement | null) {
  if (!frame || document.activeElement !== frame) return;
  frame.blur();
  window.focus();
}

/** Loads a page ahead. The next `WebPage` borrows its frame in place of loading one, and gives it back in the end. */
export function WaitingPage({ html, receiver, start }: WaitingPageProps) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const home = place.current;
    if (!home) return;
    const frame = openFrame(html, receiver);
    const giveBack = () => {
      if (!home.isConnected) return;
      frame.title = '';
      home.moveBefore(frame, null);
      // Tells the page to show its first content again. Once it has answered (`rests`), the next `WebPage` can borrow
      // the frame. A page that has failed doesn't answer, and so isn't used again.
      frame.contentWindow?.postMessage({ start, rest: true }, '*');
    };
    const listen = ({ source, data }: MessageEvent) => {
      if (!source || source !== frame.contentWindow || !data?.rests) return;
      if (canMove) waiting = { frame, giveBack };
    };
    addEventListener('message', listen);
    home.append(frame);
    return () => {
      removeEventListener('message', listen);
      if (waiting?.frame === frame) waiting = undefined;
    };
  }, [html, receiver, start]);
  return <div ref={place} style={fills} />;
}
