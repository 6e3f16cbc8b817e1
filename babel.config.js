module.exports = (api) => {
  const environment = {
    // Outlining lifts callbacks out of a worklet. They are no worklets any more then, and the phone crashes.
    enableFunctionOutlining: false,
    // Fast refresh needs it. The preset would set it, but this object takes the place of the preset's own.
    enableResetCacheOnSourceFileChanges: api.caller((caller) => caller?.isDev === true),
  };
  return { presets: [['babel-preset-expo', { 'react-compiler': { environment } }]] };
};
