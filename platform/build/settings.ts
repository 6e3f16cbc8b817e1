import { localServer } from './localServer';

/**
 * What one build of the application differs in from another, taken from the environment when it is built.
 * With nothing set, the application talks to the server that `npm start` brings up.
 *
 * Everything here can be read by whoever has the application: a secret never belongs here. Each variable is
 * written out in full, since the bundler replaces `process.env.NAME` by its value and knows no other form.
 */
export const settings = {
  cloud: {
    /** The project's address. The default one is made up, in the form that the cloud client insists on. */
    address: process.env.EXPO_PUBLIC_CLOUD_ADDRESS || 'https://brenta-local.supabase.co',
    key: process.env.EXPO_PUBLIC_CLOUD_KEY || 'sb_publishable_local-stand-in-no-secret-needed',
    /** Where requests to `address` really go: the hosted project itself, or a server that stands in for it. */
    server: process.env.EXPO_PUBLIC_CLOUD_SERVER || process.env.EXPO_PUBLIC_CLOUD_ADDRESS || localServer,
  },
  /** Without a key nothing is measured. */
  analytics: {
    key: process.env.EXPO_PUBLIC_ANALYTICS_KEY || '',
    host: process.env.EXPO_PUBLIC_ANALYTICS_HOST || 'https://us.i.posthog.com',
  },
  /** The Expo project for which the push service hands out tokens. */
  projectId: process.env.EXPO_PUBLIC_PROJECT_ID || 'brenta-local',
  /** Tells in diagnostic reports from which build they come. */
  buildRevision: process.env.EXPO_PUBLIC_BUILD_REVISION || '',
  /** The map on which a place from the dialogue opens. */
  mapAddress: process.env.EXPO_PUBLIC_MAP_ADDRESS || 'https://www.google.com',
  /** The web application to which invitation links lead. */
  webAddress: process.env.EXPO_PUBLIC_WEB_ADDRESS || localServer,
};
