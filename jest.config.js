const skipped = ['/node_modules/', '/dist/', '/e2e/'];
const moduleNameMapper = { '^@/(.*)$': '<rootDir>/$1' };

/** Two kinds of tests: plain code in node, and screens under the phone's preset (`.test.tsx`). */
module.exports = {
  projects: [
    {
      displayName: 'code',
      testEnvironment: 'node',
      testMatch: ['**/*.test.ts'],
      testPathIgnorePatterns: skipped,
      moduleNameMapper,
      transform: { '\\.[jt]sx?$': '<rootDir>/scripts/esbuildTransform.js' },
    },
    {
      displayName: 'screens',
      preset: 'jest-expo',
      testMatch: ['**/*.test.tsx'],
      testPathIgnorePatterns: skipped,
      moduleNameMapper,
      resolver: 'react-native-worklets/jest/resolver.js',
      setupFiles: ['react-native-gesture-handler/jestSetup', '<rootDir>/scripts/phoneMocks.js'],
    },
  ],
};
