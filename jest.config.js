// The days in the tests are UTC's, wherever the computer stands.
process.env.TZ = 'UTC';

const android = require('jest-expo/android/jest-preset');

const skipped = ['/node_modules/', '/dist/'];
const moduleNameMapper = { '^@/(.*)$': '<rootDir>/$1' };

const scripts = '\\.[jt]sx?$';
const [babel, { caller }] = android.transform[scripts];

/** Two kinds of tests: plain code in node, and screens under the phone's preset (`.test.tsx`). */
module.exports = {
  // Only against a test that hangs: one may have to compile its screens or start a server, on a busy machine.
  testTimeout: 240_000,
  // What a test file leaves behind adds up to more than 1.5 GB in each worker. A second run beside this one had no memory left.
  workerIdleMemoryLimit: '700MB',
  projects: [
    {
      displayName: 'code',
      testEnvironment: 'node',
      testMatch: ['**/*.test.ts'],
      testPathIgnorePatterns: skipped,
      moduleNameMapper,
      transform: { [scripts]: '<rootDir>/scripts/esbuildTransform.js' },
    },
    {
      displayName: 'screens',
      preset: 'jest-expo/android',
      testMatch: ['**/*.test.tsx'],
      testPathIgnorePatterns: skipped,
      moduleNameMapper,
      // The application is compiled as in a build: for the phone's engine, and by the React Compiler.
      transform: {
        [`(/node_modules/.*|/testing/.*|\\.test)${scripts}`]: [babel, { caller }],
        [scripts]: [babel, { caller: { ...caller, engine: 'hermes', supportsReactCompiler: true } }],
      },
      resolver: 'react-native-worklets/jest/resolver.js',
      setupFiles: ['react-native-gesture-handler/jestSetup', '<rootDir>/scripts/phoneMocks.js'],
      setupFilesAfterEnv: [
        '<rootDir>/platform/testing/phone/refusals.ts',
        '<rootDir>/platform/testing/phone/patience.ts',
      ],
    },
  ],
};
