const { join, sep } = require('node:path');

const entry = join(__dirname, 'index.ts');
const scaled = join(__dirname, 'fontScale');

/** Puts the gallery in the place of the application, and gives its browser the phone's setting for larger text. */
module.exports = (config) => {
  config.resolver.resolveRequest = (context, name, platform) => {
    if (name === './shell/index.ts') return { type: 'sourceFile', filePath: entry };
    const [, part] = name.match(/\/exports\/(Text|TextInput|PixelRatio|useWindowDimensions)$/) ?? [];
    if (part && !context.originModulePath.startsWith(scaled + sep)) {
      return context.resolveRequest(context, join(scaled, part), platform);
    }
    return context.resolveRequest(context, name, platform);
  };
  return config;
};
