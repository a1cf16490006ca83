import { join } from 'node:path';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { messages } from './scripts/build/messages.ts';
import { buildFolder } from './scripts/build/root.ts';
import { scriptImports } from './scripts/build/scriptImports.ts';
import { LongestFirst } from './scripts/system/longestFirst.ts';

const ownCore = 'scripts/system/keepToOwnCore.ts';
const shared = {
  isolate: false,
  restoreMocks: true,
  setupFiles: [
    ownCore,
    'src/foundation/timing/testing/patientWaits.ts',
    'src/renderer/platform/testing/dropWaitingReports.ts',
    'src/renderer/platform/testing/endLoading.ts',
    'src/renderer/platform/testing/cancelledAnimations.ts',
  ],
  // Journeys keep the machine busy meanwhile, and a process that takes a second to start may take twenty.
  testTimeout: 60_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 20_000 } },
  // Some tests start processes from the sources, which then needn't be compiled each time.
  env: { NODE_COMPILE_CACHE: join(buildFolder, 'compile-cache') },
};
/** Packages as the app has them. The markdown parser checks itself in its build for development, and takes longer. */
const releaseBuilds: Plugin = {
  name: 'release-builds',
  configResolved({ ssr }) {
    if (ssr.resolve) ssr.resolve.conditions = ['node'];
  },
};
const plugins = [scriptImports(), messages(), releaseBuilds];

export default defineConfig({
  test: {
    globalSetup: 'scripts/system/ownTemporaryFolder.ts',
    silent: 'passed-only',
    slowTestThreshold: 30_000,
    sequence: { sequencer: LongestFirst },
    // A journey is a dozen processes. With one for each core they starve each other, unless each keeps to its own.
    maxWorkers: process.env.TAMB_TEST_CORES?.split(',').length ?? '60%',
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
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          setupFiles: [ownCore],
          // A worker loads driver and cloud once, for all its journeys.
          isolate: false,
          // Above the patience of the harness, so that a step that waits in vain says for what.
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
        },
      },
    ],
  },
});
