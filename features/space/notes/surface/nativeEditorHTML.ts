import built from '@/features/space/notes/editorPage/built.json';
import { type NoteEditorConfig, scriptJson } from '@/features/space/notes/editorPage/messages';
import { scriptNonce } from '@/platform/build/scriptNonce';

/** The page's program: `editorPage/mountNoteEditor.ts` with all that it imports. */
export const NOTE_EDITOR_SOURCE: string = built;

/** The name of the page's global object, which receives the screen's messages and can begin another note. */
export const PAGE_HANDLE = 'noteEditor';

/** Protects the page if foreign markup gets into it: no script in that markup runs, and it can load only pictures. */
const POLICY = `default-src 'none'; script-src 'nonce-${scriptNonce}'; style-src 'unsafe-inline'; img-src data: https: http:; font-src data:`;

const STYLE = `* { box-sizing: border-box; }
html, body, #root { height: 100%; margin: 0; overflow: hidden; background: transparent; -webkit-text-size-adjust: none; }`;

// Browsers report an error when they put off the call of a `ResizeObserver` until the next frame. That is harmless, so
// the error isn't posted.
const REPORTING = `function post(message) { window.ReactNativeWebView.postMessage(JSON.stringify(message)); }
addEventListener('error', function (event) {
  if (!/^ResizeObserver loop/.test(event.message)) post({ type: 'error', message: String(event.message) });
});`;

const MOUNTING = `function begin(config) {
  if (window.${PAGE_HANDLE}) window.${PAGE_HANDLE}.destroy();
  window.${PAGE_HANDLE} = Object.assign(mountNoteEditor(document.getElementById('root'), config, post), { begin: begin });
}`;

/** The config that the page's script begins with, without the fonts: they are in a `<style>` of the page already. */
export const startOf = (config: NoteEditorConfig): NoteEditorConfig => ({ ...config, fontCSS: '' });

export function nativeEditorHTML(config: NoteEditorConfig): string {
  return `<!doctype html><html lang="ru"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<meta name="referrer" content="no-referrer">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<style>${config.fontCSS}${STYLE}</style></head><body><div id="root"></div>
<script nonce="${scriptNonce}">${REPORTING}</script>
<script nonce="${scriptNonce}">${NOTE_EDITOR_SOURCE.replace(/<(\/script)/gi, '<\\$1')}
${MOUNTING}
try { begin(${scriptJson(startOf(config))}); }
catch (error) { post({ type: 'error', message: String(error) }); }</script></body></html>`;
}
