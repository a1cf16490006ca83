import { beforeEach } from 'vitest';
import { installEdgeFailureReporter } from '../../../foundation/errors/edgeFailures.ts';
import { installBoundaryReporter } from '../app-kit/failure/boundaryReports.ts';
import { installErrorClient } from '../errorReports.ts';

// Test files share their modules, and a report that nobody has heard waits for the next listener.
beforeEach(() => {
  for (const install of [installErrorClient, installBoundaryReporter, installEdgeFailureReporter]) {
    install(() => {});
    install(null);
  }
});
