// Jest's transformer for the rooms that run in plain node: esbuild strips the types in a fraction of
// the time that the application's own Babel preset needs.
const { createHash } = require('node:crypto');
const { transformSync } = require('esbuild');

const options = { loader: 'ts', format: 'cjs', target: 'node20', sourcemap: 'inline', sourcesContent: false };

module.exports = {
  getCacheKey: (source, file) =>
    createHash('sha1')
      .update(`${file}\0${source}\0${JSON.stringify(options)}`)
      .digest('hex'),
  process: (source, file) =>
    transformSync(source, { ...options, loader: file.endsWith('x') ? 'tsx' : 'ts', sourcefile: file }),
};
