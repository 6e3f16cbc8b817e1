/** Adds to `app.json` what belongs to whoever builds the package: without the services file, a phone gets no push token. */
module.exports = ({ config }) => ({
  ...config,
  android: { ...config.android, googleServicesFile: process.env.GOOGLE_SERVICES_FILE || undefined },
});
