const skipped = ['/node_modules/', '/dist/', '/e2e/'];

/** Two kinds of tests: plain code in node, and screens under the phone's preset (`.test.tsx`). */
module.exports = {
  projects: [
    {
      displayName: 'code',
      testEnvironment: 'node',
      testMatch: ['**/*.test.ts'],
      testPathIgnorePatterns: skipped,
      transform: { '\\.[jt]sx?$': '<rootDir>/scripts/esbuildTransform.js' },
    },
    {
      displayName: 'screens',
      preset: 'jest-expo',
      testMatch: ['**/*.test.tsx'],
      testPathIgnorePatterns: skipped,
      resolver: 'react-native-worklets/jest/resolver.js',
      setupFiles: ['react-native-gesture-handler/jestSetup', '<rootDir>/scripts/phoneMocks.js'],
    },
  ],
};
