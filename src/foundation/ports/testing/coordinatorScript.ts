import { join } from 'node:path';
import { env } from 'node:process';

/**
 * A coordinator takes a second to start from its sources. Where the app is built for the journeys, the built one is
 * used.
 */
export const coordinatorScript = env.TAMB_TEST_BUILD
  ? join(env.TAMB_TEST_BUILD, 'host/node-agent-coordinator.js')
  : join(import.meta.dirname, '../../../node-agent-coordinator/main.ts');
