import type { Ref } from 'react';

export type WebPageHandle = {
  /** Calls the page's `receive` with this value. The JSON must be fit to stand inside a script. */
  deliver(json: string): void;
  blur(): void;
};

/** A page of the application's own that runs apart from it. It reaches no file, no storage and no other page. */
export type WebPageProps = {
  ref?: Ref<WebPageHandle>;
  /** For screen readers. */
  title: string;
  /** The whole document, with a `<head>`. It posts texts by `ReactNativeWebView.postMessage`. */
  html: string;
  /** The name of the page's global object with two functions: `receive`, and `begin`, which makes the page anew. */
  receiver: string;
  /** The page's first content, which is in `html` already. A page that was loaded ahead gets it by `begin`. */
  start: unknown;
  onMessage(text: string): void;
  /** The page could not be loaded, or the system has ended it. */
  onFailure(): void;
};

export type WaitingPageProps = Pick<WebPageProps, 'html' | 'receiver' | 'start'>;
