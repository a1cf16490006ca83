import { test } from 'vitest';
import { faultRunApp, runFaults } from './faults/faultRun.ts';
import { planSteps } from './faults/steps.ts';
import { journey } from './harness/journey.ts';

const app = journey(faultRunApp);

// In few steps this seed kills page, coordinator and host, changes accounts, cuts the network, and closes a small
// window whose prompt still waits.
const SEED = 15_860;

test('after a run of random faults, page and cloud agree on every conversation', () =>
  runFaults(app, planSteps(SEED, 5)));
