import type { NoteBase, NoteLink, NoteNode, NoteVersion } from '@/domain/records/notes';
import { mergeEarlier, mergeNotes } from '@/store/notes/mergeNotes';
import { createEdits } from './edits';
import { around, element } from './element';
import { showPicture, withoutDisplay } from './figures';
import { createHistory } from './history';
import { createLayout } from './layout';
import { isCheck, isDone, isHeading, setCheck } from './lines';
import type { Command, FromPage, NoteEditorConfig, PageDocument, Shown, ToPage } from './messages';
import { noteMediaIdentity } from './noteFigures';
import { pageStyle } from './pageStyle';
import { COMMANDS, createToolbar } from './toolbar';
import { createWritingArea } from './writingArea';

/**
 * The program of the editor's page. It runs in a web view, apart from the application, which carries it as a text:
 * after a change to anything that it imports, `npm run note-page` writes that text again.
 */
export function mountNoteEditor(
  root: HTMLElement,
  config: NoteEditorConfig,
  send: (message: FromPage) => void,
) {
  const writing = createWritingArea(!config.externalTitle);
  const { area, caret, figures } = writing;
  const edits = createEdits(writing);
  const toolbar = createToolbar(runCommand);
  const scroller = element('div', { class: 'scroller' }, area);
  const page = element(
    'div',
    { class: config.nativeTools ? 'page native' : 'page' },
    scroller,
    toolbar.region,
  );
  root.append(element('style', {}, config.fontCSS, pageStyle), page);
  const layout = createLayout({ page, scroller, tools: toolbar.region, area });
  if (config.contentInsets) layout.apply(config.contentInsets);

  let title = config.title ?? '';
  /** True while `edit` makes its changes. `report` does nothing then, since `edit` reports all of them at its end. */
  let editing = false;
  let destroyed = false;
  let reportedTools = '';
  writing.draw(title, config.nodes);
  const history = createHistory(readDocument());

  function readDocument(): PageDocument {
    const read = writing.read();
    return { title: read.title ?? title, nodes: read.nodes };
  }

  /** @param kind what kind of edit it was. The undo history needs it, and records nothing if it is left out */
  function report(
    kind?: string,
    about?: { historyRestored?: true; merged?: true; requestId?: string },
  ): void {
    if (destroyed || editing) return;
    const document = readDocument();
    if (kind) history.record(document, kind, caret.read());
    send({ type: 'change', document, canUndo: history.canUndo(), ...about });
  }

  /** Makes `work` one step of the history with one report, however many changes the browser reports on the way. */
  function edit<Result>(work: () => Result): Result {
    history.markCaret(caret.read());
    editing = true;
    try {
      return work();
    } finally {
      editing = false;
      report('action');
      followCaret();
    }
  }

  function followCaret(): void {
    const line = caret.line();
    if (!line) return;
    caret.remember();
    layout.reveal();
    const active = COMMANDS.filter((command) => {
      if (command === 'check') return isCheck(line);
      if (command === 'heading') return isHeading(line);
      return command !== 'link' && command !== 'photo' && document.queryCommandState(command);
    });
    toolbar.show(active);
    if (config.nativeTools && active.join() !== reportedTools) send({ type: 'tools', active });
    reportedTools = active.join();
  }

  function runCommand(command: Command): void {
    caret.restore();
    if (command === 'photo' || command === 'link')
      send({ type: command, selection: String(getSelection() ?? '') });
    else if (command === 'check' || command === 'heading') edit(() => edits.toggleLine(command));
    else edit(() => document.execCommand(command));
  }

  function moveInHistory(step: 'undo' | 'redo'): void {
    const entry = history.move(step);
    if (!entry) return;
    const shown = (node: NoteNode) => ({ ...node, displayUri: figures.get(node.id)?.displayUri });
    title = entry.document.title;
    caret.forget();
    writing.draw(title, entry.document.nodes.map(shown));
    caret.write(entry.caret);
    report(undefined, { historyRestored: true });
    followCaret();
  }

  function onBeforeInput(event: InputEvent): void {
    const { inputType } = event;
    const step = inputType === 'historyUndo' ? 'undo' : inputType === 'historyRedo' ? 'redo' : undefined;
    // A phone's keyboard may delete a selection by writing an empty text over it. The browser then sends no `input`
    // event, so the page deletes the selection itself.
    const isEmpty = inputType === 'insertText' && event.data === '' && caret.range()?.collapsed === false;
    const own = event.cancelable ? edits.insteadOf(isEmpty ? 'deleteContent' : inputType) : undefined;
    if (step || own) event.preventDefault();
    if (step) moveInHistory(step);
    else if (own) edit(own);
    else {
      history.markCaret(caret.read());
      if (event.cancelable && inputType.startsWith('insert')) edits.joinSelectedLines();
      caret.line()?.removeAttribute('data-placeholder');
    }
  }

  /**
   * A phone's keyboard composes nearly every word. If the word replaces several selected lines, the browser writes its
   * first letter twice. So the page deletes these lines first.
   */
  function onCompositionStart(): void {
    history.markCaret(caret.read());
    edits.joinSelectedLines();
  }

  function onKeyDown(event: KeyboardEvent): void {
    const control = around(event.target, '.box, .photo, .card');
    if (control && (event.key === 'Enter' || event.key === ' ')) {
      event.preventDefault();
      if (!event.repeat) control.click();
      return;
    }
    // The Z key is also known by its place on the keyboard: in a Russian layout it gives "я".
    const isZ = /^[a-z]$/i.test(event.key) ? event.key.toLowerCase() === 'z' : event.code === 'KeyZ';
    if (!isZ || event.altKey || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    moveInHistory(event.shiftKey ? 'redo' : 'undo');
  }

  function onClick({ target }: MouseEvent): void {
    const checkLine = around(target, '.box')?.parentElement;
    if (checkLine) {
      setCheck(checkLine, !isDone(checkLine));
      report('action');
      return;
    }
    const tapped = around(target, 'figure');
    for (const figure of area.querySelectorAll('figure'))
      figure.classList.toggle('selected', figure === tapped);
    const node = figures.get(tapped?.dataset.id ?? '');
    if (!tapped || !node) return;
    if (around(target, '.remove')) edit(() => tapped.remove());
    else if (around(target, '.photo')) send({ type: 'openPhoto', id: node.id });
    else if (node.type === 'link') send({ type: 'openLink', url: node.url });
  }

  function onCopy(event: ClipboardEvent): void {
    const text = edits.selectedText();
    if (!text) return;
    event.preventDefault();
    event.clipboardData?.setData('text/plain', text);
    if (event.type === 'cut') edit(edits.cut);
  }

  function onPaste(event: ClipboardEvent): void {
    event.preventDefault();
    const text = event.clipboardData?.getData('text/plain') ?? '';
    for (const node of edit(() => edits.paste(text))) send({ type: 'resolveLink', node });
  }

  function onSelectionChange(): void {
    history.markCaret(caret.read());
    followCaret();
  }

  function displayMedia(id: string, uri: string, source: string): void {
    const figure = figures.get(id);
    if (!figure || noteMediaIdentity(figure) !== source || figure.displayUri === uri) return;
    figures.set(id, { ...figure, displayUri: uri });
    const drawn = writing.figureElement(id);
    if (drawn) showPicture(drawn, uri);
  }

  function updateMedia(node: Shown<NoteLink>): void {
    const known = figures.get(node.id);
    const drawn = writing.figureElement(node.id);
    if (!drawn || known?.type !== 'link' || known.url !== node.url) return;
    const next = writing.drawNode(node);
    next.className = drawn.className;
    drawn.replaceWith(next);
    history.replaceNode(withoutDisplay(node));
    report();
  }

  /**
   * Adds the partner's changes to the page. Lines that the partner hasn't changed are not drawn anew, since this person
   * may be in the middle of typing a word in one of them.
   */
  function merge(base: NoteBase, theirs: NoteVersion): void {
    const written = readDocument();
    const merged = mergeNotes(base, written, theirs);
    title = merged.title;
    history.rebase((entry) => mergeEarlier(base, entry, theirs, merged));
    writing.redraw(written, merged);
    report(undefined, { merged: true });
  }

  function receive(message: ToPage): void {
    switch (message.type) {
      case 'layout':
        layout.apply(message);
        break;
      case 'snapshot':
        report(
          undefined,
          typeof message.requestId === 'string' ? { requestId: message.requestId } : undefined,
        );
        break;
      case 'merge':
        merge(message.base, message.theirs);
        break;
      case 'insert':
        caret.restore();
        edit(() => edits.insertFigure(message.node));
        break;
      case 'undo':
      case 'redo':
        moveInHistory(message.type);
        break;
      case 'setTitle':
        title = message.title;
        report('title');
        break;
      case 'displayMedia':
        displayMedia(message.id, message.uri, message.source);
        break;
      case 'updateMedia':
        updateMedia(message.node);
        break;
      case 'format':
        if (COMMANDS.includes(message.name)) runCommand(message.name);
        break;
      case 'focus':
        caret.restore();
        // In an empty note, the caret goes into the title.
        if (!area.textContent && area.firstElementChild) caret.putIn(area.firstElementChild, 0);
        break;
    }
  }

  document.execCommand('defaultParagraphSeparator', false, 'p');
  area.addEventListener('beforeinput', onBeforeInput);
  area.addEventListener('input', (event) => {
    report(`input:${(event as InputEvent).inputType || 'text'}`);
    layout.reveal();
  });
  area.addEventListener('compositionstart', onCompositionStart);
  area.addEventListener('keydown', onKeyDown);
  // A press on a checkbox, a photo or a link card neither moves the caret nor brings the keyboard up.
  area.addEventListener('mousedown', (event) => {
    if (around(event.target, '.box, .photo, .card, .remove')) event.preventDefault();
  });
  area.addEventListener('click', onClick);
  area.addEventListener('copy', onCopy);
  area.addEventListener('cut', onCopy);
  area.addEventListener('paste', onPaste);
  page.addEventListener('drop', (event) => event.preventDefault());
  document.addEventListener('selectionchange', onSelectionChange);
  send({ type: 'ready' });

  return {
    receive,
    destroy(): void {
      destroyed = true;
      layout.stop();
      document.removeEventListener('selectionchange', onSelectionChange);
      root.replaceChildren();
    },
  };
}
