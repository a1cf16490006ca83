import { join } from 'node:path';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { messages } from './scripts/build/messages.ts';
import { buildFolder } from './scripts/build/root.ts';
import { scriptImports } from './scripts/build/scriptImports.ts';
import { LongestFirst } from './scripts/system/longestFirst.ts';

const ownCore = 'scripts/system/keepToOwnCore.ts';
/**
 * Only what hangs may run into one: on a busy machine, work of a few seconds has taken more than two minutes. A test
 * has longer than anything that it waits for, so that one that waits in vain says for what.
 */
const limits = { testTimeout: 300_000, hookTimeout: 300_000, expect: { poll: { timeout: 120_000 } } };
/** Whoever names files is changing them, and wants to hear soon that a test waits in vain. */
const unitWaitMs = process.env.TAMB_TEST_CORES ? limits.expect.poll.timeout : 15_000;
const shared = {
  isolate: false,
  restoreMocks: true,
  setupFiles: [
    ownCore,
    'src/foundation/timing/testing/patientWaits.ts',
    'src/foundation/page/testing/locks.ts',
    'src/renderer/platform/testing/dropWaitingReports.ts',
    'src/renderer/platform/testing/endLoading.ts',
    'src/renderer/platform/testing/emptyPage.ts',
    'src/renderer/platform/testing/cancelledAnimations.ts',
  ],
  ...limits,
  expect: { poll: { timeout: unitWaitMs } },
  provide: { longestWaitMs: unitWaitMs },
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
          ...limits,
        },
      },
    ],
  },
});
