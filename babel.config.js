module.exports = (api) => {
  const environment = {
    // Outlining lifts callbacks out of a worklet. They are no worklets any more then, and the phone crashes.
    enableFunctionOutlining: false,
    // Fast refresh needs it. The preset would set it, but this object takes the place of the preset's own.
    enableResetCacheOnSourceFileChanges: api.caller((caller) => caller?.isDev === true),
  };
  const expo = { 'react-compiler': { environment }, web: { worklets: false, reanimated: false } };
  const presets = [['babel-preset-expo', expo]];
  if (api.caller((caller) => caller?.platform) === 'web') presets.unshift(browserWorklets);
  return { presets };
};

/** A phone runs worklets on another thread, out of a second copy of their text. A browser needs only the first. */
const browserWorklets = () => ({
  plugins: [
    ['react-native-worklets/plugin', { omitNativeOnlyData: true, substituteWebPlatformChecks: true }],
  ],
});
