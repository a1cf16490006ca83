import { join } from 'node:path';
import { env } from 'node:process';

/** From its sources, a coordinator takes a second to start. Where the app is built for the journeys, that one serves. */
export const coordinatorScript = env.TAMB_TEST_BUILD
  ? join(env.TAMB_TEST_BUILD, 'host/node-agent-coordinator.js')
  : join(import.meta.dirname, '../../../node-agent-coordinator/main.ts');
