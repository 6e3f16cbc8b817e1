import { useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { scriptNonce } from './scriptNonce';
import { useLatest } from './useLatest';
import type { WebPageProps } from './webPageTypes';

/** What a phone's web view gives its page. Keys don't leave a frame, so Escape, the back key, is handed out. */
const channel = (receiver: string) => `<script nonce="${scriptNonce}">
window.ReactNativeWebView = { postMessage: (text) => parent.postMessage(text, '*') };
addEventListener('message', (event) => {
  if (event.source === parent) window.${receiver}.receive(JSON.parse(event.data));
});
addEventListener('keydown', (event) => {
  if (event.key === 'Escape' && !event.repeat && !event.isComposing) parent.postMessage({ escape: true }, '*');
});
</script>`;

/** A sandboxed frame: it has no origin, and so nothing of what the application keeps in this browser. */
export function WebPage({ ref, title, html, receiver, onMessage }: WebPageProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const hear = useLatest(onMessage);
  useImperativeHandle(ref, () => ({
    deliver: (json) => frame.current?.contentWindow?.postMessage(json, '*'),
    blur() {
      if (document.activeElement !== frame.current) return;
      frame.current?.blur();
      window.focus();
    },
  }));

  useLayoutEffect(() => {
    const listen = ({ source, data }: MessageEvent) => {
      if (!source || source !== frame.current?.contentWindow) return;
      if (typeof data === 'string') hear(data);
      else if (data?.escape) document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    };
    addEventListener('message', listen);
    return () => removeEventListener('message', listen);
  }, [hear]);

  return (
    <iframe
      ref={frame}
      title={title}
      sandbox="allow-scripts"
      srcDoc={html.replace('<head>', `<head><meta name="color-scheme" content="dark">${channel(receiver)}`)}
      // A frame is transparent only while its colour scheme is that of the document inside.
      style={{ flex: 1, width: '100%', minHeight: 0, border: 0, colorScheme: 'dark' }}
    />
  );
}
