// `npm run note-page`: turns the modules of the note editor's page into the one text that its web view is given.
import { writeFileSync } from 'node:fs';
import { buildSync } from 'esbuild';

const folder = 'features/space/notes/editorPage';

export function buildNotePage(): string {
  const { outputFiles } = buildSync({
    stdin: {
      contents:
        "import { mountNoteEditor } from './mountNoteEditor'; window.mountNoteEditor = mountNoteEditor;",
      resolveDir: folder,
    },
    bundle: true,
    write: false,
    format: 'iife',
    // The web view of a phone that has not been updated for some years.
    target: 'chrome90',
    charset: 'utf8',
    // Names of variables aren't shortened. So errors can be read, and a small change of the page changes little text.
    minifyWhitespace: true,
    minifySyntax: true,
  });
  return outputFiles.map((file) => file.text).join('');
}

if (require.main === module) writeFileSync(`${folder}/built.json`, `${JSON.stringify(buildNotePage())}\n`);
