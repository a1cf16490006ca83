import { defineConfig } from 'vitest/config';
import { messages } from './scripts/build/messages.ts';
import { scriptImports } from './scripts/build/scriptImports.ts';

const shared = { isolate: false, restoreMocks: true };
const plugins = [scriptImports(), messages()];

export default defineConfig({
  test: {
    projects: [
      {
        plugins,
        test: {
          ...shared,
          name: 'node',
          include: ['src/**/*.test.ts', 'scripts/**/*.test.ts'],
          environment: 'node',
        },
      },
      {
        plugins,
        test: { ...shared, name: 'dom', include: ['src/**/*.test.tsx'], environment: 'happy-dom' },
      },
      {
        // Each journey drives the built app, and a window wants the screen to itself.
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          fileParallelism: false,
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
});
