import { C, F } from '@/ui/tokens';

/**
 * Each font file is a family of its own, with the normal weight. Headings have that weight too, so the browser reports
 * as bold only the text that somebody has made bold.
 */
export const pageStyle = `
.page { --top: 0px; --bottom: 0px; --tools: 61px; position: relative; height: 100%; color: ${C.ink};
  font: 16px/1.6 ${F.regular}, sans-serif; font-synthesis: style; -webkit-tap-highlight-color: transparent; }
.scroller { position: absolute; inset: 0; overflow: hidden auto; overscroll-behavior: contain; scrollbar-width: none;
  scroll-padding: calc(var(--top) + 8px) 0 calc(var(--bottom) + var(--tools) + 16px); }
.writing { min-height: 100%; padding: calc(var(--top) + 5px) 18px calc(var(--bottom) + var(--tools) + 24px);
  outline: 0; caret-color: ${C.orange}; white-space: pre-wrap; overflow-wrap: anywhere; }
::selection { background: ${C.orange}55; }
h1 { position: relative; margin: 6px 0 12px; font: 27px/1.3 ${F.serif}, serif; }
h1[data-empty]::before { content: "Название"; position: absolute; color: ${C.muted}; opacity: .7; pointer-events: none; }
h2 { margin: 13px 0 5px; font: 21px/29px ${F.semi}, sans-serif; }
p { margin: 4px 0; }
b, strong { font-family: ${F.bold}, sans-serif; }

[data-done] { position: relative; margin: 0; padding: 7px 0 7px 29px; }
[data-done="true"] { color: ${C.muted}; text-decoration: line-through; }
.box { position: absolute; top: -2px; left: -14px; width: 44px; height: 44px; cursor: pointer; user-select: none; }
.box::before { content: ""; position: absolute; top: 12px; left: 14px; box-sizing: border-box; width: 19px; height: 19px;
  border: 1.5px solid #A38786; border-radius: 5px; color: ${C.paper}; font: bold 13px/16px sans-serif; text-align: center; }
.box:focus-visible { outline: 0; }
.box:focus-visible::before { outline: 2px solid ${C.ink}; outline-offset: 2px; }
.box[aria-checked="true"]::before { content: "✓"; border-color: ${C.sageDark}; background: ${C.sageDark}; }

figure { position: relative; margin: 11px 0; }
.picture { display: grid; place-items: center; position: relative; overflow: hidden; background: ${C.orangeLight};
  color: ${C.sageDark}; font-size: 22px; }
.picture img { position: absolute; width: 100%; height: 100%; object-fit: cover; }
.photo, .card { display: flex; overflow: hidden; border-radius: 13px; cursor: pointer; user-select: none; }
.photo .picture { width: 100%; min-height: 175px; max-height: 420px; aspect-ratio: 15 / 8; }
figcaption { min-height: 30px; padding-top: 6px; outline: 0; color: ${C.muted}; line-height: 24px; }
figcaption:empty::before { content: "Подпись"; opacity: .7; }
.card { min-height: 88px; background: ${C.card}; }
.card .picture { flex: 0 0 79px; }
.texts { display: grid; align-content: center; gap: 2px; padding: 10px 40px 10px 12px; color: ${C.muted};
  font-size: 12px; line-height: 1.45; }
.texts > * { display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }
.texts small { justify-self: start; color: ${C.sageDark}; font-size: 11px; text-decoration: underline ${C.orange};
  text-underline-offset: 2px; }
.texts strong { color: ${C.ink}; font-size: 14px; }
.selected > .photo, .selected > .card { outline: 1.5px solid ${C.sageDark}; }
button { padding: 0; border: 0; background: none; color: inherit; font: inherit; cursor: pointer; }
.remove { display: none; position: absolute; top: 0; right: 0; width: 44px; height: 44px; border: 7px solid transparent;
  border-radius: 50%; background: ${C.paper}D9 padding-box; font-size: 20px; line-height: 1; }
.selected > .remove { display: block; }

.tools { position: absolute; right: 0; bottom: var(--bottom); left: 0; padding: 4px 12px; pointer-events: none; }
.tools::before { content: ""; position: absolute; inset: -28px 0 calc(-1 * var(--bottom)); background: ${C.paper}CC;
  backdrop-filter: blur(10px); -webkit-mask: linear-gradient(transparent, #000 60%); }
.keyboard .tools::before, .native .tools { display: none; }
[role="toolbar"] { display: flex; position: relative; max-width: 460px; margin: auto; padding: 3px; pointer-events: auto;
  border: 1px solid ${C.line}; border-radius: 27px; background: ${C.cardRaised}; user-select: none; }
.tools button { display: grid; flex: 1; place-items: center; min-height: 45px; border-radius: 23px; color: ${C.sageDark};
  font-size: 17px; transition: background .15s, transform .15s; }
.tools button:active { transform: scale(.92); }
.tools button[aria-pressed="true"] { background: ${C.sageDark}2E; color: ${C.ink}; }
.tools i { font-family: ${F.serif}, serif; }
.picture svg { width: 30px; }
.tools svg { width: 20px; }
svg { fill: none; stroke: currentColor; stroke-width: 1.8; stroke-linecap: round; stroke-linejoin: round; }
@media (prefers-reduced-motion: reduce) { .tools button { transition: none; } .tools button:active { transform: none; } }
`;
