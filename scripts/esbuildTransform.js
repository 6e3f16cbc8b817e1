// Jest's transformer for the rooms that run in plain node: esbuild strips the types in a fraction of
// the time that the application's own Babel preset needs.
const { createHash } = require('node:crypto');
const { readFileSync } = require('node:fs');
const { transformSync } = require('esbuild');

const options = { loader: 'ts', format: 'cjs', target: 'node20', sourcemap: 'inline', sourcesContent: false };
const itself = readFileSync(__filename);

module.exports = {
  getCacheKey: (source, file) =>
    createHash('sha1').update(`${file}\0${source}\0`).update(itself).digest('hex'),
  process(source, file) {
    const loader = file.endsWith('x') ? 'tsx' : 'ts';
    const result = transformSync(source, { ...options, loader, sourcefile: file });
    return /\bjest\s*\.\s*(un)?mock\b/.test(source) ? mocksFirst(result.code, file) : result;
  },
};

/** A mocked module must be known before the first import, but esbuild leaves the calls where they stand. */
function mocksFirst(code, filename) {
  const { transformSync: babel } = require('@babel/core');
  const plugins = [require.resolve('babel-plugin-jest-hoist')];
  return babel(code, {
    filename,
    plugins,
    babelrc: false,
    configFile: false,
    compact: false,
    sourceMaps: 'inline',
  });
}
